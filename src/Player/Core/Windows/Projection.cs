using Engine.Base;

namespace Player.Core;

/// <summary>What is shown to a class, slides above all, for those who lie before it.</summary>
public sealed class Projection
{
    public static Projection Current => Owners.Of<Projection>();

    /// <summary>Slides or a film fill the screen.</summary>
    public bool IsFull { get; set; }

    /// <summary>Another page of some slides is seen: gets the slides, the page before it, and the one that comes. What was drawn over a page belongs to it.</summary>
    public event Action<object, int, int>? Turned;

    /// <summary>Slides are no longer open.</summary>
    public event Action<object>? Closed;

    public void Turn(object slides, int from, int to) => Turned?.Invoke(slides, from, to);

    public void Close(object slides) => Closed?.Invoke(slides);
}
