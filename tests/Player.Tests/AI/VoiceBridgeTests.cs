/*
 * Drives the sound manager and its bridge as a step of a course would, storing a recorded voice on
 * the sample platform and turning speech into text. Success and failure of an upload both land in
 * the inherited Outcome, where Answered waits for them, and tips are read from Tip. Recognised
 * text reaches Outcome through the callback given to StartTranVoiceToString, after passing the
 * bridge. The tests let frames run before they use the managers.
 */
using Engine.Audio;
using Engine.Scenes;
using LocalServer;
using Player.AI;
using Player.Core;
using Player.Tests.Accounts;

namespace Player.Tests.AI;

/// <summary>What steps ask of the sound manager: to write down a voice, and to store one.</summary>
public sealed class VoiceBridgeTests : AccountTest
{
    private readonly SoundManager sounds = new SceneObject("sounds").Add<SoundManager>();
    private readonly FarweaveManager bridge = new SceneObject("bridge").Add<FarweaveManager>();

    /// <summary>
    /// Address and failure text go into the same list, so the result is whichever of them was told.
    /// </summary>
    private string Upload(AudioClip? clip)
    {
        sounds.StartUploadAudioClipDataToServer(clip!, null, address => Outcome.Add(address), Note);
        return Answered();
    }

    [Fact]
    public void AVoiceIsStoredAndItsAddressTold()
    {
        Frames();
        var said = Tones.Speak("滴定终点滴定终点", 16000);
        // Without a sign-in the caller is refused, but no tip appears.
        Assert.Equal("请先登录", Upload(new("voice", said, 1, 16000)));
        Assert.Equal("", Tip);
        SignIn();
        var address = Upload(new("voice", said, 1, 16000));
        Assert.StartsWith(Server.Root, address);
        var stored = Engine.Net.Request.Get(address).Send();
        Until(() => stored.IsDone);
        // The spoken text is read back from the downloaded sound, which proves that the samples
        // survived storing and not just that an address was given.
        Assert.Equal("滴定终点滴定终点", new Tones.Reader(16000).Read(AudioClip.Decode("stored", stored.Bytes).Data));

        Assert.Equal("未成功录制音频提交", Upload(null));
        // Two channels of 15999 samples at 16000 per second fall just short of one second. The 2 *
        // 16000 further down are exactly one second and get as far as the failing upload.
        Assert.Equal("音频数据太短，作为无效数据中断", Upload(new("short", new float[2 * 15999], 2, 16000)));
        Assert.Equal("音频数据太短，作为无效数据中断", Tip);
        WebRequestUtility.hostUrl = "http://127.0.0.1:1/";
        Assert.Equal("上传音频失败。", Upload(new("voice", new float[2 * 16000], 2, 16000)));
        Assert.Equal("上传音频失败。", Tip);
    }

    [Fact]
    public void ASlowUploadTellsWhoeverBeganItAndNotTheNext()
    {
        Frames();
        SignIn();
        // Both uploads run at once and each callback keeps its own name. The order of arrival is
        // open, so the names are sorted before they are compared.
        foreach (var name in new[] { "taken back", "new" }) sounds.StartUploadAudioClipDataToServer(new("voice", new float[32000], 1, 16000), null, _ => Outcome.Add(name));
        Until(() => Outcome.Count == 2);
        Assert.Equal(["new", "taken back"], Outcome.Order());
    }

    [Fact]
    public void WithoutAConverterNothingIsWrittenDown()
    {
        Frames();
        sounds.StartTranVoiceToString(Outcome.Add);
        sounds.EndTranVoiceToString();
        Assert.Empty(Outcome);
        Assert.Contains(LogLines, line => line.Text == "fwvMicrophoneToStringByAli为空");
        // The callback given at the start stays in place after the end, so text that the bridge
        // gets later still arrives.
        bridge.OutputStringByFwvMicrophoneToStringByAli("滴定");
        Assert.Equal(["滴定"], Outcome);
    }

    /// <summary>With a headset one speaks into a field. Schools without the service had a text for authors in it.</summary>
    [Fact]
    public void WithoutAServiceNothingStandsInTheAnswer()
    {
        Microphone.Spoken = new("spoken", new float[32000], 1, 16000);
        bridge.fwvMicrophoneToStringByAli = bridge.Owner.Add<FwvMicrophoneToStringByAli>(made => made.drivingEventByLastDatum.Wire(new(bridge, nameof(bridge.OutputStringByFwvMicrophoneToStringByAli))));
        Frames();
        sounds.StartTranVoiceToString(Outcome.Add);
        // The spoken clip lasts two seconds, 32000 samples at 16000, so three seconds cover all of
        // it.
        Seconds(3);
        sounds.EndTranVoiceToString();
        Assert.Equal(("这里还没有语音识别服务，请直接输入", 0), (Tip, Outcome.Count));
    }
}
