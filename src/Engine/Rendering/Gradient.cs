namespace Engine.Rendering;

/// <summary>Colours that pass into one another between their places, which lie from 0 to 1.</summary>
public sealed class Gradient
{
    private readonly (float Place, Color Color)[] stops;

    /// <param name="stops">At least one, in any order. Of two at one place the first ends what comes before.</param>
    public Gradient(params (float Place, Color Color)[] stops) => this.stops = [.. stops.OrderBy(stop => stop.Place)];

    public Color At(float place)
    {
        if (!(place > stops[0].Place)) return stops[0].Color;
        for (var i = 1; i < stops.Length; i++)
        {
            var ((from, start), (to, end)) = (stops[i - 1], stops[i]);
            if (place > to) continue;
            var share = (place - from) / (to - from);
            return new(float.Lerp(start.R, end.R, share), float.Lerp(start.G, end.G, share), float.Lerp(start.B, end.B, share), float.Lerp(start.A, end.A, share));
        }
        return stops[^1].Color;
    }
}
