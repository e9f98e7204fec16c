using Engine.Content;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using Player.Hub;
using Player.TaskFlow;

namespace Player.Tests.TaskFlow;

/// <summary>Questions with texts, pictures and things, answered with the pointer.</summary>
public sealed class QuestionTests : TaskStationTest
{
    private TaskFlowSrc Ask(int question)
    {
        var mission = OpenTask("QuestionStation", made =>
        {
            var viewer = Store.Create("TaskStepViewer", Store.Create("ResourceHost")!.GetBelow<ResourceHost>()!.Owner)!.Get<TaskStepViewer>()!;
            made.myTaskStepViewer = viewer;
        });
        for (var i = 0; i < question; i++) mission.CurStep()!.FinishSelf();
        Seconds(0.7);
        return mission;
    }

    private static Choosable2DTrigger Window => World.First<Choosable2DTrigger>()!;

    /// <param name="marked">The places of the options that are marked.</param>
    /// <param name="lost">Of the step's 33.3 points.</param>
    [Theory]
    [InlineData(0, "0 2", 0, "Right None Right")]
    [InlineData(0, "0", 16.7f, "Right None Right")]
    [InlineData(0, "0 1", 33.3f, "Right Wrong Right")]
    [InlineData(0, "", 16.7f, "Right None Right")]
    [InlineData(1, "1", 0, "None Right")]
    // With one right answer a second mark takes the first one back.
    [InlineData(1, "1 0", 33.3f, "Wrong Right")]
    public void OptionsInAWindowAreJudgedWhenTheyAreConfirmed(int question, string marked, float lost, string judged)
    {
        var mission = Ask(question);
        var step = mission.CurStep()!;
        var options = Window.Owner.GetAllBelow<Toggle>();
        foreach (var index in marked.Split(' ', StringSplitOptions.RemoveEmptyEntries)) Press(options[int.Parse(index)]);
        Press(Window.confirmBtn);
        if (marked.Length == 0)
        {
            // Enter would agree to a loss that nobody has read.
            ScriptedInput.Strike(Key.Enter);
            Seconds(0.5);
            Assert.Equal(0, step.minusScoreOfStep);
            Answer("确定");
        }
        Assert.Equal((lost, judged, question == 0), (MathF.Round(step.minusScoreOfStep, 1), string.Join(' ', options.Select(option => option.Judged)), Window.analysis.Active));
        Assert.False(step.IsFinished);
        // A double click does not take the marks away unread.
        Press(Window.confirmBtn);
        Assert.Equal(question, mission.HaveFinishedStepsCount);
        Seconds(0.5);
        Press(Window.confirmBtn);
        Press(Window.confirmBtn);
        Assert.Equal(question + 1, mission.HaveFinishedStepsCount);
        Seconds(0.6);
        Assert.Equal(question == 0 ? 1 : 0, World.All<Choosable2DTrigger>().Count);
        Assert.Empty(Errors);
    }

    [Theory]
    [InlineData("黄铜 钢", 0, "黄铜和钢是金属。")]
    [InlineData("黄铜", 16.7f, "钢是铁碳合金。\n黄铜和钢是金属。")]
    [InlineData("黄铜 木头 木头 钢", 0, "黄铜和钢是金属。")]
    [InlineData("黄铜 木头 钢", 33.3f, "木头不是金属。\n黄铜和钢是金属。")]
    public void ThingsThatFloatBeforeTheLearnerAreChosenToo(string marked, float lost, string told)
    {
        var mission = Ask(2);
        var (step, panel) = (mission.CurStep()!, World.First<Choosable3DTrigger>()!);
        foreach (var name in marked.Split(' '))
        {
            Press(panel.choosable3DTriggerOptionsList.Find(option => option.actorName == name)!);
            Seconds(0.6);
        }
        Press(panel.choosableTriggerConfirm);
        Assert.Equal((lost, told), (MathF.Round(step.minusScoreOfStep, 1), panel.resultTran.Get<SceneText>()!.Text));
        Seconds(0.6);
        Press(panel.choosableTriggerConfirm);
        Seconds(0.7);
        Assert.Equal((true, true), (mission.FinishedAll, panel == null));
        Assert.Empty(Errors);
    }

    /// <summary>Who reads why he was right is helped no further, and pays for no help.</summary>
    [Fact]
    public void WhatIsJudgedCostsNothingMore()
    {
        var mission = Ask(1);
        Press(Window.Owner.GetAllBelow<Toggle>()[1]);
        Press(Window.confirmBtn);
        mission.CurStep()!.ShowTips();
        mission.CurStep()!.AutoExecute();
        // Nor is he wrong who already clicks what comes next.
        Cube(parent: Station).Add<ClickableTrigger>().ExecuteTrigger(null);
        Seconds(0.5);
        Press(Window.confirmBtn);
        Frames(2);
        Assert.StartsWith("33.3 33.3 ", Points(mission));
    }

    /// <summary>The answer is shown, and the learner goes on when he has read it.</summary>
    [Fact]
    public void DoneForTheLearnerAQuestionWaitsForHim()
    {
        var mission = Ask(0);
        mission.CurStep()!.AutoExecute();
        Seconds(1);
        Assert.Equal((0, "Right None Right"), (mission.HaveFinishedStepsCount, string.Join(' ', Window.Owner.GetAllBelow<Toggle>().Select(option => option.Judged))));
        Press(Window.confirmBtn);
        Frames(2);
        Assert.Equal("0 -0 -0", Points(mission));
    }
}
