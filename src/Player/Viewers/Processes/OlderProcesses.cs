using Engine.Animation;
using Engine.Content;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Viewers;

/// <summary>The root of a process from an older bundle; becomes an <see cref="InterAniSrcBody"/>, with all that belongs to it.</summary>
[OpensKind("iani", IsOlder = true)]
public sealed class InterAniSrc : Component
{
    public InterAniPartGroup[] interAniGroups = [];

    protected override void OnWake() => Owner.Add<InterAniSrcBody>(made => made.interAniGroups = [.. interAniGroups.OfType<InterAniPartGroup>().Select(group => group.AddBody())]);
}

/// <summary>Becomes an <see cref="InterAniPartGroupBody"/>.</summary>
public sealed class InterAniPartGroup : Component
{
    public string grpName = "";
    public InterAniPart[] interAnis = [];
    public bool isFolding = true;

    internal InterAniPartGroupBody AddBody() =>
        Owner.Add<InterAniPartGroupBody>(made => (made.grpName, made.interAnis) = (grpName, [.. interAnis.OfType<InterAniPart>().Select(part => part.AddBody())]));
}

/// <summary>Becomes an <see cref="InterAniPartBody"/>.</summary>
public sealed class InterAniPart : Component
{
    public string aniName = "";
    public InterAniPlayMode playMode;
    public InterAniUnit[] aniUnit = [];
    public Camera? preCamera;
    public float length;

    internal InterAniPartBody AddBody() => Owner.Add<InterAniPartBody>(made =>
    {
        (made.aniName, made.playMode, made.preCamera) = (aniName, playMode, preCamera);
        made.aniUnit = [.. aniUnit.OfType<InterAniUnit>().Select(unit => unit.Body).OfType<InterAniUnitBody>()];
    });
}

/// <summary>Becomes the unit of today of the same kind.</summary>
public abstract class InterAniUnit : Component
{
    public float length = 0.5f;

    /// <summary>Made when it is first asked for; some kinds have none.</summary>
    internal InterAniUnitBody? Body => field == null ? field = AddBody() : field;

    private protected abstract InterAniUnitBody? AddBody();
}

public sealed class QVIAAnimation : InterAniUnit
{
    public string id = "";
    public SceneObject? transformWithAni;
    public ClipPlayer? mainAnimation;
    public string animationName = "";

    private protected override InterAniUnitBody AddBody() =>
        Owner.Add<QVIAAnimationBody>(made => (made.transformWithAni, made.animationName) = (transformWithAni, animationName));
}

public sealed class QVIAAnimator : InterAniUnit
{
    private protected override InterAniUnitBody AddBody() => Owner.Add<QVIAAnimatorBody>();
}

public sealed class QVIATween : InterAniUnit
{
    private protected override InterAniUnitBody? AddBody() => null;
}

public sealed class QVIAParticle : InterAniUnit
{
    private protected override InterAniUnitBody AddBody() => Owner.Add<QVIAParticleBody>();
}

public sealed class QVIAPalyableDirector : InterAniUnit
{
    public TimelinePlayer? playableDirector;
    public float timeOfStarting;
    public float timeOfEnding;

    private protected override InterAniUnitBody AddBody() => Owner.Add<QVIAPalyableDirectorBody>(made =>
        (made.playableDirector, made.timeOfStarting, made.timeOfEnding) = (playableDirector, timeOfStarting, timeOfEnding));
}

/// <summary>A line that hands on its settings in every frame: clips and events of the bundle change them here.</summary>
public abstract class InterAniLine : InterAniUnit
{
    public SceneObject[] pointsTransList = [];
    public int numOfDefaultStartingAni;
    public int numOfDefaultEndingAni;
    public int timeFromStartToEnd;
    public bool startPlay;
    public bool playOnceLock;

    protected override void OnEnable() => Body!.Enabled = true;

    protected override void OnDisable() => Body!.Enabled = false;

    protected override void OnUpdate() => HandOn((InterAniLineBody)Body!);

    private protected virtual void HandOn(InterAniLineBody body) =>
        (body.pointsTransList, body.numOfDefaultStartingAni, body.numOfDefaultEndingAni, body.startPlay) =
        (pointsTransList, numOfDefaultStartingAni, numOfDefaultEndingAni, startPlay);
}

public sealed class QVIALineRenderPathCtrl : InterAniLine
{
    public float totalTime;

    private protected override InterAniUnitBody AddBody() => Owner.Add<QVIALineRenderPathCtrlBody>(made =>
    {
        HandOn(made);
        made.playOnceLock = playOnceLock;
    });

    private protected override void HandOn(InterAniLineBody body)
    {
        base.HandOn(body);
        body.timeFromStartToEnd = timeFromStartToEnd;
        ((QVIALineRenderPathCtrlBody)body).totalTime = totalTime;
    }
}

public sealed class QVIALineRenderPathUpdate : InterAniLine
{
    private protected override InterAniUnitBody AddBody() => Owner.Add<QVIALineRenderPathUpdateBody>(HandOn);

    // Its lock never closes, so the line goes with its points all the time.
    private protected override void HandOn(InterAniLineBody body)
    {
        base.HandOn(body);
        body.playOnceLock = playOnceLock;
    }
}
