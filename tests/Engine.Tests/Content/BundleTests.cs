using System.IO.Compression;
using Engine.Base;
using Engine.Content;
using Engine.Scenes;

namespace Engine.Tests.Content;

public class CheckedStep : Component, IAuthorsCheck
{
    public IEnumerable<AuthorsMistake> FindMistakes() => [];
}

public class BundleTests : EngineTest
{
    private readonly ContentFolder folder = new();
    private readonly DirectoryInfo target = Directory.CreateTempSubdirectory("packed");

    public override void Dispose()
    {
        base.Dispose();
        folder.Dispose();
        target.Delete(true);
    }

    private static Bundle? Load(byte[] bytes)
    {
        var load = BundleLoad.FromBytes("test", bytes);
        while (!load.IsDone)
        {
            Thread.Sleep(1);
            Frames();
        }
        return load.Bundle;
    }

    private string Pack(params (string, string)[] files) =>
        Path.Combine(folder.Source(files).Name, "Pump[struct]");

    [Fact]
    public void AFolderBecomesABundleThatOpensAnywhere()
    {
        var source = Pack(
            ("Pump[struct]/bundle.xml", "<Bundle><Asset path=\"Pump.xml\" /><Scene path=\"Hall.xml\" /></Bundle>"),
            ("Pump[struct]/Pump.xml", "<Object name=\"Pump\"><SampleStep title=\"水泵\" /></Object>"),
            ("Pump[struct]/Hall.xml", "<Scene><Object name=\"Hall\"><Object name=\"P\" from=\"Pump.xml\" /></Object></Scene>"),
            ("Pump[struct]/side/Pump.xml", "<structSrc />"));
        Assert.Equal(0, Packer.Pack(source, target.FullName));
        var place = Path.Combine(target.FullName, "Pump[struct]", "Windows");
        Assert.True(File.Exists(Path.Combine(target.FullName, "Pump[struct]", "Pump.xml")));
        var bundle = Load(File.ReadAllBytes(Path.Combine(place, "Pump.struct")))!;
        var pump = bundle.Load<SceneObject>(bundle.AssetNames[0])!;
        bundle.Dispose();
        Assert.Equal("水泵", pump.Copy().Get<SampleStep>()!.title);
        Assert.Empty(Errors);
    }

    /// <summary>As on a full disk.</summary>
    [Fact]
    public void OfWhatCannotBePackedNothingIsLeft()
    {
        var source = Pack(("Pump[struct]/bundle.xml", "<Bundle><Asset path=\"Pump.xml\" /></Bundle>"), ("Pump[struct]/Pump.xml", "<Object name=\"Pump\" />"), ("Pump[struct]/film.mp4", "x"));
        using (new FileStream(Path.Combine(source, "film.mp4"), FileMode.Open, FileAccess.ReadWrite, FileShare.None))
            Assert.Throws<IOException>(() => Packer.Pack(source, target.FullName));
        Assert.Empty(target.GetFiles("*", SearchOption.AllDirectories));

        Assert.Equal(1, Packer.Pack(source.Replace("Pump", "Pupm"), target.FullName));
        Assert.EndsWith("there is no such folder; did you mean Pump[struct]?", LogLines.Last().Text);
    }

    [Fact]
    public void EverythingIsLoadedBeforeTheObjectIsBuilt()
    {
        var source = Pack(
            ("Pump[struct]/bundle.xml", "<Bundle><Asset path=\"Pump.xml\" /></Bundle>"),
            ("Pump[struct]/Pump.xml", "<Object><Object> <SampleStep> <hints> <Hint more=\"a.txt\" /> </hints> </SampleStep> </Object></Object>"),
            ("Pump[struct]/a.txt", "more"));
        Packer.Pack(source, target.FullName);
        using var bundle = Load(File.ReadAllBytes(Path.Combine(target.FullName, "Pump[struct]", "Windows", "Pump.struct")))!;
        Assert.Contains((typeof(TextAsset), "a.txt"), bundle.Source.Loaded.Keys);
        Assert.Equal("more", bundle.Load<SceneObject>(bundle.AssetNames[0])!.Copy().GetBelow<SampleStep>()!.hints[0].more!.Text);
    }

