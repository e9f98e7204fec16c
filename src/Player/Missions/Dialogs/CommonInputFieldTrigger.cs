using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Bridge;
using Player.Controllers;
using Player.Core;
using Player.Judging;

namespace Player.Missions;

/// <summary>The window with the fields. A wrong one is explained before it goes on.</summary>
public sealed class CommonInputFieldTrigger : StepWindow
{
    [Part("Title/Text")] public Label titleText = null!;
    [Part("Fields")] public Rows inputFieldItemsTranParent = null!;
    [Part("Analysis")] public SceneObject analysisPanel = null!;
    [Part("AnalysisText")] public Label analysisText = null!;
    [Part("Confirm")] public Button confimBtn = null!;

    private readonly List<InputField> inputFieldsList = [];
    private CommonInputFieldStep step = null!;

    private CommonInputFieldItemInfo[] Items => step.inputItemInfoList;

    public override void InitializeTrigger(WindowStep step)
    {
        this.step = (CommonInputFieldStep)step;
        inputFieldItemsTranParent.Show(Items, (SceneObject row, CommonInputFieldItemInfo item) =>
        {
            var field = row.Find("InputField")!.Get<InputField>()!;
            inputFieldsList.Add(field);
            row.Find("Title")!.Active = item.title.Length > 0;
            // Higher ones are for several lines.
            if (item.inputFieldAreaHeight > 96)
            {
                field.Kind = FieldKind.ManyLines;
                field.Owner.Get<Rect>()!.WantedHeight = item.inputFieldAreaHeight;
            }
            SetUpVoice(row.Find("Panel/VoiceBtn"), field);
        });
        base.InitializeTrigger(step);
        TakeKeys();
    }

    internal override void TakeKeys()
    {
        if (IsJudged || inputFieldsList.Count == 0) return;
        Focus.Set(inputFieldsList[Math.Max(0, inputFieldsList.FindIndex(field => field.Text.Length == 0))]);
    }

    public override void RefreshLanguage()
    {
        titleText.Text = Text("titleStr", step.titleStr);
        var labels = inputFieldsList.ConvertAll(field => field.Owner.Parent!.Find("Title")!.Get<Label>());
        for (var i = 0; i < labels.Count; i++) labels[i]!.Text = Text($"inputItemInfoList[{i}].title", Items[i].title);
        if (analysisPanel.Active) analysisText.Text = ShownAnalysis();
        CommonUiLang.ApplyChrome(this, Mission(), [titleText, analysisText, .. labels]);
    }

    public void ConfirmInput()
    {
        if (IsExecuted) return;
        if (IsJudged) GoOn();
        else if (inputFieldsList.Find(field => field.Text.Length == 0) is not { } empty) ConfirmInputInfo();
        // Enter, as in a table: the next one is still to be written.
        else if (Focus.Current is InputField written && written != empty && inputFieldsList.Contains(written)) Focus.Set(empty);
        // Done for the learner, who wrote nothing: there is nothing to lose, and he sees what was right.
        else if (IsDone && inputFieldsList.TrueForAll(static field => field.Text.Length == 0)) ConfirmInputInfo();
        else Ask("存在没有输入的项，确定的话会影响本步骤的得分。确定吗？", ConfirmInputInfo);
    }

    /// <summary>What was written is lost, the step stays open.</summary>
    public void Close()
    {
        if (IsDone || IsJudged) ExecuteTrigger();
        else if (!IsExecuted) Ask("退出窗口意味着放弃本次输入，本步骤并未完成。确定吗？", step.ClearTrigger);
    }

