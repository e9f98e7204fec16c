using System.Globalization;
using System.Text.RegularExpressions;
using Engine.Audio;
using Engine.Base;
using Engine.Content;
using Engine.Net;
using Engine.Scenes;
using Player.AI;
using Player.Bridge;
using Player.Controllers;
using Player.Core;

namespace Player.Missions;

/// <summary>
/// A step in which the learner says something. A microphone of the scene records it, a service writes it down, and it is
/// compared with what would be right, or judged by a language model.
/// </summary>
public sealed partial class CommonVoiceJudgeStep : WindowStep
{
    /// <summary>Whoever listens says so with these words; they are for the converter, not for the learner.</summary>
    private const string Failed = "failed";

    /// <summary>A microphone that is muted or not plugged in hears nothing above this; any other hears at least the room.</summary>
    private const float Loudest = 0.001f;
    private const string Mute = "麦克风没有声音", NoMicrophone = "没有找到麦克风，不能录音", NoScore = "这次没有得到评分，请重试", NotYet = "评判服务还没有回答";

    /// <summary>His answer holds until he signs out: it makes no difference whether he tries again.</summary>
    internal const string NotAllowed = "没有允许使用麦克风，不能录音";

    /// <summary>Seconds without an answer of somebody who does not work on one any more.</summary>
    private const float Patience = 0.5f;

    /// <summary>Seconds after which a judgement is late. A whole class may wait in the service's queue.</summary>
    private const float Late = 20;

    public CommonVoicePickupActor? myCommonVoicePickup;
    public string[] standardAnswers = [];

    /// <summary>Only one of the answers word for word is right.</summary>
    public bool sameAsTheLeastOne;
    public bool showAnalysis;

    /// <summary>Asks a language model where there are no answers to compare with.</summary>
    public FwvParamListToString? aiQAPromptCreator;

    /// <summary>Receives what was understood.</summary>
    public CommonDatum? targetDatum;

    /// <summary>What is waited for now; an answer to an earlier recording counts no more.</summary>
    private int attempt;
    private bool isWaitingForText, isWaitingForJudge, asksForEnglish;

    /// <summary>The points that the last judgement took, and its words in the record.</summary>
    private (float Lost, string Note) verdict = (0, "");

    private bool IsMute => voiceAudioClip is { } clip && !Array.Exists(clip.Data, sample => MathF.Abs(sample) > Loudest);

    public AudioClip? voiceAudioClip { get; private set; }
    public string resultStr { get; private set; } = "";
    public bool judged { get; private set; }
    public string analysisStr { get; private set; } = "";

    /// <summary>The recording could not be judged, or there is a new one: the learner may try again.</summary>
    internal Action? beginsAnew { get; set; }

    /// <summary>Why nobody can judge the learner here, which is no fault of his; empty as long as somebody can.</summary>
    internal string NobodyJudges { get; private set; } = "";

    protected override string Template => "CommonVoiceJudgeWinPrefab";

    protected override Actor? ShowingActor() => myCommonVoicePickup != null ? myCommonVoicePickup : null;

    protected override string ShowingActorField => nameof(myCommonVoicePickup);

    protected override IEnumerable<AuthorsMistake> FindMistakes()
    {
        if (Owner.Get<FwvAudioFileUrlToStringByAliSenseVoice>() == null) yield return new(this, $"nothing writes down what is said for the step {stepName}; write a FwvAudioFileUrlToStringByAliSenseVoice beside it");
    }

    protected override void Bind() => myCommonVoicePickup!.targetStep = this;

    protected override void OnAutoExecuteStep()
    {
        base.OnAutoExecuteStep();
        TipsWinManager.Tell(CommonUiLang.Text(this, "点击确定即自动完成"));
    }

    /// <summary>Forgets the recording with all that was thought of it.</summary>
    public override void ClearTrigger()
    {
        base.ClearTrigger();
        Forget();
        voiceAudioClip = null;
    }

    /// <summary>For the microphone's event: what it has recorded.</summary>
    public void SaveTempAudioClip_ByFwvMicrophoneToMulti(AudioClip? clip)
    {
        if (clip is null) TipsWinManager.Tell(CommonUiLang.Text(this, "未成功录制音频提交"));
        else if (clip.Seconds < 1) TipsWinManager.Tell(CommonUiLang.Text(this, "音频数据太短，作为无效数据中断"));
        else
        {
            Forget();
            voiceAudioClip = clip;
            if (NobodyJudges is Mute or NoMicrophone && !IsMute) NobodyJudges = "";
            beginsAnew?.Invoke();
        }
    }

    /// <summary>The service or the microphone is missing: going on without a judgement costs nothing.</summary>
    internal void TellNobodyJudges(string reason)
    {
        NobodyJudges = reason;
        Fail(reason);
    }

    /// <summary>There is no microphone, or none that can be opened.</summary>
    internal void TellNobodyHears() => TellNobodyJudges(NoMicrophone);

