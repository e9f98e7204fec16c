using System.Numerics;
using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Viewers;

/// <summary>Draws a line through points, given by where they are below their parent.</summary>
public abstract class InterAniLineBody : InterAniUnitBody
{
    private const float Rest = 2;

    private double unlockAt = float.PositiveInfinity;

    public SceneObject[] pointsTransList = [];

    /// <summary>How many pieces are there from the start, and at which point the line ends.</summary>
    public int numOfDefaultStartingAni;
    public int numOfDefaultEndingAni;

    /// <summary>In seconds.</summary>
    public int timeFromStartToEnd;

    /// <summary>Plays by itself, and again some time after each end.</summary>
    public bool startPlay;

    /// <summary>Keeps it from playing by itself.</summary>
    public bool playOnceLock;

    /// <summary>The one on this object; made when there is none.</summary>
    [NotAuthored] public LineRenderer? line;

    protected int End => Math.Clamp(numOfDefaultEndingAni, 0, pointsTransList.Length - 1);

    public override void InitializeAtStart() => (line, pointsTransList) = (Owner.GetOrAdd<LineRenderer>(), [.. pointsTransList.OfType<SceneObject>()]);

    public override void Play()
    {
        if (line == null) InitializeAtStart();
        base.Play();
        if (pointsTransList.Length >= 2) Draw(line!.Points);
        else isPlaying = false;
    }

    protected override void OnUpdate()
    {
        if (isPlaying) Draw(line!.Points);
        if (Time.Now >= unlockAt) (playOnceLock, unlockAt) = (false, float.PositiveInfinity);
        if (!startPlay || playOnceLock || isPlaying) return;
        playOnceLock = true;
        Play();
    }

    protected abstract void Draw(List<Vector3> drawn);

    protected void Finish() => (isPlaying, unlockAt) = (false, Time.Now + Rest);
}

/// <summary>Draws a line bit by bit along its points.</summary>
public sealed class QVIALineRenderPathCtrlBody : InterAniLineBody
{
    /// <summary>For the whole way, in seconds, when the other time is 0.</summary>
    public float totalTime;

    private float[] percentOfEndOfSegs = [];
    /// <summary>As its author set it, for a model of its own size.</summary>
    private float? width;

    public override void InitializeAtStart()
    {
        base.InitializeAtStart();
        length = timeFromStartToEnd != 0 ? timeFromStartToEnd : totalTime;
        width ??= line!.StartWidth;
        percentOfEndOfSegs = new float[Math.Max(0, pointsTransList.Length - 1)];
        var way = 0f;
        for (var i = 0; i < percentOfEndOfSegs.Length; i++)
            percentOfEndOfSegs[i] = way += Vector3.Distance(pointsTransList[i].LocalPosition, pointsTransList[i + 1].LocalPosition);
        for (var i = 0; i < percentOfEndOfSegs.Length; i++) percentOfEndOfSegs[i] = way > 0 ? percentOfEndOfSegs[i] / way : 0;
    }

    public override void Play()
    {
        InitializeAtStart();
        base.Play();
    }

    protected override void Draw(List<Vector3> drawn)
    {
        var start = Math.Clamp(numOfDefaultStartingAni, 0, End);
        var reached = (length > 0 ? Math.Clamp(Elapsed / length, 0, 1) : 1) + EndOf(start);
        line!.StartWidth = line.EndWidth = width!.Value * Owner.WorldScale.X;
        drawn.Clear();
        for (var i = 0; i <= End; i++)
        {
            var point = pointsTransList[i].LocalPosition;
            if (i > start && reached < EndOf(i))
            {
                var before = EndOf(i - 1);
                drawn.Add(Vector3.Lerp(pointsTransList[i - 1].LocalPosition, point, (reached - before) / (EndOf(i) - before)));
                return;
            }
            drawn.Add(point);
        }
        Finish();
    }

    /// <summary>Which share of the way lies before a point.</summary>
    private float EndOf(int point) => point == 0 ? 0 : percentOfEndOfSegs[point - 1];
}

/// <summary>Draws a line that goes with its points when they move.</summary>
public sealed class QVIALineRenderPathUpdateBody : InterAniLineBody
{
    protected override void OnStart() => InitializeAtStart();

    public override void InitializeAtStart()
    {
        base.InitializeAtStart();
        length = timeFromStartToEnd;
    }

    protected override void Draw(List<Vector3> drawn)
    {
        drawn.Clear();
        for (var i = 0; i <= End; i++) drawn.Add(pointsTransList[i].LocalPosition);
        if (!startPlay || Elapsed >= timeFromStartToEnd) Finish();
    }
}
