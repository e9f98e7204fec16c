using Engine.Audio;
using Engine.Files;
using Engine.Scenes;
using Engine.Tests;
using LocalServer;
using Player.AI;
using Player.Core;

namespace Player.Tests.AI;

public sealed class RecognitionTests : SpeechTest
{
    private FwvMicrophoneToStringByAli Ready(Action<FwvMicrophoneToStringByAli>? change = null)
    {
        var made = MakeSpeech<FwvMicrophoneToStringByAli>(converter =>
        {
            converter.drivingEventAllways.Wire(new(Heard, "TakeGrowing"));
            converter.drivingEventByLastDatum.Wire(new(Heard, "TakeWhole"));
            change?.Invoke(converter);
        });
        made.SetAuthInfo(SpeechAccess);
        Microphone.Spoken ??= Spoken("");
        return made;
    }

    [Fact]
    public void WhatIsSaidIsWrittenDownWhileItIsSaid()
    {
        const string said = "什么是滴定终点？指示剂 pH 8.2";
        Microphone.Spoken = Spoken(said);
        var ears = Ready();
        ears.StartTransData();
        ears.StartTransData(); // locked
        WaitForEnd(); // by the silence behind it
        Assert.False(Microphone.IsRecording);
        Until(() => Heard.Whole.Count > 0);
        Assert.Equal((said, said, 1), (Heard.Whole.Single(), ears.GetResult(), Heard.Started));
        var grown = Heard.Growing.Distinct().ToArray();
        Assert.True(grown.Length > 3 && grown.All(said.StartsWith));
        Assert.Equal((1, 1, "语音识别", "paraformer"), (ears.AIUsage().callCount, ears.AIUsage().successCount, ears.AIUsage().scenarios.Single(), ears.AIUsage().modelsUsed.Single().model));
        // The next one begins afresh.
        ears.StartTransData();
        Until(() => Heard.Whole.Count > 1);
        Assert.Equal(said, Heard.Whole[1]);
    }

    [Theory]
    [InlineData(false, 0, 0)]
    [InlineData(true, 0, 0)]
    [InlineData(false, 1, 0)]
    [InlineData(false, 0, 2)]
    public void EveryWordIsUnderstoodThoughTheServiceWasNotReadyAndTheButtonIsLetGoRightBehindTheLast(bool isLate, int refusals, int refusedTasks)
    {
        var ready = new TaskCompletionSource();
        // As where a whole class speaks at once.
        if (refusals > 0) Service.On("/" + ModelService.SpeechPath).Times(refusals).Answer(429);
        if (refusedTasks > 0) RefuseTasks(refusedTasks);
        if (isLate) Service.On("/" + ModelService.SpeechPath).After(ready.Task);
        Microphone.Spoken = Spoken("滴定");
        var ears = Ready(made => made.voiceRecord = true);
        ears.StartTransData();
        // Not a whole chunk has come of the last letter.
        Until(() => Microphone.Position >= 0.25 * 16000);
        ears.EndTransData();
        ears.EndTransData();
        ready.SetResult();
        Until(() => Heard.Whole.Count > 0);
        Assert.Equal(("滴定", 1), (Heard.Whole.Single(), Heard.Ended));
        var kept = Directory.GetFiles(Path.Combine(Folders.Persistent, "QVFarweaveRealVoice")).Single();
        Assert.Equal("滴定", new Tones.Reader(16000).Read([.. AudioClip.Decode("kept", File.ReadAllBytes(kept)).Data, .. new float[1600]]));
    }

    [Theory]
    [InlineData("一|二。|二。", "二。")]
    [InlineData("二。|三。|三", "二。三。三")]
    [InlineData("二。|二|二。", "二。二。")]
    [InlineData("~不|\\\"}{\\\\。|", "\"}{\\。")]
    public void SentencesAreJoined(string results, string whole)
    {
        Serve(async (command, send) =>
        {
            var started = command["header"]["action"].Text == "run-task";
            var events = started ? """{"header":{"event":"task-started"}}""" : string.Concat(results.Split('|').Select(text =>
                $$$$"""{"header":{"event":"result-generated"},"payload":{"output":{"sentence":{"text":"{{{{text}}}}","sentence_end":{{{{Json(text.EndsWith('。'))}}}},"heartbeat":{{{{Json(text.StartsWith('~'))}}}} }} }}"""))
                + """ noise {"header":{"event":"task-finished"}}""";
            // Messages come in any pieces.
            foreach (var piece in events.Chunk(50)) await send(new string(piece));
        });
        var ears = Ready();
        ears.StartTransData();
        Until(() => Microphone.Position > 0);
        ears.EndTransData();
        Until(() => Heard.Whole.Count > 0);
        Assert.Equal(whole, Heard.Whole.Single());

        static string Json(bool value) => value ? "true" : "false";
    }

    [Theory]
    [InlineData("""{"header":{"event":"task-failed"}}""")]
    [InlineData(null)]
    public void AFailedTaskEndsTheRun(string? reply)
    {
        Serve((_, send) => reply is null ? throw new IOException() : send(reply));
        var ears = Ready();
        ears.StartTransData();
        WaitForEnd();
        Assert.Equal((0, 1, false), (ears.AIUsage().successCount, ears.AIUsage().errorCount, Microphone.IsRecording));
        ears.StartTransData();
        Assert.Equal(2, Heard.Started);
    }

