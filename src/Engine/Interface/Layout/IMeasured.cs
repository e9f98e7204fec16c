namespace Engine.Interface;

/// <summary>A component that knows how much room its content needs.</summary>
public interface IMeasured
{
    /// <summary>False for what shows nothing at the moment: rows and columns pass it over.</summary>
    bool TakesRoom => true;

    float PreferredWidth { get; }

    /// <summary>The height needed when the width is given, since texts wrap.</summary>
    float PreferredHeight(float width);
}
