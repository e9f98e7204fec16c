using System.Numerics;
using Engine.Animation;
using Engine.Animation.Tweens;
using Engine.Interface;
using Engine.Scenes;

namespace Engine.Tests.Animation;

public class TweenTests : EngineTest
{
    private readonly SceneObject part = new("Part");
    private readonly List<string> told = [];

    [Fact]
    public void AValueStartsFastAndArrivesOnTime()
    {
        Tween.LocalPosition(part, new(10, 0, 0), 1).Then(() => told.Add("there"));
        Assert.Equal(0, part.LocalPosition.X);
        part.LocalPosition = new(2, 0, 0); // the start is read when it first moves
        Seconds(0.5);
        Assert.Equal(8, part.LocalPosition.X, 0.05f);
        Frames(29);
        Assert.Empty(told);
        Frames();
        Assert.Equal(new(10, 0, 0), part.LocalPosition);
        Assert.Equal(["there"], told);
        Assert.Equal(0, TweenRunner.Count);
    }

    [Fact]
    public void ATweenOfNoSecondsEndsInTheNextFrameNotInTheCall()
    {
        Tween.Scale(part, 2, 0).Then(() => told.Add("there"));
        Assert.Empty(told);
        Assert.Equal(Vector3.One, part.LocalScale);
        Frames();
        Assert.Equal(["there"], told);
        Assert.Equal(new(2), part.LocalScale);
    }

    [Fact]
    public void ANewTweenOfTheSameValueReplacesTheOldOneInWhateverForm()
    {
        Tween.LocalPosition(part, new(1, 0, 0), 1).Then(() => told.Add("first")).Finally(() => told.Add("first over"));
        Frames();
        Tween.Position(part, new(0, 5, 0), 0.5f).Then(() => told.Add("second"));
        Assert.Empty(told);
        Frames();
        Assert.Equal(["first over"], told);
        Tween.LocalPosition(part, new(0, 7, 0), 0.5f).Then(() => told.Add("third"));
        Tween.Scale(part, 3, 0.2f).Then(() => told.Add("scale"));
        Seconds(1);
        Assert.Equal(["first over", "scale", "third"], told);
        Assert.Equal(7, part.LocalPosition.Y);
    }

    [Fact]
    public void ATweenToWhereTheValueIsHeadingJoinsTheRunningOne()
    {
        Tween.Scale(part, 2, 1).Then(() => told.Add("one"));
        Seconds(0.5);
        Tween.Scale(part, 2, 1).After(5).Then(() => told.Add("two"));
        Assert.Equal(new(2), Tween.Heading(part, Animatable.LocalScale));
        Seconds(0.5);
        Assert.Equal(["one", "two"], told);
        // there already: nothing moves, but whoever waits is told in the next step
        Tween.Scale(part, 2, 1).After(5).Then(() => told.Add("three"));
        Frames();
        Assert.Equal("three", told[^1]);
        Assert.Equal(new(2), Tween.Heading(part, Animatable.LocalScale));
    }

    [Fact]
    public void SettingAtOnceEndsWhatMovedTheValue()
    {
        Tween.Scale(part, 2, 1).Then(() => told.Add("never"));
        Frames(3);
        Tween.Set(part, Animatable.LocalScale, new(5));
        Seconds(2);
        Assert.Equal(new(5), part.LocalScale);
        Assert.Empty(told);
    }

    [Fact]
    public void TweensStopAndPauseByNameAndByObject()
    {
        var other = new SceneObject();
        Tween.Scale(part, 2, 1).Named("grow").Then(() => told.Add("never")).Finally(() => told.Add("over"));
        Tween.LocalPosition(other, new(1, 0, 0), 1).Named("walk");
        Frames(10);
        Tween.Stop("grow");
        var size = part.LocalScale;
        Tween.Pause("walk");
        var place = other.LocalPosition;
        Seconds(2);
        Assert.Equal(["over"], told);
        Assert.Equal(size, part.LocalScale);
        Assert.Equal(place, other.LocalPosition);
        Tween.Resume("walk");
        Frames();
        Assert.NotEqual(place, other.LocalPosition);
        Tween.StopAll(other);
        Frames();
        Assert.Equal(0, TweenRunner.Count);
    }

    [Fact]
    public void AHiddenTargetMovesOnAndADestroyedOneEndsInSilence()
    {
        part.Active = false;
        Tween.LocalPosition(part, new(1, 0, 0), 0.5f).After(0.5f);
        var doomed = new SceneObject();
        Tween.Scale(doomed, 2, 1).Finally(() => told.Add("never"));
        Tween.Number(doomed, 0, 1, 1, _ => told.Add("never"));
        doomed.Destroy();
        Seconds(0.45);
        Assert.Equal(0, part.LocalPosition.X);
        Seconds(0.55);
        Assert.Equal(1, part.LocalPosition.X);
        Assert.Empty(told);
        Assert.Empty(LogLines);
    }

    [Fact]
    public void ATurnGoesTheShortestWayAndKeepsTheAnglesAskedFor()
    {
        part.LocalEuler = new(0, 350, 0);
        Tween.LocalEuler(part, new(0, 30, 0), 1);
        Seconds(0.5);
        Assert.Equal(20, part.LocalEuler.Y, 0.5f);
        Seconds(0.5);
        Tween.Euler(part, new(120, 0, 0), 0.5f);
        Seconds(0.5);
        Assert.Equal(new(120, 0, 0), part.LocalEuler);
    }

    [Fact]
    public void AWindowThatOpensAndClosesInOneFrameEndsClosed()
    {
        var window = part.Add<Group>();
        Tween.Alpha(window, 0, 0.2f);
        Assert.Equal((1, 0), (window.Alpha, Tween.Heading(window, InterfaceValues.GroupAlpha)));
        Tween.Alpha(window, 1, 0.2f);
        Tween.Alpha(window, 0, 0.2f);
        Seconds(0.5);
        Assert.Equal(0, window.Alpha);
        var picture = part.Add<Image>();
        Tween.Color(picture, new(0, 0, 0), 0.2f);
        Tween.Alpha(picture, 0, 0.2f);
        Seconds(0.5);
        // The second takes the place of the first: they move the same value.
        Assert.Equal((0, true), (picture.Color.A, picture.Color.R > 0.9f));
        part.Add<Rect>();
        Tween.Offset(part.Get<Rect>()!, new(30, 40), 0.2f);
        Seconds(0.2);
        Assert.Equal(new(30, 40, 0), part.LocalPosition);
    }

    [Fact]
    public void AFailureStaysSmall()
    {
        Tween.Number(part, 0, 1, 1, _ => throw new InvalidOperationException("broken setter")).Finally(() => told.Add("over"));
        Tween.Scale(part, 2, 0).Then(() => throw new InvalidOperationException("broken callback")).Then(() => told.Add("next"));
        Tween.LocalPosition(part, new(1, 0, 0), 0);
        Frames(2);
        Assert.Equal(["next", "over"], told);
        Assert.Equal(2, Errors.Count());
        Assert.Equal(1, part.LocalPosition.X);
    }
}
