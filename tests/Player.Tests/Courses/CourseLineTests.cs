/*
 * Drives a course line, an ordered run of resources, through the hub and checks how the keys walk
 * through it. Play writes a small line and its resource list to the served folder, opens it and
 * waits for the first resource; a test writes the resource files it needs beforehand. After that a
 * test strikes keys or submits buttons, lets scripted time pass, and compares the place in the
 * line, the open windows and the tips. Asserting straight after an action would look at a state
 * that has not settled yet.
 */
using System.IO.Compression;
using Engine.Base;
using Engine.Files;
using Engine.Input;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Engine.Tests;
using Player.Core;
using Player.CourseModel;
using Player.Courses;
using Player.Media;

namespace Player.Tests.Courses;

public sealed class CourseLineTests : CourseTest
{
    /// <summary>
    /// Looked up at every use and not kept, so it gives whichever manager is current at that
    /// moment.
    /// </summary>
    private static CourseLineSrcManager Line => CourseLineSrcManager.instance!;

    /// <summary>
    /// Strikes the key and then lets half a second pass, so that the next assertion sees the
    /// outcome and not the transition.
    /// </summary>
    private static void Press(Key key, double seconds = 0.5)
    {
        ScriptedInput.Strike(key);
        Seconds(seconds);
    }

    /// <summary>Opens a course line whose resources are named by their addresses; "-score" in one makes it count.</summary>
    private static QVCourseLine Play(params string[] addresses)
    {
        // One string serves as id, name and file name, which is how "a-score[struct]" carries its
        // score mark into the id. With no addresses the node stays empty but is still well formed.
        Disk.Write(Served("line.courseline"), $"<courseLine name='课'><courseNode>{string.Concat(addresses.Select(address => $"<src id='{address}' name='{address}' url='{Served(address)}'/>"))}</courseNode></courseLine>");
        var line = (QVCourseLine)Entry("<courseLine name='课' url='[VLVR]/line.courseline'/>");
        Hub.OpenSrcCell(line);
        // The && binds tighter than the ||: a line with resources is ready when place 0 is
        // current, while an empty one has no place 0 and is ready once it is loaded.
        Until(() => Line.CurSrcNum == 0 || addresses.Length == 0 && line.Loaded);
        Seconds(0.6);
        return line;
    }

    /// <summary>
    /// Writes a zip of numbered pictures, 1.png up to the page count. The archive gets its
    /// directory when it is disposed at the end, so the file is complete before Play opens it.
    /// </summary>
    private static void Deck(string name, int pages)
    {
        using var zip = new ZipArchive(File.Create(Served(name)), ZipArchiveMode.Create);
        for (var i = 1; i <= pages; i++)
        {
            // Disposed at the end of each round, because an archive that is being created allows
            // only one open entry at a time.
            using var page = zip.CreateEntry($"{i}.png").Open();
            page.Write(new Picture(8, 8).EncodePng());
        }
    }

    /// <summary>
    /// Names of the open windows, or an empty string when none is open. Comparing it with a single
    /// name therefore also proves that no second window stayed open.
    /// </summary>
    private static string Windows => string.Join(", ", World.All<QVWindow>().Where(window => window.isOpen).Select(window => window.Owner.Name));