    [Fact]
    public void ThePackerFindsEveryMistake()
    {
        var source = Pack(
            ("Pump[struct]/bundle.xml", "<Bundle><Asset path=\"Pmp.xml\" /></Bundle>"),
            ("Pump[struct]/Pump.xml", """
                <Object>
                  <SampleStep lamp="Gone">
                    <done> <Call member="Nothing" /> </done>
                  </SampleStep>
                  <Object name="Lid"> <Interface.Icon glyph="there is none" /> </Object>
                  <ClipPlayer>
                    <clip> <tracks>
                      <Track target="Lidd" keys="0: 1" />
                      <Track target="Lid" member="MeshRenderer.Glow" keys="0: 1" />
                    </tracks> </clip>
                  </ClipPlayer>
                </Object>
                """));
        Assert.Equal(6, Packer.Pack(source, target.FullName));
        // Where many lessons are packed, the folder tells which one it is.
        Assert.Equal(["bundle.xml(1): there is no Pmp.xml; did you mean Pump.xml?", "Pump.xml(2): there is no object Gone from Object. In Object there are: Lid", "Pump.xml(3): . has no public method or property Nothing",
            "Pump.xml(5): there is no icon there is none", "Pump.xml(8): Object has no Lidd to move; did you mean Lid?", "Pump.xml(9): Lid has no MeshRenderer.Glow"],
            Errors.Order(StringComparer.Ordinal).OrderBy(e => e.Contains("]/P")).Select(error => error["Pump[struct]/".Length..]));
        Assert.All(Errors, error => Assert.StartsWith("Pump[struct]/", error));
    }

    [Fact]
    public void TheSideFileOfACopiedLessonIsNamedAfterTheCopy()
    {
        var source = Pack(("Pump[struct]/bundle.xml", "<Bundle><Asset path=\"Pump.xml\" /></Bundle>"), ("Pump[struct]/Pump.xml", "<Object />"), ("Pump[struct]/side/older.xml", "<structSrc />"));
        Assert.Equal(0, Packer.Pack(source, target.FullName));
        var packed = Path.Combine(target.FullName, "Pump[struct]", "Pump.xml");
        Assert.True(File.Exists(packed));

        // A second one would fight with it for the name.
        File.WriteAllText(Path.Combine(source, "side", "other.xml"), "<other />");
        Assert.Equal(2, Packer.Pack(source, target.FullName));
        Assert.Equal("Pump[struct]/side/other.xml(1): a lesson has one side file, and side/older.xml is there already; this one does not count", Errors.First());
        Assert.Equal("<structSrc />", File.ReadAllText(packed));

        // A school may have written what is left there, so it stays and is only told.
        Directory.Delete(Path.Combine(source, "side"), recursive: true);
        Assert.Equal(0, Packer.Pack(source, target.FullName));
        Assert.True(File.Exists(packed));
        Assert.Contains(LogLines, line => line.Level == LogLevel.Warning && line.Text.Contains(packed));
    }

