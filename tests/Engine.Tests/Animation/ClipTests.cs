/*
 * Plays clips, animators, timelines and tweens from small scenes written as XML, and checks the
 * pose after a given number of frames or seconds. Open writes the scene, places it and returns the
 * player on Box; what is moved is mostly its child Lid, with its Group and SampleLamp. Time passes
 * only through Frames and Seconds, or where a test sets it itself, so the order of calls in a test
 * is its timetable. Expected values follow from the keys by simple sums.
 */
using Engine.Animation;
using Engine.Animation.Tweens;
using Engine.Content;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Engine.Tests.Content;

namespace Engine.Tests.Animation;

/// <summary>
/// Something for tracks to name: a colour with channels, a whole number, and a property that leads
/// on to another object's Color. No track moves glow; it is there to be suggested for the misspelt
/// glowe.
/// </summary>
public class SampleLamp : Component
{
    public Color tint = Color.Black;
    public float glow;
    public int step;
    public Material Material { get; } = new();
}

public class ClipTests : EngineTest
{
    private readonly ContentFolder folder = new();

    public override void Dispose()
    {
        base.Dispose();
        folder.Dispose();
    }

    /// <summary>
    /// What is passed in becomes part of Box, in front of Lid, so its targets are written from Box:
    /// "Lid". A scene without line breaks is a single line, which is why the messages about
    /// mistakes say a.xml(1).
    /// </summary>
    private T Open<T>(string inside) where T : Component
    {
        SceneLoad.Place(SceneFile.Read(folder.Source(("a.xml", $"<Scene><Object name=\"Box\">{inside}<Object name=\"Lid\"><Group /><SampleLamp /></Object></Object></Scene>")), "a.xml")!);
        return World.Find("Box")!.Get<T>()!;
    }

    /// <summary>
    /// Searched anew at each use, and null while Lid is hidden; a test that hides it must keep its
    /// own reference.
    /// </summary>
    private static SceneObject Lid => World.Find("Box/Lid")!;

    [Fact]
    public void AClipMovesWhateverItsAuthorNames()
    {
        var player = Open<ClipPlayer>("""
            <ClipPlayer playOnStart="true">
              <clip name="Open" length="3">
                <tracks>
                  <Track target="Lid" member="at" keys="0: 0 0 0; 2: 0 4 0" />
                  <Track target="Lid" member="turn" keys="0: 0 0 0; 2: 0 720 0" />
                  <Track target="Lid" member="active" keys="0: true; 1: false; 2: true" />
                  <Track target="Lid" member="Group.Alpha" keys="0: 0; 2: 1" shape="Soft" />
                  <Track target="Lid" member="SampleLamp.tint" keys="0: #000000; 2: #FF0000" />
                  <Track target="Lid" member="SampleLamp.tint.a" keys="0: 0.25" />
                  <Track target="Lid" member="SampleLamp.step" keys="0: 3; 1: 5" shape="Step" />
                  <Track target="Lid" member="SampleLamp.Material.Color" keys="0: #00FF00" />
                </tracks>
              </clip>
            </ClipPlayer>
            """);
        Assert.Empty(Errors);
        var lid = Lid; // hidden things are not found by name
        var lamp = lid.Get<SampleLamp>()!;
        Frames(31);
        // These are the values at half a second, a quarter of the way to the keys at 2: height 4 /
        // 4 = 1 and turn 720 / 4 = 180. The step is still 3, as the shape Step holds a key until
        // the next one at 1.
        Assert.Equal((1, 180, true, 3), (Round(lid.LocalPosition.Y), Round(lid.LocalEuler.Y), lid.Active, lamp.step));
        // The shape Soft gives 3p² - 2p³: with p = 0.25 that is 0.1875 - 0.03125 = 0.15625, where
        // a straight line would give 0.25.
        Assert.Equal(0.15625f, lid.Get<Group>()!.Alpha, 0.01f);
        Assert.Equal((0.25f, 0.25f), (MathF.Round(lamp.tint.R, 2), lamp.tint.A));
        Assert.Equal(new(0, 1, 0), lamp.Material.Color);
        // This passes the key at 1, from which on Lid is hidden.
        Frames(32);
        Assert.False(lid.Active);
        Seconds(1.5);
        // About 2.5 seconds in, the last keys at 2 are over, but length="3" keeps the clip
        // playing; the next second ends it.
        Assert.True(player.IsPlaying && lid.Active);
        Seconds(1);
        Assert.Equal((false, 4, 5), (player.IsPlaying, lid.LocalPosition.Y, lamp.step));
        Assert.Empty(LogLines);
    }

