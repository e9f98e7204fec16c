using Engine.Base;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Missions;

/// <summary>The window of a question. In practice it shows what was right before it goes on; in an exam it goes on at once.</summary>
public sealed class CommonChoosable2DTrigger : StepWindow
{
    [Part("Title/Text")] public Label titleText = null!;
    [Part("Title/TypeText")] public Label? typeText;
    [Part("Texts")] public Rows choosableTextTriggerOptionTranParent = null!;
    [Part("Pictures")] public Rows choosableImageTriggerOptionTranParent = null!;
    [Part("Analysis")] public SceneObject resultTran = null!;
    [Part("Analysis/ResultText")] public Label resultText = null!;
    [Part("ImageViewer")] public SceneObject? imgViewer;
    [Part("Confirm")] public Button confimBtn = null!;

    private readonly List<Toggle> choosableTriggerOptionsList = [];
    private Common2DChoosingStep step = null!;
    private int curSltNum = -1;

    private Choosable2DTriggerOptionInfo[] Options => step.choosable2DTriggerOptionInfos;

    public override void InitializeTrigger(WindowStep step)
    {
        this.step = (Common2DChoosingStep)step;
        // The first option says of what kind all of them are.
        var pictures = Options is [{ optionImage: not null }, ..];
        var rows = pictures ? choosableImageTriggerOptionTranParent : choosableTextTriggerOptionTranParent;
        (choosableTextTriggerOptionTranParent.Owner.Active, choosableImageTriggerOptionTranParent.Owner.Active) = (!pictures, pictures);
        // One right answer: choosing another option takes the choice back.
        if (this.step.rigthAnswerCount == 1) rows.Owner.Add<ToggleGroup>(group => group.MayAllBeOff = true);
        rows.Show(Options, (Toggle toggle, Choosable2DTriggerOptionInfo info) =>
        {
            choosableTriggerOptionsList.Add(toggle);
            toggle.SetIsOnWithoutNotify(false);
            if (pictures) ShowPicture(toggle.Owner, info);
            else toggle.Owner.Find("Letter")!.Get<Label>()!.Text = $"{(char)('A' + choosableTriggerOptionsList.Count - 1)}";
        });
        base.InitializeTrigger(step);
    }

    public override void RefreshLanguage()
    {
        titleText.Text = Text("titleStr", step.titleStr);
        if (typeText != null) typeText.Text = Fixed(step.rigthAnswerCount > 1 ? "【多选】" : "【单选】");
        for (var i = 0; i < choosableTriggerOptionsList.Count; i++) LabelOf(i).Text = Text($"choosable2DTriggerOptionInfos[{i}].optionText", Options[i].optionText);
        resultText.Text = Text("analysisStr", step.analysisStr);
        CommonUiLang.ApplyChrome(this, Mission(), [titleText, resultText, typeText, .. choosableTriggerOptionsList.Select((_, i) => LabelOf(i))]);
    }

    /// <summary>What the confirm button does, by how far the question has come.</summary>
    public void Confirm()
    {
        if (IsExecuted) return;
        if (IsJudged) GoOn();
        // Done for the learner, there is nothing to lose, and he sees what was right.
        else if (!IsDone && !choosableTriggerOptionsList.Exists(toggle => toggle.IsOn)) Ask("没做任何选择，确定的话本步骤将不能得分。确定吗？", () => ConfirmChoosedOption(isAuto: true));
        else ConfirmChoosedOption(isAuto: false);
    }

    /// <param name="isAuto">Nothing was chosen, which costs everything.</param>
    public void ConfirmChoosedOption(bool isAuto)
    {
        if (IsJudged) return;
        Log.Info("确定选择", this);
        IsJudged = true;
        for (var i = 0; i < Options.Length; i++)
        {
            var (option, toggle) = (Options[i], choosableTriggerOptionsList[i]);
            toggle.Interactable = false;
            if (!IsExamine) toggle.Judged = option.isAnswer ? Judgement.Right : toggle.IsOn ? Judgement.Wrong : Judgement.None;
            // The step may have been taken back, with another choice.
            option.isSelected = toggle.IsOn;
            if (toggle.IsOn && option.isAnswer) curSltNum = i;
        }
        QuestionJudge.Judge(step, Options, i => choosableTriggerOptionsList[i].IsOn, isAuto, "自动完成步骤扣分；", "漏选扣分；");
        if (IsExamine) ExecuteTrigger();
        else
        {
            if (resultText.Text.Length > 0) KeepsButtonsInSight.Show(resultTran);
            confimBtn.Label!.Text = Fixed("继续");
        }
    }

    public override void ExecuteTrigger() => Execute(() =>
    {
        foreach (var option in Options)
            if (option.isSelected) option.selectedEvent.Invoke();
        if (step.myDatum == null) return;
        if (curSltNum < 0) step.myDatum.SetRightValue();
        else step.myDatum.SetValue(Options[curSltNum].optionText is { Length: > 0 } text ? text : $"{curSltNum}", true);
    });

    public void HidePicture()
    {
        if (imgViewer != null) imgViewer.Active = false;
    }

    private Label LabelOf(int option) => choosableTriggerOptionsList[option].Owner.Find("TextBG/Label") is { } below ? below.Get<Label>()! : choosableTriggerOptionsList[option].Owner.Find("Label")!.Get<Label>()!;

    private void ShowPicture(SceneObject row, Choosable2DTriggerOptionInfo info)
    {
        var image = row.Find("Image")!;
        image.Get<Image>()!.Texture = info.optionImage;
        row.Find("TextBG")!.Active = info.optionText.Length > 0;
        image.GetOrAdd<Button>().onClick.Add(() =>
        {
            if (imgViewer == null) return;
            imgViewer.GetBelow<Image>(inactiveToo: true)!.Texture = info.optionImage;
            imgViewer.Active = true;
        });
    }
}