    [Fact]
    public void ALessonIsPackedAgainWhateverHasChangedAndWhatOthersWroteThereStays()
    {
        var source = Pack(("Pump[struct]/bundle.xml", "<Bundle><Asset path=\"Pump.xml\" /></Bundle>"), ("Pump[struct]/Pump.xml", "<Object name=\"A\" />"), ("Pump[struct]/side/Pump.xml", "<structSrc />"));
        var (lesson, side, packed) = (Path.Combine(source, "Pump.xml"), Path.Combine(source, "side", "Pump.xml"), Path.Combine(target.FullName, "Pump[struct]", "Pump.xml"));
        Assert.False(Packer.IsPacked(source, target.FullName));
        Packer.Pack(source, target.FullName);
        Assert.True(Packer.IsPacked(source, target.FullName));

        // An older file in the place of a newer one counts as well.
        foreach (var (file, text) in new[] { (lesson, "<Object name=\"B\" />"), (side, "<structSrc a=\"1\" />") })
        {
            File.WriteAllText(file, text);
            File.SetLastWriteTimeUtc(file, new(2001, 1, 1, 0, 0, 0, DateTimeKind.Utc));
        }
        Assert.False(Packer.IsPacked(source, target.FullName));
        Packer.Pack(source, target.FullName);
        Assert.Equal("<structSrc a=\"1\" />", File.ReadAllText(packed));

        // A school changes the texts there, also where the author saves his own later.
        File.WriteAllText(packed, "<structSrc school=\"1\" />");
        Assert.Equal(0, Packer.Pack(source, target.FullName));
        File.WriteAllText(side, "<structSrc a=\"2\" />");
        File.SetLastWriteTimeUtc(side, DateTime.UtcNow.AddHours(1));
        Assert.Equal(0, Packer.Pack(source, target.FullName));
        Assert.Equal("<structSrc school=\"1\" />", File.ReadAllText(packed));
        Assert.Contains(LogLines, line => line.Level == LogLevel.Warning && line.Text.Contains("was changed there, and stays"));
        // Whoever deletes it there, as he has just read, gets his own.
        Assert.True(Packer.IsPacked(source, target.FullName));
        File.Delete(packed);
        Assert.False(Packer.IsPacked(source, target.FullName));

        // Another author calls his lesson the same.
        var bundle = File.ReadAllBytes(Path.Combine(target.FullName, "Pump[struct]", "Windows", "Pump.struct"));
        File.WriteAllText(lesson, "<Object name=\"C\" />");
        Assert.Equal(1, Packer.Pack(source, target.FullName, author: "/other"));
        Assert.Equal(bundle, File.ReadAllBytes(Path.Combine(target.FullName, "Pump[struct]", "Windows", "Pump.struct")));
        Assert.Contains("Pump[struct] is there already, from another folder", Errors.Single());
        var copy = Path.Combine(folder.Source(("other/Pump[struct]/bundle.xml", "<Bundle><Asset path=\"Pump.xml\" /></Bundle>"), ("other/Pump[struct]/Pump.xml", "<Object name=\"B\" />")).Name, "other", "Pump[struct]");
        Assert.Equal((false, false), (Packer.IsTaken(source, target.FullName), Packer.IsTaken(copy, target.FullName)));
        File.WriteAllText(Path.Combine(copy, "Pump.xml"), "<Object name=\"C\" />");
        Assert.True(Packer.IsTaken(copy, target.FullName));
        // What was made of an author's file lies elsewhere each time.
        Assert.False(Packer.IsTaken(copy, target.FullName, source));

        // The samples on a server are nobody's: whoever takes one over reads that it is shown elsewhere, too.
        Assert.DoesNotContain(LogLines, IsTakenOver);
        File.Delete(Path.Combine(target.FullName, "Pump[struct].made"));
        Assert.Equal(0, Packer.Pack(source, target.FullName));
        Assert.Single(LogLines, IsTakenOver);

        static bool IsTakenOver(LogEntry line) => line.Text.StartsWith("Pump[struct] was there already and is yours now");
    }

    /// <summary>Learners would find a room without its machine.</summary>
    [Fact]
    public void ALessonWhoseFilesAreAwayLeavesTheOneThatIsThere()
    {
        var source = Pack(("Pump[struct]/bundle.xml", "<Bundle><Asset path=\"Pump.xml\" /><File from=\"..\\models\\a.txt\" /></Bundle>"), ("Pump[struct]/Pump.xml", "<Object />"), ("models/a.txt", "a"));
        // Also where it is packed into its own folder: each bundle would hold the one before.
        foreach (var place in (string[])[target.FullName, Path.GetDirectoryName(source)!])
        {
            var packed = Path.Combine(place, "Pump[struct]", "Windows", "Pump.struct");
            Assert.Equal(0, Packer.Pack(source, place));
            var bundle = File.ReadAllBytes(packed);
            foreach (var file in (string[])["../models/a.txt", "Pump.xml"])
            {
                File.Move(Path.Combine(source, file), Path.Combine(source, "../away"));
                Assert.NotEqual(0, Packer.Pack(source, place));
                Assert.StartsWith("Pump[struct] stays there as it was", Errors.Last());
                File.Move(Path.Combine(source, "../away"), Path.Combine(source, file));
            }
            Assert.Equal(bundle, File.ReadAllBytes(packed));
            Assert.Equal(0, Packer.Pack(source, place));
            Assert.Equal(bundle, File.ReadAllBytes(packed));
        }
    }

