using System.Numerics;
using Engine.Scenes;

namespace Engine.Rendering;

public enum LightKind { Directional, Point, Spot }

/// <summary>
/// A lamp, or the sun: the strongest directional light, the only one that throws shadows. Directional and spot lights
/// shine forward.
/// </summary>
public sealed class Light : Component
{
    internal static readonly List<Light> Shining = [];

    [Authored] public LightKind Kind { get; set; }
    [Authored] public Color Color { get; set; } = Color.White;

    /// <summary>At 1, white paper facing the light looks white: in the sun, or one metre from a lamp.</summary>
    [Authored] public float Intensity { get; set => field = float.IsFinite(value) ? value : field; } = 1;

    /// <summary>How far a lamp reaches, in metres.</summary>
    [Authored] public float Range { get; set; } = 10;

    /// <summary>The whole opening of a spot's cone, in degrees.</summary>
    [Authored] public float SpotAngle { get; set; } = 30;

    /// <summary>A picture that the light of a spot passes through.</summary>
    [Authored] public Texture? Mask { get; set; }

    /// <summary>How dark the sun's shadows are, from 0 to 1.</summary>
    [Authored] public float ShadowStrength { get; set; } = 1;

    protected internal override void OnEnable() => Shining.Add(this);

    protected internal override void OnDisable() => Shining.Remove(this);

    internal static Light? Sun
    {
        get
        {
            Light? sun = null;
            foreach (var light in Shining)
                if (light.Kind == LightKind.Directional && light.Intensity > (sun == null ? 0 : sun.Intensity)) sun = light;
            return sun;
        }
    }

    /// <summary>Writes the lamps that matter most at a place into the frame's data; gives the picture that one of them shines through.</summary>
    internal static Texture? Collect(ref FrameData frame, Vector3 eye, Light? sun)
    {
        Texture? mask = null;
        Span<float> scores = stackalloc float[FrameData.MaxLights];
        var count = 0;
        foreach (var light in Shining)
        {
            if (ReferenceEquals(light, sun) || light.Intensity <= 0) continue;
            var score = light.Kind == LightKind.Directional ? float.MaxValue
                : light.Intensity * light.Range / (1 + Vector3.Distance(light.Owner.Position, eye));
            var place = count;
            if (count == FrameData.MaxLights)
            {
                place = 0;
                for (var i = 1; i < count; i++) if (scores[i] < scores[place]) place = i;
                if (scores[place] >= score) continue;
            }
            else count++;
            scores[place] = score;
            light.Write(ref frame, place, ref mask);
        }
        frame.LightCount = count;
        return mask;
    }

    private void Write(ref FrameData frame, int place, ref Texture? mask)
    {
        var forward = Owner.Forward;
        var color = Color.ToLinear() * Intensity;
        var masked = Kind == LightKind.Spot && Mask is not null && mask is null;
        frame.LightDirection[place] = default;
        if (Kind == LightKind.Directional)
        {
            // A second sun is a lamp so far away that its rays are parallel.
            const float far = 1000;
            frame.LightPlace[place] = new(-forward * far, 0);
            frame.LightColor[place] = (color * (far * far)) with { W = 0 };
            return;
        }
        frame.LightPlace[place] = new(Owner.Position, 1 / MathF.Max(Range * Range, 1e-6f));
        frame.LightColor[place] = color with { W = masked ? 1 : 0 };
        if (Kind != LightKind.Spot) return;
        var angle = Math.Clamp(SpotAngle, 1, 179);
        var outer = MathF.Cos(float.DegreesToRadians(angle) / 2);
        var inner = MathF.Cos(float.DegreesToRadians(angle) * 0.4f);
        var scale = 1 / MathF.Max(inner - outer, 1e-4f);
        frame.LightDirection[place] = new(forward, scale);
        frame.LightEdge[place] = -outer * scale;
        if (!masked) return;
        mask = Mask;
        frame.WorldToMask = new CameraView(Owner.Position, Owner.Rotation, CameraView.Perspective(MathF.Tan(float.DegreesToRadians(angle) / 2), 1, 0.01f, Range), 0, 0, 1, 1).WorldToClip;
    }
}
