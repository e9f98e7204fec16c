using Engine.Base;
using Engine.Scenes;

namespace Engine.Animation.Tweens;

/// <summary>Moves one value to another when it is told to play.</summary>
public sealed class TweenPlayer : Component
{
    private Tween? tween;

    /// <summary>What is moved; this object if not said.</summary>
    public SceneObject? target;

    /// <summary>Its value: "at", "turn", "scale", or anything of a component, such as "Group.Alpha".</summary>
    public string member = "at";

    /// <summary>Where the value goes: numbers, a colour, true or false.</summary>
    public string value = "0 0 0";

    public float duration = 1;
    public float delay;

    /// <summary>The name by which the tween can be held and stopped.</summary>
    public string id = "";

    public bool playOnStart;

    /// <summary>Begins, or goes on where it was held.</summary>
    public void Play()
    {
        if (tween is { IsDone: false })
        {
            tween.Paused = false;
            return;
        }
        try
        {
            var (owner, moved) = MemberValue.Find(target == null ? Owner : target, member);
            if (!ClipTrack.TryParse(value, out var end)) throw new FormatException($"\"{value}\" is no value");
            tween = Tween.To(owner, moved, end, duration).After(delay).Named(id);
        }
        catch (Exception e) when (e is MissingMemberException or FormatException) { Log.Error("The tween cannot play", e, this); }
    }

    public void Pause()
    {
        if (tween is not null) tween.Paused = true;
    }

    protected internal override void OnStart()
    {
        if (playOnStart) Play();
    }
}

/// <summary>Sends an object along straight pieces when it is told to play.</summary>
public sealed class TweenPath : Component
{
    /// <summary>What is moved; this object if not said.</summary>
    public SceneObject? target;

    /// <summary>Local places, one after the other: "0 1 0; 2 1 0".</summary>
    public List<System.Numerics.Vector3> waypoints = [];

    public float duration = 1;
    public float delay;
    public bool playOnStart;

    public void Play()
    {
        if (waypoints.Count > 0) Tween.Path(target == null ? Owner : target, [.. waypoints], duration).After(delay);
    }

    protected internal override void OnStart()
    {
        if (playOnStart) Play();
    }
}
