using System.Globalization;
using System.Numerics;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Viewers;

namespace Lessons;

/// <summary>
/// Stands on the eyes before burette and flask, which draw what the card "Reading" beside them shows large, as long as it is
/// there. The one before the scale keeps level with the surface, as a chemist's does.
/// </summary>
public sealed class BurettePanel : HotFixClassBase
{
    /// <summary>Where the liquid of a full and of an empty burette ends, in the set, and what it holds in between.</summary>
    private const float Full = 0.8f, Empty = 0.3f, Volume = 50;

    /// <summary>From the card's middle to its edges, and how far the line stays from the middle of the glass.</summary>
    private const float Edge = 0.233f, Half = 0.186f, BesideGlass = 0.016f;

    private SceneObject card = null!, liquid = null!, scale = null!, flask = null!;

    public override void Awake()
    {
        var set = myTransform!.Parent!;
        (card, liquid, scale, flask) = (set.Find("Reading")!, set.Find("BaseBurette/BaseBuretteLiquid")!, myTransform.Find("Scale")!, myTransform.Find("Flask")!);
        Connect(scale, card.Find("Scale")!, 468, 514);
        Connect(flask, card.Find("Flask")!, 350, 514);
    }

    public override void Update()
    {
        scale.Active = flask.Active = card.Active;
        if (!card.Active) return;
        var share = liquid.LocalScale.Y;
        card.Find("Number")!.Get<SceneText>()!.Text = (Volume * (1 - share)).ToString("0.00", CultureInfo.InvariantCulture);
        scale.LocalPosition = scale.LocalPosition with { Y = Empty + (Full - Empty) * share };
        // A thin line leads to the surface, on whichever side of the card it is, and ends where the eye does not see it.
        var surface = card.PointToLocal(liquid.Parent!.PointToWorld(liquid.LocalPosition + new Vector3(0, (Full - Empty) * share, 0)));
        var (line, edge) = (card.Find("Line")!, surface.X < 0 ? -Edge : Edge);
        line.Active = MathF.Abs(surface.Y) < Half;
        line.LocalScale = new(MathF.Abs(surface.X - edge) - BesideGlass, 1, 1);
        line.LocalPosition = new(edge + MathF.Sign(edge) * line.LocalScale.X / 2, surface.Y, 0);
    }

    private static void Connect(SceneObject eye, SceneObject picture, int width, int height)
    {
        var seen = new Texture(width, height);
        eye.Get<Camera>()!.DrawsInto = seen;
        picture.Get<MeshRenderer>()!.Material.MainTexture = seen;
    }
}
