/*
 * Checks the loading of bundles from the first request to the finished object, and what becomes of
 * the cache on the way. A test usually packs a small bundle with Serve, which offers it on a local
 * server, calls Open, and then compares the object in copy with the requests in Asked and the
 * messages in Told. Open waits until the loader has answered, so the lines after it may rely on
 * the end of the load. Other tests turn to the upgrade of older materials and lines, and to
 * FileDownloader on its own.
 */
using Engine.Base;
using Engine.Content;
using Engine.Net;
using Engine.Rendering;
using Engine.Scenes;
using Engine.Tests;
using Player.Core;
using RARadiz;

namespace Player.Tests.Core;

public class BundleObjectTests : ContentTest
{
    private const string OneObject = "<Asset path=\"Pump.xml\" />";
    private SceneObject? copy;

    /// <summary>
    /// Told is not cleared here, so a test also sees the failures of its earlier opens. An answer
    /// of null without a message would meet neither condition of the wait, so the empty path must
    /// go to the loader directly.
    /// </summary>
    private void Open(string path)
    {
        Progress.Clear();
        (copy, var failed) = (null, "");
        Loader.LoadBundleObjFromStreamingAssetsPath(path, made => copy = made, Progress.Add, problem => Told.Add(failed = problem));
        // The answer comes after the call has returned, even when the file is already in the
        // cache.
        Assert.Null(copy);
        Until(() => copy != null || failed != "");
    }

    [Fact]
    public void AnObjectIsFetchedOnceAndOpensAgainWithoutANetwork()
    {
        var address = Serve("Pump", OneObject, ("Pump.xml", "<Object name=\"Pump\"> <Object name=\"Cover\" /> </Object>"));
        // Small pieces make the requests countable: a file of 1000 bytes needs (1000 + 299) / 300
        // = 4 of them, starting at 0, 300, 600 and 900.
        Loader.Owner.Add<FileDownloader>(downloader => downloader.loadedBytes = 300);
        Open(address);
        Assert.Equal(("Pump", Loader.Owner), (copy!.Name, copy.Parent));
        Assert.Equal(1, Progress[^1]);
        var length = new FileInfo(FileOf("Pump")).Length;
        Assert.Equal(["HEAD all", .. Enumerable.Range(0, (int)((length + 299) / 300)).Select(piece => $"GET bytes={piece * 300}-")], Asked);
        Assert.Equal(FileCache.NameOf(address), Path.GetFileName(AssetInfo.GetSrcCacheUrlIfHave(address)));

        var before = Server.Calls.Count;
        Open(address);
        // A kept file that is still current costs one HEAD and no GET.
        Assert.Equal("HEAD all", Assert.Single(Asked.Skip(before)));

        Serve("Pump", OneObject, ("Pump.xml", "<Object name=\"A newer pump\" />"));
        Open(address);
        Assert.Equal("A newer pump", copy!.Name);

        // Without a server the kept file is opened as it is; the load fails only after the cache
        // has been cleared.
        Server.Dispose();
        Open(address);
        Assert.Equal("A newer pump", copy!.Name);
        SystemSetting.ClearCache(address);
        Open(address);
        Assert.Equal("获取不到资源文件", Assert.Single(Told));
        // The flag is true although the last open failed, so by itself it does not prove that
        // there is a file to open.
        Assert.True(Loader.dicAssetInfo[address].IsLoaded);
    }

    [Fact]
    public void ABundleBringsNothingOfWhichTheProgramHasOne()
    {
        var settings = SystemSetting.Instance;
        var address = Serve("Pump", OneObject, ("Pump.xml", """
            <Object name="Pump">
              <SystemSetting />
              <SystemTools />
              <HandShape handModelPrefab="@SystemTools" />
              <Object name="Cover"> <UIShowHideViaAlpha /> </Object>
            </Object>
            """));
        var mistakes = Errors.Count();
        Open(address);
        // The check looks into templates and references too: SystemTools is refused for the
        // SysMenuManager inside it, both as an element and as the value of a property. The number
        // in brackets is the line in the bundle's XML.
        Assert.Equal([
            "Pump.xml(2): the program has its own SystemSetting; a bundle may not bring one",
            "Pump.xml(3): templates/shell/SystemTools.xml cannot be used: the program has its own SysMenuManager; a bundle may not bring one",
            "Pump.xml(4): SystemTools cannot be used: the program has its own SysMenuManager; a bundle may not bring one"], Errors.Skip(mistakes));
        Assert.Same(settings, SystemSetting.Instance);
        // A refusal leaves out that part alone; the rest of the object opens.
        Assert.Equal(["Cover"], copy!.Children.ToArray().Select(child => child.Name));
    }

