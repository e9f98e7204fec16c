using System.Numerics;
using Engine.Devices;
using Engine.Devices.OpenXr;
using Engine.Hosting;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Tests.Devices.OpenXr;

/// <summary>A learner in an empty scene, his eyes in a scripted headset. Whatever a test does, the standard has to be kept.</summary>
public abstract class HeadsetTest : EngineTest
{
    /// <summary>What he stands on.</summary>
    protected SceneObject Ground = null!;
    protected Camera Camera = null!;
    private readonly Window window = Window.Open("test", 320, 180);

    /// <summary>As small as it may be where nobody looks.</summary>
    protected virtual int PictureSize => 32;

    protected HeadsetTest()
    {
        ScriptedHeadset.Reset();
        ScriptedHeadset.Size = PictureSize;
        App.Stop();
        Assert.True(Begin());
        PutOn();
    }

    /// <summary>Starts the program anew, before the learner has put the headset on.</summary>
    /// <returns>Whether there is a headset.</returns>
    protected bool Begin()
    {
        App.Start(new() { DrivenClock = true, Window = window, LearnerFolder = LearnerFolder });
        Headset.GetFunction = ScriptedHeadset.GetFunction;
        Ground = new SceneObject("Ground") { Position = new(3, 0.5f, -2), Euler = new(0, 40, 0) };
        Camera = new SceneObject("Eyes", Ground).Add<Camera>();
        Camera.Background = Color.Black;
        Camera.Owner.Add<TrackedPose>(pose => pose.Part = TrackedPart.Head);
        return Headset.Connect();
    }

    protected static void PutOn() => Become(Wearing.Worn, HeadsetState.Worn);

    protected static void Become(Wearing wearing, HeadsetState state)
    {
        ScriptedHeadset.Wearing = wearing;
        Until(() => Headset.State == state);
        Frames(2);
    }

    /// <summary>A point of the scene, as the learner finds it in his room: he began ahead of and above the ground's own middle.</summary>
    protected Vector3 InRoom(Vector3 point)
    {
        var (place, start) = (Ground.PointToLocal(point), ScriptedHeadset.Start);
        return start.Position with { Y = 0 } + Vector3.Transform(place with { Z = -place.Z }, start.Rotation);
    }

    public override void Dispose()
    {
        base.Dispose();
        window.Dispose();
        Assert.Equal(0, ScriptedHeadset.LiveSessions);
        Assert.Empty(ScriptedHeadset.Faults);
        GC.SuppressFinalize(this);
    }
}
