using System.Numerics;
using System.Runtime.InteropServices;
using Engine.Scenes;

namespace Engine.Rendering;

/// <summary>Draws a line through points given in the object's own space.</summary>
public sealed class LineRenderer : Renderer
{
    private Ribbon.Knot[] knots = [];

    public List<Vector3> Points = [];

    /// <summary>In metres, whatever the object's scale.</summary>
    [Authored] public float StartWidth { get; set; } = 0.01f;
    [Authored] public float EndWidth { get; set; } = 0.01f;

    /// <summary>Multiplies both widths.</summary>
    [Authored] public float WidthFactor { get; set; } = 1;

    public override Bounds Bounds
    {
        get
        {
            var box = Bounds.Of(CollectionsMarshal.AsSpan(Points)).Transformed(Owner.LocalToWorld);
            var edge = new Vector3(MathF.Max(StartWidth, EndWidth) * WidthFactor / 2);
            return box.IsEmpty ? box : new(box.Min - edge, box.Max + edge);
        }
    }

    internal override Material Usual(int index) => Ribbon.Material;

    internal override void Collect(DrawList list, in CameraView view)
    {
        if (Points.Count < 2) return;
        if (knots.Length < Points.Count) knots = new Ribbon.Knot[Points.Count * 2];
        for (var i = 0; i < Points.Count; i++)
        {
            var share = i / (Points.Count - 1f);
            knots[i] = new(Owner.PointToWorld(Points[i]), float.Lerp(StartWidth, EndWidth, share) * WidthFactor, Vector4.One);
        }
        var first = list.Stream.IndexCount;
        Ribbon.Add(list.Stream, knots.AsSpan(0, Points.Count), view.Eye);
        list.AddStreamed(this, first, MaterialAt(0).State, Bounds);
    }
}