    public void UploadAudioClipDataToServer()
    {
        if (voiceAudioClip is null) Fail("没有录制待用音频");
        else if (SoundManager.Instance is var sounds && sounds == null) TellNobodyJudges("编辑器模式下不支持上传音频进行判断和转换");
        else
        {
            var own = ++attempt;
            StartRoutine(TellLate(own));
            var isWanted = true;
            sounds.StartUploadAudioClipDataToServer(voiceAudioClip, ShowSent, address => { if (own == attempt) Transcribe(address); },
                reason => { if (own == attempt) TellNobodyJudges("上传录音到云临时文件待识别出错。" + reason); });

            // A recording that was given up may be on its way for another minute, and its window would lie over what is clicked next.
            void ShowSent(float share)
            {
                if (!isWanted) return;
                isWanted = this != null && own == attempt;
                ProgressWin.Report(isWanted ? share : 1);
            }
        }
    }

    /// <summary>For the converter's event: what it has understood.</summary>
    public void ProcessRecognizedResultText_ByFwvAudioFileUrlToStringByAliSenseVoice(string? text)
    {
        if (!isWaitingForText) return;
        isWaitingForText = false;
        if (NobodyJudges == NotYet) NobodyJudges = "";
        if (string.IsNullOrEmpty(text))
        {
            if (IsMute) NobodyJudges = Mute;
            Fail("语音没有识别出文本");
        }
        else if (text.StartsWith(Failed, StringComparison.Ordinal)) TellNobodyJudges("语音识别文本失败." + text[Failed.Length..].TrimStart('.'));
        else
        {
            (resultStr, NobodyJudges) = (text, "");
            analysisStr = $"语音识别结果：{text}；\n";
            if (standardAnswers.Length > 0) Compare(text);
            else if (aiQAPromptCreator == null) judged = true;
            else AskModel(aiQAPromptCreator, text);
        }
    }

    /// <summary>For the language model's event: "得分：72%", then "解析：" with its reasons.</summary>
    public void JudgeScoreBy_ByFwvQStringToAStringByAli(string? aiAnswer)
    {
        if (!isWaitingForJudge) return;
        isWaitingForJudge = false;
        // Models stress words with stars, as in **得分：** 72%.
        var answer = (aiAnswer ?? "").Replace("**", "").Replace('：', ':').Replace('；', ';').Replace('％', '%');
        if (answer.Length == 0) Log.Error("AI答案为空", source: this);
        if (ScorePattern().Match(answer) is not { Success: true } score)
        {
            Log.Error("未找到得分信息", source: this);
            TellNobodyJudges(NoScore);
            return;
        }
        if (ReasonPattern().Match(answer) is { Success: true } reason) analysisStr = reason.Groups[1].Value.Trim();
        else Log.Info("未找到解析文本", this);
        Judge(float.Parse(score.Groups[1].Value.TrimEnd('%'), CultureInfo.InvariantCulture) / 100, "");
        (judged, NobodyJudges) = (true, "");
    }

    /// <returns>From 0 to 1, by the answer that it is nearest to.</returns>
    public float JudgeScoreByStandardAnswer(string text) => text.Length == 0 ? 0
        : 1 - standardAnswers.Concat(standardAnswers.Select((answer, i) => CommonLang.Text(this, $"standardAnswers[{i}]", answer))).Where(answer => answer.Length > 0)
            .SelectMany(answer => new[] { TextDistance.Share(text, answer), Heard(text, answer), Heard(SpokenNumber.InFigures(text), SpokenNumber.InFigures(answer)) }).Append(1).Min();

    private static float Heard(string text, string answer) => Bare(answer) is { Length: > 0 } said ? TextDistance.Share(Bare(text), said) : 1;

    /// <summary>Nobody says marks, blanks and capitals: the service writes them as it likes.</summary>
    private static string Bare(string text) => string.Concat(text.Where((_, i) => IsSaid(text, i))).ToLowerInvariant();

    /// <summary>Those of a number are said, as in -3.5 ℃; not that of P-101.</summary>
    private static bool IsSaid(string text, int i) => char.IsLetterOrDigit(text[i]) || text[i] is '%' or '℃'
        || text[i] is '.' or ':' or '/' or '-' && i + 1 < text.Length && char.IsDigit(text[i + 1]) && (i == 0 || !char.IsAsciiLetter(text[i - 1]));

    public static int LevenshteinDistance(string source, string target) => TextDistance.Between(source, target);

    private void Compare(string text)
    {
        var score = JudgeScoreByStandardAnswer(text);
        if (sameAsTheLeastOne) Judge(score > 1 - 1e-6f ? 1 : 0, "语音判定不符合参考答案要求");
        else Judge(score, "");
        analysisStr += $"根据与参考答案之间存在的最小编辑距离评价得分：{((int)(score * 1000) / 10f).ToString(CultureInfo.InvariantCulture)}%.";
        judged = true;
    }

