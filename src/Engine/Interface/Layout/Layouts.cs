using System.Numerics;
using Engine.Base;

namespace Engine.Interface;

/// <summary>Keeps rows and columns in order: once a frame before drawing, or at once on request.</summary>
public static class Layouts
{
    private static readonly HashSet<Rect> Dirty = new(ReferenceEqualityComparer.Instance);
    private static bool running;

    /// <summary>Says that an element's content changed, so the layouts around it have to be worked out again.</summary>
    public static void MarkDirty(Rect changed)
    {
        if (changed.Destroyed || changed.Owner is not { InWorld: true }) return;
        Dirty.Add(changed);
    }

    /// <summary>An element has another size now; while a layout gives out sizes, it sees to the rest itself.</summary>
    internal static void SizeChanged(Rect changed)
    {
        if (running) return;
        MarkDirty(changed);
        if (changed.Above is var above && above != null) MarkDirty(above);
    }

    /// <summary>Works the layout at and around an element out at once, so that sizes are right on the next line.</summary>
    public static void Rebuild(Rect element)
    {
        Run();
        Arrange(Outermost(element, evenIfGiven: true));
    }

    internal static void Run()
    {
        // A size given to one element can change what another needs; two rounds settle everything but mistakes.
        for (var round = 0; round < 3 && Dirty.Count > 0; round++)
        {
            var roots = Dirty.Select(dirty => Outermost(dirty)).Distinct().ToArray();
            Dirty.Clear();
            running = true;
            foreach (var root in roots)
            {
                if (root.Destroyed || !root.Owner.ActiveInHierarchy) continue;
                try { Arrange(root); }
                catch (Exception e) { Log.Error("A layout failed", e, root); }
            }
            running = false;
        }
    }

    internal static void Reset() => Dirty.Clear();

    internal static float PreferredWidth(Rect element)
    {
        if (element.WantedWidth >= 0) return element.WantedWidth;
        var width = -1f;
        foreach (var component in element.Owner.Components)
            if (component is IMeasured measured && component.Enabled) width = MathF.Max(width, measured.PreferredWidth);
        return MathF.Max(element.MinWidth, element.MaxWidth > 0 ? MathF.Min(width, element.MaxWidth) : width);
    }

    internal static float PreferredHeight(Rect element, float width)
    {
        if (element.WantedHeight >= 0) return element.WantedHeight;
        var height = -1f;
        foreach (var component in element.Owner.Components)
            if (component is IMeasured measured && component.Enabled) height = MathF.Max(height, measured.PreferredHeight(width));
        return MathF.Max(element.MinHeight, height);
    }

    /// <summary>Gives an element the size that its content needs where it asks for that, then places everything below.</summary>
    private static void Arrange(Rect element)
    {
        if (element.Owner.Get<Stack>() is { Enabled: true } stack)
        {
            // A row or column around it has already given it the size it needs, or its share of the room.
            if (RunAround(element) is null) Fit(element, stack);
            stack.PlaceChildren();
        }
        else if (RunAround(element) is null && element.Owner.Get<ScrollView>() is { MaxHeight: > 0 })
            element.SetSize(element.Size with { Y = PreferredHeight(element, element.Size.X) });
        if (element.Owner.Get<Grid>() is { Enabled: true } grid) grid.PlaceChildren();
        foreach (var child in element.Owner.Children)
            if (child.Active && child.Driver is Rect rect) Arrange(rect);
    }

    /// <summary>
    /// The outermost element whose layout depends on this one's content. It ends where a size is given from outside:
    /// a changed text in a row of fixed height leaves the other rows of a long list alone.
    /// </summary>
    private static Rect Outermost(Rect element, bool evenIfGiven = false)
    {
        while (true)
        {
            if (RunAround(element) is { } stack && (evenIfGiven || !stack.GivesSizeTo(element))) element = element.Above!;
            else if (ViewAsHighAs(element) is { } view) element = view;
            else return element;
        }
    }

    /// <summary>The scroll view whose height follows this content.</summary>
    private static Rect? ViewAsHighAs(Rect content) =>
        content.Above is var port && port != null && port.Above is var view && view != null
        && view.Owner.Get<ScrollView>() is { MaxHeight: > 0 } scroll && scroll.content == content ? view : null;

    private static void Fit(Rect element, Stack stack)
    {
        var size = element.Size;
        if (stack.FitWidth) size.X = MathF.Min(element.MaxWidth > 0 ? element.MaxWidth : float.MaxValue, MathF.Max(element.MinWidth, stack.PreferredWidth));
        if (stack.FitHeight) size.Y = MathF.Max(element.MinHeight, stack.PreferredHeight(size.X));
        if (Vector2.DistanceSquared(size, element.Size) > 1e-4f) element.SetSize(size);
    }

    /// <summary>The row or column that places an element.</summary>
    internal static Stack? RunAround(Rect element) =>
        !element.Free && !element.Owner.StandsApart && element.Above is var above && above != null && above.Owner.Get<Stack>() is { Enabled: true } stack ? stack : null;
}
