using Engine.Rendering;
using Engine.Scenes;
using Player.CourseModel;
using Player.Hub;
using Player.Tests.Missions;
using RARadiz;

namespace Player.Tests.Hub;

public sealed class ResourceHostTests : MissionTest
{
    [Fact]
    public void TheSideFileComesBeforeTheWindows()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        try
        {
            File.WriteAllText(folder + "/titration.xml", "<interAniSrc><commonMissionSrc nameOfMission=\"考核\" /></interAniSrc>");
            var mission = Mission(strict: true, ["a"]);
            var host = ResourceHost.Show(mission.Owner, sideFile: SideFilePlace.Of(folder + "/titration.iani"))!;
            for (var i = 0; i < 500 && mission.myCommonStepViewer == null; i++)
            {
                Thread.Sleep(2);
                Frames();
            }
            Assert.Equal("考核", mission.myCommonStepViewer!.MissionName());

            host.Close();
            Frames();
            Assert.True(mission == null);
        }
        finally { Directory.Delete(folder, recursive: true); }
    }

    [Fact]
    public void TheSceneAnswersInASecondLessonToo()
    {
        for (var i = 0; i < 2; i++)
        {
            var mission = Mission(strict: true, ["a"]);
            ResourceHost.GiveRoom(mission.Owner);
            Frames();
            Do(mission, "a");
            Assert.True(mission.FinishedAll);
            mission.Owner.Destroy();
            Frames();
        }
    }

    [Fact]
    public void TheSceneGivesWayToAResource()
    {
        var (around, off, rig) = (new SceneObject("Scene"), new SceneObject("Off") { Active = false }, new SceneObject("Rig"));
        around.Add<Light>();
        rig.KeepAcrossScenes();
        // A model without a room stands on a ground, which grows and moves with it and does not count as a part of it.
        var (room, model) = (new SceneObject("Room"), new SceneObject("Model") { Position = new(0, 1, 0) });
        model.Add<MeshRenderer>(shown => shown.Mesh = Engine.Content.Assets.Load<Mesh>(Engine.Content.Store.Source, "box 0.4 0.2 0.2"));
        ResourceHost.GiveRoom(model);
        (model.Position, model.LocalScale) = (new(0, 2, 0), new(3));
        Frames();
        var ground = World.First<Surroundings>()!.Owner.Root;
        Assert.Equal((false, true), (around.ActiveInHierarchy, rig.ActiveInHierarchy));
        // Whoever hides all parts of a model has not left it.
        model.Active = false;
        Frames();
        Assert.Equal((false, true), (around.ActiveInHierarchy, ground.ActiveInHierarchy));
        model.Active = true;
        Frames();
        Assert.Equal((1.7f, 0.6f), (ground.Position.Y, GeneralUtility.GetBounds(model).Size.Y), (a, b) => MathF.Abs(a.Item1 - b.Item1) + MathF.Abs(a.Item2 - b.Item2) < 1e-4f);

        // The next one comes before this one goes.
        room.Add<Surroundings>();
        ResourceHost.GiveRoom(room);
        model.Aside = true;
        Frames();
        Assert.Equal((false, true), (around.ActiveInHierarchy, ground == null));
        room.Aside = true;
        Assert.Equal((true, false), (around.ActiveInHierarchy, off.ActiveInHierarchy));
        room.Aside = false;
        room.Active = false;
        room.Destroy();
        Frames();
        Assert.True(around.ActiveInHierarchy);
    }
}
