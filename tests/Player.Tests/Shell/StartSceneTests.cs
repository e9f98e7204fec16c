using System.Runtime.CompilerServices;
using Engine.Files;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tests;
using LocalServer;
using Player.Controllers;
using Player.Core;
using Player.CourseModel;

namespace Player.Tests.Shell;

public class StartSceneTests : PlayerTest
{
    private readonly FileServer first = Serve(), second = Serve();

    public StartSceneTests() => Disk.Write(Path.Combine(Folders.Persistent, "SystemSetting/SystemSetting.cff"), $"""
        <Root>
          <ServerStaticUrlRoot>{first.Root}</ServerStaticUrlRoot>
          <ServerRequestUrlRoot>{first.Root}</ServerRequestUrlRoot>
          <NetSystemSetting>SystemSetting/SystemSetting.cff</NetSystemSetting>
        </Root>
        """);

    public override void Dispose()
    {
        base.Dispose();
        first.Dispose();
        second.Dispose();
    }

    private static FileServer Serve() => new(Path.Combine(AppContext.BaseDirectory, "server")) { Recording = true };

    private static string Shown(string name) => World.Find("LoginManagerUI/Whole/Panel/" + name)!.Get<Label>()!.Text;

    [Fact]
    public void AnotherServerIsAskedAfterStartingAgain()
    {
        BuiltInScenes.Load(0);
        Until(() => SystemSetting.netSystemSettingLoaded && SystemSetting.helpPagesLoaded && SystemSetting.systemLogo is not null);
        Frames(2);
        Assert.Equal(("虚拟仿真资源平台", "江城职业技术学院"), (Shown("Head/Names/SoftNameText"), Shown("Head/Names/OrgNameText")));
        Assert.Equal(first.Root, WebRequestUtility.hostUrl);
        Assert.Empty(second.Calls);
        Assert.Equal(first.Root + "courses/a.txt", QVSrcCell.ReplaceVLVR("[VLVR]/courses/a.txt"));
        SignedInUser.Current.Account = new("s01", "李明", "学生");
        var (before, objects) = (SystemSetting.Instance, World.ObjectCount);

        var port = new Uri(second.Root).Port.ToString();
        before.ChangeServerIP("127.0.0.1", "127.0.0.1", port, port);
        Launch.Current.IsBoundLocally = true;
        BuiltInScenes.StartAgain();
        Frames();
        Assert.True(SystemSetting.Instance == before);
        Until(() => SystemSetting.Instance != before && SystemSetting.helpPagesLoaded);
        Frames(2);
        Assert.Contains(second.Calls, call => call.Path.EndsWith(".cff"));
        Assert.Equal((second.Root, 3, objects), (WebRequestUtility.hostUrl, SystemSetting.helpPages.Count, World.ObjectCount));
        Assert.Equal((second.Root + "courses/a.txt", ""), (QVSrcCell.ReplaceVLVR("[VLVR]/courses/a.txt"), SystemSetting.userAcount));
        // Whoever signs in after a file was opened by double click finds his home screen, and is asked about his tests.
        Assert.False(Launch.Current.IsBoundLocally);
        Assert.Empty(Errors);
    }

    [Theory]
    [InlineData(0, "导入解压失败。文件不完整或已损坏，请重新获取。")]
    [InlineData(1, "")]
    public void WhatWasToldInTheLastMomentCanBeReadBeforeTheSignIn(float seconds, string shown)
    {
        BuiltInScenes.AddMain();
        Frames(2);
        TipsWinManager.Tell("导入解压失败。文件不完整或已损坏，请重新获取。", TipsKind.Error);
        Seconds(seconds);
        BuiltInScenes.StartAgain();
        Until(() => Player.Shell.LoginManagerUI.Instance != null);
        Frames(2);
        Assert.Equal((shown, shown.Length > 0), (TipsWinManager.Instance!.tipsString, TipsWinManager.Instance.isOpen));
    }

    [Fact]
    public void ALearnerIsToldWhenTheServerDoesNotAnswer()
    {
        first.On("/SystemSetting/SystemSetting.cff").After(new TaskCompletionSource().Task);
        BuiltInScenes.Load(0);
        Until(() => SystemSetting.systemSettingLoaded);
        Seconds(14);
        Assert.False(TipsWinManager.Instance!.isOpen || Player.Shell.LoginManagerUI.Instance!.offlineHint.Active);
        Seconds(2);
        Assert.StartsWith("服务器不在线或正忙", TipsWinManager.Instance.tipsString);
        Assert.True(Player.Shell.LoginManagerUI.Instance.offlineHint.Active);
    }