    [Fact]
    public void TheKeysTurnThePagesOfADeckBeforeTheyGoOn()
    {
        Deck("a.qvppt", 3);
        Disk.Write(Served("b.txt"), "正文");
        foreach (var name in (string[])["c.png", "d.png"]) Disk.Write(Served(name), new Picture(8, 8).EncodePng());
        Play("a.qvppt", "b.txt", "c.png", "d.png");
        var deck = World.First<QVPptWindow>()!;
        // The presses below count on three pages: from index 0 two of them reach index 2, and only
        // the third leaves the deck for place 1.
        Until(() => Line.CurSrc!.StepCount == 3);
        Press(Key.PageDown);
        Press(Key.PageDown);
        Assert.Equal((0, 2), (Line.CurSrcNum, deck.currentIndex));
        Press(Key.PageDown);
        Assert.Equal((1, "Window_Text"), (Line.CurSrcNum, Windows));

        // While a message is open the key must not move the line, so the place is still 1 after
        // the press.
        MsgWinManager.Instance!.ShowMsg("问题");
        Press(Key.PageDown);
        Assert.Equal(1, Line.CurSrcNum);
        MsgWinManager.Instance.btn1.Submit();
        Seconds(0.5);
        Press(Key.PageUp);
        // The deck that is still held opens where it was left; Control passes its other pages over.
        Until(() => !Line.CurSrc!.Loading);
        Assert.Equal((0, 2), (Line.CurSrcNum, deck.currentIndex));
        // Turns back from page index 2 to 1. With Control held, PageDown then goes to place 1
        // although page 2 is still ahead, and the deck keeps index 1.
        Press(Key.PageUp);
        ScriptedInput.KeyDown(Key.LeftCtrl);
        Press(Key.PageDown);
        ScriptedInput.KeyUp(Key.LeftCtrl);
        Assert.Equal((1, 1), (Line.CurSrcNum, deck.currentIndex));

        Press(Key.PageDown);
        // Kept to show that c.png and d.png share one window: after the step from place 2 to 3 the
        // same component must be found.
        var picture = World.First<QVImageWindow>();
        Press(Key.PageDown);
        Assert.Equal((3, "Window_Img", picture), (Line.CurSrcNum, Windows, World.First<QVImageWindow>()));
        Press(Key.PageDown);
        Assert.Equal((3, "已经是最后一个资源了"), (Line.CurSrcNum, Tip));

        GoBack();
        Assert.Equal(("", 0), (Windows, Open.Length));
        // The list had taken room at the left of the windows; leaving the line must give it back.
        Assert.Equal(0, QVWinManager.instance!.LeftRoom);
        Assert.Empty(Errors);
    }

    /// <summary>Who opened something in the room while they were on their way had closed their window with it, and read ever after that they are loading.</summary>
    [Fact]
    public void SlidesThatWereClosedOnTheirWayDoNotHoldTheKeys()
    {
        Deck("b.qvppt", 3);
        Disk.Write(Served("a.txt"), "正文");
        Play("a.txt", "b.qvppt", "a.txt");
        var arrived = new TaskCompletionSource();
        Files.On("/b.qvppt").After(arrived.Task);
        Line.NextSrc();
        Seconds(0.5);
        MultiMediaWindowController.instance!.CloseAllWindow();
        Seconds(1);
        // Struck before arrived is completed, so moving from place 1 to 2 cannot depend on that
        // completion. Completing it afterwards must not bring the closed window back.
        Press(Key.PageDown);
        arrived.SetResult();
        Assert.Equal((2, "Window_Text"), (Line.CurSrcNum, Windows));
    }

    /// <summary>The list has the way to the next resource, and the window keeps its place from the last time.</summary>
    [Theory]
    [InlineData("a.png")]
    [InlineData("a.txt")]
    public void WhatWasOpenBeforeStandsBesideTheListToo(string name)
    {
        // What is scaled is never quite where it should be.
        Screen.Resize(1366, 749);
        // The bytes are a picture for a.txt too. That is enough here, since only the place of the
        // window is checked.
        Disk.Write(Served(name), new Picture(8, 8).EncodePng());
        Show(Entry($"<src name='a' url='[VLVR]/{name}'/>"));
        GoBack();
        Play(name);
        var (list, window) = (World.First<QVCourseLineUICell>()!.nodesViewer, World.All<QVWindow>().Find(static window => window.isOpen)!);
        // Item1 is the low corner and Item3 the high one: the left edge of the window must lie at
        // or beyond the right edge of the list. The upper bound is open.
        Assert.InRange(window.Owner.Get<Rect>()!.WorldCorners.Item1.X, list.Get<Rect>()!.WorldCorners.Item3.X, float.MaxValue);
    }