    private void ConfirmInputInfo()
    {
        if (IsJudged) return;
        Log.Info("确定提交", this);
        IsJudged = true;
        for (var i = 0; i < Items.Length; i++)
        {
            inputFieldsList[i].ReadOnly = true;
            inputFieldsList[i].Owner.Parent!.Find("Panel")!.GetOrAdd<Group>().Interactable = false;
            if (Items[i].standardAnswers.Length > 0) Items[i].answerRight = IsRight(i);
        }
        if (Array.TrueForAll(Items, item => item.standardAnswers.Length == 0 || item.answerRight))
        {
            ExecuteTrigger();
            return;
        }
        var reason = ShownAnalysis();
        if (Mission() is { IsExamine: true })
        {
            // An exam explains nothing: the next step may ask what follows from this one.
            step.Lose(Scoring.WrongValue, inputFieldsList.TrueForAll(field => field.Text.Length == 0) ? QuestionJudge.Empty : "");
            ExecuteTrigger();
            return;
        }
        // The record is written in Chinese, whatever the learner reads.
        step.Lose(Scoring.WrongValue, reason.Length > 0 ? string.Concat(Items.Where(item => !item.answerRight).Select(item => item.analysisStr)) : "回答错误扣分；");
        KeepsButtonsInSight.Show(analysisPanel);
        analysisText.Text = reason;
        confimBtn.Label!.Text = Fixed("继续");
        for (var i = 0; i < Items.Length; i++)
            if (!Items[i].answerRight) inputFieldsList[i].Error = " ";
    }

    private bool IsRight(int item)
    {
        var units = Units(item);
        var readings = WrittenValue.Readings(inputFieldsList[item].Text, units);
        return Items[item].standardAnswers.Where((answer, i) => WrittenValue.IsAmong(readings, units, answer, Text($"inputItemInfoList[{item}].standardAnswers[{i}]", answer))).Any();
    }

    /// <summary>The titles or the value name the unit, and many write it once more, as they are taught to.</summary>
    private AskedUnits Units(int item) => new(Items[item].targetDatum is var datum && datum != null ? datum.unit : "", Text($"inputItemInfoList[{item}].title", Items[item].title), Text("titleStr", step.titleStr));

    private string Number(int item) => WrittenValue.Number(inputFieldsList[item].Text, Units(item));

    private string ShownAnalysis() => string.Join(CommonUiLang.IsEnglish(step) ? " " : "",
        Items.Select((item, i) => item.standardAnswers.Length == 0 || item.answerRight ? "" : Text($"inputItemInfoList[{i}].analysisStr", item.analysisStr)).Where(static why => why.Length > 0));

    public override void ExecuteTrigger() => Execute(() =>
    {
        for (var i = 0; i < Items.Length; i++)
        {
            if (Items[i].targetDatum is var datum && datum == null) continue;
            // Done for the learner, who has written nothing: the mission goes on with what is right.
            if (IsDone && inputFieldsList[i].Text.Length == 0) datum.SetRightValue();
            // A value that is a text keeps all that was written.
            else datum.SetValue(datum is CommonStringDatum && Items[i].inputType is not (InputType.Float or InputType.Int) ? WrittenValue.Plain(inputFieldsList[i].Text) : Number(i), true);
        }
    });

    /// <summary>Whoever wears a headset has no keyboard: he holds the button and speaks.</summary>
    private void SetUpVoice(SceneObject? place, InputField field)
    {
        if (place == null) return;
        place.Active = CtrllerManager.instance != null && (int)CtrllerManager.instance.interactiveType is 2 or 4 or 14 or 15 or 17 or 18 or 19 or 20;
        if (!place.Active || place.Get<MultiButton>() is not { } button) return;
        button.onClickDown.Add(() =>
        {
            var sounds = SoundManager.Instance;
            if (sounds == null) TipsWinManager.Tell(Fixed("当前环境不支持语音转换文本，请发布后在Veltrano客户端进行尝试"));
            // By the time that he has answered he speaks no longer, and holds the button again.
            else if (Reach.May(step, Outside.Microphone, "", static () => { })) sounds.StartTranVoiceToString(text => field.Text = text, null, reason => TipsWinManager.Tell(reason));
        });
        button.onClickUp.Add(StopListening);
        button.onClickCancel.Add(StopListening);
    }

    private static void StopListening()
    {
        if (SoundManager.Instance is var sounds && sounds != null) sounds.EndTranVoiceToString();
    }
}
