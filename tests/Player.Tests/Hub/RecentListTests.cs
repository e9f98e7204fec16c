using Engine.Base;
using Engine.Files;
using Player.Core;
using Player.CourseModel;
using Player.Hub;

namespace Player.Tests.Hub;

public sealed class RecentListTests : PlayerTest
{
    private static string SettingFile => Path.Combine(Folders.Persistent, "SystemSetting/SystemSetting.cff");

    /// <summary>Each stored item as "name/duration".</summary>
    private static IEnumerable<string> Stored
    {
        get
        {
            // A busy machine writes them later than the program waits.
            Task.WaitAny(SettingsFile.Writing);
            return Xml.Load(SettingFile).All("Root/RecentSrcs/src").Select(item => $"{item.GetAttribute("name")}/{item.GetAttribute("duration")}");
        }
    }

    private static ActiveSrcListManager Open(string stored, bool hub = true)
    {
        Disk.Write(SettingFile, $"<Root>{stored}</Root>");
        Installation.Current.LocalSettings = Xml.Load(SettingFile);
        if (hub) BuiltInScenes.AddMain();
        Frames(2);
        return ActiveSrcListManager.Instance!;
    }

    private static string Items(int count) => string.Concat(Enumerable.Range(0, count).Select(i => $"""<src id="" name="s{i}" path="[VLVR]/{i}.txt" loadTime="" duration="{i}" />"""));

    private static QVText Entry(string name, int seconds)
    {
        var entry = new QVText($"[VLVR]/{name}.txt");
        entry.BeginVisit();
        entry.LoadTime = Time.LocalNow.AddSeconds(-seconds - 0.5);
        return entry;
    }

    [Fact]
    public void WhatWasClosedComesFirstAndThirtyAreKept()
    {
        var hub = Open($"<RecentSrcs>{Items(30)}</RecentSrcs>");
        Assert.Equal(30, hub.localRecentSrcsList.Count);
        hub.localListNotEqualNetList = false;
        hub.RecordStudyDuration(Entry("a", 7));
        hub.RecordStudyDuration(Entry("b", 90));
        hub.RecordStudyDuration(new QVText(""));
        Assert.Equal(30, Stored.Count());
        hub.RecordLocalRecentSourcesList();
        Assert.Equal(["b/90", "a/7", "s0/0", "s1/1"], Stored.Take(4));
        Assert.Equal((30, "s27/27", true), (Stored.Count(), Stored.Last(), hub.localListNotEqualNetList));
        Assert.Equal("[VLVR]/b.txt", hub.localRecentSrcsList[0].path);

        // Of many that wait, the oldest go.
        for (var i = 0; i < 25; i++) hub.RecordStudyDuration(Entry($"w{i}", i));
        hub.RecordLocalRecentSourcesList();
        Assert.Equal(["w24/24", "w5/5", "b/90"], new[] { 0, 19, 20 }.Select(Stored.ElementAt));
    }

    [Fact]
    public void AClosedResourceStandsInTheSettings()
    {
        var hub = Open("");
        hub.OpenSrcCell(new QVText("a.txt"));
        Seconds(3);
        hub.ActionOfRemovingCurFocusSrcCell();
        Seconds(1);
        Assert.StartsWith("a/", Stored.Single());
        Assert.Single(hub.localRecentSrcsList);
    }

    /// <summary>A program that is started for one resource has the settings later than the hub.</summary>
    [Fact]
    public void EarlierItemsStayWhenTheSettingsComeLate()
    {
        BuiltInScenes.AddMain();
        Frames(2);
        var hub = ActiveSrcListManager.Instance!;
        hub.RecordStudyDuration(Entry("a", 7));
        hub.RecordLocalRecentSourcesList();
        Open($"<RecentSrcs>{Items(2)}</RecentSrcs>", hub: false);
        hub.RecordLocalRecentSourcesList();
        Assert.Equal(["a/7", "s0/0", "s1/1"], Stored);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void WhatIsOpenWhenTheLearnerLeavesStandsThereToo(bool program)
    {
        var hub = Open("");
        hub.OpenSrcCell(new QVText("a.txt"));
        hub.OpenSrcCell(new QVText("b.txt"));
        Seconds(1);
        if (program) Engine.Hosting.App.Stop();
        else hub.AskAndLeave(() => { });
        Assert.Equal(["b/1", "a/1"], Stored);
    }

    /// <summary>Who has opened a file with the program is led to the sign-in.</summary>
    [Fact]
    public void AFileThatIsLeftForTheSignInStandsThereWithItsTime()
    {
        var hub = Open("");
        Launch.Current.IsBoundLocally = true;
        hub.OpenSrcCell(new QVText("a.txt"));
        Seconds(1);
        hub.GoBack();
        Seconds(1);
        MsgWinManager.Instance!.btn1.Submit();
        Until(() => Player.Shell.LoginManagerUI.Instance != null && SystemSetting.systemSettingLoaded);
        Assert.Equal(["a/2"], Stored);
    }

    /// <summary>Its file is read while it runs, as the next start finds it after a power cut.</summary>
    [Fact]
    public void WhatIsOpenStandsThereBeforeItIsClosedWithItsTime()
    {
        var hub = Open("");
        hub.OpenSrcCell(new QVText("a.txt"));
        hub.OpenSrcCell(new QVText("b.txt"));
        Until(() => Stored.Count() == 2);
        Seconds(61);
        Until(() => Stored.First() is "b/60" or "b/61");
        Assert.Empty(hub.localRecentSrcsList);
        hub.ActionOfRemovingCurFocusSrcCell();
        hub.ActionOfRemovingCurFocusSrcCell();
        Seconds(1);
        Assert.Equal(["a", "b"], Stored.Select(item => item[..1]));
    }

    [Fact]
    public void TwoVisitsOfOneEntryKeepTheirOwnTimes()
    {
        var hub = Open("");
        var quiz = Entry("a", 90);
        hub.RecordStudyDuration(quiz);
        quiz.BeginVisit();
        hub.RecordStudyDuration(quiz);
        hub.RecordLocalRecentSourcesList();
        Assert.Equal(["a/0", "a/90"], Stored);
        Assert.Equal(2, hub.localRecentSrcsList.Select(item => item.loadTime).Distinct().Count());
    }

    /// <summary>The program ends only some frames after he has said so, and writes then as well.</summary>
    [Fact]
    public void WhoeverSwitchesTheComputerOffFindsEachVisitOnce()
    {
        var hub = Open("");
        hub.OpenSrcCell(new QVText("a.txt"));
        Seconds(1);
        hub.AskAndLeave(() => { });
        Seconds(1);
        Engine.Hosting.App.Stop();
        Assert.Equal(["a/2"], Stored);
    }

    /// <summary>So it is for whoever opens a file with the program.</summary>
    [Fact]
    public void SettingsThatArriveAfterTheFirstResourceKeepTheirList()
    {
        BuiltInScenes.AddMain();
        Frames(2);
        Disk.Write(SettingFile, $"<Root><RecentSrcs>{Items(2)}</RecentSrcs></Root>");
        Installation.Current.LocalSettings = Xml.Load(SettingFile);
        ActiveSrcListManager.Instance!.OpenSrcCell(new QVText("a.txt"));
        Seconds(1);
        Engine.Hosting.App.Stop();
        Assert.Equal(["a/1", "s0/0", "s1/1"], Stored);
    }

    [Fact]
    public void ADamagedItemCutsOffThoseBehindIt() =>
        Assert.Equal(2, Open($"""<RecentSrcs>{Items(2)}<src name="x" /> {Items(3)}</RecentSrcs>""").localRecentSrcsList.Count);
}
