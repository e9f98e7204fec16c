using Engine.Animation;
using Engine.Content;
using Engine.Rendering;
using Engine.Scenes;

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
}