    [Fact]
    public void AClipIsSlowedDownStoppedAndMovedToAPlace()
    {
        // From 0 to 4 the height equals the time, so each height below can be read as a place in
        // the clip.
        var player = Open<ClipPlayer>("<ClipPlayer><clip name=\"Lift\"><tracks><Track target=\"Lid\" keys=\"0: 0 0 0; 4: 0 4 0\" /></tracks></clip></ClipPlayer>");
        var state = player.State("Lift")!;
        Assert.Null(player.State("Sink"));
        Assert.Equal([state], player.States);
        player.Play();
        (state.Speed, state.Time) = (2, 1);
        // Shows the pose at the time just set, without a frame going by.
        player.Sample();
        Assert.Equal(1, Lid.LocalPosition.Y);
        Seconds(1);
        // One second at double speed: 1 + 2 = 3.
        Assert.Equal(3, state.Time, 0.01f);
        state.Speed = 0;
        Seconds(1);
        // Speed 0 holds the clip but does not end it: the state stays enabled.
        Assert.Equal((true, 3), (state.Enabled, Round(Lid.LocalPosition.Y)));
        (player.loop, state.Time) = (true, 4);
        Frames(3);
        // Even with loop on, a time right at the end shows the end and is not turned into 0.
        Assert.Equal(4, Lid.LocalPosition.Y);
        (player.loop, state.Time) = (false, 3);
        state.Enabled = false;
        Assert.False(player.IsPlaying);
        (state.Enabled, state.Speed) = (true, -1);
        Seconds(2);
        // Backwards from 3, two seconds lead to 1; two more pass the beginning, where the clip
        // ends with its first pose.
        Assert.Equal(1, Lid.LocalPosition.Y, 0.05f);
        Seconds(2);
        Assert.Equal((false, 0), (player.IsPlaying, Lid.LocalPosition.Y));
    }

    [Fact]
    public void WhoeverPlaysTheNextClipFindsNothingHalfway()
    {
        var player = Open<ClipPlayer>("""
            <ClipPlayer> <clips>
              <AnimationClip name="Lift"><tracks><Track target="Lid" keys="0: 0 0 0; 4: 0 4 0" /></tracks></AnimationClip>
              <AnimationClip name="Turn"><tracks><Track target="Lid" member="turn" keys="0: 0 0 0; 4: 0 90 0" /></tracks></AnimationClip>
            </clips> </ClipPlayer>
            """);
        player.Play("Lift");
        Seconds(1);
        player.Play("Turn");
        // Lift was at 1 of 4 seconds when Turn began. It is taken to its end first, so that Lid
        // does not stay a quarter of the way up.
        Assert.Equal(4, Lid.LocalPosition.Y);
        Seconds(1);
        player.Play("Lift");
        Seconds(1);
        // Now Turn was cut short and stands at its end of 90, while Lift has begun again from 0
        // and is one second in.
        Assert.Equal((90, 1), (Round(Lid.LocalEuler.Y), Round(Lid.LocalPosition.Y)));
        // What is held is not on its way.
        player.State("Lift")!.Speed = 0;
        player.Play("Turn");
        // With speed 0 Lift is left at 1 when Turn begins, not taken to 4.
        Assert.Equal(1, Round(Lid.LocalPosition.Y));
    }

    /// <summary>
    /// The first two are refused as values in the file and name its line. The other two concern
    /// what the track points at; the two spaces in them are where the clip's name would stand, as
    /// it has none here.
    /// </summary>
    [Theory]
    [InlineData("keys=\"0: 0 0 0; x\"", "a.xml(1): Keys of ClipTrack refused its value: \"x\" is no key such as \"1.5: 0 90 0\"")]
    [InlineData("keys=\"1: 0; 0: 0\"", "a.xml(1): Keys of ClipTrack refused its value: the key \"0: 0\" comes before the one in front of it")]
    [InlineData("member=\"SampleLamp.glowe\" target=\"Lid\"", "The clip  cannot move all it should: SampleLamp has no glowe; did you mean glow?")]
    [InlineData("target=\"Lidd\"", "The clip  moves Lidd, which is not there")]
    public void AnAuthorsMistakeIsOneClearLine(string track, string line)
    {
        Open<ClipPlayer>($"<ClipPlayer playOnStart=\"true\"><clip><tracks><Track {track} /></tracks></clip></ClipPlayer>");
        Frames(3);
        // Three frames have gone by and the whole log is compared, so a message repeated at each
        // frame would fail.
        Assert.Equal([line], LogLines.Select(entry => entry.Text));
    }

