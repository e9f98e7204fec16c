using Engine.Base;

namespace Engine.Scenes;

/// <summary>Authors wire events to one another, and may lead them back to where they began: that would end the program without a word.</summary>
public static class EventCircle
{
    /// <summary>So many events may lead to one another within one call.</summary>
    private const int Deepest = 200;

    [ThreadStatic] private static int depth;

    /// <summary>Before a member is called that an event names. After it, <see cref="Leave"/> must follow, unless it was refused.</summary>
    public static bool Enter(object? target, string member)
    {
        if (depth < Deepest)
        {
            depth++;
            return true;
        }
        Log.Error($"Events call one another in a circle: {member} is not called any more", source: target);
        return false;
    }

    public static void Leave() => depth--;
}
