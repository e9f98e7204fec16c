using Engine.Interface;
using Player.Controllers;
using Player.CourseModel;
using Player.Missions;
using Player.Viewers;

namespace Player.Tests.Viewers;

/// <summary>The models that the sample courses list, as their authors' folders.</summary>
public sealed class SampleModelTests : ViewerTest
{
    public SampleModelTests() => StationTest.WorkAsAuthor();

    [Theory]
    [InlineData("gearbox", 22, "Oil")]
    [InlineData("output-shaft", 11, "")]
    [InlineData("pump", 28, "")]
    [InlineData("microscope", 8, "")]
    public void EveryModelComesInParts(string name, int parts, string hidden)
    {
        Open(new QVStruct($"{StationTest.ContentFolder}/{name}[struct]"));
        Seconds(1);
        var all = Model.Owner.GetAllBelow<PartBody>(inactiveToo: true);
        Assert.Equal(parts, all.Count);
        Assert.Equal(parts, Viewer.partsWin.uiContentParent.Count);
        Assert.Equal(hidden, string.Join(' ', all.Where(part => !part.Visible).Select(part => part.Owner.Name)));
        Assert.Empty(Errors);
    }

    [Fact]
    public void TheGearboxHasAMissionMediaLayersAndALampThatIsSwitched()
    {
        Open(new QVStruct($"{StationTest.ContentFolder}/gearbox[struct]"));
        Seconds(1);
        Assert.Equal(["二级圆柱齿轮减速器", "大齿轮", "深沟球轴承 6210（前）"], new[] { "Gearbox", "OutputGear", "OutputBearing1" }.Select(name => Part(name).Title));
        Assert.Equal(["箱体", "轴与齿轮"], Model.viewLayerName);
        Assert.Equal(["齿面磨损的判断", "磨损的齿面"], Part("OutputGear").Owner.GetAll<ExtMediaContainer>().Select(media => media.mediaName));

        var cover = Model.Owner.Find("UpperHousing/InspectionCover")!;
        var lamp = cover.Find("Lamp")!;
        var seen = new List<bool> { lamp.Active };
        for (var i = 0; i < 2; i++)
        {
            cover.Get<GeneralEventActor>()!.ExecuteClickEvent();
            seen.Add(lamp.Active);
        }
        Assert.Equal([false, true, false], seen);

        // The list of parts stands beside the mission's window while that is open, also when the learner comes back to the model.
        var parts = Viewer.partsWin.Owner.Get<Window>()!;
        var mission = Model.Owner.Get<CommonMissionSrc>()!;
        var place = mission.myCommonStepViewer!.panel;
        for (var i = 0; i < 2; i++)
        {
            Assert.True(parts.IsOpen && parts.Owner.Get<Rect>()!.WorldCorners.UpperRight.X < place.WorldCorners.LowerLeft.X);
            Viewer.HideSrc();
            Viewer.ShowSrc();
            Seconds(0.5);
        }
        mission.myCommonStepViewer.StartOrContinueMission();
        Frames(2);
        Assert.True(parts.IsOpen);
        foreach (var path in (string[])["UpperHousing/Breather", "LowerHousing/OilGauge"])
        {
            Model.Owner.Find(path)!.Get<CommonClickableStepTrigger>()!.ExecuteTrigger(Hand);
            Seconds(1);
        }
        Assert.Equal(100, mission.Score);
    }
}