    /// <summary>
    /// One second long by its last key, and the height equals the time. It has no name of its own
    /// and is set into states and timeline entries.
    /// </summary>
    private const string Lift = "<clip><tracks><Track target=\"Lid\" keys=\"0: 0 0 0; 1: 0 1 0\" /></tracks></clip>";

    [Fact]
    public void AnAnimatorChangesItsStateWhenItsConditionsComeTrue()
    {
        var animator = Open<Animator>($"""
            <Animator>
              <layers>
                <Layer>
                  <states>
                    <State name="Shut"> <exits> <Exit to="Open" when="Go, Level > 0.5" seconds="0" /> </exits> </State>
                    <State name="Open">
                      {Lift}
                      <exits> <Exit to="Down" atEnd="true" when="!Stay" seconds="0.5" /> </exits>
                    </State>
                    <State name="Down"> <clip><tracks><Track target="Lid" keys="0: 0 -1 0" /></tracks></clip> </State>
                  </states>
                </Layer>
              </layers>
            </Animator>
            """);
        Assert.Empty(Errors);
        animator.SetTrigger("Go");
        animator.SetFloat("Level", 0.5f);
        animator.SetBool("nobody asks for this", true);
        Frames(2);
        // 0.5 is not more than 0.5, so the exit stays closed although Go is set. The trigger is
        // not used up by that: it still counts when Level rises.
        Assert.Equal("Shut", animator.CurrentState()!.Name);
        animator.SetFloat("Level", 0.6f);
        animator.SetBool("Stay", true);
        Frames();
        // Taking the exit has used up the trigger, so Go reads false again.
        Assert.Equal(("Open", 1f, false), (animator.CurrentState()!.Name, animator.CurrentState()!.Length, animator.GetBool("Go")));
        Seconds(0.5);
        Assert.Equal(0.5f, Lid.LocalPosition.Y, 0.02f);
        Seconds(1);
        // The clip ended half a second ago, but Stay keeps the exit shut, and the last pose
        // remains.
        Assert.Equal(("Open", 1f), (animator.CurrentState()!.Name, Lid.LocalPosition.Y));
        Lid.LocalPosition = new(0, 7, 0); // a pose that stands still is left to others
        Frames(5);
        Assert.Equal(7, Lid.LocalPosition.Y);
        animator.SetBool("Stay", false);
        // About a quarter of a second, half of the exit's 0.5: midway between Open's 1 and Down's
        // -1 is 0. The 7 set by hand plays no part, or the height would be near 3.
        Frames(16);
        Assert.True(animator.IsInTransition());
        Assert.Equal(0, Lid.LocalPosition.Y, 0.05f);
        Seconds(0.5);
        Assert.False(animator.IsInTransition());
        Assert.Equal(-1, Lid.LocalPosition.Y);
    }

    [Fact]
    public void AStateCanBeShownFrozenAtAnyPart()
    {
        // Both loop and an exit at the end are there to tempt the state away from part 1, which
        // must show height 1, neither 0 nor Rest.
        var animator = Open<Animator>($"<Animator><layers><Layer><states><State name=\"Lift\" loop=\"true\">{Lift}<exits><Exit to=\"Rest\" atEnd=\"true\" /></exits></State><State name=\"Rest\" /></states></Layer></layers></Animator>");
        foreach (var part in (float[])[0.3f, 1, 0.1f])
        {
            animator.Play(animator.CurrentState()!.Hash, 0, part);
            animator.Speed = 0;
            // Advancing by nothing puts the pose in place at once; the ten frames after it must
            // then change nothing.
            animator.Advance(0);
            Assert.Equal(part, Lid.LocalPosition.Y, 1e-5f);
            Frames(10);
            Assert.Equal(part, Lid.LocalPosition.Y, 1e-5f);
            Assert.Equal(part, animator.NormalizedTime(), 1e-5f);
        }
    }

    /// <summary>A device without its sensor sends "nan". After a single one the machine stood still for good.</summary>
    [Fact]
    public void AnAnimatorThatIsToldNoNumberGoesOn()
    {
        var animator = Open<Animator>($"<Animator><layers><Layer><states><State name=\"Lift\">{Lift}</State></states></Layer></layers></Animator>");
        // A time to which NaN has once been added stays NaN, so these two frames must leave the
        // state's time untouched for the half second after them to count.
        animator.Speed = float.NaN;
        Frames(2);
        animator.Speed = 1;
        Seconds(0.5);
        Assert.Equal(0.5f, Lid.LocalPosition.Y, 0.1f);
    }

