namespace Engine.Rendering;

/// <summary>
/// The light that comes from all around, and what metal and glass mirror: a bright room with lamps at its ceiling and
/// windows at one side, in these colours.
/// </summary>
public static class Surroundings
{
    /// <summary>What surfaces see that look up, to the side and down.</summary>
    public static Color Above { get; set; }
    public static Color Around { get; set; }
    public static Color Below { get; set; }

    /// <summary>How strong the light from all around is.</summary>
    public static float Intensity { get; set; }

    /// <summary>How bright lamps and windows shine in mirroring surfaces.</summary>
    public static float Lamps { get; set; }

    /// <summary>The brightness of the whole picture.</summary>
    public static float Exposure { get; set; }

    static Surroundings() => Reset();

    internal static void Reset()
    {
        (Above, Around, Below) = (new(0.93f, 0.95f, 0.97f), new(0.84f, 0.86f, 0.87f), new(0.62f, 0.62f, 0.61f));
        (Intensity, Lamps, Exposure) = (0.75f, 1.6f, 1);
    }
}
