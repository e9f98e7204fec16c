using Engine.Base;

namespace Engine.Rendering;

// What makes the first picture of a new scene slow is done before it, over several frames.
internal sealed partial class Shot
{
    /// <summary>Numbers of surfaces; the surfaces themselves would hold on to a scene that is gone.</summary>
    private readonly HashSet<int> triedOut = [];

    /// <summary>Maps are drawn once for it, and not again whenever something moves: else it would never end.</summary>
    private bool hasShades, hasHeights;
    private long lastAsked;

    /// <summary>Draws the maps of the shades, then something of each surface where nobody sees it: the driver compiles its programs only when they are used.</summary>
    /// <returns>Whether all is done; else it goes on in the next frame.</returns>
    public bool GetReady(Target target, FrameShare share)
    {
        // Where the shades of new things fall is not known any longer.
        Forget();
        if (Time.Frame > lastAsked + 1)
        {
            triedOut.Clear();
            hasShades = hasHeights = false;
        }
        lastAsked = Time.Frame;
        if (!hasShades)
        {
            hasShades = true;
            if (features.HasFlag(ShaderFeatures.Shadows)) gathered.shadows!.Draw();
            if (IsOver(share)) return false;
        }
        if (!hasHeights)
        {
            hasHeights = true;
            if (features.HasFlag(ShaderFeatures.Grounded)) gathered.heights!.Draw();
            if (IsOver(share)) return false;
        }
        Begin(target);
        Card.Limit(default(Area));
        var list = gathered.list;
        for (var i = 0; i < list.Count; i++)
        {
            if (list[i].Quads is not null || !triedOut.Add(list[i].State.Number)) continue;
            if (IsNoted(target) && i < list.NotedCount)
            {
                target.Notes.Use();
                ItemDrawer.Draw(list, i, i + 1, ShaderFeatures.Noted, view: view);
                target.Notes.Light(view, features, default);
                Card.Limit(default(Area));
            }
            // Also those: they make the fine picture.
            ItemDrawer.Draw(list, i, i + 1, features, view: view);
            if (!IsOver(share)) continue;
            Card.Limit(null);
            return false;
        }
        Card.Limit(null);
        return true;
    }

    /// <summary>A processor that draws is not done when it has been told what to draw.</summary>
    private static bool IsOver(FrameShare share)
    {
        if (Card.IsSoftware) Card.Gl.Finish();
        return share.IsOver;
    }
}
