/*
 * Loads scenes that take their objects from GLB files, and checks the objects and their movements
 * after some simulated time. Each test writes a scene with folder.Source, puts the model beside
 * it, starts a SceneLoad and calls Frames until it is done; Seconds then lets the clips run. The
 * model must lie in the directory before the load starts, and Dispose deletes the directory.
 */
using System.Numerics;
using Engine.Animation;
using Engine.Content;
using Engine.Rendering;
using Engine.Scenes;
using SharpGLTF.Schema2;

namespace Engine.Tests.Content.Models;

public class ModelSceneTests : EngineTest
{
    private readonly ContentFolder folder = new();

    public override void Dispose()
    {
        base.Dispose();
        folder.Dispose();
    }

    [Fact]
    public void AWholeModelStandsInASceneAndPlaysItsClips()
    {
        var source = folder.Source(("a.xml", """
            <Scene>
              <Object name="Desk" from="titration.glb" at="0 0.9 0" clip="titration.glb#BaseTapOpen" playOnStart="true">
                <Set path="Drop" active="true" />
              </Object>
              <Object name="Spare" from="titration.glb#Flask" at="1 0 0" />
            </Scene>
            """));
        File.Copy(Path.Combine(ModelTests.Folder, "titration.glb"), Path.Combine(source.Name, "titration.glb"));
        var load = SceneLoad.Start(new FolderSource(source.Name), "a.xml");
        while (!load.IsDone)
        {
            Thread.Sleep(1);
            Frames();
        }
        Assert.Empty(LogLines);
        var desk = World.Find("Desk")!;
        // Set reaches the one part it names: FlaskPink, which is hidden in the model, stays
        // inactive.
        Assert.True(desk.Find("Drop")!.Active);
        Assert.False(desk.Find("Flask/FlaskPink")!.Active);
        Assert.True(desk.GetAllBelow<MeshRenderer>().Count > 80);
        var spare = World.Find("Spare")!;
        Assert.Equal(new(1, 0, 0), spare.LocalPosition);
        Assert.NotNull(spare.GetBelow<MeshRenderer>());

        var tap = desk.Find("BaseBurette/BaseBuretteTap")!;
        Seconds(1);
        Assert.Equal(90, MathF.Abs(Angles.ToEuler(tap.LocalRotation).X), 0.5f);
        desk.Get<ClipPlayer>()!.Play("PhMeterOff");
        Seconds(3);
        Assert.False(desk.Get<ClipPlayer>()!.IsPlaying);
        Assert.Empty(LogLines);
    }
    /// <summary>Many programs call all bolts of a machine alike, and some drawings have parts called "1/2". Only the first bolt moved, to the place of the last.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void PartsThatAreCalledAlikeMoveEachByItself(bool inMachine)
    {
        var model = ModelRoot.CreateModel();
        // The same children are expected below All in both cases, so a single root like Machine
        // has to be taken up into the object itself.
        IVisualNodeContainer machine = inMachine ? model.UseScene(0).CreateNode("Machine") : model.UseScene(0);
        var open = model.CreateAnimation("Open");
        // Named entries get a Side of their own, empty ones become a Bolt directly below machine.
        // Each rises to 1 + index within a second, so its height tells whose track moved it:
        // "1/2", at index 2, ends at 3.
        foreach (var (index, name) in ((string[])["Bolt", "Bolt", "1/2", "Bolt", "", ""]).Index())
            open.CreateTranslationChannel(name.Length > 0 ? machine.CreateNode("Side").CreateNode(name) : machine.CreateNode("Bolt"), new Dictionary<float, Vector3> { [0] = default, [1] = new(0, 1 + index, 0) });
        // No track moves this node, so it must stay at height 0. The tag meant for "Bolt (1)" has
        // to land here, on the seventh child, and not on the second of the Bolts before it.
        machine.CreateNode("Bolt (1)");
        var source = folder.Source(("a.xml", """<Scene> <Object name="All" from="a.glb" clip="a.glb#Open" playOnStart="true"> <Set path="Side/1/2" tag="Half" /> <Set path="Bolt (1)" tag="Last" /> </Object> </Scene>"""));
        model.SaveGLB(Path.Combine(source.Name, "a.glb"));
        var load = SceneLoad.Start(new FolderSource(source.Name), "a.xml");
        while (!load.IsDone)
        {
            Thread.Sleep(1);
            Frames();
        }
        Seconds(2);
        var all = World.Find("All")!;
        Assert.Equal([1, 2, 3, 4, 5, 6, 0], all.Children.ToArray().Select(static part => (part.ChildCount > 0 ? part.Child(0) : part).LocalPosition.Y));
        Assert.Equal(("Half", "Last"), (all.Child(2).Child(0).Tag, all.Child(6).Tag));
        Assert.Empty(LogLines);
    }
}