    private void Judge(float score, string reason)
    {
        if (IsFinished) return;
        TakeVerdictBack();
        var (lost, told) = (minusScoreOfStep, srcOpStep.scoringModel.Length);
        if (score < 1 - 1e-6f) Lose(1 - score, reason);
        verdict = (minusScoreOfStep - lost, srcOpStep.scoringModel[told..]);
    }

    /// <summary>Whoever says it again is judged by that alone, and loses nothing where nobody can judge it.</summary>
    internal void TakeVerdictBack()
    {
        Points.Lose(-verdict.Lost);
        if (verdict.Note.Length > 0) srcOpStep.scoringModel = srcOpStep.scoringModel.Replace(verdict.Note, "");
        verdict = (0, "");
    }

    protected override void OnUndoAction() => verdict = (0, "");

    private void Transcribe(string address)
    {
        if (Owner.Get<FwvAudioFileUrlToStringByAliSenseVoice>() is not { } converter) TellNobodyJudges("未设置声音识别文本的必要数据FarweaveFwvAudioFileUrlToStringByAliSenseVoice");
        // Its test text is nothing that the learner said.
        else if (converter.IsTest) TellNobodyJudges("没有设置语音识别服务，不能评判");
        else
        {
            // The last recording is not waited for any more.
            converter.EndTransData();
            isWaitingForText = true;
            ChooseLanguage(converter);
            // Where the school's files are on a server of their own, recordings are there too.
            var files = WebAddress.IsWeb(Installation.Current.StaticRoot) ? Installation.Current.StaticRoot : WebRequestUtility.hostUrl;
            converter.StartTransData(WebAddress.IsWeb(address) ? address : WebRequestUtility.CombineHostUrlAndRelativeUrl(files, address));
            StartRoutine(Expect(() => isWaitingForText, "语音识别服务现在不能使用"));
        }
    }

    /// <summary>Who reads the lesson in English speaks English, too; another language is the author's own wish.</summary>
    private void ChooseLanguage(FwvAudioFileUrlToStringByAliSenseVoice converter)
    {
        // Where all that is right is Chinese, Chinese is to be said.
        var english = CommonUiLang.IsEnglish(this) && (standardAnswers.Length == 0 || standardAnswers.Where((answer, i) => !HasChinese(CommonLang.Text(this, $"standardAnswers[{i}]", answer))).Any());
        if (converter.languageCode == (english ? "zh" : "en") && english != asksForEnglish) converter.SetLanguage((asksForEnglish = english) ? "en" : "zh");
    }

    private static bool HasChinese(string text) => text.Any(static letter => letter is >= '\u4E00' and <= '\u9FFF');

    private void AskModel(FwvParamListToString prompt, string text)
    {
        isWaitingForJudge = true;
        var wanted = prompt.outStringForm;
        if (CommonUiLang.IsEnglish(this)) prompt.outStringForm += "\n解析请用英语写。";
        prompt.SetActiveParamItem();
        prompt.StartTransStringData(text);
        prompt.outStringForm = wanted;
        StartRoutine(Expect(() => isWaitingForJudge, NoScore));
    }

    /// <summary>Whoever is asked may fail, be refused or be switched off without a word. Once nobody works on anything, no answer comes any more.</summary>
    private IEnumerator<IWait?> Expect(Func<bool> isWaiting, string otherwise)
    {
        for (var (own, quiet) = (attempt, 0f); own == attempt && isWaiting(); quiet += Time.Delta)
        {
            // The learner may first have to say whether the service may be asked.
            if (World.All<AccessConverter>().Exists(converter => converter.IsBusy) || MsgWinManager.Instance is var box && box != null && box.isOpen) quiet = 0;
            if (quiet > Patience) TellNobodyJudges(otherwise);
            yield return null;
        }
    }

    /// <summary>Whoever waits no longer for a judgement that is late loses nothing. If it still comes, it counts.</summary>
    private IEnumerator<IWait?> TellLate(int own)
    {
        while (own == attempt && !judged)
        {
            yield return Wait.Seconds(Late);
            if (own == attempt && !judged && NobodyJudges.Length == 0) NobodyJudges = NotYet;
        }
    }

    private void Fail(string reason)
    {
        attempt++;
        (isWaitingForText, isWaitingForJudge) = (false, false);
        TipsWinManager.TellWhole(CommonUiLang.Text(this, reason));
        beginsAnew?.Invoke();
    }

    /// <summary>What was said is not judged any more, whatever still comes in.</summary>
    internal void Forget()
    {
        attempt++;
        (isWaitingForText, isWaitingForJudge, judged, resultStr, analysisStr) = (false, false, false, "", "");
    }

    // A model that is asked in English may answer in it.
    [GeneratedRegex(@"(?:得分|[Ss]core):[ ]*(\d+\.?\d*%?)")]
    private static partial Regex ScorePattern();

    [GeneratedRegex(@"(?:解析|[Aa]nalysis):[ ]*(.+)$")]
    private static partial Regex ReasonPattern();
}