    [Fact]
    public void WhoeverLetsGoAtOnceOrTurnsAwayIsNotListenedTo()
    {
        var ears = Ready();
        Microphone.Spoken = Spoken("滴定终点滴定终点滴定终点");
        ears.StartTransData();
        ears.EndTransData();
        Assert.False(Microphone.IsRecording);
        Until(() =>
        {
            ears.StartTransData(); // refused until the service has ended the last one
            return Heard.Started == 2;
        });
        Until(() => Heard.Growing.Count > 0);
        ears.InterruptTransData();
        WaitForEnd(2);
        Assert.False(Microphone.IsRecording);
        Until(() =>
        {
            ears.StartTransData();
            return Microphone.IsRecording;
        });
        ears.Owner.Active = false;
        Assert.False(Microphone.IsRecording);
        Assert.Empty(Heard.Whole);
    }

    /// <summary>Two readings in one window, with a headset.</summary>
    [Fact]
    public void WhoSpeaksIntoTheNextFieldAtOnceIsHeardThere()
    {
        var (sounds, bridge) = (new SceneObject("sounds").Add<SoundManager>(), new SceneObject("bridge").Add<FarweaveManager>());
        var ears = bridge.fwvMicrophoneToStringByAli = Ready(made => made.drivingEventByLastDatum.Wire(new(bridge, nameof(bridge.OutputStringByFwvMicrophoneToStringByAli))));
        List<string> first = [], second = [];
        foreach (var (field, said) in new[] { (first, "滴定"), (second, "终点") })
        {
            Microphone.Spoken = Spoken(said);
            sounds.StartTranVoiceToString(field.Add);
            Until(() => Microphone.Position >= 0.25 * 16000);
            sounds.EndTranVoiceToString();
        }
        Until(() => !ears.IsBusy);
        Assert.Equal(["终点"], second);
    }

    [Fact]
    public void ARunEndsWhereNobodyAnswersAndAfterTwentySeconds()
    {
        var ears = Ready();
        ears.patience = 10;
        ears.SetAuthInfo("""{"url":"no address","apiKey":"a"}""");
        ears.StartTransData();
        WaitForEnd();
        Assert.Equal("webSocket连接等待超时", ears.AIUsage().remark);
        ears.patience = 1000;
        ears.SetAuthInfo(SpeechAccess);
        Microphone.Spoken = Spoken(new('点', 200));
        ears.StartTransData();
        Until(() => Heard.Whole.Count > 0);
        Assert.InRange(Heard.Whole[0].Length, 19.5 / 0.14, 20.5 / 0.14);
    }

    /// <summary>The object is called as its lesson is, which is no name for a file.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void AMicrophoneIsLetGoAlsoWhereItsRecordingCannotBeKept(bool isRoom)
    {
        var folder = Path.Combine(Folders.Persistent, "QVFwvMicrophoneToMulti");
        if (!isRoom) Disk.Write(folder, "in the way");
        Microphone.Spoken = Spoken("滴定");
        var ears = new SceneObject("酸/碱滴定").Add<FwvMicrophoneToMulti>(made => made.voiceRecord = true);
        for (var run = 0; run < 2; run++)
        {
            ears.StartTransData();
            Assert.True(Microphone.IsRecording);
            Seconds(1);
            ears.EndTransData();
            Assert.False(Microphone.IsRecording);
        }
        if (isRoom) Assert.All(Directory.GetFiles(folder), file => Assert.StartsWith("酸_碱滴定", Path.GetFileName(file)));
        else Assert.Equal(2, Errors.Count(error => error.StartsWith("The recording cannot be kept", StringComparison.Ordinal)));
    }

    [Fact]
    public void ATaskIsAskedForBehindWhateverStandsInFrontOfItsService()
    {
        const string front = "/models/dash";
        Service.On(front + "/api/v1/asr").Answer(200, """{"output":{"task_id":"7"}}""");
        Service.On(front + "/api/v1/tasks/7").Answer(200, """{"output":{"task_status":"SUCCEEDED","results":[]}}""");
        var ears = new SceneObject("file").Add<FwvAudioFileUrlToStringByAliSenseVoice>(made => made.drivingEventByLastDatum.Wire(new(Heard, "TakeWhole")));
        Frames();
        ears.SetAuthInfo(Access(Service.Root.TrimEnd('/') + front + "/api/v1/asr"));
        ears.StartTransData("http://127.0.0.1/said.wav");
        Until(() => Heard.Whole.Count > 0);
        Assert.Equal("failed.语音识别结果无内容", Heard.Whole.Single());
    }

    [Fact]
    public void OfAnyOtherVoiceThisMachineUnderstandsNothingAndSaysSo()
    {
        var told = "";
        using var service = new ModelService(0, text => told = text) { Pause = () => Task.CompletedTask };
        Microphone.Spoken = new("hum", [.. Enumerable.Range(0, 16000).Select(i => MathF.Sin(i * 0.05f) / 2)], 1, 16000);
        var ears = Ready();
        ears.SetAuthInfo(SpeechAccess.Replace(Service.Root[5..], service.Root[5..]));
        ears.StartTransData();
        Until(() => Heard.Whole.Count > 0);
        Assert.Equal("什么是滴定终点？", Heard.Whole.Single());
        Assert.Contains(Heard.Whole[0], told);
    }
}
