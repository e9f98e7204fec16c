using System.Numerics;
using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;

namespace Player.Missions;

/// <summary>
/// Moves a window at the foot of the scene aside as long as the mission window would cover it, above a row of tools, and
/// away from the things of which it speaks and the question that it helps with: on every hardware they can be seen and clicked.
/// </summary>
public sealed class StandsBeside : Component
{
    private const float AboveTools = 68, Margin = 24, BelowBars = 200;

    /// <summary>How often it looks where things are, and how far they may go meanwhile to count as resting, in units of the interface.</summary>
    private const float Interval = 0.2f, Rest = 12;

    /// <summary>The share of a thing that may be hidden before it moves.</summary>
    private const float Hidden = 0.25f;

    private static readonly Vector2 ToolRow = new(490, 120);
    private static readonly List<FreeArea> Panels = [];

    /// <summary>What it rises by beside the mission window, where the scene's own tools are below it.</summary>
    public float rise;

    /// <summary>The things to click next; none for a window that speaks of nothing in the scene.</summary>
    [NotAuthored] public Func<IEnumerable<Actor?>>? speaksOf;

    private List<FreeArea> things = [];
    private Vector2? usualPlace;
    private Vector2 toldPlace, aside;
    private double lookedAt = double.NegativeInfinity;

    protected override void OnUpdate()
    {
        if (Owner.Get<Rect>() is not { } rect) return;
        usualPlace ??= rect.Offset;
        var shift = TipsWinManager.ShiftBesideWindow(rect);
        var above = FootBar.Above(AboveTools);
        var told = usualPlace.Value + new Vector2(shift, above > 0 ? above : shift != 0 ? rise : 0);
        if (told != toldPlace) (toldPlace, aside) = (told, default);
        if (speaksOf is not null && Time.Now - lookedAt > Interval) KeepClear(rect);
        var place = toldPlace + aside;
        if (place == rect.Offset) return;
        Fades.Begin(Owner, 0.3f);
        rect.Offset = place;
    }

    /// <summary>Only once view and things rest: it must not run after them.</summary>
    private void KeepClear(Rect rect)
    {
        if (rect.Above == null) return;
        lookedAt = Time.Now;
        var before = things;
        things = [.. speaksOf!().Select(thing => thing == null ? null : InView.Of(thing, rect.Above)).OfType<FreeArea>()];
        if (things.Count != before.Count || things.Zip(before).Any(static pair => Vector2.Distance(pair.First.Center, pair.Second.Center) > Rest)) return;
        var own = InView.Of(rect, rect.Above);
        if (HiddenBy(own) <= Hidden && !CoversQuestion(rect, own)) return;
        aside += Freest(rect, own) - own.Min;
    }

    private static bool CoversQuestion(Rect rect, FreeArea own)
    {
        foreach (var beside in rect.Owner.Parent!.Children)
            if (beside.Active && beside.Get<StepWindow>() is not null && Cut(InView.Of(beside.Get<Rect>()!, rect.Above!), own) > 0) return true;
        return false;
    }

    /// <summary>The nearest place where it hides neither the things nor another window.</summary>
    private Vector2 Freest(Rect rect, FreeArea own)
    {
        var above = rect.Above!;
        var windows = Windows(above, inWorld: InView.HangsInWorld(rect));
        windows.RemoveAll(window => Cut(window, own) > 0.9f * Area(window));
        // What the view was led to stands there.
        var middle = new FreeArea(above.LocalMin + above.Size * new Vector2(0.25f, 0.3f), above.LocalMin + above.Size * new Vector2(0.75f, 0.8f));
        var (least, most) = (above.LocalMin + new Vector2(Margin), above.LocalMax - own.Size - new Vector2(Margin, BelowBars));
        var (best, cost) = (own.Min, float.PositiveInfinity);
        for (var x = 0; x <= 12; x++)
            for (var y = 0; y <= 8; y++)
            {
                var at = least + (most - least) * new Vector2(x / 12f, y / 8f);
                var there = new FreeArea(at, at + own.Size);
                var hides = HiddenBy(there) + windows.Sum(window => Cut(window, there) / MathF.Max(MathF.Min(Area(window), Area(own)), 1));
                var now = 20 * hides + Cut(middle, there) / Area(own) + Vector2.Distance(at, own.Min) / above.Size.X;
                if (now < cost) (best, cost) = (at, now);
            }
        return best;
    }

    private static List<FreeArea> Windows(Rect above, bool inWorld)
    {
        // Only what lies on the screen is known; in space the row of tools stands in the same corner.
        if (inWorld) return [new(above.LocalMin, above.LocalMin + ToolRow)];
        Panels.Clear();
        FreeArea.Collect(Panels);
        return Panels.ConvertAll(panel => InView.Of(panel, above));
    }

    private float HiddenBy(FreeArea window) => things.Sum(thing => Cut(thing, window) / MathF.Max(Area(thing), 1));

    private static float Area(FreeArea area) => area.Size.X * area.Size.Y;

    private static float Cut(FreeArea one, FreeArea other)
    {
        var common = Vector2.Min(one.Max, other.Max) - Vector2.Max(one.Min, other.Min);
        return common.X > 0 && common.Y > 0 ? common.X * common.Y : 0;
    }
}
