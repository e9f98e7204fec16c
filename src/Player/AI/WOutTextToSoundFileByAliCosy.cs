using Engine.Base;
using Engine.Files;
using Engine.Net;
using Engine.Scenes;
using Farweave;
using Player.Bridge;

namespace Player.AI;

/// <summary>What is asked of the service that speaks into a file. The fields are what is sent.</summary>
public sealed class TTSRequestModel
{
    public string model = AliCosyVoices.NewModel;
    public TTSRequestInput input = new();
}

public sealed class TTSRequestInput
{
    public string text = "", voice = "", format = "";
    public int sample_rate;
}

/// <summary>Has a text spoken and keeps the sound as a file.</summary>
public sealed class WOutTextToSoundFileByAliCosy : WOutFileBase, ISetAIAuth, IFarweaveUsageStatsInfo
{
    public string url = "", apiKey = "", model = "", voice = "";

    /// <summary>The text of the latest output.</summary>
    [NotAuthored] public string value = "";

    /// <summary>The kind of file, which the service is asked for.</summary>
    public string extName = ".wav";

    public int bitsPerSample = 16, sampleRate = SpeakingConverter.SampleRate, channels = 1;

    /// <summary>The address with which the key came; none for one that stands in the scene itself.</summary>
    private string? keyServer;

    private FarweaveStatsInfoBase? usageStats;

    /// <summary>A text is being spoken; another is refused.</summary>
    public bool IsLockIn { get; private set; }

    public AIFunctionType GetAIFunctionType() => AIFunctionType.TTS;

    public string GetAIFarweaveType() => nameof(WOutTextToSoundFileByAliCosy);

    public FarweaveStatsInfoBase GetFarweaveStatsInfoBase() => AIUsage();

    public FarweaveStatsInfoForAIUsage AIUsage() => FarweaveStatsInfoForAIUsage.Ensure(this, ref usageStats);

    public string GetStatsInfoJson() => AIUsage().ToStatsInfoJson();

    public void SetAIConfig(string aiAuthJson) => SetAuthInfo(aiAuthJson);

    public void SetAuthInfo(string authJsonString)
    {
        var config = Json.Parse(authJsonString);
        // A key goes to the server with which it came, not to one that a scene names.
        if (config.Has("url")) (url, apiKey, keyServer) = (config["url"].Text, "", null);
        apiKey = Value("apiKey", apiKey);
        keyServer = AccessConverter.ServerOfKey(config) ?? keyServer;
        model = Value("model", model);
        voice = Value("voice", voice);

        string Value(string name, string now) => config.Has(name) ? config[name].Text : now;
    }

    public void SetTargetDirectoryPath(string directory)
    {
        GetReady();
        targetDirectory = directory;
    }

    public void SetTargetFilePathInTargetDirectory(string name)
    {
        if (!Reach.IsName(this, name)) return;
        GetReady();
        fileNameWithoutExtName = name;
        targetFileFullPath = GeneralUtility.GetTargetFilePath(targetDirectory, name, suffixType, extName);
    }

    public void SetRelativeTargetFilePathInAsset(string path)
    {
        targetFileFullPath = Reach.Place(this, Path.Combine(Folders.Resources, path));
        Log.Info("SetRelativeTargetFilePathInAsset:" + targetFileFullPath, this);
    }

    public void SetAbsoluteTargetFilePath(string path) => targetFileFullPath = Reach.Place(this, path);

    public void Out(string text)
    {
        if (IsLockIn)
        {
            Log.Info("Farweave正忙，请稍后再试", this);
            return;
        }
        if (targetFileFullPath.Length == 0)
        {
            Log.Error("目标文件路径为空，请先设置输出路径", source: this);
            return;
        }
        if (!IsSound(targetFileFullPath) || !Reach.MayTouch(this, targetFileFullPath) || !Reach.May(this, Outside.Server, url, () => Out(text))) return;
        if (!AIUsage().BeginSession("语音合成")) return;
        IsLockIn = true;
        OnStartOut();
        AIUsage().RememberModel(model, AliCosyVoices.NewModel);
        AIUsage().NoteInputText(text);
        Log.Info("Out:" + text, this);
        value = text;
        StartRoutine(Speak(text, targetFileFullPath));
    }

    protected override void OnStart()
    {
        base.OnStart();
        AIUsage().RememberModel(model, AliCosyVoices.NewModel);
    }

    protected override void OnDisable()
    {
        if (IsLockIn && !Owner.IsHeld) Finish("语音文件生成失败");
    }

    private IEnumerator<IWait?> Speak(string text, string file)
    {
        var body = Json.Write(new TTSRequestModel
        {
            model = model.Length > 0 ? model : AliCosyVoices.NewModel,
            input = { text = text, voice = voice, format = extName.TrimStart('.'), sample_rate = sampleRate },
        });
        using var request = Request.Post(url, body).Header("Authorization", "Bearer " + AccessConverter.KeyFor(this, url, apiKey, keyServer)).Header("Content-Type", "application/json").Silence(AnswerStream.Thinking).Send();
        yield return request;
        if (!request.Succeeded)
        {
            Fail(request.Text.Length > 0 ? request.Text : request.Error);
            yield break;
        }
        if (!Json.TryParse(request.Text, out var reply) || reply["output"]["audio"]["url"].Text is not { Length: > 0 } address)
        {
            Fail("ParseResult error: " + request.Text);
            yield break;
        }
        using var sound = Request.Get(address).Send();
        yield return sound;
        if (!sound.Succeeded)
        {
            Fail("ParseResult error: " + sound.Error);
            yield break;
        }
        try { Save(file, sound.Bytes); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Fail("语音文件生成失败: " + e.Message);
            yield break;
        }
        Log.Info("ParseResult success", this);
        AIUsage().NoteRequestId(reply["request_id"].Text);
        if (reply["usage"] is { IsObject: true } used) AIUsage().NoteTokenUsage(used[used.Has("characters") ? "characters" : "input_tokens"].Int, used["output_tokens"].Int);
        Finish(null);
    }

    /// <summary>What it writes may not be taken for anything else.</summary>
    private bool IsSound(string file)
    {
        if (Address.Ending(file).ToLowerInvariant() is ".wav" or ".mp3" or ".pcm" or ".opus") return true;
        Log.Error("语音文件只能是 .wav、.mp3、.pcm 或 .opus: " + file, source: this);
        return false;
    }

    /// <summary>Only raw samples lack a header; everything else is a whole file as it comes.</summary>
    private void Save(string file, byte[] sound)
    {
        var place = Disk.PlaceToWrite(file);
        if (extName.Equals(".pcm", StringComparison.OrdinalIgnoreCase)) SoundUtility.SaveWav(place, sound, sampleRate, channels, bitsPerSample);
        else Disk.Write(place, sound);
    }

    private void Fail(string reason)
    {
        Log.Error(reason, source: this);
        Finish(reason);
    }

    private void Finish(string? error)
    {
        AIUsage().CloseSession(error is null, error);
        IsLockIn = false;
        OnEndOut();
    }
}
