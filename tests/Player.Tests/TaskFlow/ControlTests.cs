using Engine.Input;
using Engine.Interface;
using Player.Core;
using Player.TaskFlow;

namespace Player.Tests.TaskFlow;

/// <summary>Steps that are done by controls on the screen.</summary>
public sealed class ControlTests : TaskStationTest
{
    /// <param name="later">How long the learner has looked at it.</param>
    private void Choose(string panel, Action choose, float later = 0.6f)
    {
        Assert.True(Part<Rect>(panel).Owner.ActiveInHierarchy, panel + " is not there");
        choose();
        // A click that follows at once is the second half of a double click.
        Seconds(later);
        Press(Part<Rect>(panel).Owner.GetBelow<Button>());
        Assert.False(Part<Rect>(panel).Owner.Active);
    }

    [Fact]
    public void WhatIsConfirmedIsNotedAndJudged()
    {
        var mission = OpenTask("ControlStation");
        Choose("Ready", () => { });
        Choose("Mode", () => Part<Dropdown>("List").Value = 1);
        Choose("Level", () => Part<InputField>("Field").Text = "４9.0 %　");
        Choose("Speed", () =>
        {
            Part<Slider>("Slider").Value = 400;
            Part<Slider>("Slider").Value = 250;
        });
        Choose("Alarm", () => { }, later: 1.1f);
        Assert.Equal("正确取值应该为： True，已自动帮你重新设置为：True", TipsWinManager.Instance!.tipsString);
        Assert.Equal(("20 20 20 20 0", true), (Points(mission), mission.FinishedAll));
        Assert.Equal("True 手动低速 49 % 250 mm/s True", string.Join(' ', mission.taskDatasList.Select(datum => datum.GetValueString())));
        // Not every place that the slider came past.
        Assert.Equal("速度上限被操作为：250  mm/s；", mission.taskDatasList[3].OperationRecord);
        Assert.Empty(Errors);
    }

    /// <summary>Whoever has chosen nothing yet means something else, such as a hint that stands there.</summary>
    [Fact]
    public void EnterConfirmsWhatWasChosen()
    {
        var mission = OpenTask("ControlStation");
        Choose("Ready", () => { });
        Choose("Mode", () => Part<Dropdown>("List").Value = 1);
        Seconds(1.1);
        ScriptedInput.Strike(Key.Enter);
        Frames(2);
        Assert.Equal("20 20 -0 -0 -0", Points(mission));
        Focus.Set(Part<InputField>("Field"));
        Frames(2);
        ScriptedInput.Type("50");
        Seconds(0.6);
        ScriptedInput.Strike(Key.Enter);
        Frames(2);
        Assert.Equal("20 20 20 -0 -0", Points(mission));
    }

    /// <summary>Its author has not told the value its unit.</summary>
    [Theory]
    [InlineData("水位（%）", "50 %", "20")]
    [InlineData("水位是多少毫米？", "50mm", "20")]
    [InlineData("水位（%）", "50 mm", "0")]
    [InlineData("水位（%）", "50（mm）", "0")]
    public void AReadingMayHaveTheUnitThatStandsBesideItsField(string title, string typed, string points)
    {
        var mission = OpenTask("ControlStation", static made => made.Owner.GetBelow<TaskIntDatum>(inactiveToo: true)!.unit = "");
        Choose("Ready", () => { });
        Choose("Mode", () => Part<Dropdown>("List").Value = 1);
        Part<Rect>("Level").Owner.Find("Title")!.Get<Label>()!.Text = title;
        Choose("Level", () => Part<InputField>("Field").Text = typed);
        Assert.Equal($"20 20 {points} -0 -0", Points(mission));
    }

    [Fact]
    public void ASlowDoubleClickDoesNotConfirmTheNextOneUnseen()
    {
        var mission = OpenTask("ControlStation");
        Choose("Ready", () => { });
        Seconds(0.55f);
        Press();
        Assert.Equal("20 -0 -0 -0 -0", Points(mission));
        Choose("Mode", () => Part<Dropdown>("List").Value = 1);
        Assert.Equal("20 20 -0 -0 -0", Points(mission));
    }

    [Theory]
    [InlineData("手动低速 ", "20")]
    [InlineData("手动", "0")]
    [InlineData("slow, by hand", "20")]
    [InlineData("BP 102、64 mmHg", "20", "102/64")]
    public void AWordCountsAlsoWithABlankBehindItAndInEnglish(string typed, string points, string right = "手动低速")
    {
        var usual = Wording.Of;
        Wording.Of = static text => text == "手动低速" ? "Slow, by hand" : text;
        var mission = OpenTask("ControlStation", made =>
        {
            var words = made.Owner.GetBelow<TaskStringDatum>(inactiveToo: true)!;
            words.rightValues.Add(right);
            words.unit = " mmHg";
            made.Owner.GetBelow<UIInputFieldTrigger>(inactiveToo: true)!.triggerDatum = words;
        });
        Choose("Ready", () => { });
        Choose("Mode", () => Part<Dropdown>("List").Value = 1);
        Choose("Level", () => Part<InputField>("Field").Text = typed);
        Wording.Of = usual;
        Assert.Equal(("20 20 " + points + " -0 -0", right + " mmHg"), (Points(mission), mission.taskDatasList[1].GetValueString()));
    }

    [Fact]
    public void TheRestCanBeDoneForTheLearnerOrSubmittedByHand()
    {
        var mission = OpenTask("ControlStation", made => ((QVUIStep)made.Owner.GetAllBelow<QVStep>(inactiveToo: true)[1]).myStepTrigger!.confirmBtn = null);
        mission.CurStep()!.AutoExecute();
        Assert.Equal("该步骤的值已自动设置为True", TipsWinManager.Instance!.tipsString);
        // Its panel has no button, so the step has.
        Assert.True(mission.CurStep()!.MaySubmit);
        mission.CurStep()!.SubmitStepManuall();
        Assert.Equal("0 20 -0 -0 -0", Points(mission));
    }
}
