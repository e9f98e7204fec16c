using Engine.Rendering;
using Engine.Scenes;
using Player.Hub;
using Player.Missions;
using Player.Tests.Missions;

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
            var host = ResourceHost.Show(mission.Owner, sideFile: ResourceHost.SideFileOf(folder + "/titration.iani"))!;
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
    public void TheSceneGivesWayToAResourceWithItsOwnRoom()
    {
        var (around, off, rig) = (new SceneObject("Scene"), new SceneObject("Off") { Active = false }, new SceneObject("Rig"));
        around.Add<Light>();
        rig.KeepAcrossScenes();
        var (room, model) = (new SceneObject("Room"), new SceneObject("Model"));
        room.Add<Surroundings>();
        ResourceHost.GiveLight(model);
        Assert.True(around.Active && model.GetBelow<Light>() is null);

        model.Active = false;
        ResourceHost.GiveLight(room);
        Assert.Equal((false, true), (around.Active, rig.Active));
        room.Active = false;
        Assert.Equal((true, false), (around.Active, off.Active));
        room.Active = true;
        room.Destroy();
        Frames();
        Assert.True(around.Active);
    }
}
