using System.Text.RegularExpressions;
using Engine.Base;
using Engine.Files;
using Engine.Net;
using Engine.Scenes;
using Player.Bridge;

namespace Player.AI;

/// <summary>The languages that a recording can be in, by the numbers that scenes hold.</summary>
public enum LanguageType
{
    Chinese, English, Cantonese, Japanese, Korean, Russian, French, Italian, German, Spanish, Catalan, Indonesian, Thai, Dutch, Portuguese, Czech, Polish, Greek,
    Malay, Tagalog, Bulgarian, Croatian, Danish, Turkish, Vietnamese, Hebrew, Hungarian, Ukrainian, Javanese, Uzbek, Norwegian, Romanian, Swedish, Persian, Tamil,
    Azerbaijani, Bengali, Myanmar, Khmer, Hindi, Kannada, Lao, Malayalam, Marathi, Mongolian, Nepali, Punjabi, Sinhala, Swahili, Telugu, Urdu, Hausa,
}

/// <summary>What the service is sent, by the names and in the order of its fields.</summary>
public sealed class RequestData
{
    public string model = "";
    public InputData input = new();
    public ParametersData parameters = new();

    public sealed class InputData
    {
        public string[] file_urls = [];
    }

    public sealed class ParametersData
    {
        public string[] language_hints = [];
    }
}

/// <summary>
/// Has a service write down what is said in a sound file. The service is asked once a second whether it is done. What goes
/// wrong is handed on as a text too, behind "failed.".
/// </summary>
public sealed partial class FwvAudioFileUrlToStringByAliSenseVoice : ServiceConverter
{
    private static readonly string[] Codes =
    [
        "zh", "en", "yue", "ja", "ko", "ru", "fr", "it", "de", "es", "ca", "id", "th", "nl", "pt", "cs", "pl", "el",
        "ms", "tl", "bg", "hr", "da", "tr", "vi", "he", "hu", "uk", "jw", "uz", "no", "ro", "sv", "fa", "ta",
        "az", "bn", "my", "km", "hi", "kn", "lo", "ml", "mr", "mn", "ne", "pa", "si", "sw", "te", "ur", "ha",
    ];

    /// <summary>Below it everything of the service has its place.</summary>
    private const string ApiRoot = "/api/v1/";

    private const string TranscriptionTestText = "当前为测试模式，你看到这段文本说明你当前没有问题，请确保该Farweave的URL和apiKey配置正确，或者在Kestrio中进行配置";

    public LanguageType languageType;

    /// <summary>What the service is told.</summary>
    public string languageCode = "zh";

    /// <summary>Seconds after which a task counts as failed.</summary>
    public float longestTask = 600;

    /// <summary>Gets the text.</summary>
    public SceneEvent drivingEventByLastDatum = new();

    [Authored] private string model = "paraformer-v2";
    private Routine? asking;

    public string result { get; private set; } = "";

    protected override string ConfigName => "FwvAudioFileUrlToStringByAliSenseVoiceCfg";
    protected override bool HasAccess => url.Length > 0 && Key.Length > 0;

    /// <summary>Without access there is only the test text, which is nothing that was said.</summary>
    public bool IsTest => !FindsAccess();

    public override AIFunctionType GetAIFunctionType() => AIFunctionType.ASR;

    public override void SetAuthInfo(string configJson)
    {
        base.SetAuthInfo(configJson);
        Log.Info("FwvAudioFileUrlToStringByAliSenseVoice配置文件加载完成.", this);
    }

    public void SetLanguage(int languageType)
    {
        this.languageType = (LanguageType)languageType;
        languageCode = languageType > 0 && languageType < Codes.Length ? Codes[languageType] : Codes[0];
    }

    public void SetLanguage(string languageCode) => this.languageCode = languageCode;

    /// <summary>A recording that was handed over before is not waited for any more.</summary>
    public void StartTransData(string? audioFileUrl)
    {
        Log.Info("通过阿里云提交音频文件URL", this);
        if (RefusesInput(audioFileUrl)) return;
        if (!FindsAccess())
        {
            result = TranscriptionTestText;
            StartTest("URL或apiKey");
            return;
        }
        if (!Reach.May(this, Outside.Server, url, () => StartTransData(audioFileUrl))) return;
        (isTestMode, result) = (false, "");
        if (!AIUsage().BeginSession("语音识别")) return;
        OnStartTransData();
        AIUsage().RememberModel(model, "paraformer-v2");
        AIUsage().NoteInputText(audioFileUrl);
        lockIn = true;
        asking = StartRoutine(Ask(audioFileUrl!));
    }

