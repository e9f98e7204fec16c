using Engine.Audio;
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

    /// <summary>Plays the recording, and stops it.</summary>
    [Part("Play/Icon")] public Icon playIcon = null!;
    [Part("Length")] public Label lengthText = null!;

    private const string Skipped = "跳过评判，扣除本步骤的分数";

    private CommonVoiceJudgeStep step = null!;
    private bool isJudging;

    /// <summary>What he has wanted to hear; the step may have forgotten it when the window closes.</summary>
    private AudioClip? replayed;

    public override void InitializeTrigger(WindowStep step)
    {
        this.step = (CommonVoiceJudgeStep)step;
        this.step.beginsAnew = () =>
        {
            if (this != null && !IsExecuted) BeginAnew();
        };
        base.InitializeTrigger(step);
        BeginAnew();
    }

    public override void RefreshLanguage()
    {
        titleText.Text = Text("stepName", step.stepName);
        confimBtn.Label!.Text = Fixed(isJudging ? "评判中" : "确定");
        Explain();
        CommonUiLang.ApplyChrome(this, Mission(), titleText, analysisText, confimBtn.Label, lengthText);
    }

    protected override void OnUpdate()
    {
        // Who speaks again would be judged by both.
        if (Microphone.IsRecording) FallSilent();
        playIcon.Glyph = IsPlaying ? "stop" : "play";
        if (!isJudging) return;
        if (!step.judged)
        {
            if (analysisTran.Active != step.NobodyJudges.Length > 0) ShowWhyNot();
            return;
        }
        SetJudging(false);
        if (!step.showAnalysis)
        {
            ExecuteTrigger();
            return;
        }
        IsJudged = true;
        Explain();
        KeepsButtonsInSight.Show(analysisTran);
    }

    private bool IsPlaying => replayed is not null && SoundManager.Instance is var sounds && sounds != null && sounds.interactiveAudioSource is var source && source != null && source.IsPlaying && source.Clip == replayed;

    private void BeginAnew()
    {
        SetJudging(false);
        IsJudged = false;
        lengthText.Text = step.voiceAudioClip is { } clip ? ListeningSign.Length(clip.Seconds) : "";
        ShowWhyNot();
    }

    private void ShowWhyNot()
    {
        analysisTran.Active = step.NobodyJudges.Length > 0;
        Explain();
    }

    private void Explain() => analysisText.Text = IsJudged ? Fixed(step.analysisStr) : Fixed(step.NobodyJudges) + "\n"
        + Fixed(step.NobodyJudges == CommonVoiceJudgeStep.NotAllowed ? "可以跳过，不扣分。重新登录后会再次询问。" : "可以再试一次，也可以跳过，不扣分。");

    public void PlayVoice()
    {
        // The sound of the click itself may have ended it by now: the button does what its sign says.
        if (playIcon.Glyph == "stop") FallSilent();
        else if (step.voiceAudioClip is not { } clip) TipsWinManager.Tell(Fixed("当前没有录制任何有效的音频"));
        else if (clip.Seconds <= 0.1f) TipsWinManager.Tell(Fixed("音频过短，被判别为无效音频"));
        else if (SoundManager.Instance is var sounds && sounds == null) TipsWinManager.Tell(Fixed("录音回放仅支持在客户端上使用"));
        else sounds.PlayAudioClipSource(replayed = clip);
    }

    private void FallSilent()
    {
        if (IsPlaying) SoundManager.Instance!.interactiveAudioSource!.Stop();
    }

    /// <summary>Where clicks make no sound, nothing else ends it, and it goes on over the home screen.</summary>
    protected override void OnDestroy() => FallSilent();

    public void RecordAgain()
    {
        if (!IsExecuted) Ask("确定重新录制么？", step.ClearTrigger);
    }

    public void Confirm()
    {
        if (IsExecuted || isJudging) return;
        if (IsJudged) ExecuteTrigger();
        else if (step.voiceAudioClip is null && (IsDone || step.NobodyJudges.Length > 0)) Skip();
        else if (step.voiceAudioClip is null) Ask("没有录制任何音频，确定的话会影响本步骤的得分。确定吗？", () => GiveUp("未录制音频，扣除本步骤的分数"));
        else
        {
            SetJudging(true);
            step.UploadAudioClipDataToServer();
        }
    }

    public void Skip()
    {
        // Who has heard how it was goes on as he would with the other button.
        if (IsJudged) ExecuteTrigger();
        else if (IsExecuted) return;
        else if (IsDone || step.NobodyJudges.Length > 0) GiveUp(Skipped);
        // Nothing takes a click back that was meant for the button beside it. The judgement may come while he is asked.
        else Ask("跳过评判的话本步骤将不能得分。确定吗？", () => { if (IsJudged) ExecuteTrigger(); else GiveUp(Skipped); });
    }

    private void GiveUp(string reason)
    {
        step.Forget();
        if (step.NobodyJudges.Length == 0) step.Lose(Scoring.DoneForLearner, reason);
        else if (!step.IsFinished)
        {
            step.TakeVerdictBack();
            step.Points.Unjudged = step.NobodyJudges;
        }
        ExecuteTrigger();
    }

    private void SetJudging(bool judging)
    {
        isJudging = judging;
        confimBtn.Interactable = !judging;
        confimBtn.Label!.Text = Fixed(judging ? "评判中" : "确定");
    }

    public override void ExecuteTrigger() => Execute(() =>
    {
        FallSilent();
        if (step.targetDatum != null) step.targetDatum.SetValue(step.resultStr, true);
    });
}