    /// <summary>A text between them has no full screen.</summary>
    [Fact]
    public void FullScreenStaysForTheNextSlidesAndFilmsUntilItIsLeft()
    {
        foreach (var name in (string[])["a.qvppt", "b.qvppt"]) Deck(name, 1);
        Disk.Write(Served("c.txt"), "正文");
        Play("a.qvppt", "b.qvppt", "c.txt", "d.mp4", "a.qvppt");
        Until(() => Line.CurSrc!.StepCount == 1);
        World.First<QVPptWindow>()!.ShowFull();
        var full = new List<bool>();
        for (var place = 1; place < 5; place++)
        {
            // Leaves full screen on the film at place 3, just before the step to place 4. The
            // results are thus true for the second deck, false for the text, true again for the
            // film, and false for the last deck.
            if (place == 4) World.First<QVVideoWindow>()!.LeaveFull();
            Line.NextSrc();
            Until(() => Line.CurSrcNum == place && !Line.CurSrc!.Loading);
            Seconds(0.6);
            full.Add(World.All<QVWindow>().Any(window => window is { isOpen: true, isFull: true }));
        }
        Assert.Equal([true, false, true, false], full);
    }

    [Fact]
    public void TheNextResourceWaitsForTheAnswerOfOneThatCounts()
    {
        SystemSetting.userAcount = "anna";
        Disk.Write(Served("a-score[struct]/bundle.xml"), "<Bundle> <Asset path=\"a.xml\" /> </Bundle>");
        Disk.Write(Served("a-score[struct]/a.xml"), "<Object name=\"Model\"> <StructSrcBody /> <PartBody actorName=\"整机\" /> <Object name=\"Part\"> <PartBody actorName=\"零件\" /> </Object> </Object>");
        Disk.Write(Served("b.txt"), "正文");
        Play("a-score[struct]", "b.txt");
        var box = MsgWinManager.Instance!;
        Until(() => Line.CurSrc!.Loaded);
        // Leaving a resource that counts asks first: the box opens, the place stays 0, and two
        // entries are still open, the line and its resource. Cancel keeps it so, and btn2 agrees
        // to leave.
        Press(Key.PageDown);
        Assert.Equal((true, 2, 0), (box.isOpen, Open.Length, Line.CurSrcNum));
        // Who would rather stay, and leaves later, comes back to the list.
        box.cancelBtn!.Submit();
        Seconds(0.5);
        Hub.backBtn.Submit();
        Seconds(0.5);
        box.btn2.Submit();
        Seconds(1);
        Assert.Equal((1, 0, ""), (Open.Length, Line.CurSrcNum, Windows));

        // From the list, down and up again bring the counted resource back, which the wait
        // confirms by two open entries. Agreeing now leads on to place 1, because this time a key
        // asked and not the back button.
        Press(Key.PageDown);
        Press(Key.PageUp);
        Until(() => Open.Length == 2 && Line.CurSrc!.Loaded);
        Press(Key.PageDown);
        box.btn2.Submit();
        Seconds(1);
        Assert.Equal((1, 1, "Window_Text"), (Open.Length, Line.CurSrcNum, Windows));
        Assert.Empty(Errors);
    }

    [Fact]
    public void AnEmptyLineAndAnUnreadableOneSaySo()
    {
        Play();
        var cell = World.First<QVCourseLineUICell>()!;
        Assert.Equal(("这条课程线还没有资源", false, false), (cell.nothing.Text, cell.preBtn.IsInteractable, cell.nextBtn.IsInteractable));
        // There is nothing to step to, so the press must do no harm, and going back must still
        // work afterwards.
        Press(Key.PageDown);
        GoBack();
        // No such file is written, so loading fails. The same label must then speak of the failure
        // and not of an empty line.
        var line = (QVCourseLine)Entry("<courseLine name='课' url='[VLVR]/none.courseline'/>");
        Hub.OpenSrcCell(line);
        Until(() => line.LoadedFail);
        Assert.Equal("课程线打不开，请检查网络后重试", World.First<QVCourseLineUICell>()!.nothing.Text);
    }
}
