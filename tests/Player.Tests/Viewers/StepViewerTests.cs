/*
 * Steps through sample bundles with the viewer's buttons and the page keys, and checks which part
 * is current and how the list shows it. Open loads a sample and fails on any logged error. List
 * turns the visible list into one line of text, so a test can compare the open groups, their parts
 * and the current part in a single step. A step number of -1 means that no part has been started
 * yet.
 */
using Engine.Content;
using Engine.Input;
using Engine.Interface;
using Player.CourseModel;
using Player.Hub;
using Player.Tests.Core;
using Player.Viewers;

namespace Player.Tests.Viewers;

/// <summary>The sample boiler, stepped through with its window and the page keys.</summary>
public sealed class StepViewerTests : ContentTest
{
    private readonly InterAniStepViewer viewer;

    public StepViewerTests()
    {
        StationTest.WorkAsAuthor();
        Store.Create("SceneWindows");
        viewer = Store.Create("InterAniStepViewer", Store.Create("ResourceHost")!.GetBelow<ResourceHost>()!.Owner)!.Get<InterAniStepViewer>()!;
        // As the hub's windows do, it stays when a resource brings a room of its own.
        viewer.Owner.KeepAcrossScenes();
    }

    private QVInterAni Open(string name)
    {
        var entry = new QVInterAni($"{StationTest.ContentFolder}/{name}[iani]");
        entry.BeginVisit();
        viewer.LoadSrc(entry);
        Until(() => entry.Loaded);
        Frames(2);
        Assert.Empty(Errors);
        return entry;
    }

    /// <summary>
    /// Reads the window that holds the list, not the viewer itself, which can be loaded while this
    /// window is closed.
    /// </summary>
    private bool IsOpen => viewer.Owner.Find("StepsWin")!.Get<Window>()!.IsOpen;

    /// <summary>The groups, with the parts of those that are open; the current part with its slider.</summary>
    private string List => string.Join(' ', viewer.uiContentParent.Owner.GetAllBelow<InterAniGroupItem>().Select(group =>
        group.numText.Text + string.Concat(group.Owner.GetAllBelow<InterAniPartItem>().Select(part => $" {part.numText.Text}{(part.timeSlider.Owner.Active ? "*" : "")}"))));

    private void Press(string name) => viewer.Owner.Find("Controls/" + name)!.Get<Button>()!.Submit();

    /// <summary>
    /// The frame after the strike gives the viewer the chance to see the key.
    /// </summary>
    private static void Press(Key key)
    {
        ScriptedInput.Strike(key);
        Frames();
    }

    [Fact]
    public void TheBoilerIsSteppedForwardAndBack()
    {
        var entry = Open("boiler");
        // Nothing is started yet: both groups are folded, and there is no step to go back to.
        Assert.Equal(("1 2", 6, -1, false), (List, entry.StepCount, entry.StepNum, viewer.preBtn.Interactable));

        var seen = new List<string>();
        // Four steps forward and four back, with buttons and keys mixed, since both must lead to
        // the same steps. The last one goes back from the first part to -1.
        foreach (var step in (Action[])[() => Press("NextBtn"), () => Press(Key.PageDown), () => Press("NextBtn"), () => Press("NextBtn"), () => Press("PreBtn"), () => Press(Key.PageUp), () => Press(Key.PageUp), () => Press(Key.PageUp)])
        {
            step();
            Frames();
            seen.Add($"{entry.StepNum}: {List}");
        }
        // Each entry is the step number and the list, with a star at the part whose slider is
        // shown. Going from step 2 to step 3 crosses into the second group, which folds the first
        // and unfolds the second; going back does the reverse.
        Assert.Equal(["0: 1 1.1* 1.2 1.3 2", "1: 1 1.1 1.2* 1.3 2", "2: 1 1.1 1.2 1.3* 2", "3: 1 2 2.1* 2.2 2.3", "2: 1 1.1 1.2 1.3* 2", "1: 1 1.1 1.2* 1.3 2", "0: 1 1.1* 1.2 1.3 2", "-1: 1 2"], seen);

        // Six presses lead from -1 to 5, the last of the six parts, and the other two must not
        // lead beyond it.
        for (var i = 0; i < 8; i++) Press("NextBtn");
        Assert.Equal((5, 0f), (entry.StepNum, MathF.Round(viewer.Current!.progress, 1)));
        // Half the length of the part must put its slider at the middle, within 0.02.
        Seconds(viewer.Current.length / 2);
        Assert.Equal(0.5f, viewer.uiContentParent.Owner.GetAllBelow<InterAniPartItem>().Find(part => part.timeSlider.Owner.Active)!.timeSlider.Value, 0.02f);

        // In a lesson, whoever goes on with the next resource gets the key of the last part.
        entry.nextStepAction = () => { };
        Press(Key.PageDown);
        // Still about half way, so the key did not start the last part again.
        Assert.InRange(viewer.Current.progress, 0.4f, 1);

        // The keys belong to others while it is away.
        viewer.HideSrc();
        Press(Key.PageUp);
        Assert.Equal(5, entry.StepNum);
    }

    [Fact]
    public void AResourceOfOlderEditorsIsSteppedTooAndItsGroupsUnfoldWithAClick()
    {
        var entry = Open("microscope");
        // Unfolding a group by hand only changes the list; no step is taken.
        viewer.uiContentParent.Owner.GetAllBelow<InterAniGroupItem>()[1].Owner.Find("GroupBtn")!.Get<Button>()!.Submit();
        Assert.Equal("1 2 2.1 2.2 2.3", List);
        Press("NextBtn");
        Seconds(viewer.Current!.length);
        Assert.Equal((5, 0, 1f), (entry.StepCount, entry.StepNum, viewer.Current.progress));
        // The second group was opened by hand and stays open, although the step unfolds the first
        // one.
        Assert.Equal("1 1.1* 1.2 2 2.1 2.2 2.3", List);

        // Closed while a part plays.
        Press("NextBtn");
        Frames(5);
        // The part is still in motion here. The second that follows gives anything left running
        // the time to log an error.
        viewer.DestroySrc();
        Seconds(1);
        Assert.Empty(Errors);
    }

    [Fact]
    public void AResourceWithoutPartsOpensWithoutTheList()
    {
        Open("titration");
        viewer.SwitchWindow();
        // With no parts to go to, neither call may open the window or move the number away from
        // -1.
        viewer.NextAni();
        Assert.Equal((false, -1), (IsOpen, viewer.curNum));
    }
}
