/*
 * Tests how scenes written in XML become live objects: values, references, templates, layers,
 * events, error messages, copying and replacing the current scene. The tests write their XML into
 * a temporary content folder, start a load or read the store, step frames until it is done, then
 * look the objects up in World and compare them. SampleStep and SampleSwitch are components made
 * for this, with fields of many types for the XML to fill. World, SceneLoad and Store are reached
 * statically, so what one Open leaves behind is there for the next one in the same test. The long
 * Sample text feeds three tests: the full check, the copy and the random damage.
 */
using System.Numerics;
using Engine.Base;
using Engine.Content;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Tests.Content;

public interface ISwitch
{
    void Turn(bool on);
}

/// <summary>
/// A field's initial value is what a scene gets when its XML does not mention the field, so the
/// defaults here are part of what the tests expect: Hint.score stays 1 for the second hint of
/// Sample.
/// </summary>
public class SampleStep : Component
{
    public enum Kind { Plain, Scored }

    public class Hint
    {
        public string text = "";
        public float score = 1;
        public List<string> options = [];
        public TextAsset? more;
        public SceneObject? at;
    }

    public string title = "untitled";
    public int count = 3;
    public Kind kind;
    public Vector3 place;
    public Color tint = Color.White;
    public LayerMask mask;
    public float[] numbers = [];
    public SceneObject? lamp;
    public ISwitch? power;
    public SampleStep? second;
    public List<SampleStep?> next = [];
    public List<Hint> hints = [];
    public List<List<int>> table = [];
    public SceneEvent done = new();
    public SceneEvent<bool> switched = new();
    /// <summary>
    /// Private, yet the attribute secret="4" reaches it because of [Authored]; the tests read the
    /// result through Secret.
    /// </summary>
    [Authored] private float secret = 1;
    public float Secret => secret;
    /// <summary>
    /// Logs wake-ups and calls of Say in order, so index 0 is the wake-up and later entries come
    /// from events. A copy must start with a log of its own: the copy test expects exactly one
    /// entry in it.
    /// </summary>
    public readonly List<string> Woken = [];

    public void Say(string text) => Woken.Add(text);
    /// <summary>
    /// Writes down what is already filled in at wake-up. "Lamp 2" means that the reference and both
    /// hints were there before OnWake ran; a wake-up that came too early would log " 0".
    /// </summary>
    protected internal override void OnWake() => Woken.Add($"{(lamp == null ? "" : lamp.Name)} {hints.Count}");
}

public class SampleSwitch : Component, ISwitch
{
    public bool on;
    public void Turn(bool value) => on = value;
}

public class SceneFileTests : EngineTest
{
    /// <summary>
    /// xUnit makes a new instance of the class for each test case, so no case sees the files of
    /// another.
    /// </summary>
    private readonly ContentFolder folder = new();

    /// <summary>
    /// The base class is disposed while the folder still exists; the folder goes last.
    /// </summary>
    public override void Dispose()
    {
        base.Dispose();
        folder.Dispose();
    }

    /// <summary>
    /// Puts the scene into the folder as a.xml beside the extra files and returns once the load is
    /// done. A failed load counts as done too, so a caller that expects success has to check Errors
    /// or the objects itself.
    /// </summary>
    private void Open(string scene, params (string, string)[] more)
    {
        var load = SceneLoad.Start(folder.Source([("a.xml", scene), .. more]), "a.xml");
        while (!load.IsDone)
        {
            // The pause gives other threads time, and stepping frames lets the load move on;
            // without the frames a load that finishes on the main thread would wait for ever.
            Thread.Sleep(1);
            Frames();
        }
    }

    [Fact]
    public void OfTwoScenesOnTheirWayTheLastOneArrives()
    {
        var source = folder.Source(("a.xml", "<Scene> <Object name=\"A\" /> </Scene>"), ("b.xml", "<Scene> <Object name=\"B\" /> </Scene>"));
        // Both loads start before a frame is stepped, so the second overtakes the first. The first
        // must end as failed rather than hang, and must leave no object behind: A is not found and
        // B is the first root.
        var (first, second) = (SceneLoad.Start(source, "a.xml"), SceneLoad.Start(source, "b.xml"));
        Until(() => first.IsDone && second.IsDone);
        Assert.Equal((true, false, "b.xml"), (first.Failed, second.Failed, SceneLoad.Current));
        Assert.Equal((null, "B"), (World.Find("A")?.Name, World.Roots[0].Name));
    }

