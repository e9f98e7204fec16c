using Engine.Base;

namespace Player.Core;

/// <summary>What is shown to a class, slides above all, for those who lie before it.</summary>
public sealed class Projection
{
    public static Projection Current => Owners.Of<Projection>();

    /// <summary>Slides or a film fill the screen.</summary>
    public bool IsFull { get; set; }

    /// <summary>Another page is seen: what was drawn over the one before means nothing on it.</summary>
    public event Action? Turned;

    public void Turn() => Turned?.Invoke();
}
