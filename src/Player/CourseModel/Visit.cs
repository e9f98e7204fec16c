using Engine.Base;
using Engine.Scenes;
using Player.Core;

namespace Player.CourseModel;

/// <summary>How far the loading of a visit has come.</summary>
public enum VisitLoad { None, Begun, Shown, Failed }

/// <summary>
/// One opening of an entry, from the click to the close. Whoever begins to load it also tells how that ended, whether or not
/// the learner is still there.
/// </summary>
public sealed class Visit
{
    private double begun;

    public VisitLoad Load { get; private set; }

    /// <summary>Why the load failed; empty unless it did.</summary>
    public string Failure { get; private set; } = "";

    /// <summary>The root of what was loaded.</summary>
    public SceneObject? MainBody { get; set; }

    /// <summary>Practice, not a test; the learner can change it while the resource is open.</summary>
    public bool IsPractice { get; set; }

    /// <summary>The run gives a record that may be handed in.</summary>
    public bool IsScored { get; set; }

    /// <summary>The platform's own server has the record.</summary>
    public bool HandedIn { get; set; }

    /// <summary>The ids of the outside data servers that have it.</summary>
    public List<string> HandedInTo { get; } = [];

    /// <summary>The scene that opened it by itself while it was arriving, before the learner could do anything there.</summary>
    public QVSrcCell? OpenedBy { get; set; }

    /// <summary>What it had opened in that way when the learner came back to it.</summary>
    public string CameBackFrom { get; set; } = "";

    public DateTime Began { get; set => (field, begun) = (value, Time.Awake - (Time.LocalNow - value).TotalSeconds); }

    /// <summary>Whole seconds since it began.</summary>
    public int SecondsSoFar => (int)Math.Round(Time.Awake - begun, 3);

    /// <summary>Whole seconds from beginning to end.</summary>
    public int Duration { get; set; }

    /// <summary>The learner has left.</summary>
    public bool IsOver { get; private set; }

    /// <summary>What was there has perhaps made room for another scene, and comes anew: nobody has its run yet.</summary>
    public void BeginLoad()
    {
        (Load, Failure, HandedIn) = (VisitLoad.Begun, "", false);
        HandedInTo.Clear();
    }

    /// <summary>What was loaded is there.</summary>
    /// <returns>False if the learner has left meanwhile. Nobody takes the body then, so it is destroyed.</returns>
    public bool Show(SceneObject? body = null)
    {
        Load = VisitLoad.Shown;
        if (!IsOver) MainBody = body;
        else if (body != null) body.Destroy();
        return !IsOver;
    }

    /// <summary>What was to be loaded never comes.</summary>
    /// <returns>False if the learner has left meanwhile, and need not hear of it.</returns>
    public bool Fail(string reason)
    {
        (Load, Failure) = (VisitLoad.Failed, reason);
        return !IsOver;
    }

    /// <summary>The learner leaves, and what was loaded goes.</summary>
    public void Close()
    {
        if (IsOver) return;
        IsOver = true;
        if (Load == VisitLoad.Begun) Load = VisitLoad.None;
        Duration = SecondsSoFar;
        if (MainBody != null) MainBody.Destroy();
        MainBody = null;
        Installation.Current.Receiver.EndChoice(this);
    }
}
