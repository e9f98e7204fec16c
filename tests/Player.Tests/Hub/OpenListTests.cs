using System.Runtime.CompilerServices;
using Engine.Files;
using Engine.Input;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using LocalServer;
using Player.Controllers;
using Player.Core;
using Player.CourseModel;
using Player.Media;
using Player.Tests.Quizzes;

namespace Player.Tests.Hub;

public sealed class OpenListTests : HubTest
{
    private const string Model = "<Object name=\"Model\"> <CustomObjSrc /> <MeshRenderer mesh=\"box 1\" material=\"steel\" /> </Object>";

    [Fact]
    public void WhatIsOpenStandsInARowAndOnlyTheOneInFrontIsSeen()
    {
        var (closed, entries) = (new List<string>(), new[] { Text("a"), Authored("b[cuso]", Model), Text("c") });
        foreach (var entry in entries) Show(entry, () => closed.Add(entry.Name));
        Assert.Equal(["a", "b[cuso]", "c"], Open);
        Assert.Equal([0, 0, 1], entries.Select(Alpha));
        Assert.Equal(["0_Source_", "1_customObj", "2_Source_"], Hub.parentOfSrcsBtns.Owner.Children.ToArray().Select(icon => icon.Name));
        Assert.False(entries[1].MyMainBody!.ActiveInHierarchy);
        var front = Hub.parentOfSrcsBtns.Owner.Child(2).Position.X;

        // Another object for the same thing is the same thing while it is in front.
        Hub.OpenSrcCell(Text("c"));
        Assert.Equal(3, Open.Length);
        var cell = entries[1].MySrcUICell;
        Show(entries[1]);
        Assert.Equal(["a", "c", "b[cuso]"], Open);
        Assert.True(entries[1].MyMainBody!.ActiveInHierarchy && entries[1].MySrcUICell == cell);
        Assert.Equal([0, 1, 0], entries.Select(Alpha));
        Assert.Equal(front, entries[1].MySrcUICell!.Owner.Position.X, 1);
        Assert.Equal("b[cuso]", Hub.frontName.Text);

        // Where the first one has gone to the front, the next one takes its place in the row. Its icon lay over its name.
        Show(entries[0]);
        GoBack();
        GoBack();
        Assert.Equal(["c"], Open);
        Assert.Equal(front, entries[2].MySrcUICell!.Owner.Position.X, 1);

        GoBack();
        Assert.Equal(["a", "b[cuso]", "c"], closed);
        Assert.Equal((0, 0f, true), (Hub.parentOfSrcsBtns.Owner.ChildCount, Hub.bar!.Alpha, World.Find("CanvasesManager/HomeScreen/Desktop") != null));
        Assert.Empty(Errors);
    }

    /// <summary>Learners work one lesson after the other in a course, which goes on listing them.</summary>
    [Fact]
    public void WhatIsListedStillAndClosedLeavesTheMemory()
    {
        Show(Text("course"));
        var listed = Enumerable.Range(0, 5).Select(static i => Authored($"{i}[cuso]", Model)).ToArray();
        var bodies = Array.ConvertAll(listed, static entry => Visit(entry));
        LogLines.Clear();
        Collect();
        // Some parts of the program remember what they had to do with last.
        Assert.InRange(bodies.Count(static body => body.TryGetTarget(out _)), 0, 1);
        GC.KeepAlive(listed);

        [MethodImpl(MethodImplOptions.NoInlining)]
        static WeakReference<SceneObject> Visit(QVSrcCell entry)
        {
            Show(entry);
            var body = new WeakReference<SceneObject>(entry.MyMainBody!);
            GoBack();
            return body;
        }
    }

