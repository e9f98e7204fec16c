using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.Judging;

namespace Player.Missions;

/// <summary>The window of a recording: to hear it, to make it again, to have it judged.</summary>
public sealed class CommonVoiceJudgeTrigger : StepWindow
{
    [Part("Title/Text")] public Label titleText = null!;
    [Part("Analysis")] public SceneObject analysisTran = null!;
    [Part("Analysis/AnalysisText")] public Label analysisText = null!;
    [Part("Confirm")] public Button confimBtn = null!;

    private CommonVoiceJudgeStep step = null!;
    private bool isJudging, isShown;

    public override void InitializeTrigger(WindowStep step)
    {
        this.step = (CommonVoiceJudgeStep)step;
        this.step.notJudged = () =>
        {
            if (this != null) SetJudging(false);
        };
        base.InitializeTrigger(step);
    }

    public override void RefreshLanguage()
    {
        titleText.Text = Text("stepName", step.stepName);
        confimBtn.Label!.Text = Fixed(isJudging ? "评判中" : "确定");
        CommonUiLang.ApplyChrome(this, Mission(), titleText, analysisText, confimBtn.Label);
    }

    protected override void OnUpdate()
    {
        if (!isJudging || !step.judged) return;
        SetJudging(false);
        if (!step.showAnalysis)
        {
            ExecuteTrigger();
            return;
        }
        (isShown, analysisTran.Active, analysisText.Text) = (true, true, step.analysisStr);
    }

    public void PlayVoice()
    {
        if (step.voiceAudioClip is not { } clip) TipsWinManager.Tell(Fixed("当前没有录制任何有效的音频"));
        else if (clip.Seconds <= 0.1f) TipsWinManager.Tell(Fixed("音频过短，被判别为无效音频"));
        else if (SoundManager.Instance is var sounds && sounds == null) TipsWinManager.Tell(Fixed("录音回放仅支持在客户端上使用"));
        else sounds.PlayAudioClipSource(clip);
    }

    public void RecordAgain()
    {
        if (!IsExecuted) Ask("确定重新录制么？", () =>
        {
            step.ClearTrigger();
            if (Mission() is { } mission && mission.trigger2DViewer != null) mission.trigger2DViewer.CloseWindow();
            Owner.Destroy();
        });
    }

    public void Confirm()
    {
        if (IsExecuted || isJudging) return;
        if (isShown) ExecuteTrigger();
        else if (step.voiceAudioClip is null) Ask("没有录制任何音频，确定的话会影响本步骤的得分。确定吗？", () => GiveUp("未录制音频，扣除本步骤的分数"));
        else
        {
            SetJudging(true);
            step.UploadAudioClipDataToServer();
        }
    }

    public void Skip()
    {
        if (!IsExecuted) GiveUp("跳过评判，扣除本步骤的分数");
    }

    private void GiveUp(string reason)
    {
        step.MinusOperateScoreOfStepByRatio(Scoring.DoneForLearner, reason);
        ExecuteTrigger();
    }

    private void SetJudging(bool judging)
    {
        isJudging = judging;
        confimBtn.Interactable = !judging;
        confimBtn.Label!.Text = Fixed(judging ? "评判中" : "确定");
    }

    private void ExecuteTrigger() => Execute(() =>
    {
        if (step.targetDatum != null) step.targetDatum.SetValue(step.resultStr, true);
    });
}
