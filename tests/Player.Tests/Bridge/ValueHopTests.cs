using Engine.Rendering;
using Engine.Scenes;
using Player.Bridge;

namespace Player.Tests.Bridge;

public sealed class ValueHopTests : PlayerTest
{
    private sealed class Sender : FarWeaveBase
    {
        public SceneEvent driven = new();
        public string Diary = "";

        public FarweaveStatsInfoForAIUsage Usage => FarweaveStatsInfoForAIUsage.Ensure(this, ref farweaveStatsInfo);
        public bool Live => transferring;
        public bool IsLocked => lockIn;
        public bool Text(string text) { var flag = true; DriveEventWithString(driven, text, ref flag); return flag; }
        public bool Number(int value) { var flag = false; DriveEventWithInt(driven, value, ref flag); return flag; }
        public void Number(float value) { var flag = false; DriveEventWithFloat(driven, value, ref flag); }
        public bool Yes() { var flag = false; DriveEventWithBool(driven, true, ref flag); return flag; }

        /// <summary>A converter that hands its text on every frame.</summary>
        public void StartTransData(string text)
        {
            if (lockIn) return;
            OnStartTransData();
            Diary = text;
            haveResultData = true;
        }

        public void EndCounted() => EndRun();

        protected override void OnUpdateDrivingEvent() => DriveEventWithString(driven, Diary, ref transferring);
    }

    private class Reader : Component
    {
        public string Read = "";

        public string Label { get; set => Read += $"label {field = value};"; } = "";

        public void Show(string text) => Read += $"show {text};";
        private void Hidden(string text) => Read += $"hidden {text};";
        public void Count(int value) => Read += $"count {value};";
        public void Switch(bool value) => Read += $"switch {value};";
        public void Answer(string text) => Read += $"base {text};";
        public int Length(string text) { Read += $"length {text};"; return text.Length; }
    }

    private sealed class LaterReader : Reader
    {
        public new bool Answer(string text) { Read += $"new {text};"; return true; }
    }

    private sealed class Neighbour : Component
    {
        public string Read = "";

        public void Elsewhere(string text) => Read += text;
    }

    /// <summary>Steam that lives for ever never makes room for more.</summary>
    [Fact]
    public void WhatIsSeenKeepsItsValueWhileADeviceSendsNoNumber()
    {
        var (sender, steam) = (new SceneObject("sender").Add<Sender>(), new SceneObject("steam").Add<ParticleSystem>());
        sender.driven.Wire(new(steam, "Life", ""));
        foreach (var sent in (float[])[3, float.NaN, float.PositiveInfinity]) sender.Number(sent);
        Assert.Equal(3, steam.Life);
    }

    /// <summary>A converter may hand a yes or no on first, and a text later.</summary>
    [Fact]
    public void OneEventCarriesValuesOfSeveralKinds()
    {
        var (sender, reader) = (new SceneObject("sender").Add<Sender>(), new SceneObject("reader").Add<Reader>());
        sender.driven.Wire(new(reader, "Switch", "the author's own"));
        sender.driven.Wire(new(reader, "Show", "the author's own"));
        sender.Yes();
        sender.Text("a");
        sender.Yes();
        Assert.Equal("switch True;show a;switch True;", reader.Read);
    }

    [Theory]
    [InlineData("Show", "show a;", true)]
    [InlineData("Hidden", "hidden a;", true)] // whatever its access
    [InlineData("Label", "label a;", true)] // or the property
    [InlineData("Answer", "base a;", true)] // one that returns something is passed over for that of the base
    [InlineData("Length", "length a;", true)] // unless there is no other
    [InlineData("Count", "", true)] // takes another type: nobody receives it, which is logged
    [InlineData("", "", false)]
    public void ATextReachesTheMethodThatTheAuthorNamed(string method, string read, bool called)
    {
        var (sender, reader) = (new SceneObject("sender").Add<Sender>(), new SceneObject("reader").Add<LaterReader>());
        sender.driven.Wire(new(reader, method, "the author's own"));
        Assert.Equal(called, sender.Text("a"));
        Assert.Equal(read, reader.Read);
        Assert.Equal(called && read.Length == 0, LogLines.Exists(line => line.Text.Contains("Nothing on reader receives Count")));
    }