    /// <summary>On Windows "Pump.xml" is "pump.xml": the side file, which is called like the lesson, took the place of the scene.</summary>
    [Fact]
    public void WhoeverPacksIntoTheFolderAroundHisLessonKeepsItsFiles()
    {
        var source = Pack(("Pump[struct]/bundle.xml", "<Bundle><Asset path=\"Pump.xml\" /></Bundle>"), ("Pump[struct]/Pump.xml", "<Object />"), ("Pump[struct]/side/a.xml", "<StructSrc />"), ("Pump[struct]/side/a.txt", "a"));
        File.SetLastWriteTimeUtc(Path.Combine(source, "Pump.xml"), DateTime.UtcNow.AddDays(-1));
        for (var i = 0; i < 2; i++)
        {
            Assert.Equal(1, Packer.Pack(source, Path.GetDirectoryName(source)!));
            Assert.EndsWith("though side/a.xml should lie there: it is a file of this lesson. Pack into another folder", Errors.Last());
            Assert.Equal("<Object />", File.ReadAllText(Path.Combine(source, "Pump.xml")));
        }
        // What it has put there itself follows.
        File.WriteAllText(Path.Combine(source, "side/a.txt"), "new");
        Packer.Pack(source, Path.GetDirectoryName(source)!);
        Assert.Equal("new", File.ReadAllText(Path.Combine(source, "a.txt")));
        // It is no part of the lesson: everybody would fetch the films with it.
        Assert.Equal(["Pump.xml", "bundle.xml"], Packed());
        // What its author takes out of "side" is one again.
        File.Move(Path.Combine(source, "side/a.txt"), Path.Combine(source, "a.txt"), overwrite: true);
        Packer.Pack(source, Path.GetDirectoryName(source)!);
        Assert.Equal(["Pump.xml", "a.txt", "bundle.xml"], Packed());

        string[] Packed()
        {
            using var bundle = ZipFile.OpenRead(Path.Combine(source, "Windows/Pump.struct"));
            return [.. bundle.Entries.Select(static entry => entry.FullName)];
        }
    }

    [Fact]
    public void AFolderSaysWhatItHoldsAndNeighboursThatAreJudgedHaveNamesOfTheirOwn()
    {
        folder.Source(("Pump/bundle.xml", "<Bundle><Asset path=\"Pump.xml\" /></Bundle>"), ("Pump/Pump.xml", """
            <Object>
              <Object name="Tick" /> <Object name="Tick" />
              <Object name="Look"> <CheckedStep /> </Object>
              <Object name="Look"> <CheckedStep /> </Object>
            </Object>
            """));
        Assert.Equal(2, Packer.Check(Path.Combine(folder.Source().Name, "Pump")));
        Assert.Collection(Errors, error => Assert.Contains("call it Pump[iani]", error), error => Assert.StartsWith("Pump.xml(4): a neighbour is called Look", error));
    }

    [Fact]
    public void DamagedBundlesGiveNoneAndNeverEndTheProgram()
    {
        var source = Pack(
            ("Pump[struct]/bundle.xml", "<Bundle><Asset path=\"Pump.xml\" /></Bundle>"),
            ("Pump[struct]/Pump.xml", "<Object name=\"Pump\"><SampleStep title=\"水泵\" /></Object>"));
        Packer.Pack(source, target.FullName);
        var good = File.ReadAllBytes(Directory.GetFiles(target.FullName, "*.struct", SearchOption.AllDirectories)[0]);
        Assert.Null(Load([]));
        Assert.Null(Load(good[..(good.Length / 2)]));
        var random = new Random(2);
        for (var i = 0; i < 2000; i++)
        {
            var bytes = (byte[])good.Clone();
            for (var n = random.Next(1, 8); n > 0; n--) bytes[random.Next(bytes.Length)] = (byte)random.Next(256);
            using var bundle = Bundle.Open("damaged", bytes);
            if (bundle is null) continue;
            foreach (var name in bundle.AssetNames) bundle.Load<SceneObject>(name);
        }
    }

