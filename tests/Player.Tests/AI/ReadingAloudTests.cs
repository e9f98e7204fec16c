using System.Net.WebSockets;
using Engine.Audio;
using Engine.Scenes;
using Engine.Tests;
using LocalServer;
using Player.AI;
using Player.Bridge;

namespace Player.Tests.AI;

public sealed class ReadingAloudTests : SpeechTest
{
    private readonly SoundRecorder output = new();
    private readonly List<string> spoken = [];

    public ReadingAloudTests() => Service.Speak = text =>
    {
        lock (spoken) spoken.Add(text);
        return Task.FromResult(Voice.InTones(text));
    };

    public override void Dispose()
    {
        output.Dispose();
        base.Dispose();
    }

    /// <summary>What was heard, read back.</summary>
    private string Text => new Tones.Reader(48000).Read([.. output.Samples.Where((_, i) => i % 2 == 0), .. new float[4800]]);

    private FwvStringToSoundStreamByAliCosy Ready(Action<FwvStringToSoundStreamByAliCosy>? change = null)
    {
        var made = MakeSpeech(change);
        made.SetAuthInfo(SpeechAccess);
        return made;
    }

    /// <summary>Two that share one would close it for each other.</summary>
    [Fact]
    public void EachSpeechComponentOfAnObjectHasAConnectionOfItsOwn()
    {
        var place = new SceneObject("place");
        place.Add<WebsocketDataPort>();
        place.Add<FwvStringToSoundByAli>();
        place.Add<FwvMicrophoneToStringByAli>();
        Frames();
        Assert.Equal(2, place.GetAll<WebsocketDataPort>().Count);
    }

    [Fact]
    public void ATextIsReadAloudWhileItIsWritten()
    {
        Service.SoundPieceLength = 4001; // a sample is cut in every other one
        var mouth = Ready();
        foreach (var piece in (string[])["滴定", "终点是", "指示剂变色的一点。"])
        {
            mouth.StartTransData(piece);
            Seconds(0.4);
        }
        Until(() => spoken.Count == 1);
        mouth.StartTransData("停止");
        Seconds(4); // a sentence waits for its end
        mouth.StartTransData("滴定");
        mouth.EndText();
        WaitForEnd();
        Assert.Equal("滴定终点是指示剂变色的一点。停止滴定", Text);
        Assert.True(output.Peak < 0.55); // a file's header is no sound
        Assert.Equal(["滴定终点是指示剂变色的一点。", "停止滴定"], spoken);
        var usage = mouth.AIUsage();
        Assert.Equal((1, 1, 18, "语音合成"), (Heard.Started, usage.successCount, usage.inputTokenCount, usage.scenarios.Single()));
        Assert.Equal(("CosyVoice", "v3-flash"), (usage.modelsUsed.Single().model, usage.modelsUsed[0].version));
        Assert.Equal(AliCosyVoice.longxiaochun_v3, mouth.voice);
    }

    [Fact]
    public void AWriterMayPauseForLong()
    {
        var mouth = Ready();
        mouth.StartTransData("滴定"); // far less than a second of sound
        WaitForEnd();
        Assert.Equal("滴定", Text);
        output.Clear();
        mouth.StartTransData("终点");
        mouth.EndText();
        WaitForEnd(2);
        Assert.Equal("终点", Text);
    }

