/*
 * Checks a viewer for simple animations with small bundles written by the test and with the sample
 * bundles. Open builds a bundle on disk, packs it, loads it through the viewer and lets it play
 * for half a second, so tests start with an animation already running. Body and Height read the
 * loaded model, and Press clicks the viewer's buttons. The hand-written bundles share one track in
 * which height tells the time, which lets the tests compare the two directly.
 */
using Engine.Content;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.CourseModel;
using Player.Hub;
using Player.Tests.Core;
using Player.Viewers;

namespace Player.Tests.Viewers;

/// <summary>Simple animations of each kind, worked through their window.</summary>
public sealed class SimpleAnimationTests : ContentTest
{
    /// <summary>
    /// The ball climbs from 0 to 4 in 4 seconds, so its height equals the seconds played, and also
    /// 4 times the progress: at 1 second both give 1.
    /// </summary>
    private const string Rise = """<Tracks> <Track target="Ball" member="at" keys="0: 0 0 0; 4: 0 4 0" /> </Tracks>""";
    /// <summary>
    /// The last element is left open on purpose, here and in the next two constants, so that a test
    /// can close it with "/&gt;" or put sections inside it.
    /// </summary>
    private const string Clips = $"""<ClipPlayer> <clips> <AnimationClip name="Up">{Rise}</AnimationClip> </clips> </ClipPlayer> <SimpleAnimationBody animationComp="." """;
    private const string States = $"""<Animator> <layers> <Layer name="Base"> <States> <State name="Up"> <Clip>{Rise}</Clip> </State> </States> </Layer> </layers> </Animator> <SimpleAnimatorBody animator="." """;
    private const string Timeline = $"""<TimelinePlayer> <entries> <TimelineEntry> <Clip>{Rise}</Clip> </TimelineEntry> </entries> </TimelinePlayer> <SimplePlayableDirectorBody playableDirector="." """;

    private readonly SimpleAniViewer viewer;

    public SimpleAnimationTests()
    {
        StationTest.WorkAsAuthor();
        Store.Create("SceneWindows");
        viewer = Store.Create("SimpleAniViewer", Store.Create("ResourceHost")!.GetBelow<ResourceHost>()!.Owner)!.Get<SimpleAniViewer>()!;
    }

    /// <summary>
    /// Looked up afresh at each use, so it follows the resource loaded last; it may be used only
    /// once a resource with a body is open.
    /// </summary>
    private static SimpleAniBody Body => World.First<SimpleAniBody>()!;

    private static float Height => World.Find("Ball")!.LocalPosition.Y;

    /// <summary>
    /// Loaded also becomes true when loading fails, so callers that expect a failure get the entry
    /// back and can read LoadedFail. Without a side file none is written.
    /// </summary>
    private QVSimpleAni Open(string parts, string? sideFile = null)
    {
        var source = Directory.CreateDirectory(Path.Combine(Folder, "source", "Lift[sani]")).FullName;
        Disk.Write(Path.Combine(source, "bundle.xml"), "<Bundle> <Asset path=\"Lift.xml\" /> </Bundle>");
        Disk.Write(Path.Combine(source, "Lift.xml"), $"<Object name=\"Lift\"> {parts} <Object name=\"Ball\"> <MeshRenderer mesh=\"box\" /> <GeneralExtVideoActor> <extVideo absoluteUrl=\"old.mp4\" /> </GeneralExtVideoActor> </Object> </Object>");
        if (sideFile is not null) Disk.Write(Path.Combine(source, "side", "Lift.xml"), sideFile);
        Packer.Pack(source, Folder);
        var entry = new QVSimpleAni($"{Server.Root}Lift[sani]");
        entry.BeginVisit();
        viewer.LoadSrc(entry);
        Until(() => entry.Loaded);
        Seconds(0.5);
        return entry;
    }

    /// <summary>
    /// Clicks the middle of the part's rectangle instead of calling the button, so the part must
    /// have a Rect and be reachable on the screen.
    /// </summary>
    private static void Press(Component part)
    {
        var (low, _, high, _) = part.Owner.Get<Rect>()!.WorldCorners;
        Click((low.X + high.X) / 2 - 500, (low.Y + high.Y) / 2 - 500);
        Frames(2);
    }

    [Theory]
    [InlineData(Clips + "/>")]
    [InlineData(States + "/>")]
    [InlineData(Timeline + "/>")]
    public void AWholeAnimationStartsStopsGoesOnAndBeginsAnew(string body)
    {
        Open(body + """ <SimpleAniSrc aniBody="." />""");
        Assert.True(Body.isPlaying && Body.progress > 0);
        Press(viewer.pauseBtn);
        var (height, progress) = (Height, Body.progress);
        // The ball must really follow the progress: at 0.125 it should be near 0.5, give or take
        // 0.2.
        Assert.InRange(height, 4 * progress - 0.2f, 4 * progress + 0.2f);
        // Longer than the whole clip, so an animation that was not really paused would be at
        // another height by now.
        Seconds(10);
        Assert.Equal((height, progress), (Height, Body.progress));

        Press(viewer.playBtn);
        // Hidden, it waits.
        viewer.HideSrc();
        // These seconds must not count. The later half second adds 0.5 / 4 = 0.125 to the progress
        // and 0.5 to the height, while 10 seconds would have brought the ball to the end.
        Seconds(10);
        viewer.ShowSrc();
        Seconds(0.5);
        Assert.InRange(Body.progress, progress + 0.1f, progress + 0.25f);
        Assert.InRange(Height, height + 0.4f, height + 1);

        // More than the rest of the clip, so the ball stands at its last key, the slider is full
        // and there is nothing left to play.
        Seconds(4);
        Assert.Equal((1, false, 4), (viewer.timeSlider.Value, viewer.playBtn.IsInteractable, Height));
        // A reset does not just rewind, it plays again. The few frames that pass in Press are why
        // the height may be a little above 0.
        Press(viewer.resetBtn);
        Assert.True(Body.isPlaying && viewer.pauseBtn.Owner.Active && !viewer.playBtn.Owner.Active);
        Assert.InRange(Height, 0, 0.3f);
    }