    [Fact]
    public void AFileIsReadOnlyWhereSomethingIsAskedFor()
    {
        var path = Path.Combine(target.FullName, "large.struct");
        using (var zip = System.IO.Compression.ZipFile.Open(path, System.IO.Compression.ZipArchiveMode.Create))
        {
            using (var list = new StreamWriter(zip.CreateEntry("bundle.xml").Open())) list.Write("<Bundle><Asset path=\"Pump.xml\" /></Bundle>");
            using (var pump = new StreamWriter(zip.CreateEntry("Pump.xml").Open())) pump.Write("<Object name=\"Pump\" />");
            using var film = zip.CreateEntry("film.mp4", System.IO.Compression.CompressionLevel.NoCompression).Open();
            for (var i = 0; i < 100; i++) film.Write(new byte[1 << 20]);
        }
        var before = GC.GetTotalAllocatedBytes();
        var load = BundleLoad.FromFile(path);
        Until(() => load.IsDone);
        using var bundle = load.Bundle!;
        Assert.Equal("Pump", bundle.Load<SceneObject>("Pump.xml")!.Name);
        Assert.True(GC.GetTotalAllocatedBytes() - before < 50 << 20);
    }

    [Fact]
    public void ASceneOfAClosedBundleFailsInsteadOfNeverComing()
    {
        var source = Pack(("Pump[struct]/bundle.xml", "<Bundle><Scene path=\"Hall.xml\" /></Bundle>"), ("Pump[struct]/Hall.xml", "<Scene />"));
        Packer.Pack(source, target.FullName);
        var bundle = Load(File.ReadAllBytes(Directory.GetFiles(target.FullName, "*.struct", SearchOption.AllDirectories)[0]))!;
        bundle.Dispose();
        var load = bundle.LoadScene("Hall.xml");
        Until(() => load.IsDone);
        Assert.True(load.Failed);
        Assert.StartsWith("Hall.xml cannot be read", Errors.Single());
    }

    [Fact]
    public void AnEntryThatPointsOutsideIsRefused()
    {
        var bytes = new MemoryStream();
        using (var zip = new System.IO.Compression.ZipArchive(bytes, System.IO.Compression.ZipArchiveMode.Create))
            zip.CreateEntry("../outside.xml");
        Assert.Null(Bundle.Open("evil", bytes.ToArray()));
        Assert.Contains("points outside", Errors.Single());
    }

    [Theory]
    [InlineData("../models/pump.txt", true, true)]
    [InlineData("../models/pump.txt", false, false)]
    [InlineData("../diary.txt", true, false)]
    [InlineData("../models/../diary.txt", true, false)]
    [InlineData("../../../diary.txt", true, false)]
    [InlineData("/etc/hostname", true, false)]
    public void OnlyItsAuthorsFolderBorrowsAndOnlyFromFoldersBesideIt(string from, bool isAuthors, bool expected)
    {
        var source = Pack(("Pump[struct]/bundle.xml", $"<Bundle><File path=\"a.txt\" from=\"{from}\" /></Bundle>"), ("models/pump.txt", "a"), ("diary.txt", "b"));
        var load = BundleLoad.FromFile(source, mayBorrow: isAuthors);
        Until(() => load.IsDone);
        Assert.Equal(expected, load.Bundle!.Source.Read("a.txt") is not null);
        Assert.Equal(expected, !Errors.Any());
    }

    /// <summary>What was read before the window listens would be told in the terminal alone.</summary>
    [Theory]
    [InlineData("", 0)]
    [InlineData("<File from=\"..\\models\\pump.txt\" />", 0)]
    [InlineData("<File path=\"a.txt\" from=\"../models/pumps.txt\" />", 1)]
    public void WhatAFolderLacksIsToldToWhoeverOpensItThoughItWasReadAhead(string borrows, int expected)
    {
        var source = Pack(("Pump[struct]/bundle.xml", $"<Bundle><Asset path=\"Pump.xml\" />{borrows}</Bundle>"), ("Pump[struct]/Pump.xml", "<Object />"), ("models/pump.txt", "a"));
        var before = Packer.Check(source);
        var read = Bundle.ReadAhead(source);
        Until(() => read.IsCompleted);
        Assert.Equal((before, expected), (Packer.Check(source), Errors.Count(static error => error.Contains("to borrow")) / 3));
    }

