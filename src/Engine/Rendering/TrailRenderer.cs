using System.Numerics;
using Engine.Base;
using Engine.Scenes;

namespace Engine.Rendering;

/// <summary>Draws the way that the object came, fading with age.</summary>
public sealed class TrailRenderer : Renderer
{
    private readonly List<(Vector3 Place, double Time)> way = [];
    private Ribbon.Knot[] knots = [];

    /// <summary>At the object and at the far end, in metres.</summary>
    [Authored] public float StartWidth { get; set; } = 0.02f;
    [Authored] public float EndWidth { get; set; } = 0.01f;
    [Authored] public Color StartColor { get; set; } = Color.White;
    [Authored] public Color EndColor { get; set; } = Color.Clear;

    /// <summary>For how many seconds a piece of the way is seen.</summary>
    [Authored] public float Life { get; set; } = 2;

    /// <summary>How far the object must move before the way gets another bend.</summary>
    [Authored] public float Step { get; set; } = 0.01f;

    public override Bounds Bounds
    {
        get
        {
            var edge = new Vector3(MathF.Max(StartWidth, EndWidth) / 2);
            var box = new Bounds(Owner.Position - edge, Owner.Position + edge);
            foreach (var (place, _) in way) box = box.Union(new(place - edge, place + edge));
            return box;
        }
    }

    /// <summary>Forgets the way so far.</summary>
    public void Clear() => way.Clear();

    internal override Material Usual(int index) => Ribbon.ClearMaterial;

    protected internal override void OnEnable()
    {
        base.OnEnable();
        Clear();
    }

    protected internal override void OnLateUpdate()
    {
        var gone = 0;
        while (gone < way.Count && Time.Now - way[gone].Time > Life) gone++;
        way.RemoveRange(0, gone);
        var place = Owner.Position;
        if (way.Count == 0 || Vector3.Distance(way[^1].Place, place) >= Step) way.Add((place, Time.Now));
    }

    internal override void Collect(DrawList list, in CameraView view)
    {
        // The newest bend may lie where the object is; a piece without length has no direction.
        var newest = way.Count > 0 && Vector3.Distance(way[^1].Place, Owner.Position) < Step / 10 ? 1 : 0;
        var count = way.Count + 1 - newest;
        if (count < 2) return;
        if (knots.Length < count) knots = new Ribbon.Knot[count * 2];
        for (var i = 0; i < count; i++)
        {
            var (place, time) = i == 0 ? (Owner.Position, Time.Now) : way[^(i + newest)];
            var age = (float)Math.Clamp((Time.Now - time) / MathF.Max(Life, 0.01f), 0, 1);
            knots[i] = new(place, float.Lerp(StartWidth, EndWidth, age), Ribbon.Fade(StartColor, EndColor, age));
        }
        var first = list.Stream.IndexCount;
        Ribbon.Add(list.Stream, knots.AsSpan(0, count), view.Eye);
        list.AddStreamed(this, first, MaterialAt(0).State, Bounds);
    }
}