    [Fact]
    public void SectionsAreChosenInTheList()
    {
        // The side file counts sections from 0, so num 1 renames the second one. The numbers -1, 7
        // and "a" fit no section and change nothing, as does the path "Gone".
        Open(Timeline + """
            > <aniSections> <AniSection ShowName="一" aniStateName="0-1" /> <AniSection ShowName="二" aniStateName="2.5-3.5" /> <AniSection ShowName="三" aniStateName="abc-4" /> <AniSection ShowName="四" aniStateName="1-2-3" /> </aniSections>
            </SimplePlayableDirectorBody> <SimpleAniSrc aniBody="." />
            """, """
            <simpleAniSrc> <aniBody> <aniSection num="1" showName="第二段" /> <aniSection num="-1" showName="x" /> <aniSection num="7" showName="x" /> <aniSection num="a" showName="x" /> </aniBody>
              <extVideoActor tranPath="Ball" actorName="球" mediaName="影片" fileName="films/new.mp4" /> <extVideoActor tranPath="Gone" /> </simpleAniSrc>
            """);
        var rows = viewer.aniSectionToggleParent.Owner.GetAllBelow<Toggle>();
        Assert.Equal(["一", "第二段", "三", "四"], rows.Select(row => row.Owner.GetBelow<Label>()!.Text));
        Assert.Equal([true, false, false, false], rows.Select(row => row.IsOn));
        var video = World.First<GeneralExtVideoActor>()!;
        // Of "films/new.mp4" only the file name is kept, and it takes the place of the model's
        // "old.mp4".
        Assert.Equal(("球", "影片", "new.mp4"), (video.actorName, video.extVideo!.mediaName, video.extVideo.absoluteUrl));
        Assert.EndsWith("Lift[sani]", World.First<SimpleAniSrc>()!.GetSrcUrl());

        var told = new List<string>();
        // The first section is already running when the handlers are added, so leaving it is the
        // first thing to be heard.
        Body.aniSections[0].exitEvent.Add(() => told.Add("-1"));
        Body.aniSections[1].enterEvent.Add(() => told.Add("+2"));
        Body.aniSections[1].exitEvent.Add(() => told.Add("-2"));
        Press(rows[1]);
        Assert.Equal(["-1", "+2"], told);
        Assert.InRange(Height, 2.5f, 2.8f);
        // The section lasts 1 second, from 2.5 to 3.5, so it ends within these 2 and the ball
        // stays where it ended.
        Seconds(2);
        Assert.Equal(["-1", "+2", "-2"], told);
        Assert.InRange(Height, 3.5f, 3.6f);

        // The start "abc" is no number, yet the section can be played, with the 4 seconds of the
        // whole clip.
        Press(rows[2]);
        Assert.Equal(4, Body.duaration);
        // "1-2-3" is no range, so the click does not switch, and the third section, number 2,
        // stays the current one.
        Press(rows[3]);
        Assert.Equal(2, Body.CurAniSectionNum);
    }

    [Fact]
    public void EverySampleMoves()
    {
        foreach (var folder in Directory.GetDirectories(StationTest.ContentFolder, "*[sani]"))
        {
            var entry = new QVSimpleAni(folder);
            entry.BeginVisit();
            viewer.LoadSrc(entry);
            Until(() => entry.Loaded);
            Assert.False(entry.LoadedFail, folder);
            var sections = viewer.aniSectionToggleParent.Count;
            Assert.Equal(folder.Contains("microscope") ? 4 : 0, sections);
            // A sample without sections is still tried once, with number 0, which must play its
            // whole animation.
            for (var i = 0; i < Math.Max(1, sections); i++)
            {
                viewer.SwitchAniSection(i);
                Assert.True(Body.isPlaying && Body.duaration > 0, $"{folder} {i}");
            }
        }
        Assert.Empty(Errors);
    }

    /// <summary>
    /// With no side file, or with an empty one, a missing body is not a failure: the entry loads
    /// and the window opens.
    /// </summary>
    [Theory]
    [InlineData(null)]
    [InlineData("<simpleAniSrc />")]
    public void ARootWithoutABodyOpensItsWindow(string? sideFile)
    {
        Assert.False(Open("<SimpleAniSrc />", sideFile).LoadedFail);
        Assert.True(viewer.Owner.GetBelow<Window>()!.IsOpen);
    }

    /// <summary>
    /// Here the object has no SimpleAniSrc at all. Loading still comes to an end, but as a failure
    /// that the learner is told about.
    /// </summary>
    [Fact]
    public void WhatHasNoRootIsAFailedLoad()
    {
        Assert.True(Open("").LoadedFail);
        Assert.Equal("加载失败。资源里没有动画", TipsWinManager.Instance!.tipsString);
    }
}