    [Fact]
    public void TextThatComesBehindTheEndOfATaskIsReadAllTheSame()
    {
        var (mouth, first) = (Ready(), new string('一', 80));
        mouth.StartTransData(first);
        mouth.EndText();
        Until(() => LogLines.Exists(line => line.Text == "任务完成"));
        Assert.Equal(0, Heard.Ended);
        mouth.StartTransData("后来");
        WaitForEnd();
        Assert.Equal((first + "后来", 1), (Text, Heard.Started));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void ATaskThatIsRefusedForAMomentIsSpokenFromItsFirstWord(bool isWhole)
    {
        RefuseTasks(2);
        var mouth = Ready();
        mouth.StartTransData("滴定");
        if (isWhole) mouth.EndText();
        WaitForEnd();
        Assert.Equal(("滴定", 0), (Text, mouth.AIUsage().errorCount));
    }

    /// <summary>The next question can be asked at once.</summary>
    [Fact]
    public void AServiceThatTakesNobodyIsNotWaitedFor()
    {
        Service.On("/" + ModelService.SpeechPath).Answer(403);
        var mouth = Ready();
        mouth.StartTransData("滴定");
        mouth.EndText();
        WaitForEnd();
        Assert.Equal(1, mouth.AIUsage().errorCount);
    }

    [Fact]
    public void OneWordSilencesIt()
    {
        var mouth = Ready();
        mouth.StartTransData(new string('点', 100) + "。");
        Until(() => output.Peak > 0);
        mouth.EndTransData();
        mouth.StartTransData("还有"); // refused until the service has ended the task
        Seconds(0.1);
        output.Clear();
        WaitForEnd();
        Seconds(0.5);
        Assert.Equal(0, output.Peak);
        mouth.StartTransData("新");
        mouth.EndText();
        WaitForEnd(2);
        Assert.Equal("新", Text);
    }

    [Fact]
    public void WhatHasComeIsHeardThoughTheConnectionBreaks()
    {
        var (said, speak) = (new string('点', 20) + "。", Service.Speak);
        Service.Speak = text => text == said ? speak(text) : throw new IOException();
        var mouth = Ready();
        mouth.StartTransData(said);
        Until(() => output.Peak > 0);
        mouth.StartTransData("断");
        mouth.EndText();
        WaitForEnd();
        Assert.Equal((said, 1), (Text, mouth.AIUsage().errorCount));
    }

    /// <summary>As long as it read aloud, nobody could ask the assistant anything else.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void AServiceThatFallsSilentIsNotWaitedForForever(bool begins)
    {
        Serve((told, say) => begins && told["header"]["action"].Text == "run-task" ? say("""{"header":{"event":"task-started"}}""") : Task.CompletedTask);
        var mouth = Ready();
        mouth.StartTransData("滴定");
        mouth.EndText();
        Until(() => LogLines.Exists(line => line.Text.Contains(begins ? "文本结束指令发送成功" : "启动指令及文本发送成功", StringComparison.Ordinal)));
        mouth.patience = 10;
        WaitForEnd();
        Assert.Equal("语音合成服务没有应答", mouth.AIUsage().remark);
        mouth.StartTransData("新");
        Assert.Equal(2, Heard.Started);
    }

    [Fact]
    public void NorIsOneThatFallsSilentInTheMiddleOfAText()
    {
        Service.On("/" + ModelService.SpeechPath).Answer(context => Conversation.Hold(context, async socket =>
        {
            var buffer = new byte[10_000];
            await socket.ReceiveAsync(buffer, default);
            await socket.SendAsync(new byte[9000], WebSocketMessageType.Binary, true, default);
            await socket.ReceiveAsync(buffer, default);
        }));
        var mouth = MakeSpeech<FwvStringToSoundByAli>();
        mouth.SetAuthInfo(SpeechAccess);
        mouth.StartTransData("滴定");
        Until(() => mouth.playingAudioSource != null && mouth.playingAudioSource.IsPlaying);
        mouth.patience = 10;
        WaitForEnd();
        mouth.StartTransData("新");
        Assert.Equal(2, Heard.Started);
    }

    [Fact]
    public void WithoutAccessATipIsHeardUntilSomebodyStopsIt()
    {
        var mouth = MakeSpeech<FwvStringToSoundStreamByAliCosy>();
        mouth.StartTransData("滴定");
        Seconds(1);
        Assert.True(output.Peak > 0.05);
        mouth.EndTransData();
        Seconds(0.1);
        output.Clear();
        Seconds(1);
        Assert.Equal((0, 0, 0), (output.Peak, Heard.Started, mouth.AIUsage().callCount));
    }
}