    [Fact]
    public void AFilmLiesInSideOrIsBorrowedForItAndIsPackedBesideTheBundle()
    {
        var source = Pack(("Pump[struct]/bundle.xml", "<Bundle><Asset path=\"Pump.xml\" /><File path=\"side/b.mp4\" from=\"../films/c.mp4\" /></Bundle>"), ("Pump[struct]/Pump.xml", "<Object />"), ("Pump[struct]/side/a.mp4", "own"), ("films/c.mp4", "borrowed"));
        Assert.Equal(["own", "borrowed"], new[] { "a.mp4", "b.mp4" }.Select(film => File.ReadAllText(Bundle.FindBeside(source, film, mayBorrow: true)!)));
        Assert.Null(Bundle.FindBeside(source, "c.mp4", mayBorrow: true));
        Assert.Equal(0, Packer.Pack(source, target.FullName));
        Assert.Equal("borrowed", File.ReadAllText(Path.Combine(target.FullName, "Pump[struct]", "b.mp4")));
        Assert.Null(Bundle.FindBeside(source, "b.mp4", mayBorrow: false));
    }

    [Fact]
    public void WhatABundleBringsGoesWithItsScene()
    {
        var source = Pack(
            ("Pump[struct]/bundle.xml", "<Bundle><Scene path=\"Hall.xml\" /></Bundle>"),
            ("Pump[struct]/Hall.xml", """
                <Scene>
                  <Object name="A" survives="true" />
                  <Object name="B" under="[BaseManager]" />
                  <Object name="C"> <SampleStep> <done> <Call target="." member="KeepAcrossScenes" value="true" /> <Call target="." member="Survives" value="true" /> </done> </SampleStep> </Object>
                </Scene>
                """));
        new SceneObject("[BaseManager]").KeepAcrossScenes();
        using var bundle = Bundle.OpenFolder(source)!;
        var load = bundle.LoadScene("Hall.xml");
        Until(() => load.IsDone);
        World.Find("C")!.Get<SampleStep>()!.done.Invoke();
        Assert.Equal(["[BaseManager]"], World.Roots.ToArray().Where(root => root.Survives).Select(root => root.Name));
        Assert.Equal(0, World.Find("[BaseManager]")!.ChildCount);
        Assert.Equal(["Hall.xml(2)", "Hall.xml(3)", "Hall.xml(4)", "Hall.xml(4)"], Errors.Select(error => error.Split(':')[0]));
    }

    [Fact]
    public void WhatWouldFillTheMemoryIsToldWithFileAndLine()
    {
        const int levels = 100_000;
        var doublings = Enumerable.Range(1, 30).Select(i => ($"Pump[struct]/T{i}.xml", $"<Object>\n<Object from=\"T{i - 1}.xml\" />\n<Object from=\"T{i - 1}.xml\" />\n</Object>"));
        var source = Pack([
            ("Pump[struct]/bundle.xml", "<Bundle><Asset path=\"Pump.xml\" /></Bundle>"),
            ("Pump[struct]/Deep.xml", "<Object>\n" + string.Concat(Enumerable.Repeat("<Object>", levels)) + string.Concat(Enumerable.Repeat("</Object>", levels)) + "</Object>"),
            ("Pump[struct]/Word.xml", $"<Object>\n<SampleStep title=\"{new string('a', 10_000_000)}\" /></Object>"),
            ("Pump[struct]/T0.xml", "<Object />"), .. doublings]);
        using var bundle = Bundle.OpenFolder(source)!;
        Assert.Null(bundle.Load<SceneObject>("Deep.xml"));
        Assert.StartsWith("Deep.xml(2): more than 200 elements inside one another", Errors.First());
        Assert.InRange(bundle.Load<SceneObject>("Word.xml")!.Copy().Get<SampleStep>()!.title.Length, 0, 100);
        Assert.StartsWith("Word.xml(2): a text of 10000000 letters is too long", Errors.Last());
        bundle.Load<SceneObject>("T30.xml");
        Assert.Contains(Errors, error => error.StartsWith("T16.xml(3): T15.xml would make more than 100000 objects in one scene"));
    }

