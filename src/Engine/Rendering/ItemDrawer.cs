using System.Numerics;
using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>Hands sorted draws to the card, changing only those of its settings that differ from the draw before.</summary>
internal static class ItemDrawer
{
    /// <summary>What shadow maps and outlines need of a surface: where it is, not what it looks like.</summary>
    private const ShaderFeatures OfShape = ShaderFeatures.BaseMap | ShaderFeatures.AlphaTest | ShaderFeatures.Skinned;

    /// <summary>The depths up to this one are for what lies before everything.</summary>
    public const float Front = 0.05f;

    private static CardObject? bones;

    public static unsafe void Send(DrawList list)
    {
        list.Stream.Send();
        if (list.Bones.Count == 0) return;
        if (bones is not { IsCurrent: true }) bones = Card.Create(CardObjectKind.Buffer);
        Card.Gl.BindBuffer(BufferTargetARB.UniformBuffer, bones.Id);
        fixed (Vector4* first = CollectionsMarshal.AsSpan(list.Bones))
            Card.Gl.BufferData(BufferTargetARB.UniformBuffer, (nuint)(list.Bones.Count * sizeof(Vector4)), first, BufferUsageARB.StreamDraw);
    }

    /// <param name="more">Features of the whole view, such as shadows; "flat" leaves out all that does not tell the shape.</param>
    /// <param name="way">Tells apart what it is drawn into, and how, as far as the driver has programs of their own for it.</param>
    /// <param name="asSeen">Surfaces that are turned away count no more for the shape than they do for the picture.</param>
    /// <param name="outside">Nothing is seen from within: closed shapes hide their own backs.</param>
    /// <param name="most">How many corners of each are enough, where only the programs are to be made.</param>
    public static unsafe void Draw(DrawList list, int from, int to, ShaderFeatures more, int way = 0, Vector4 flatColor = default, in CameraView view = default, Area? only = null, bool asSeen = false, bool outside = false, int most = int.MaxValue)
    {
        var gl = Card.Gl;
        var flat = more.HasFlag(ShaderFeatures.Flat);
        ShaderProgram? program = null;
        MaterialState? state = null;
        uint array = uint.MaxValue;
        bool? culled = null, blended = null, writesDepth = null, mirrored = null;
        (double Near, double Far)? depths = null;
        for (var i = from; i < to; i++)
        {
            ref readonly var item = ref list[i];
            if (only is { } area && !Area.Of(view, item.Box).Meets(area)) continue;
            // What lies before everything still hides its own back; what lies behind everything shows only where nothing is.
            var range = item.InFront ? (0, Front) : !flat && i >= list.NearCount && i < list.SolidCount ? (1, 1) : (view.First, 1.0);
            if (range != depths)
            {
                depths = range;
                gl.Enable(EnableCap.DepthTest);
                gl.DepthRange(range.Item1, range.Item2);
            }
            if (item.Quads is { } quads)
            {
                quads.Draw(view.WorldToClip, way: 1 + way);
                (program, state, array, culled, blended, writesDepth) = (null, null, uint.MaxValue, null, null, null);
                continue;
            }

            if (state != item.State)
            {
                state = item.State;
                var features = state.Features;
                if (flat) features = features.HasFlag(ShaderFeatures.AlphaTest) ? features & OfShape : ShaderFeatures.None;
                if (item.Bones >= 0) features |= ShaderFeatures.Skinned;
                features |= features.HasFlag(ShaderFeatures.Unlit) ? ShaderFeatures.None : more;
                var wanted = ShaderProgram.Surface(features, flat && !features.HasFlag(ShaderFeatures.AlphaTest) ? way : HashCode.Combine(way, state.Way));
                if (wanted != program)
                {
                    (program = wanted).Use();
                    if (flat) program.Set("flatColor", flatColor);
                }
                fixed (MaterialState.Uniforms* values = &state.Values) gl.Uniform4(program.Material, MaterialState.UniformCount, (float*)values);
                for (var slot = 0; slot < state.Textures.Length; slot++)
                    if (state.Textures[slot] is { } texture && (!flat || slot == 0)) texture.Bind(slot);

                if (!flat)
                {
                    if (blended != state.Blended)
                    {
                        blended = state.Blended;
                        if (state.Blended) gl.Enable(EnableCap.Blend);
                        else gl.Disable(EnableCap.Blend);
                    }
                    if (state.Blended) gl.BlendFuncSeparate(state.Source, state.Destination, state.SourceAlpha, state.DestinationAlpha);
                    if (writesDepth != state.WritesDepth) gl.DepthMask((writesDepth = state.WritesDepth).Value);
                }
            }
            else if (item.Bones >= 0 != program!.IsSkinned)
            {
                // One material on a skinned and on a stiff surface: two programs.
                state = null;
                i--;
                continue;
            }

            // Shadows belong to both sides: the walls of a room keep the sun out.
            var oneSided = flat && !asSeen ? outside && !state.Features.HasFlag(ShaderFeatures.AlphaTest) && item.Shape is { IsClosed: true } : !state.TwoSided;
            if (culled != oneSided)
            {
                if ((culled = oneSided).Value) gl.Enable(EnableCap.CullFace);
                else gl.Disable(EnableCap.CullFace);
            }

            // Clockwise is the front in a left-handed world, unless the object is mirrored or shows its inner side.
            var turned = item.Mirrored != (state.FrontCulled && (!flat || asSeen));
            if (turned != mirrored) gl.FrontFace((mirrored = turned).Value ? FrontFaceDirection.Ccw : FrontFaceDirection.CW);
            var itemArray = item.Array != 0 ? item.Array : list.Stream.Array;
            if (itemArray != array) gl.BindVertexArray(array = itemArray);
            if (item.Bones >= 0) gl.BindBufferRange(BufferTargetARB.UniformBuffer, 1, bones!.Id, item.Bones * sizeof(Vector4), (nuint)(3 * ShaderProgram.MaxBones * sizeof(Vector4)));
            else fixed (DrawItem.Rows* model = &item.Model) gl.Uniform4(program.Model, 3, (float*)model);
            gl.DrawElements(PrimitiveType.Triangles, (uint)Math.Min(item.Count, most), item.IndexType, (void*)item.First);
        }
        gl.DepthMask(true);
        gl.DepthRange(0, 1);
    }
}
