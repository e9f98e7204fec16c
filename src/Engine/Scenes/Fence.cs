using System.Reflection;

namespace Engine.Scenes;

/// <summary>
/// Stands around content from elsewhere for which nobody vouches: it finds, touches and calls only what came with it, and of
/// that only what is public. Whatever looks for objects or members as a scene names them asks here.
/// </summary>
public static class Fence
{
    /// <summary>Whether somebody vouches for what comes from there. The engine itself knows nobody.</summary>
    public static Predicate<string> IsOpenFor { get; set; } = static _ => false;

    /// <param name="asking">Where whoever asks comes from; empty for the program itself.</param>
    public static bool LetsReach(string asking, SceneObject target) => target.Origin == asking || IsFree(asking);

    /// <summary>Which members content from there may call by their names.</summary>
    public static BindingFlags Callable(string asking) => IsFree(asking) ? Everything : BindingFlags.Instance | BindingFlags.Public;

    internal const BindingFlags Everything = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic;

    /// <summary>Whether content from there may reach everything.</summary>
    public static bool IsFree(string origin) => origin.Length == 0 || IsOpenFor(origin);
}
