using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Judging;

namespace Player.Missions;

/// <summary>One step in the mission window: its number in the colour of its state, its points, and what can be asked for.</summary>
internal sealed class MissionStepRow
{
    private readonly StepRow row;
    private readonly Label score;
    private readonly SceneObject scorePanel;
    private readonly Func<string, string> inLanguage;

    public MissionStepRow(CommonStepBase step, SceneObject item, int place, Func<string, string> inLanguage)
    {
        this.inLanguage = inLanguage;
        Step = step;
        Place = item.Get<Rect>()!;
        row = item.Get<StepRow>()!;
        item.Find("Icon/Num")!.Get<Label>()!.Text = place.ToString();
        Name = item.Find("StepName/Text")!.Get<Label>()!;
        var panels = item.Find("StatusPanels")!;
        scorePanel = panels.Child(0);
        score = panels.Find("ScorePanel/Text")!.Get<Label>()!;
        Tips = panels.Find("TipsBtn")!.Get<Button>()!;
        Auto = panels.Find("AutoBtn")!.Get<Button>()!;
        Undo = panels.Find("UndoBtn")?.Get<Button>();
        ShowName();
    }

    public CommonStepBase Step { get; }
    public Rect Place { get; }
    public Label Name { get; }
    public Button Tips { get; }
    public Button Auto { get; }
    public Button? Undo { get; }

    /// <summary>Whether it is this step's turn.</summary>
    public bool IsOpen => !Step.IsFinished && Step.IsActiveStep && Step.TrigerIsActive;

    public void ShowName() => Name.Text = CommonLang.Text(Step, "stepName", Step.stepName);

    public void ShowScore(bool shown)
    {
        scorePanel.Active = shown;
        score.Text = $"{Culture.Text(Step.GetScore)} / {Culture.Text(Step.GetFullScoreOfStep)}";
    }

    /// <summary>Hints and automatic steps are for the step whose turn it is; undoing for one that the author made undoable.</summary>
    public void ShowStatus(bool mayUndo, bool exam)
    {
        var open = IsOpen;
        row.State = Step.IsFinished ? StepState.Finished : open ? StepState.Current : StepState.NotYet;
        Tips.Interactable = Auto.Interactable = open;
        // An exam gives no hints: the button stays, so that a click can say why.
        Tips.Look = exam ? ButtonLook.Icon : ButtonLook.Hint;
        if (Tips.Owner.Get<Tooltip>() is { } tip) tip.Text = inLanguage(exam ? "测试模式下不显示提示" : Scoring.HintTip);
        if (Auto.Owner.Get<Tooltip>() is { } done) done.Text = inLanguage(Scoring.DoneTip);
        if (Undo != null) Undo.Interactable = Step.IsFinished && Step.undoEvent.IsSet && mayUndo;
    }
}
