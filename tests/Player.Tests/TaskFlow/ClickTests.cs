using System.Numerics;
using Player.Core;
using Player.TaskFlow;

namespace Player.Tests.TaskFlow;

/// <summary>What clicks are worth, made at the stations with the pointer. Changing any rule of judging must fail here.</summary>
public sealed class ClickTests : TaskStationTest
{
    /// <param name="done">What is clicked, one after the other.</param>
    /// <param name="steps">The points of each step; for one that is not done, what it has lost so far. Then the values.</param>
    [Theory]
    [InlineData("ClickStation", "First Second", "50 50 True")]
    [InlineData("ClickStation", "Second First", "37.5 -0 False")]
    // Whoever makes sure that it is done pays nothing, also when he has looked elsewhere meanwhile.
    [InlineData("ClickStation", "First First Second", "50 50 True")]
    [InlineData("ClickStation", "First aside First Second", "50 50 True")]
    [InlineData("ClickStation", "Second Second Second Second Second", "-50 -0 False")]
    [InlineData("SelectStation", "Right", "100 True")]
    [InlineData("SelectStation", "Steel Right", "50 True")]
    [InlineData("SelectStation", "Steel Red Steel", "-100 False")]
    [InlineData("SwitchStation", "Switch", "-0 False")]
    [InlineData("SwitchStation", "Power Switch", "100 True")]
    public void OperationsAreJudged(string station, string done, string steps)
    {
        var mission = OpenTask(station);
        foreach (var each in done.Split(' '))
        {
            if (each == "aside") Point(Station.Position + new Vector3(0.6f, 0.6f, 0));
            else Click(each);
            Seconds(1.1);
        }
        Assert.Equal(steps, string.Join(' ', mission.taskDatasList.Select(datum => datum.GetValueString()).Prepend(Points(mission))));
        Assert.Empty(Errors);
    }

    [Theory]
    [InlineData("ClickStation", "Second", "-12.5 -0")]
    [InlineData("SelectStation", "Steel", "-50")]
    [InlineData("SelectStation", "Steel", "-50", 0.4f)]
    public void AWrongThingThatIsDoubleClickedCostsOnce(string station, string wrong, string lost, float between = 0)
    {
        var mission = OpenTask(station);
        Click(wrong);
        Seconds(between);
        Press();
        Assert.Equal(lost, Points(mission));
    }

    /// <summary>The learner has done the right thing; what he clicks meanwhile is no mistake, and nobody does it for him.</summary>
    [Fact]
    public void WhileTheSceneAnswersNothingCostsPoints()
    {
        var mission = OpenTask("ClickStation");
        Click("First");
        var step = mission.CurStep()!;
        Click("First");
        Click("Second");
        step.AutoExecute();
        step.ShowTips();
        step.SubmitStepManuall();
        Assert.Equal("-0 -0", Points(mission));
        Seconds(0.5);
        Assert.Equal("50 -0", Points(mission));
    }

    [Fact]
    public void AWrongValueCostsTheStepAndIsPutRight()
    {
        var mission = OpenTask("ClickStation");
        ((TaskBoolDatum)mission.taskDatasList[0]).rightValue = false;
        Click("First");
        Seconds(0.6);
        Click("Second");
        Assert.Equal("正确取值应该为： False，已自动帮你重新设置为：False", TipsWinManager.Instance!.tipsString);
        Seconds(1);
        Assert.Equal(("50 0", true, 50f), (Points(mission), mission.FinishedAll, mission.Score));
    }

    [Theory]
    [InlineData(true, 0)]
    [InlineData(false, 2)]
    public void TheOtherOptionsGoWithTheRightChoice(bool onlyInThisStep, int left)
    {
        OpenTask("SelectStation");
        Part<SelectableTrigger>("Right").interferenceOptionsOnlyExistInThisStep = onlyInThisStep;
        Click("Right");
        Assert.Equal(left, Station.GetAllBelow<SelectableTriggerInterferenceOption>(inactiveToo: true).Count);
    }
}