    [Fact]
    public void ATimelinePlaysASegmentAndHoldsItsLastFrame()
    {
        // The second track names no target and moves that of its entry, Lid.
        var timeline = Open<TimelinePlayer>($"""
            <TimelinePlayer>
              <entries>
                <Entry start="1">{Lift}</Entry>
                <Entry start="3" target="Lid"> <clip><tracks><Track member="scale" keys="0: 2 2 2; 1: 3 3 3" /></tracks></clip> </Entry>
              </entries>
            </TimelinePlayer>
            """);
        Assert.Empty(Errors);
        // The last entry starts at 3 and its clip lasts 1 second, so the whole lasts 4.
        Assert.Equal(4, timeline.Duration);
        (timeline.Hold, timeline.InitialTime, timeline.CurrentTime) = (true, 1.5f, 1.5f);
        timeline.Evaluate();
        // At 1.5 the first entry is half a second in. The second has not begun, so the scale is
        // still Lid's own 1, not the 2 of its first key.
        Assert.Equal((0.5f, 1f), (Lid.LocalPosition.Y, Lid.LocalScale.X));
        timeline.Play();
        Seconds(2);
        timeline.Pause();
        Seconds(1);
        // 1.5 + 2 = 3.5: the first entry holds its end, and the second is halfway from 2 to 3. The
        // second spent in the pause does not count.
        Assert.Equal((1f, 2.5f), (Lid.LocalPosition.Y, MathF.Round(Lid.LocalScale.X, 3)));
        timeline.CurrentTime = 0.5f;
        timeline.Evaluate(); // back before either began
        Assert.Equal((0, 1), (Lid.LocalPosition.Y, Lid.LocalScale.X));
        timeline.Play();
        Seconds(5);
        // Five seconds from 0.5 run past the end at 4, and Hold keeps the last frame.
        Assert.Equal((false, 1, 3), (timeline.IsPlaying, Lid.LocalPosition.Y, Lid.LocalScale.X));
        timeline.CurrentTime = 0;
        timeline.Speed = 0.5f;
        timeline.Play();
        Seconds(1);
        Assert.Equal(0.5f, timeline.CurrentTime, 0.02f);
        timeline.Stop();
        // Stop sets the time to InitialTime but gives back the pose from before playing: at 1.5
        // the height would be 0.5, not 0.
        Assert.Equal((0, 1, 1.5f), (Lid.LocalPosition.Y, Lid.LocalScale.X, timeline.CurrentTime));
    }

    [Fact]
    public void TweensAndPathsCanBeAuthored()
    {
        var tween = Open<TweenPlayer>("""
            <TweenPlayer target="Lid" member="Group.Alpha" value="0.5" duration="0.5" delay="0.5" />
            <TweenPath target="Lid" waypoints="1 0 0; 1 1 0; 0 0 0" duration="2" />
            """);
        tween.Play();
        tween.Owner.Get<TweenPath>()!.Play();
        Seconds(0.5);
        Assert.Equal(0.5f, Tween.Heading(Lid.Get<Group>()!, InterfaceValues.GroupAlpha)); // the same value, by name and in code
        // The delay of 0.5 has just run out: the tween already tells where it is heading, but the
        // value has not moved yet.
        Assert.Equal(1, Lid.Get<Group>()!.Alpha, 1e-3f);
        tween.Pause();
        Frames(5);
        tween.Play();
        // The five frames of the pause do not count for the tween, so this is its whole duration.
        // The path was not paused and went on.
        Seconds(0.5);
        Assert.Equal(0.5f, Lid.Get<Group>()!.Alpha);
        Assert.Equal(Lid.LocalPosition.X, Lid.LocalPosition.Y, 1e-4f); // on the slanting way back
        Assert.InRange(Lid.LocalPosition.X, 0.1f, 0.9f);
        // The path has now had more than its 2 seconds and stands on its last waypoint, 0 0 0.
        Seconds(1);
        Assert.Equal(default, Lid.LocalPosition);
    }

    [Fact]
    public void ATextIsTypedLetterByLetter()
    {
        var label = new SceneObject().Add<Label>();
        // Only a, b, c and d count as letters, not the tags. Once all are typed the count becomes
        // -1 rather than 4.
        Tween.Type(label, "ab<b>cd</b>", 1);
        Assert.Equal(0, label.VisibleLetters);
        Seconds(0.5);
        Assert.Equal(3, label.VisibleLetters);
        Seconds(0.5);
        Assert.Equal(("ab<b>cd</b>", -1), (label.Text, label.VisibleLetters));
    }

    /// <summary>
    /// Takes away the small error that frames leave in a time, so that values can be compared as
    /// whole numbers: 2.98 counts as 3.
    /// </summary>
    private static int Round(float value) => (int)MathF.Round(value);
}