    /// <summary>A lesson opens all the same without what is left out.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void OnlyASchoolsBundleBringsWhatIsNotForAuthors(bool isSchools)
    {
        // The same bundle counts as the school's once the static root is the address it is served
        // from.
        if (isSchools) Installation.Current.StaticRoot = Server.Root;
        var address = Serve("Pump", OneObject, ("Pump.xml", """
            <Object name="Pump">
              <AudioUploader /> <AudioSource />
              <LocalAppViewer />
              <HandShape handModelPrefab="@LocalAppViewer" />
            </Object>
            """));
        var mistakes = Errors.Count();
        Open(address);
        Assert.Equal(isSchools ? [] : (string[])[
            "Pump.xml(2): AudioUploader is not for lessons from elsewhere",
            "Pump.xml(3): templates/viewers/LocalAppViewer.xml cannot be used: LocalAppViewer is not for lessons from elsewhere",
            "Pump.xml(4): LocalAppViewer cannot be used: LocalAppViewer is not for lessons from elsewhere"], Errors.Skip(mistakes));
        Assert.NotNull(copy!.Get<Engine.Audio.AudioSource>());
        Assert.Equal((isSchools, isSchools ? 1 : 0), (copy.Get<AudioUploader>() != null, copy.ChildCount));
    }

    /// <summary>It would stand there as the program's, which may do everything.</summary>
    [Fact]
    public void ABundleOpensNothingOfTheProgramsOwn()
    {
        // The listed path is not packed in the bundle but names a template of the program. The
        // loader has to fail instead of falling back to that.
        Open(Serve("Window", "<Asset path=\"templates/viewers/LocalAppViewer.xml\" />"));
        Assert.Null(copy);
        var (scene, problem) = (Engine.Content.SceneLoad.Current, "");
        // Success writes a text as well, so the wait ends either way and a scene that did open
        // shows up as the wrong text.
        Loader.LoadBundleSceneFromStreamingAssetsPath(Serve("Start", "<Scene path=\"scenes/Start.xml\" />"), null, () => problem = "it opened", failed: told => problem = told);
        Until(() => problem != "");
        Assert.Equal(("资源不存在", scene), (problem, Engine.Content.SceneLoad.Current));
    }

    [Fact]
    public void TwoWhoOpenTheSameAtOnceShareTheDownload()
    {
        var address = Serve("Pump", OneObject, ("Pump.xml", "<Object name=\"Pump\" />"));
        var copies = new List<SceneObject?>();
        // Both loads start before either has finished, so the second has to join the first: one
        // HEAD and one GET serve two callbacks, and each gets a copy of its own.
        for (var i = 0; i < 2; i++) Loader.LoadBundleObjFromStreamingAssetsPath(address, copies.Add, Progress.Add, Told.Add);
        Until(() => copies.Count == 2);
        Assert.NotSame(copies[0], copies[1]);
        Assert.Equal(["HEAD all", "GET bytes=0-"], Asked);
    }

    [Theory]
    [InlineData("", null, "加载资源失败")]
    [InlineData("<Asset path=\"sound.wav\" />", null, "加载资源失败")]
    [InlineData("<Scene path=\"Pump.xml\" />", null, "加载资源失败")]
    [InlineData(OneObject, "damaged", "加载资源失败")]
    [InlineData(OneObject, "missing", "获取不到资源文件")]
    public void WhatHoldsNoObjectIsAFailureToldOnce(string list, string? state, string problem)
    {
        var address = Serve("Pump", list, ("Pump.xml", "<Object name=\"Pump\" />"));
        // Without its last 50 bytes the file still arrives but cannot be read, which is told in
        // other words than a file the server does not have.
        if (state == "damaged") File.WriteAllBytes(FileOf("Pump"), File.ReadAllBytes(FileOf("Pump"))[..^50]);
        if (state == "missing") File.Delete(FileOf("Pump"));
        Open(address);
        // Open returns at the first message; the extra second gives a repeated one time to arrive
        // before they are counted.
        Seconds(1);
        Assert.Equal(problem, Assert.Single(Told));
        Assert.Null(copy);
    }