    [Theory]
    [InlineData("""<src name="x" url="x.mp4" targetOS="0000000"/>""", "当前资源不支持当前操作系统")]
    [InlineData("""<src name="x"/>""", "未设置目标资源路径")]
    [InlineData("""<src name="x" url="a.xyz"/>""", "该类型资源未定义，不能打开")]
    [InlineData("""<src name="x" url="a.cpk"/>""", "暂时不支持该类型的资源")]
    public void WhatCannotBeOpenedIsToldAndChangesNothing(string element, string tip)
    {
        Show(Text("a"));
        Hub.OpenSrcCell(Entry(element));
        Frames(2);
        Assert.Equal((tip, 1, true), (Tip, Open.Length, Hub.backBtn.Interactable));
    }

    [Fact]
    public void ALoadThatFailsCanBeLeft()
    {
        var entry = Entry($"""<src name="泵" url="{Folders.Persistent}/none[struct]"/>""");
        Show(entry);
        Assert.True(entry.LoadedFail);
        GoBack();
        Assert.Empty(Open);
    }

    /// <summary>And nothing of it speaks later.</summary>
    [Theory]
    [InlineData("iani", "Asset")]
    [InlineData("cuss", "Scene")]
    public void ALessonWhoseServerIsSilentCanBeLeftAtOnceAndOpenedWhenItSpeaks(string kind, string element)
    {
        var (gate, asked) = (new TaskCompletionSource(), false);
        var place = Path.Combine(Folders.Persistent, "server");
        QuizListTests.Write(Path.Combine(place, $"a[{kind}]", $"{SystemSetting.curOSNum}", $"a.{kind}"), ("bundle.xml", $"<Bundle> <{element} path=\"a.xml\" /> </Bundle>"),
            ("a.xml", kind == "iani" ? "<Object name=\"Lesson\"> <InterAniSrcBody /> </Object>" : "<Scene> <Object name=\"Lesson\"> <CustomSceneSrc /> </Object> </Scene>"));
        using var server = new FileServer(place) { Between = async (context, usual) => { asked = true; await gate.Task.WaitAsync(context.RequestAborted); await usual(context); } };
        var entry = Entry($"""<src name="泵" url="{server.Root}a[{kind}]"/>""");
        Hub.OpenSrcCell(entry);
        Until(() => asked);
        Frames(5);
        Assert.True(Hub.backBtn.Interactable);
        // A page covers the screen while a scene is on its way.
        if (kind == "cuss") Press(Hub.backBtn);
        else GoBack();
        Assert.Equal((0, false), (Open.Length, ResManager.Instance.IsChangingScene));
        gate.SetResult();
        Seconds(2);
        Assert.Equal((null, ""), (World.Find("Lesson"), Tip ?? ""));
        Show(entry);
        Assert.Equal("", entry.Visit.Failure);
        Assert.True(World.Find("Lesson") != null);
    }

    /// <summary>It tells how far it has come behind what is opened over it, too, and never tells its end.</summary>
    [Fact]
    public void WhoLeavesWhatIsStillArrivingReadsNoMoreOfIt()
    {
        var asked = false;
        using var server = new FileServer(AppContext.BaseDirectory) { Between = (context, _) => { asked = true; return Task.Delay(-1, context.RequestAborted); } };
        Hub.OpenSrcCell(Entry($"""<src name="泵" url="{server.Root}a[iani]"/>"""));
        Until(() => asked);
        Show(Text("说明"));
        ProgressWin.Report(0.5f);
        Assert.True(ProgressWin.Instance!.isOpen);
        while (Open.Length > 0) GoBack();
        Assert.False(ProgressWin.Instance.isOpen);
    }

