using Engine.Scenes;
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
}
