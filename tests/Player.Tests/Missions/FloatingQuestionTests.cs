using Engine.Base;
using Engine.Scenes;
using Player.Controllers;
using Player.Missions;

namespace Player.Tests.Missions;

public sealed class FloatingQuestionTests : StationTest
{
    [Theory]
    [InlineData(1, "2")]
    [InlineData(2, "0 2")]
    public void WhereOneAnswerIsRightAnotherThingTakesTheChoiceBack(int right, string selected)
    {
        var mission = Open("missions/ThingsStation");
        var step = (Common3DChoosingStep)mission.stepsList[0];
        for (var i = 0; i < step.choosableTriggerOptionInfos.Length; i++) step.choosableTriggerOptionInfos[i].isAnswer = i < right;
        step.ShowTrigger();
        Seconds(0.7);
        var options = World.First<CommonChoosable3DTrigger>()!.choosable3DTriggerOptionsList;
        Press(options[0]);
        Press(options[2]);
        // A double click does not take it back.
        Press();
        Assert.Equal(selected, string.Join(' ', options.Where(option => option.IsSelected).Select(option => options.IndexOf(option))));
    }

    /// <summary>Its buttons stand near its lower edge.</summary>
    [Fact]
    public void AWindowThatIsMadeWideShowsAllOfIt()
    {
        Screen.Resize(1080, 1080);
        var mission = Open("missions/ThingsStation");
        ((Common3DChoosingStep)mission.stepsList[0]).ShowTrigger();
        Seconds(0.7);
        var before = Share();
        Screen.Resize(1920, 1080);
        Frames(2);
        Assert.Equal(before, Share(), 3);

        static float Share() => CtrllerManager.TryGetHead(out var head)
            ? World.First<CommonChoosable3DTrigger>()!.Owner.LocalScale.X / head.myMainCam!.HalfHeight : 0;
    }
}