    [Fact]
    public void ALayerHoldsForAllBelowUnlessTheySayAnother()
    {
        // "Ignore Raycast" is layer 2 and "UI" is layer 5. Table hands 2 down to Cup and through
        // the template to Lamp and Bulb, while Hint, inside the template, and Sign, in the scene,
        // name 5 themselves.
        var source = folder.Source(("templates/Lamp.xml", "<Object name=\"Lamp\"> <Object name=\"Bulb\" /> <Object name=\"Hint\" layer=\"UI\" /> </Object>"),
            ("a.xml", "<Scene> <Object name=\"Table\" layer=\"Ignore Raycast\"> <Object name=\"Cup\" /> <Lamp /> <Object name=\"Sign\" layer=\"UI\" /> </Object> </Scene>"));
        var load = SceneLoad.Start(source, "a.xml");
        Until(() => load.IsDone);
        Assert.Equal([2, 2, 2, 2, 5, 5], new[] { "Table", "Cup", "Lamp", "Bulb", "Hint", "Sign" }.Select(name => World.Find(name)!.Layer));
    }

    [Theory]
    [InlineData("../Lamp; ../Lamp;", 2, 0)]
    [InlineData(";;../Lamp", 3, 2)]
    [InlineData("", 0, -1)]
    public void APlaceLeftEmptyAmongReferencesCounts(string next, int places, int lamp)
    {
        // The list holds SampleStep components, so the path to the object Lamp is resolved to the
        // component on it. A semicolon ends a place: "../Lamp; ../Lamp;" gives two and no third,
        // ";;../Lamp" gives two nulls and then the lamp at index 2, and an empty text gives no
        // place at all, hence -1 from FindIndex.
        Open($"""<Scene> <Object name="A"> <SampleStep next="{next}" /> </Object> <Object name="Lamp"> <SampleStep /> </Object> </Scene>""");
        var found = World.Find("A")!.Get<SampleStep>()!.next;
        Assert.Equal((places, lamp), (found.Count, found.FindIndex(step => step != null)));
        Assert.Empty(Errors);
    }

    /// <summary>
    /// Changing this text touches several tests. The copy test finds the piece /Lamp" secret in it
    /// by plain replacement, so next must stay directly before secret and end with that path.
    /// </summary>
    private const string Sample = """
        <Scene>
          <Object name="Bench (1)" at="0 0.9 0" turn="0 90 0" scale="2" layer="Ignore Raycast" tag="x">
            <SampleStep title="拆下泵盖" count="5" kind="Scored" place="1 2 3" tint="#FF000080" mask="Default, UI" numbers="1; 2.5"
                        lamp="../Lamp" power="../Lamp" second=".:2" next="#last; /Lamp" secret="4">
              <hints>
                <Hint text="first" score="2" at="../Lamp"> <options> <Item>a</Item> <Item>b;c</Item> </options> </Hint>
                <Hint>
                  <text>
                    two
                      lines
                  </text>
                </Hint>
              </hints>
              <table> <Row> <Item>1</Item> <Item>2</Item> </Row> <Row /> </table>
              <done>
                <Call target="../Lamp" member="SetActive" value="false" />
                <Call member="Say" value="7" />
              </done>
              <switched> <Call target="../Lamp" member="Turn" pass="true" /> </switched>
            </SampleStep>
            <SampleStep id="last" title="second" />
          </Object>
          <Object name="Lamp"> <SampleSwitch /> <SampleStep title="lamp's" /> </Object>
        </Scene>
        """;

