using Engine.Base;

namespace Engine.Scenes;

/// <summary>Authors wire events to one another, and may lead them back to where they began: that would end the program without a word.</summary>
public static class EventCircle
{
    /// <summary>So many events may lead to one another within one call.</summary>
    private const int Deepest = 200;

    /// <summary>So many calls may follow from one event. Where each of a circle leads to two others, they would not end within a lifetime.</summary>
    private const int Most = 100_000;

    [ThreadStatic] private static int depth, calls;
    [ThreadStatic] private static bool told;

    /// <summary>Before a member is called that an event names. After it, <see cref="Leave"/> must follow, unless it was refused.</summary>
    public static bool Enter(object? target, string member)
    {
        if (depth == 0) (calls, told) = (0, false);
        if (depth < Deepest && calls < Most)
        {
            depth++;
            calls++;
            return true;
        }
        if (!told) Log.Error($"Events call one another in a circle: {member} is not called any more", source: target);
        told = true;
        return false;
    }

    public static void Leave() => depth--;
}