    /// <summary>Its own page comes only then, and the home screen stays until something is to be seen.</summary>
    [Fact]
    public void WhoeverOpensASceneBeforeHisRoomHasComeReadsThatItIsOnItsWay()
    {
        var answer = new TaskCompletionSource();
        using var server = new FileServer(AppContext.BaseDirectory) { Between = async (context, usual) => { await answer.Task; await usual(context); } };
        Player.Worlds.CussesManager.Instance!.LoadSceneUnitToMain(new() { name = "房间", url = server.Root + "room[cuss]" }, true);
        Frames(2);
        var hall = Authored("hall[cuss]", "<Scene> <Object name=\"Hall\"> <CustomSceneSrc /> </Object> </Scene>", scene: true);
        Hub.OpenSrcCell(hall);
        Seconds(1);
        Assert.Equal((true, "正在打开 hall[cuss]"), (ProgressWin.Instance!.isOpen, ProgressWin.Instance.tipsText.Text));
        answer.SetResult();
        Until(() => hall.Loaded);
        Frames(2);
        Assert.False(ProgressWin.Instance.isOpen);
    }

    /// <summary>The page of the scene comes before both, and the server says nothing for half a minute.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void WhatIsOpenedWhileASceneIsAwaitedCanBeLeft(bool scene)
    {
        var asked = 0;
        using var server = new FileServer(AppContext.BaseDirectory) { Between = (context, _) => { asked++; return Task.Delay(-1, context.RequestAborted); } };
        Hub.OpenSrcCell(Entry($"""<src name="泵" url="{server.Root}a[cuss]"/>"""));
        Until(() => asked > 0);
        Hub.OpenSrcCell(scene ? Entry($"""<src name="阀" url="{server.Root}b[cuss]"/>""") : Text("说明"));
        for (var left = 1; left >= 0; left--)
        {
            Seconds(1);
            Press(Hub.backBtn);
            Assert.Equal(left, Open.Length);
        }
    }

    /// <summary>What lies beside it is still asked for, by the server's silence for half a minute.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void ASceneThatWaitsForItsSideFileCanBeLeft(bool another)
    {
        var place = Path.Combine(Folders.Persistent, "server");
        foreach (var name in (string[])["a", "b"])
            QuizListTests.Write(Path.Combine(place, $"{name}[cuss]", $"{SystemSetting.curOSNum}", $"{name}.cuss"), ("bundle.xml", "<Bundle> <Scene path=\"a.xml\" /> </Bundle>"), ("a.xml", $"<Scene> <Object name=\"{name}\"> <CustomSceneSrc /> </Object> </Scene>"));
        using var server = new FileServer(place) { Between = (context, usual) => context.Request.Path.Value!.EndsWith("xml", StringComparison.Ordinal) ? Task.Delay(-1, context.RequestAborted) : usual(context) };
        foreach (var name in another ? (string[])["a", "b"] : ["a"])
        {
            Hub.OpenSrcCell(Entry($"""<src name="{name}" url="{server.Root}{name}[cuss]"/>"""));
            Until(() => World.Find(name) != null && !ResManager.Instance.IsChangingScene);
            Seconds(1);
        }
        while (Open.Length > 0)
        {
            var before = Open.Length;
            Until(() => !ResManager.Instance.IsChangingScene);
            Seconds(1);
            Press(Hub.backBtn);
            Assert.Equal(before - 1, Open.Length);
        }
    }

    private static void Press(Button button)
    {
        Seconds(2);
        var (low, _, high, _) = button.Owner.Get<Rect>()!.WorldCorners;
        ScriptedInput.Move((low.X + high.X) / 2, (low.Y + high.Y) / 2);
        Frames(2);
        ScriptedInput.Press();
        Frames(2);
        ScriptedInput.Release();
        Seconds(0.6);
    }

    [Fact]
    public void ClosingAWindowClosesOnlyTheEntryThatItShows()
    {
        var (first, model) = (Text("a"), Authored("b[cuso]", Model));
        Show(first);
        Show(model);
        // The model opens a text of its own in the same window, and the learner closes that.
        GeneralSourceViewAPI.Instance.OpenText(Text("inner").Url);
        Seconds(0.4);
        World.First<QVTextWindow>()!.closeWinBtn.Submit();
        Seconds(0.4);
        Assert.Equal(["a", "b[cuso]"], Open);

        GoBack();
        // The text out of which the model was opened is there again.
        World.First<QVTextWindow>()!.closeWinBtn.Submit();
        Seconds(0.4);
        Assert.Empty(Open);
    }

