namespace Engine.Interface;

/// <summary>A component that knows how much room its content needs.</summary>
public interface IMeasured
{
    float PreferredWidth { get; }

    /// <summary>The height needed when the width is given, since texts wrap.</summary>
    float PreferredHeight(float width);
}