    [Fact]
    public void WhatWasDamagedInTheCacheIsFetchedOnceMoreAndStaysWhereNoServerAnswers()
    {
        var address = Serve("Pump", OneObject, ("Pump.xml", "<Object name=\"Pump\" />"));
        Open(address);
        var (kept, whole) = (AssetInfo.GetSrcCacheUrlIfHave(address), File.ReadAllBytes(FileOf("Pump")));
        // The copy and the loader's entries must go, or the next open could be answered from
        // memory. The zeros keep the file's length, so comparing lengths cannot reveal the damage.
        void Damage()
        {
            copy!.Destroy();
            Loader.dicAssetInfo.Clear();
            File.WriteAllBytes(kept, new byte[whole.Length]);
        }
        Damage();
        Open(address);
        // The sum equals the length only if the kept file again has as many non-zero bytes as the
        // served one. With 500 bytes, 40 of them zero, that is 460 + 40; a file still full of
        // zeros would give 0 + 40.
        Assert.Equal((true, whole.Length), (copy != null, File.ReadAllBytes(kept).Count(value => value != 0) + whole.Count(value => value == 0)));
        Damage();
        // With nothing to fetch from, the damaged file is left in place and the failure is told
        // once.
        Server.Dispose();
        Open(address);
        Assert.Equal(("加载资源失败", true), (Assert.Single(Told), File.Exists(kept)));
    }

    /// <summary>The list and the lesson can be read, and only its room is damaged.</summary>
    [Fact]
    public void WhatIsDamagedInTheMiddleIsFetchedAnewOnce()
    {
        var address = Serve("Pump", OneObject, ("Pump.xml", "<Object name=\"Pump\"> <Room /> </Object>"), ("templates/Room.xml", "<Object name=\"Room\" />"));
        Open(address);
        Assert.NotNull(copy!.Find("Room"));
        var (kept, whole) = (AssetInfo.GetSrcCacheUrlIfHave(address), File.ReadAllBytes(FileOf("Pump")));
        var damaged = whole.ToArray();
        // The name is 18 bytes long, so the eight overwritten bytes begin 4 bytes behind its end.
        // The file keeps its length.
        damaged.AsSpan(whole.AsSpan().IndexOf("templates/Room.xml"u8) + 22, 8).Fill(0xFF);
        File.WriteAllBytes(kept, damaged);
        copy.Destroy();
        Loader.dicAssetInfo.Clear();
        Open(address);
        // Its parts are read when the rest stands already.
        copy!.Destroy();
        // The open before had to replace the kept file while the object stood already; this one
        // reads the replacement and so must find the room.
        Open(address);
        Assert.NotNull(copy!.Find("Room"));
        Assert.Equal(whole, File.ReadAllBytes(kept));
    }

    [Fact]
    public void AFileOfThisMachineNeedsNoServer()
    {
        Serve("Pump", OneObject, ("Pump.xml", "<Object name=\"Pump\" />"));
        Open(FileOf("Pump").Replace('/', '\\'));
        Assert.Equal("Pump", copy!.Name);
        Assert.Empty(Server.Calls);
        // An empty path is not a failure: the callback gets null before the call returns.
        Loader.LoadBundleObjFromStreamingAssetsPath("", none => Told.Add($"{none == null}"));
        Assert.Equal(["True"], Told);
    }

    /// <summary>A course that was packed into its own folder showed rooms without what their lessons borrow.</summary>
    [Fact]
    public void OfALessonThatWasPackedIntoItsOwnFolderOnlyTheAuthorSeesWhatHeWorksOn()
    {
        Serve("Pump", OneObject, ("Pump.xml", "<Object name=\"Packed\" />"));
        var source = Path.Combine(Folder, "source", "Pump[cuss]");
        Launch.Current.AuthorsFolder = "";
        Open(source);
        Assert.Equal("Packed", copy!.Name);
        // The target is the parent folder, so the bundle lands in the source folder, beside the
        // loose files it was made from.
        Packer.Pack(source, Path.GetDirectoryName(source)!);
        // The loose file changes only after packing, so the object's name tells which of the two
        // was read. The bundle wins until AuthorsFolder names this folder.
        File.WriteAllText(Path.Combine(source, "Pump.xml"), "<Object name=\"Draft\" />");
        Open(source);
        Assert.Equal("Packed", copy!.Name);
        Launch.Current.AuthorsFolder = source;
        Open(source);
        Assert.Equal("Draft", copy!.Name);
    }

    [Fact]
    public void WhoseDiskIsFullReadsWhatMakesRoom()
    {
        var address = Serve("Pump", OneObject, ("Pump.xml", "<Object name=\"Pump\" />"));
        // HEAD announces 2^60 bytes, more than the disk has free, so the load must end with the
        // advice on making room.
        Server.On("/Pump[cuss]/Windows/Pump.cuss").For("HEAD").Length(1L << 60);
        Open(address);
        Assert.Equal(["磁盘空间不足，可以在“设置”里清除缓存"], Told);
    }