    [Fact]
    public void ASceneSaysEverythingAnAuthorNeeds()
    {
        Open(Sample);
        Assert.Empty(Errors);
        var bench = World.Find("Bench (1)")!;
        var step = bench.Get<SampleStep>()!;
        // A single number for a vector fills all three parts: scale="2" becomes (2, 2, 2).
        Assert.Equal((new Vector3(0, 0.9f, 0), new Vector3(0, 90, 0), new Vector3(2), 2, "x"),
            (bench.LocalPosition, bench.LocalEuler, bench.LocalScale, bench.Layer, bench.Tag));
        Assert.Equal(("拆下泵盖", 5, SampleStep.Kind.Scored, new Vector3(1, 2, 3), 4f), (step.title, step.count, step.kind, step.place, step.Secret));
        // The last two hex digits of the tint are its alpha: 80 is 128 of 255. The mask has one
        // bit for each layer named: Default is layer 0 and gives 1, UI is layer 5 and gives 32.
        Assert.Equal((new Color(1, 0, 0, 128 / 255f), 1 | 32), (step.tint, (int)step.mask));
        Assert.Equal([1, 2.5f], step.numbers);
        // ".:2" means the second SampleStep on the object itself, counted from one.
        Assert.Equal(("Lamp", "second"), (step.lamp!.Name, step.second!.title));
        // Two ways to point: "#last" finds the component by its id, "/Lamp" starts at the top of
        // the scene instead of at the bench.
        Assert.Equal(["second", "lamp's"], step.next.Select(next => next!.title));
        // A semicolon separates values in an attribute, but inside an Item it is plain text, so
        // "b;c" stays one option.
        Assert.Equal(["a", "b;c"], step.hints[0].options);
        // Text in an element loses its surrounding blank lines and the indentation its lines
        // share; the two extra blanks before "lines" remain.
        Assert.Equal(("two\n  lines", 1f, step.lamp), (step.hints[1].text, step.hints[1].score, step.hints[0].at));
        Assert.Equal([1, 2], step.table[0]);
        Assert.Equal("Lamp 2", step.Woken.Single());
        // pass="true" hands the event's own argument on to Turn, where a Call with value sends
        // that fixed value instead.
        step.switched.Invoke(true);
        Assert.True(step.lamp.Get<SampleSwitch>()!.on);
        // Runs both calls: SetActive(false) on the lamp, then Say on the step itself, since that
        // Call names no target. The 7 arrives as text because Say takes a string.
        step.done.Invoke();
        Assert.Equal(("7", false), (step.Woken[1], step.lamp.Active));
    }

