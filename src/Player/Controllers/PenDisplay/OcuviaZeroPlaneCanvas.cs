using System.Numerics;
using Engine.Devices;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.Controllers;

/// <summary>Lays the windows of the screen onto the glass of a stereoscopic display, and others on the way to it.</summary>
[RunOrder(1100)]
public sealed class OcuviaZeroPlaneCanvas : Component
{
    /// <summary>How far on the way to the glass windows before the view stand, and how far before it, in metres, an open message does.</summary>
    private const float Ahead = 0.67f, Message = 0.01f;

    private const int InFront = 10000;

    private readonly List<Canvas> canvases = [];
    private (Canvas Canvas, int Order)? raised;
    private readonly HashSet<Canvas> pinned = new(ReferenceEqualityComparer.Instance);

    protected override void OnLateUpdate() => LayAll();

    /// <summary>Lays every window where it belongs now.</summary>
    public void LayAll()
    {
        var display = StereoDisplay.Current;
        if (display == null || display.Window == null || display.Eye == null || StereoDisplay.Size.X < 1e-4f) return;
        World.Collect(canvases);
        pinned.RemoveWhere(static canvas => canvas == null);
        var message = MsgWinManager.Instance;
        foreach (var canvas in canvases)
        {
            var type = canvas.Owner.Get<CanvasShowCtrl>() is { } own ? own.myShowType : (UIShowType?)null;
            if (type == UIShowType.AtWorldPos)
            {
                pinned.Remove(canvas);
                continue;
            }
            // What lies inside another canvas goes with it.
            if (canvas.Owner.Parent != null && canvas.Owner.Parent.GetAbove<Canvas>() is { } around)
            {
                canvas.AlwaysInFront = around.AlwaysInFront;
                continue;
            }
            var holdsMessage = message != null && message.Owner.IsAtOrBelow(canvas.Owner);
            var asks = holdsMessage && message!.Owner.Get<Window>() is { IsOpen: true };
            if (type == UIShowType.AheadOfView && !holdsMessage)
            {
                pinned.Remove(canvas);
                Lay(canvas, display, Ahead);
            }
            else if (!canvas.InWorld || pinned.Contains(canvas))
            {
                pinned.Add(canvas);
                Raise(canvas, asks);
                Lay(canvas, display, asks ? 1 - Message / MathF.Max(StereoDisplay.EyePlace.Length(), Message * 2) : 1);
            }
        }
    }

    /// <summary>An open question lies before every window; its canvas goes back to its place when it is answered.</summary>
    private void Raise(Canvas canvas, bool high)
    {
        if (high == (raised is not null && ReferenceEquals(raised.Value.Canvas, canvas))) return;
        if (high) (raised, canvas.Order) = ((canvas, canvas.Order), InFront);
        else (canvas.Order, raised) = (raised!.Value.Order, null);
    }

    /// <param name="share">How far on the way from the eye to the glass: nearer ones are smaller, and look as large.</param>
    private static void Lay(Canvas canvas, StereoDisplay display, float share)
    {
        if (canvas.Owner.Get<Rect>() is not { } rect) return;
        // The floor of a scene may rise before the glass.
        canvas.InWorld = canvas.AlwaysInFront = true;
        var (glass, size, place) = (display.Window!.Owner, canvas.ReferenceSize, canvas.Owner);
        if (rect.Size != size) rect.SetSize(size);
        var above = place.Parent == null ? 1 : MathF.Max(place.Parent.WorldScale.X, 1e-6f);
        var scale = StereoDisplay.Size * (share * display.Scale / above) / size;
        var at = Vector3.Lerp(display.Eye!.Position, glass.Position, share);
        var wanted = new Vector3(scale, MathF.Min(scale.X, scale.Y));
        // Writing the same again would have everything on it looked at anew.
        if (place.LocalScale != wanted) place.LocalScale = wanted;
        if (place.Position != at || place.Rotation != glass.Rotation) place.SetPose(at, glass.Rotation);
    }
}