    [Fact]
    public void InsideAWebPageNothingIsKept()
    {
        Platform.IsWebBuild = true;
        var address = Serve("Pump", OneObject, ("Pump.xml", "<Object name=\"Pump\" />"));
        Open(address);
        Assert.Equal("Pump", copy!.Name);
        Open(Server.Root + "nothing[cuss]");
        Assert.Equal(["uwr.error : 服务器上没有该文件"], Told);
        Assert.Empty(Directory.GetFiles(SystemSetting.cacheDir));
    }

    [Fact]
    public void MaterialsAndLinesOfOlderContentAreBroughtUpToDate()
    {
        static (string, string) Material(string name, string shader) => ($"materials/{name}.xml", $"<Material shader=\"{shader}\" color=\"1 0 0\" />");
        var address = Serve("Old", "<Asset path=\"Old.xml\" />",
            ("Old.xml", """
                <Object name="Old" scale="2">
                  <Object name="Opaque"> <MeshRenderer mesh="box" material="metal" /> </Object>
                  <Object name="Gloss"> <MeshRenderer mesh="box" material="gloss" /> </Object>
                  <Object name="New"> <MeshRenderer mesh="box" material="new" /> </Object>
                  <Object name="Line"> <LineRenderer WidthFactor="0.5" /> </Object>
                  <Object name="Eye"> <Camera /> </Object>
                </Object>
                """),
            Material("metal", "Standard"), Material("gloss", "Standard (Specular setup)"), Material("new", "Universal Render Pipeline/Unlit"));
        var shaderWhenTold = "";
        // The callback comes before the upgrade: the shader read at that moment is still the old
        // one, while the material is Lit once the wait has ended.
        Loader.LoadBundleObjFromStreamingAssetsPath(address, made => shaderWhenTold = MaterialOf(copy = made, "Opaque").Shader.Name);
        Until(() => copy != null);
        Assert.Equal("Standard", shaderWhenTold);
        Assert.Equal((Shader.Lit, new Color(1, 0, 0), -1), (MaterialOf(copy, "Opaque").Shader, MaterialOf(copy, "Opaque").GetColor("_BaseColor"), MaterialOf(copy, "Opaque").RenderQueue));
        Assert.True(MaterialOf(copy, "Gloss").IsKeywordEnabled("_SPECULAR_SETUP"));
        Assert.Equal(Shader.Unlit, MaterialOf(copy, "New").Shader);
        Assert.False(copy!.Find("Eye")!.Get<Camera>()!.Enabled);

        // Opening more content keeps the first keeper, and the width that it knows.
        copy.LocalScale *= 3;
        Frames();
        Open(address);
        var lines = Loader.Owner.GetAllBelow<LineRenderer>();
        // The first line was loaded below scale 2 with width 0.5. Tripling the scale gives 0.5 * 3
        // = 1.5, so the width follows the change since loading and not the scale itself. The
        // second copy has just been loaded and keeps 0.5.
        Assert.Equal([1.5f, 0.5f], lines.Select(line => line.WidthFactor));
        Assert.All(lines, line => Assert.Single(line.Owner.GetAll<LineRendererScaler>()));
    }

    /// <summary>
    /// With Standard, a blended material becomes a cut-out one, and the queue of 2100 set below
    /// gives way to -1 or 2450. The specular shader keeps its queue, and its premultiplied
    /// materials become transparent, which is surface 1.
    /// </summary>
    [Theory]
    [InlineData("Standard", "", false, 0, -1)]
    [InlineData("Standard", "_ALPHATEST_ON", true, 0, 2450)]
    [InlineData("Standard", "_ALPHABLEND_ON", true, 0, 2450)]
    [InlineData("Standard (Specular setup)", "_ALPHATEST_ON", true, 0, 2100)]
    [InlineData("Standard (Specular setup)", "_ALPHAPREMULTIPLY_ON", false, 1, 2100)]
    public void EachWayToBeSeeThroughHasItsCounterpart(string shader, string keyword, bool cutOut, int surface, int queue)
    {
        var material = new Material(Shader.Find(shader)) { RenderQueue = 2100 };
        if (keyword != "") material.EnableKeyword(keyword);
        var box = new SceneObject("Box").Add<MeshRenderer>(renderer => renderer.SharedMaterial = material);
        RenderManager.Instance!.UpdateChildrenRendererToURPMaterial(box.Owner);
        Assert.Equal((Shader.Lit, cutOut ? 1 : 0, surface, queue),
            (material.Shader, material.GetInt("_AlphaClip"), material.GetInt("_Surface"), material.RenderQueue));
        Assert.Equal(cutOut, material.IsKeywordEnabled("_ALPHATEST_ON"));
        Assert.False(material.IsKeywordEnabled("_ALPHABLEND_ON"));
    }