    [Fact]
    public void ALearnerInTheSceneLooksFromOutsideAtWhatOpensAndStandsWhereHeStoodAfterwards()
    {
        Assert.True(CtrllerManager.TryGetRig(out var rig));
        rig.thirdPersonRoot!.Position = new(3, 1, 3);
        Frames(2);
        var eye = rig.head!.Carrier.Position;
        Show(Authored("b[cuso]", Model));
        rig.thirdPersonRoot.Position = default;
        Frames(2);
        GoBack();
        Seconds(1);
        Assert.True((rig.head.Carrier.Position - eye).Length() < 0.01f, $"{rig.head.Carrier.Position} is not {eye}");

        rig.SwitchPersonType(toFirstPerson: true);
        Show(Authored("b[cuso]", Model));
        Assert.Equal((false, "为更好地呈现预设的效果，已自动切换为上帝视角"), (rig.IsFirstPerson, Tip));
    }

    [Fact]
    public void ASubjectIsReadAgainUntilItCanBeReadAndListsItsResourcesOnce()
    {
        var file = Path.Combine(Folders.Persistent, "a.subject");
        var subject = Entry($"""<src name="滴定" url="{file}"/>""");
        Show(subject);
        Assert.Equal("主题打不开，文件不存在或已损坏", subject.MySrcUICell!.Owner.GetAllBelow<Label>().Find(label => label.Owner.Name == "Nothing")!.Text);
        GoBack();

        var text = Text("a");
        Disk.Write(file, $"""<subject name="滴定"><src name="一" url="{text.Url}"/><src name="二" url="b.png"/></subject>""");
        for (var i = 0; i < 2; i++)
        {
            Show(subject);
            var rows = subject.MySrcUICell!.Owner.GetAllBelow<Rows>().Single();
            Assert.Equal(2, rows.Count);
            rows.Owner.Child(0).Get<Button>()!.Submit();
            Until(() => World.First<QVTextWindow>() != null);
            Assert.Equal(["滴定", "一"], Open);
            Seconds(0.6);
            GoBack();
            GoBack();
        }
        Assert.Empty(Errors);
    }

    [Fact]
    public void ASceneThatWasLeftForAnotherComesBackWithWhoeverWaitsForItsEnd()
    {
        var closed = new List<string>();
        foreach (var name in new[] { "a", "b" })
            Show(Authored(name + "[cuss]", $"<Scene> <Object name=\"{name}\"> <CustomSceneSrc /> </Object> </Scene>", scene: true), () => closed.Add(name));
        Assert.True(World.Find("a") == null && World.Find("b") != null);
        GoBack();
        Until(() => World.Find("a") != null && Hub.backBtn.Interactable);
        GoBack();
        Assert.Equal(["b", "a"], closed);
        Assert.Empty(Errors);
    }

    [Fact]
    public void APictureGivesNoWayToTheListFromWhichItWasOpened()
    {
        var file = Path.Combine(Folders.Persistent, "a.png");
        Disk.Write(file, new Picture(4, 4).EncodePng());
        var picture = Entry($"""<src name="图" url="{file}"/>""");
        Show(picture);
        var alone = Left();
        GoBack();
        Disk.Write(Path.Combine(Folders.Persistent, "a.subject"), $"""<subject name="滴定"><src name="图" url="{file}"/></subject>""");
        Show(Entry($"""<src name="滴定" url="{Folders.Persistent}/a.subject"/>"""));
        Show(picture);
        Assert.Equal(alone, Left());

        static float Left() => World.First<QVImageWindow>()!.Owner.Get<Rect>()!.WorldCorners.LowerLeft.X;
    }
}
