using System.Numerics;
using Engine.Base;
using Engine.Scenes;

namespace Engine.Animation.Tweens;

/// <summary>
/// A value on its way to another: fast at first, slow at the end. It first moves in the frame's next tween step and
/// reads there where it starts. A new tween of the same value replaces the old one. Tweens go on while their target
/// is switched off and across scene loads, and wait while it is put aside; a destroyed target ends them without a word. Routines can
/// wait for one.
/// </summary>
public sealed partial class Tween : IWait
{
    private readonly AnimatedValue value;
    private readonly object target;
    private readonly EngineObject? owner;
    private readonly bool owned;
    private readonly Vector4 end;
    private readonly float seconds;
    private Vector4 start;
    private bool hasStart;
    private bool atRest;
    private double time;
    private float delay;
    private (Action Call, bool Always)[] callbacks = [];

    internal bool Paused;

    /// <summary>What only shows or hides something comes to its end all the same.</summary>
    private bool IsHeld => fade is null && owner is SceneObject { IsHeld: true } or Component { Owner.IsHeld: true };

    private Func<bool>? fade;

    private Tween(AnimatedValue value, object target, Vector4 end, float seconds)
    {
        this.value = value;
        this.target = target;
        this.end = end;
        this.seconds = seconds;
        owner = target as EngineObject;
        owned = owner != null;
    }

    private Tween(AnimatedValue value, object target, Vector4 start, Vector4 end, float seconds, EngineObject? owner) : this(value, target, end, seconds)
    {
        (this.start, hasStart, this.owner, owned) = (start, true, owner, true);
    }

    public string? Id { get; private set; }

    /// <summary>Whether it has arrived, was replaced or stopped, or has lost its target.</summary>
    public bool IsDone { get; private set; }

    internal (object Target, object Value) Key => (target, value.Root);

    /// <summary>Runs when the value has arrived; not when the tween is replaced or stopped before.</summary>
    public Tween Then(Action done) => AddCallback(done, always: false);

    /// <summary>Runs once in any case: when the value has arrived, or in the next tween step after it was replaced or stopped.</summary>
    public Tween Finally(Action done) => AddCallback(done, always: true);

    /// <summary>Lets the value rest for some seconds first; one that is on its way or there already does not wait.</summary>
    public Tween After(float seconds)
    {
        if (time == 0 && !atRest) delay = Math.Max(0, seconds);
        return this;
    }

    /// <summary>It only shows or hides something, and nothing else keeps time with it.</summary>
    /// <param name="begin">Called when it begins; if it shows the change by other means, the value goes to its end at once.</param>
    internal Tween AsFade(Func<bool> begin)
    {
        fade = begin;
        return this;
    }

    /// <summary>The name by which it can be stopped.</summary>
    public Tween Named(string id)
    {
        Id ??= id;
        return this;
    }

    /// <summary>Leaves the value where it is.</summary>
    public void Stop()
    {
        if (IsDone) return;
        IsDone = true;
        TweenRunner.Forget(this);
    }

    private Tween AddCallback(Action done, bool always)
    {
        callbacks = [.. callbacks, (done, always)];
        return this;
    }

    /// <summary>One frame on the way; false when there is nothing left to do.</summary>
    internal bool Step(float delta)
    {
        if (IsDone)
        {
            Notify(arrived: false);
            return false;
        }
        if (owned && owner == null)
        {
            callbacks = [];
            Stop();
            return false;
        }
        if (Paused || IsHeld) return true;
        time += fade is not null ? Math.Min(delta, Time.FadeDelta) : delta;
        var passed = time - delay;
        if (passed < -1e-5) return true;
        if (!hasStart)
        {
            (start, hasStart) = (value.Read(target), true);
            if (fade is not null && start != end && fade()) start = end;
        }
        // Many frames added up fall a hair short of the whole.
        if (passed < seconds - 1e-5)
        {
            var left = 1 - (float)(Math.Max(0, passed) / seconds);
            value.Write(target, value.Between(start, end, 1 - left * left));
            return true;
        }
        value.Write(target, end);
        Stop();
        Notify(arrived: true);
        return false;
    }

    private void Notify(bool arrived)
    {
        foreach (var (call, always) in callbacks)
        {
            if (!arrived && !always) continue;
            try { call(); }
            catch (Exception e) { Log.Error("What follows a tween failed", e, target); }
        }
        callbacks = [];
    }

    /// <summary>A step that failed: the value cannot be moved, so the tween ends.</summary>
    internal void Fail(Exception e)
    {
        Log.Error("A tween failed", e, target);
        Stop();
    }
}