    [Fact]
    public void ACopyIsIndependentAndPointsIntoItself()
    {
        // Wraps the sample in one object All that can be copied as a whole. The path from the top
        // has to grow with it, from /Lamp to /All/Lamp, or it would find nothing.
        Open($"<Scene><Object name=\"All\">{Sample.Replace("<Scene>", "").Replace("</Scene>", "").Replace("/Lamp\" secret", "/All/Lamp\" secret")}</Object></Scene>");
        Assert.Empty(Errors);
        var all = World.Find("All")!;
        var step = all.GetBelow<SampleStep>()!;
        step.title = "changed";
        // Would go off at twin.done.Invoke() below if the copy had taken it along. The calls
        // written in the XML must be copied, though, for they switch the twin's lamp off.
        step.done.Add(() => throw new InvalidOperationException("listeners added in code stay behind"));
        var copy = all.Copy();
        var twin = copy.GetBelow<SampleStep>()!;
        Assert.Equal(("changed", "Lamp 2", 4f), (twin.title, twin.Woken.Single(), twin.Secret));
        // References that pointed inside the source now point to the matching objects inside the
        // copy: as a field, within a nested Hint and as a list element.
        Assert.True(twin.lamp!.IsAtOrBelow(copy) && twin.hints[0].at == twin.lamp && twin.next[1]!.Owner == twin.lamp);
        // Clears the copy's list and fires its event; the source must keep its two options and its
        // lit lamp, which shows that neither lists nor targets are shared.
        twin.hints[0].options.Clear();
        twin.done.Invoke();
        Assert.Equal((true, false, 2), (step.lamp!.Active, twin.lamp.Active, step.hints[0].options.Count));
        // The source is also the parent here, so the copy lands inside what is being copied and
        // the copying still has to come to an end.
        Assert.Equal(all.Copy(all).Parent, all);
        Assert.Empty(Errors);
    }

    [Fact]
    public void TemplatesAreFilledFromOutside()
    {
        // Card is found by name although it lies in a subfolder. Publish makes the attribute hint
        // set the title of Body/Note, title goes straight to the step on the outermost object, Set
        // reaches into Icon, and the child Extra is put under Body because of children="Body".
        Open("""
            <Scene>
              <Card name="A" title="hello" hint="from outside"> <Set path="Icon" active="false"> <SampleSwitch on="true" /> </Set> <Object name="Extra" /> </Card>
              <Card name="B" />
            </Scene>
            """,
            ("templates/ui/Card.xml", """
            <Template children="Body">
              <Publish name="hint" path="Body/Note" field="title" />
              <Object name="Card"> <SampleStep title="card" second="Body/Note" /> <Object name="Icon"> <SampleSwitch /> </Object> <Object name="Body"> <Note /> </Object> </Object>
            </Template>
            """),
            ("templates/Note.xml", "<Object name=\"Note\"> <SampleStep title=\"note\" /> </Object>"));
        Assert.Empty(Errors);
        SceneObject a = World.Find("A")!, b = World.Find("B")!;
        Assert.Equal(("hello", "from outside"), (a.Get<SampleStep>()!.title, a.Get<SampleStep>()!.second!.title));
        // The second card is given nothing but a name and keeps the template's values, so filling
        // in the first has not altered the template.
        Assert.Equal(("card", "note"), (b.Get<SampleStep>()!.title, b.Get<SampleStep>()!.second!.title));
        Assert.True(!a.Find("Icon")!.Active && a.Find("Icon")!.Get<SampleSwitch>()!.on && a.Find("Body/Extra") != null);
        Assert.True(b.Find("Icon")!.Active);
        // Each of the two cards has one step on itself and one on its Note.
        Assert.Equal(4, World.All<SampleStep>(inactiveToo: true).Count);
    }

    [Theory]
    [InlineData("<SampelStep />", "a.xml(3): there is no component or template SampelStep; did you mean SampleStep?")]
    [InlineData("<SampleStep tilte=\"x\" />", "a.xml(3): SampleStep has no tilte; did you mean title?")]
    [InlineData("<SampleStep count=\"many\" />", "a.xml(3): \"many\" is not a whole number")]
    [InlineData("<SampleStep lamp=\"../Lapm\" />", "a.xml(3): there is no object ../Lapm from Broken; did you mean ../Lamp?")]
    [InlineData("<SampleStep second=\"../Lamp\" />", "a.xml(3): Lamp has no SampleStep")]
    [InlineData("<SampleStep lamp=\"#nobody\" />", "a.xml(3): nothing here has the id nobody")]
    [InlineData("<SampleStep><done><Call target=\"../Lamp\" member=\"SetActiv\" value=\"true\" /></done></SampleStep>", "a.xml(3): ../Lamp has no public method or property SetActiv; did you mean SetActive?")]
    [InlineData("<Object nmae=\"x\" />", "a.xml(3): Object has no nmae; did you mean name?")]
    [InlineData("<SampleStep next=\"../Lapm\" />", "a.xml(3): there is no object ../Lapm from Broken; did you mean ../Lamp?")]
    [InlineData("<SampleStep><next><Item>../Lapm</Item></next></SampleStep>", "a.xml(3): there is no object ../Lapm from Broken; did you mean ../Lamp?")]
    [InlineData("<SampleStep><next><Item target=\"../Lapm\" /></next></SampleStep>", "a.xml(3): Item has no target; what it means is its text or its value")]
    [InlineData("<MeshRenderer material=\"stel\" />", "a.xml(3): there is no stel; did you mean steel?")]
    [InlineData("<MeshRenderer><materials><Item>stel</Item></materials></MeshRenderer>", "a.xml(3): there is no stel; did you mean steel?")]
    [InlineData("<Object layer=\"Ignore Raycas\" />", "a.xml(3): there is no layer Ignore Raycas; did you mean Ignore Raycast?")]
    [InlineData("<SampleStep mask=\"Default, Ul\" />", "a.xml(3): \"Default, Ul\" is not names of layers; did you mean UI?")]
    [InlineData("<SampleStep kind=\"Scord\" />", "a.xml(3): \"Scord\" is not one of Plain, Scored; did you mean Scored?")]
    [InlineData("<Interface.Label style=\"headin\" />", "a.xml(3): Style of Label refused its value: there is no text style headin; did you mean heading?")]
    [InlineData("<Sign captoin=\"x\" />", "a.xml(3): Sign has no captoin; did you mean caption?")]
    [InlineData("<Loop />", "templates/Other.xml(1): templates/Loop.xml cannot be used: it contains itself")]
    [InlineData("<Object>", "a.xml(2): Object is opened here and not closed")]
    [InlineData(" <Object>\n  <Object>\n </Object>", "a.xml(4): Object is opened here and not closed")]
    [InlineData("<MeshRenderer mesh=\"pmp.glb#Lid\" />", "a.xml(3): there is no pmp.glb here; a model of another folder is borrowed in bundle.xml")]
    [InlineData("<SampleStep zzzzzzzz=\"x\" />", "a.xml(3): SampleStep has no zzzzzzzz. There are: ")]
    public void AMistakeGivesOneClearLineAndTheRestLoads(string mistake, string message)
    {
        Open($"<Scene>\n<Object name=\"Lamp\"><SampleSwitch /></Object><Object name=\"Broken\">\n{mistake}\n</Object><Object name=\"Last\" /></Scene>",
            ("templates/Loop.xml", "<Object><Other /></Object>"), ("templates/Other.xml", "<Object><Loop /></Object>"), ("materials/steel.xml", "<Material />"),
            ("templates/Sign.xml", "<Template><Publish name=\"caption\" field=\"title\" /><Object name=\"Sign\"><SampleStep /></Object></Template>"));
        // Compares just the beginning, because the message for zzzzzzzz goes on to list the
        // members there are.
        Assert.StartsWith(message, LogLines.Last(line => line.Level == LogLevel.Error).Text);
        // An unclosed <Object> makes the text invalid XML, so Last is not expected there; after
        // the other mistakes it must still load.
        if (!mistake.Contains("<Object>")) Assert.NotNull(World.Find("Last"));
        Assert.Single(Errors);
    }

    [Fact]
    public void ASceneReplacesAllButWhatSurvives()
    {
        Open("<Scene><Object name=\"[Base]\" survives=\"true\" /><Object name=\"Old\" /><Object name=\"Kept\" under=\"[Base]\"><SampleStep /></Object></Scene>");
        // Old goes. Kept stays because it hangs under the surviving [Base], and Window finds that
        // same [Base] although this scene does not contain it.
        Open("<Scene><Object name=\"New\" /><Object name=\"Window\" under=\"[Base]\" /></Scene>");
        Assert.Equal(["[Base]", "New"], World.Roots.ToArray().Select(root => root.Name));
        Assert.Equal(["Kept", "Window"], World.Find("[Base]")!.Children.ToArray().Select(child => child.Name));
        // A scene that cannot be read must leave the present one standing.
        Open("<Broken");
        Assert.NotNull(World.Find("New"));
    }

    [Fact]
    public void WhatASceneIsMadeOfIsThereBeforeItOpens()
    {
        var own = folder.Source(("a.xml", "<Scene><Outer /></Scene>"), ("templates/Outer.xml", "<Object name=\"Outer\"><Inner /></Object>"), ("templates/Inner.xml", "<Object name=\"Inner\" />")).Name;
        Store.Open(own);
        // The component is there to run the routine. Inner is named only inside Outer, so
        // preparing has to follow templates into templates.
        var preparing = new SceneObject("Page").Add<SampleStep>().StartRoutine(Store.Prepare("a.xml"));
        Until(() => preparing.IsDone);
        // With the template files gone, the Add below can succeed only from what Prepare has
        // already read.
        Directory.Delete(Path.Combine(own, "templates"), recursive: true);
        Assert.Equal("Inner", SceneLoad.Add(Store.Source, "a.xml")[0].Child(0).Name);
    }

    [Fact]
    public void RandomlyDamagedScenesNeverEndTheProgram()
    {
        // The fixed seed makes the same damage on each run, so a failure can be repeated.
        var random = new Random(1);
        for (var i = 0; i < 2000; i++)
        {
            var text = Sample.ToCharArray().ToList();
            // One to five damages, since the upper bound is excluded. Each cuts out up to 19
            // characters or inserts as many from the undamaged sample, which often leaves valid
            // XML with odd contents.
            for (var damage = random.Next(1, 6); damage > 0; damage--)
            {
                var at = random.Next(text.Count);
                if (random.Next(2) == 0) text.RemoveRange(at, Math.Min(random.Next(1, 20), text.Count - at));
                else text.InsertRange(at, Sample.Skip(random.Next(Sample.Length)).Take(random.Next(1, 20)));
            }
            var source = new ZipSource("damaged.zip", Zip(string.Concat(text)));
            // Read gives null for a text it cannot use, and such a round places nothing. An
            // exception that gets out here fails the test; logged errors are allowed.
            if (SceneFile.Read(source, "a.xml") is { } file) SceneLoad.Place(file);
            // Walks over a snapshot, because destroying a root changes the list of roots.
            foreach (var root in World.Roots.ToArray()) root.Destroy();
            if (i % 100 == 0) Frames();
        }
        // Lets a last frame pass before counting, so that objects destroyed since the previous one
        // are finished with.
        Frames();
        Assert.Equal(0, World.ObjectCount);
    }

    private static byte[] Zip(string scene)
    {
        var bytes = new MemoryStream();
        // Both must be closed before the bytes are taken: the writer to flush the entry, the
        // archive because it writes its directory on closing. ToArray still works on the closed
        // stream.
        using (var zip = new System.IO.Compression.ZipArchive(bytes, System.IO.Compression.ZipArchiveMode.Create))
        using (var entry = new StreamWriter(zip.CreateEntry("a.xml").Open())) entry.Write(scene);
        return bytes.ToArray();
    }
}