    [Fact]
    public void WhoeverIsMissingOrSwitchedOffIsLeftOutAndTheOthersAreStillCalled()
    {
        var sender = new SceneObject("sender").Add<Sender>();
        Assert.False(sender.Text("nobody listens"));
        Assert.True(sender.Yes());
        var (gone, off, last) = (new SceneObject("gone").Add<Reader>(), new SceneObject("off").Add<Reader>(), new SceneObject("last").Add<Reader>());
        var neighbour = last.Owner.Add<Neighbour>();
        sender.driven.Wire(new(gone, "Show"));
        sender.driven.Wire(new(off, "Show"));
        sender.driven.Wire(new(last.Owner, "SetActive"));
        gone.Owner.Destroy();
        off.Owner.Active = false;
        Assert.False(sender.Text("x"));
        Assert.Equal(2, LogLines.Count(line => line.Text.Contains("off物体未激活") || line.Text.Contains("SetActive的目标不是组件")));
        // Its own component has no such method, but another one of the object has.
        sender.driven.Wire(new(last, "Elsewhere"));
        Assert.True(sender.Text("x"));
        Assert.Equal(("", "", "x"), (off.Read, last.Read, neighbour.Read));
    }

    /// <summary>It would double with each round, and fill the memory within a frame.</summary>
    [Fact]
    public void ATextThatIsLedBackIntoItselfStopsGrowing()
    {
        var form = new SceneObject("form").Add<FwvParamListToString>(made => (made.outStringForm, made.paramItemList) = ("{{a}}{{a}}", [new() { paramID = "a" }]));
        var reader = form.Owner.Add<Reader>();
        form.drivingEventOnceByAnyDatum.Wire(new(reader, "Show"));
        form.drivingEventOnceByAnyDatum.Wire(new(form, "StartTransStringData"));
        form.SetActiveParamItem("a");
        form.StartTransStringData("0123456789");
        Assert.InRange(reader.Read.Length, 1000, 3_000_000);
        form.SetActiveParamItem();
        form.StartTransStringData("b");
        Assert.Contains("show bb;", reader.Read);
    }

    [Fact]
    public void OtherValuesGoToAllComponentsOfTheObject()
    {
        var (sender, reader) = (new SceneObject("sender").Add<Sender>(), new SceneObject("reader").Add<Reader>());
        var second = reader.Owner.Add<LaterReader>();
        sender.driven.Wire(new(reader, "Count"));
        sender.driven.Wire(new(reader, "Switch"));
        sender.Number(7);
        sender.Yes();
        Assert.Equal("count 7;switch True;", reader.Read);
        Assert.Equal(reader.Read, second.Read);
        reader.Owner.Active = false;
        sender.Number(8);
        Assert.DoesNotContain("8", reader.Read);
    }

    [Fact]
    public void ARunStopsWhenNobodyTakesItsTextAndOnlyAResetUnlocks()
    {
        var (sender, reader) = (new SceneObject("sender").Add<Sender>(), new SceneObject("reader").Add<Reader>());
        var events = "";
        sender.startingEvent.Add(() => events += "start ");
        sender.endingEvent.Add(() => events += "end ");
        sender.driven.Wire(new(reader, "Show"));
        sender.StartTransData("a");
        Frames(2);
        Assert.Equal("show a;show a;", reader.Read);
        reader.Owner.Active = false;
        Frames();
        Assert.False(sender.Live);
        sender.LockIn();
        sender.EndTransData();
        Assert.True(sender.IsLocked);
        sender.Reset();
        Assert.False(sender.IsLocked);
        Assert.Equal("start end ", events);
    }

    [Fact]
    public void OnlyAnEndThatWasNotCountedElsewhereCounts()
    {
        var sender = new SceneObject("sender").Add<Sender>();
        var usage = sender.Usage;
        usage.Start();
        Seconds(2);
        sender.EndTransData();
        Assert.Equal((1, 1, 0), (usage.callCount, usage.successCount, usage.errorCount));
        Assert.Equal(2, usage.averageResponseTime, 1);
        sender.EndCounted();
        Assert.Equal(1, usage.callCount);
    }
}