    public override void EndTransData() => End(null);

    protected override void Configure(string name, string value)
    {
        if (name == nameof(model)) model = value;
        else base.Configure(name, value);
    }

    protected override void OnUpdate()
    {
        base.OnUpdate();
        if (IsTestDue && !drivenByLastDatum) DriveEventWithString(drivingEventByLastDatum, result, ref drivenByLastDatum);
    }

    protected override void OnDisable()
    {
        if (lockIn && !Owner.IsHeld) End(null);
    }

    private void End(string? error)
    {
        asking?.Stop();
        asking = null;
        if (lockIn) EndRequest(error);
        Reset();
    }

    private IEnumerator<IWait?> Ask(string file)
    {
        var body = Json.Write(new RequestData { model = model, input = { file_urls = [file] }, parameters = { language_hints = [languageCode] } });
        using var request = Authorized(Request.Post(url, body)).Header("X-DashScope-Async", "enable").Send();
        yield return request;
        if (!request.Succeeded || !Json.TryParse(request.Text, out var reply) || reply["output"]["task_id"].Text is not { Length: > 0 } task)
        {
            Finish("failed." + (request.Succeeded ? "没有返回任务编号" : request.Error), request.Succeeded ? "没有返回任务编号" : request.Error);
            yield break;
        }
        Log.Info("taskId:" + task, this);
        // The task is asked for where it was handed in, whatever stands in front there.
        var root = url.IndexOf(ApiRoot, StringComparison.Ordinal) is var at && at >= 0 ? url[..at] : new Uri(url).GetLeftPart(UriPartial.Authority);
        var place = $"{root}{ApiRoot}tasks/{Uri.EscapeDataString(task)}";
        for (var latest = Now + longestTask; ;)
        {
            using var query = Authorized(Request.Get(place)).Send();
            yield return query;
            var told = query.Succeeded && Json.TryParse(query.Text, out var parsed) ? parsed["output"] : default;
            if (!query.Succeeded)
            {
                Log.Error("查询任务状态失败: " + query.Error, source: this);
                Finish("failed." + query.Error, query.Error);
                yield break;
            }
            if (told["task_status"].Text == "SUCCEEDED")
            {
                yield return Wait.For(Read(told["results"]));
                yield break;
            }
            if (told["task_status"].Text == "FAILED" || Now > latest)
            {
                var why = told["message"].Text is { Length: > 0 } reason ? reason : "任务失败";
                Finish("failed." + why, why);
                yield break;
            }
            yield return Wait.Seconds(1);
        }
    }

    private Request Authorized(Request request) => request.Header("Authorization", "Bearer " + Key).Header("Content-Type", "application/json");

    private IEnumerator<IWait?> Read(Json results)
    {
        if (results.Items.FirstOrDefault() is var first && !first["transcription_url"].Text.StartsWith("http", StringComparison.Ordinal))
        {
            Finish(results.Items.Any() ? "failed.解析出错，识别结果无transcription_url节点" : "failed.语音识别结果无内容");
            yield break;
        }
        using var request = Request.Get(first["transcription_url"].Text).Send();
        yield return request;
        if (!request.Succeeded) Finish("failed.下载解析结果出错." + request.Error);
        else if (!Json.TryParse(request.Text, out var document) || !document.Has("transcripts")) Finish("failed.解析出错，识别结果无transcripts节点");
        else Finish(Tags().Replace(document["transcripts"].Items.FirstOrDefault()["text"].Text, "").Trim());
    }

    /// <summary>The text goes out before the run ends, so that whoever waits hears of every end.</summary>
    private void Finish(string text, string? error = null)
    {
        result = text;
        haveResultData = true;
        if (!drivenByLastDatum) DriveEventWithString(drivingEventByLastDatum, result, ref drivenByLastDatum);
        End(error);
    }

    [GeneratedRegex(@"<\|.*?\|>", RegexOptions.Singleline)]
    private static partial Regex Tags();
}