    /// <summary>For each path that leads nowhere all objects are gone through, which held the program for minutes.</summary>
    [Fact]
    public void OnlyTheFirstOfManyWrongPathsAreToldWhatWasMeant()
    {
        var source = Pack([
            ("Pump[struct]/bundle.xml", "<Bundle><Asset path=\"Pump.xml\" /></Bundle>"),
            ("Pump[struct]/Pump.xml", $"<Object name=\"Pump\"> <Object name=\"Cover\" /> {string.Concat(Enumerable.Range(0, 150).Select(static i => "<Object> <Outline renderers=\"/Pump/Cove\" /> </Object>"))} </Object>")]);
        using var bundle = Bundle.OpenFolder(source)!;
        Assert.NotNull(bundle.Load<SceneObject>("Pump.xml"));
        var told = Errors.Where(static text => text.Contains("there is no object /Pump/Cove")).ToList();
        Assert.Equal((150, 100), (told.Count, told.Count(static text => text.EndsWith("did you mean /Pump/Cover?"))));
    }

    /// <summary>Whoever goes through a tree calls himself at each level: some thousands of them end the program.</summary>
    [Fact]
    public void TemplatesInOneAnotherMakeNoTreeWithoutEnd()
    {
        var (into, outOf) = (string.Concat(Enumerable.Repeat("<Object name=\"A\">", 100)), string.Concat(Enumerable.Repeat("</Object>", 100)));
        var chain = Enumerable.Range(1, 30).Select(i => ($"Pump[struct]/C{i}.xml", $"{into}\n<Object from=\"C{i + 1}.xml\" />{outOf}"));
        var source = Pack([
            ("Pump[struct]/bundle.xml", "<Bundle><Asset path=\"Pump.xml\" /></Bundle>"),
            ("Pump[struct]/Hundred.xml", $"<Template children=\"{string.Join('/', Enumerable.Repeat("A", 99))}\">{into}{outOf}</Template>"),
            ("Pump[struct]/Pump.xml", "<Object>\n" + string.Concat(Enumerable.Repeat("<Object from=\"Hundred.xml\">", 30)) + string.Concat(Enumerable.Repeat("</Object>", 30)) + "</Object>"),
            ("Pump[struct]/C31.xml", "<Object />"), .. chain]);
        using var bundle = Bundle.OpenFolder(source)!;
        var pump = bundle.Load<SceneObject>("Pump.xml")!.Copy();
        Assert.StartsWith("Pump.xml(2): Hundred.xml would make more than 1000 objects inside one another", Errors.Last());
        Assert.InRange(pump.CountLevels(), 900, 1000);
        Assert.InRange(bundle.Load<SceneObject>("C1.xml")!.CountLevels(), 900, 1000);
        Assert.Contains("templates lie in one another with more than 1000 elements", Errors.Last());

        // Nor does an event hang one tree below the other.
        var other = pump.Copy();
        other.Parent = pump.Find(string.Join('/', Enumerable.Repeat("A", 500)));
        Assert.Null(other.Parent);
    }

    [Theory]
    [InlineData(100_000, "")]
    [InlineData(2, "\"children\":[0]")]
    public void AModelThatIsNestedWithoutEndIsRefused(int parts, string last)
    {
        var nodes = Enumerable.Range(1, parts - 1).Select(i => $"{{\"children\":[{i}]}}").Append($"{{{last}}}");
        var json = System.Text.Encoding.UTF8.GetBytes($"{{\"asset\":{{\"version\":\"2.0\"}},\"scene\":0,\"scenes\":[{{\"nodes\":[0]}}],\"nodes\":[{string.Join(',', nodes)}]}}");
        Array.Resize(ref json, (json.Length + 3) / 4 * 4);
        json.AsSpan().Replace((byte)0, (byte)' ');
        byte[] file = [.. "glTF"u8, .. BitConverter.GetBytes(2), .. BitConverter.GetBytes(json.Length + 20), .. BitConverter.GetBytes(json.Length), .. "JSON"u8, .. json];
        Assert.Contains("more than 200 parts inside one another", Assert.Throws<InvalidDataException>(() => Engine.Content.Models.ModelReader.Read(file, "deep")).Message);
    }
}