    /// <summary>Each start took a quarter of a minute, and ended with the word that the server does not answer.</summary>
    [Fact]
    public void WhereTheSchoolHasNoNetworkCopyOfTheSettingsNobodyWaitsForOne()
    {
        foreach (var folder in (string[])[Folders.Persistent, Folders.Resources])
            Disk.Write(Path.Combine(folder, "SystemSetting/SystemSetting.cff"), $"<Root><ServerStaticUrlRoot>{first.Root}</ServerStaticUrlRoot><ServerRequestUrlRoot>{first.Root}</ServerRequestUrlRoot></Root>");
        BuiltInScenes.Load(0);
        Until(() => SystemSetting.systemSettingLoaded);
        Seconds(2);
        Assert.Equal((false, false), (Player.Shell.PlatformLoadingUI.Instance!.uiGObj.Active, TipsWinManager.Instance!.isOpen));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void TheMainSceneStandsWithoutAStartSceneAndWithoutServers(bool alone)
    {
        if (alone)
        {
            var load = BuiltInScenes.Load(1);
            Until(() => load.IsDone);
        }
        else BuiltInScenes.AddMain();
        Frames(2);
        Assert.True(CtrllerManager.TryGetHead(out _));
        TipsWinManager.Tell("提示");
        World.Find("SystemTools/Tools/ViewListBtn")!.Get<Button>()!.Submit();
        Seconds(0.5);
        Assert.True(TipsWinManager.Instance!.isOpen && World.Find("SystemTools/ViewListWin") != null);
        Assert.Empty(first.Calls);
        Assert.Empty(Errors);
    }

    [Fact]
    public void TheMainSceneKeepsWhatTheStartSceneBrought()
    {
        BuiltInScenes.Load(0);
        Until(() => SystemSetting.netSystemSettingLoaded);
        var settings = SystemSetting.Instance;
        var load = BuiltInScenes.Load(1);
        Until(() => load.IsDone);
        Frames(2);
        Assert.True(World.Find("StartCanvas") == null && SystemSetting.Instance == settings && settings.platformNumSet);
        Assert.Equal("[BaseManager]", CtrllerManager.instance!.Owner.Root.Name);
        Assert.NotNull(World.Find("[BaseManager]/CanvasesManager/HomeScreen/Desktop"));
        Assert.Empty(Errors);
    }

    [Fact]
    public void OfTenLearnersOneAfterTheOtherOnlyTheLastOnesMainSceneIsKept()
    {
        BuiltInScenes.Load(0);
        Until(() => SystemSetting.netSystemSettingLoaded);
        var scenes = new List<WeakReference<Player.Shell.Desktop>>();
        for (var i = 0; i < 10; i++)
        {
            if (i > 0) SignOut();
            scenes.Add(Enter(clicks: i < 9));
        }
        Assert.Empty(Errors);
        // What is logged names its source.
        LogLines.Clear();
        Collect();
        Assert.Equal(1, scenes.Count(static scene => scene.TryGetTarget(out _)));

        [MethodImpl(MethodImplOptions.NoInlining)]
        static WeakReference<Player.Shell.Desktop> Enter(bool clicks)
        {
            var load = BuiltInScenes.Load(1);
            Until(() => load.IsDone);
            Frames(2);
            // Whoever worked there had the pointer and the keyboard on it.
            if (!clicks) return new(Player.Shell.Desktop.instance!);
            var (low, _, high, _) = World.Find("SystemTools/Tools/ViewListBtn")!.Get<Rect>()!.WorldCorners;
            ScriptedInput.Move((low.X + high.X) / 2, (low.Y + high.Y) / 2);
            ScriptedInput.Press();
            Frames();
            ScriptedInput.Release();
            Frames(2);
            return new(Player.Shell.Desktop.instance!);
        }

        [MethodImpl(MethodImplOptions.NoInlining)]
        static void SignOut()
        {
            var before = SystemSetting.Instance;
            BuiltInScenes.StartAgain();
            Until(() => SystemSetting.Instance != before && SystemSetting.netSystemSettingLoaded);
            Frames(2);
        }
    }
}
