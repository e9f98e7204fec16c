namespace Engine.Rendering;

/// <summary>The names of the layers that decide what is drawn over what before distance does; later ones lie in front.</summary>
public static class SortingLayers
{
    private static readonly string[] Names = ["Default", "OcuviaPointer"];

    /// <summary>The number of a layer; a name that no layer has counts as "Default".</summary>
    public static int Number(string name) => Math.Max(0, Array.IndexOf(Names, name));
}
