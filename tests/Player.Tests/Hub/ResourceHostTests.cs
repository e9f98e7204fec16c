using Engine.Files;
using Engine.Hosting;
using Engine.Rendering;
using Engine.Scenes;
using Player.Hub;
using Player.Missions;
using Player.Tests.Missions;

namespace Player.Tests.Hub;

public sealed class ResourceHostTests : MissionTest
{
    [Fact]
    public void TheSideFileComesBeforeTheWindowsAndTheReportIsSavedLineByLine()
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

            string? opened = null;
            FileDialog.Driver = new ScriptedFileDialog(null, folder);
            Launcher.Opener = address => opened = address;
            var shown = 0;
            for (var i = 0; i < 2; i++)
            {
                // A dismissed dialog must not leave the report page without its buttons.
                host.DownloadSrcReport(null, () => shown++, null);
                Assert.Equal(i + 1, shown);
                Frames();
            }
            var report = Assert.Single(Directory.GetFiles(folder, "考核_实验报告_*.txt"));
            Assert.Equal("考核·学习报告", File.ReadAllLines(report)[0]);
            Assert.Equal(folder, opened);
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

    [Fact]
    public void OnlyWorkThatWouldBeLostIsUnderway()
    {
        var mission = Mission(strict: true, ["a", "b"]);
        var host = ResourceHost.Show(mission.Owner)!;
        mission.StartMission();
        var seen = new List<bool> { host.IsUnderway };
        foreach (var step in new[] { "a", "b" })
        {
            Do(mission, step);
            seen.Add(host.IsUnderway);
        }
        Assert.Equal([false, true, false], seen);
    }
}
