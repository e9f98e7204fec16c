using Engine.Base;

namespace Player.Core;

/// <summary>How far two texts are from each other.</summary>
public static class TextDistance
{
    /// <summary>How many letters have to be added, left out or exchanged to make one text of the other.</summary>
    public static int Between(string from, string to) => Nearest.Distance(from, to, static (a, b) => a == b);

    /// <summary>The same as a share of the longer text: 0 for equal ones, 1 when nothing is alike.</summary>
    public static float Share(string from, string to) => Math.Max(from.Length, to.Length) is > 0 and var longer ? Between(from, to) / (float)longer : 0;
}
