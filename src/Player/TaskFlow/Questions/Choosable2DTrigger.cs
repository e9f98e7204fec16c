using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.Missions;

namespace Player.TaskFlow;

/// <summary>The window of a question whose options are texts or pictures.</summary>
public sealed class Choosable2DTrigger : ChoosableTrigger
{
    [Part("Title/Text")] public Label titleText = null!;
    [Part("Texts")] public Rows choosableTextTriggerOptionTranParent = null!;
    [Part("Pictures")] public Rows choosableImageTriggerOptionTranParent = null!;
    [Part] public SceneObject analysis = null!;
    [Part("Analysis/ResultText")] public Label resultText = null!;
    [Part] public Button confirmBtn = null!;

    private readonly List<(Choosable2DTriggerOptionInfo Info, Toggle Toggle)> options = [];

    /// <summary>The last right option that the learner has marked, or -1.</summary>
    public int curSltNum { get; private set; } = -1;

    public void InitializeTrigger(QV2DChoosingStep step)
    {
        LessonLanguage.Relabel(Owner);
        (titleText.Text, analysisStr) = (Wording.Of(step.titleStr), step.analysisStr);
        // The first option says of what kind all of them are.
        var pictures = step.choosable2DTriggerOptionInfos is [{ optionImage: not null }, ..];
        (choosableTextTriggerOptionTranParent.Owner.Active, choosableImageTriggerOptionTranParent.Owner.Active) = (!pictures, pictures);
        foreach (var info in step.choosable2DTriggerOptionInfos) info.isSelected = false;
        var rows = pictures ? choosableImageTriggerOptionTranParent : choosableTextTriggerOptionTranParent;
        // One right answer: choosing another option takes the choice back.
        if (step.choosable2DTriggerOptionInfos.Count(info => info.isAnswer) == 1) rows.Owner.Add<ToggleGroup>(group => group.MayAllBeOff = true);
        rows.Show(step.choosable2DTriggerOptionInfos, (Toggle toggle, Choosable2DTriggerOptionInfo info) =>
        {
            options.Add((info, toggle));
            toggle.Owner.GetBelow<Label>(inactiveToo: true)!.Text = Wording.Of(info.optionText);
            if (!pictures) return;
            toggle.Owner.Find("Image")!.Get<Image>()!.Texture = info.optionImage;
            toggle.Owner.Find("TextBG")!.Active = info.optionText.Length > 0;
        });
    }

    protected override bool HasChoice => options.Exists(option => option.Toggle.IsOn);

    protected override void Remove()
    {
        var window = Owner.Get<Window>()!;
        window.Seconds = LeavingTime;
        window.Close();
    }

    protected override void ShowResult()
    {
        for (var i = 0; i < options.Count; i++)
        {
            var (info, toggle) = options[i];
            info.isSelected = toggle.IsOn;
            if (info.isAnswer && toggle.IsOn) curSltNum = i;
            selectWrongAnswer |= !info.isAnswer && toggle.IsOn;
            unselectRightAnswer |= info.isAnswer && !toggle.IsOn;
            toggle.Judged = info.isAnswer ? Judgement.Right : toggle.IsOn ? Judgement.Wrong : Judgement.None;
            toggle.Interactable = false;
        }
        resultText.Text = Wording.Of(analysisStr);
        if (analysisStr.Length > 0) KeepsButtonsInSight.Show(analysis);
        confirmBtn.Label!.Text = Wording.Of("继续");
    }

    protected override IEnumerable<SceneEvent> Chosen() => from option in options where option.Info.isSelected select option.Info.selectedEvent;

    protected override void Note(TaskDatum datum)
    {
        if (curSltNum < 0) datum.SetRightValue();
        else datum.SetValue(options[curSltNum].Info.optionText is { Length: > 0 } text ? text : $"{curSltNum}", recordOperation: true);
    }
}