    [Fact]
    public void ContentIsJudgedByItsFirstSurface()
    {
        static SceneObject Part(string shader, SceneObject? parent)
        {
            var part = new SceneObject(shader, parent);
            part.Add<MeshRenderer>(renderer => renderer.SharedMaterial = new Material(Shader.Find(shader)));
            return part;
        }

        var root = new SceneObject("Root");
        Assert.False(RenderManager.IsURPMaterial(root));
        var first = Part("Standard", root);
        Part(Shader.Lit.Name, root);
        Assert.False(RenderManager.IsURPMaterial(root));
        // The Lit sibling behind the first child changed nothing, but a Lit part below that child
        // does, though the child itself is still Standard: what lies deeper is judged before its
        // parent.
        Part(Shader.Lit.Name, first);
        Assert.True(RenderManager.IsURPMaterial(root));
    }

    [Fact]
    public void TheLengthOfAFileIsFoundOutInThreeWays()
    {
        File.WriteAllBytes(Path.Combine(Folder, "a"), new byte[2500]);
        var address = Server.Root + "a";
        long Length()
        {
            // -2 means that no answer has come yet, since -1 is itself an answer: the length could
            // not be found.
            var length = -2L;
            Loader.StartRoutine(FileDownloader.GetRemoteFileSize(address, found => length = found));
            Until(() => length != -2);
            return length;
        }

        Assert.Equal(2500, Length());
        Server.On("/a").For("HEAD").Length(null);
        Assert.Equal(2500, Length());
        Server.On("/a").For("GET").IgnoreRange();
        Assert.Equal(2500, Length());
        // A way is tried only when the one before gave no length: HEAD, then a request for a
        // single byte, then a plain GET. Each call begins again with HEAD, which makes 1 + 2 + 3 =
        // 6 requests.
        Assert.Equal(["HEAD all", "HEAD all", "GET bytes=0-0", "HEAD all", "GET bytes=0-0", "GET all"], Asked);
        Server.On("/a").Answer(404);
        Assert.Equal(-1, Length());
    }

    [Fact]
    public void ADownloadGoesOnWhereItWasAndTellsItsEndOnce()
    {
        File.WriteAllBytes(Path.Combine(Folder, "a"), [.. Enumerable.Range(0, 2500).Select(number => (byte)number)]);
        var path = Path.Combine(Folder, "own", "a");
        var downloader = ResManager.fileDownloader;
        downloader.loadedBytes = 1000;
        void Fetch(string name)
        {
            // Told only grows, so the wait is for one message more than before, be it success or
            // failure.
            var ends = Told.Count;
            Loader.StartRoutine(downloader.DownLoadRemotePackage(Server.Root + name, path, () => Told.Add("done"), Progress.Add, Told.Add));
            Until(() => Told.Count > ends);
        }

        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllBytes(path, File.ReadAllBytes(Path.Combine(Folder, "a"))[..700]);
        var share = 0f;
        Loader.StartRoutine(downloader.CheckUnloadedRemotePackage(Server.Root + "a", path, this, (found, _, me) => share = me == this ? found : -1));
        Until(() => share != 0);
        // 700 of 2500 bytes are there, and 700 / 2500 = 0.28.
        Assert.Equal(0.28f, share);
        Fetch("a");
        Fetch("a");
        Fetch("b");
        Assert.Equal(["done", "done", "获取不到资源文件"], Told);
        Assert.Equal(File.ReadAllBytes(Path.Combine(Folder, "a")), File.ReadAllBytes(path));
        // The first fetch goes on at 700 and, in pieces of 1000, at 1700. The second finds the
        // file complete and asks for no bytes. The third fails and leaves the finished file at the
        // same path untouched.
        Assert.Equal(["GET bytes=700-", "GET bytes=1700-"], Asked.Where(call => call.StartsWith("GET")));
        Assert.Equal(1, Progress[^1]);
        Assert.False(downloader.loading);
    }

    private static Material MaterialOf(SceneObject? root, string name) => root!.Find(name)!.Get<MeshRenderer>()!.SharedMaterial;
}
