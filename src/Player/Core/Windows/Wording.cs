namespace Player.Core;

/// <summary>
/// The program's own words, and those that a lesson has the program say, in the language that the lesson is shown in. Whoever
/// knows lessons says how.
/// </summary>
public static class Wording
{
    public static Func<string, string> Of { get; set; } = static text => text;

    /// <summary>The same for what the program asks about a lesson: the words of that lesson do not count.</summary>
    public static Func<string, string> OfProgram { get; set; } = static text => text;
}
