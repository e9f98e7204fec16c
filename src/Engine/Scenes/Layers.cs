namespace Engine.Scenes;

/// <summary>The names of the 32 layers that an object can lie in, and masks made of them.</summary>
public static class Layers
{
    public const int Default = 0;
    public const int IgnoreRaycast = 2;
    public const int UI = 5;
    public const int Boundary = 9;
    public const int GeneralCtrller = 10;
    public const int Character = 11;

    /// <summary>The first of the layers that single views of a structure model are drawn from.</summary>
    public const int FirstView = 12;

    public const int All = -1;

    private static readonly string[] Names = CreateNames();

    /// <summary>The number of a layer, or -1 for a name that no layer has.</summary>
    public static int Number(string name) => Array.IndexOf(Names, name);

    internal static IEnumerable<string> AllNames => Names;

    public static int Mask(params ReadOnlySpan<int> layers)
    {
        var mask = 0;
        foreach (var layer in layers) mask |= 1 << layer;
        return mask;
    }

    public static int AllBut(params ReadOnlySpan<int> layers) => ~Mask(layers);

    private static string[] CreateNames()
    {
        var names = new string[32];
        for (var i = 0; i < names.Length; i++) names[i] = i >= FirstView ? $"View{i - FirstView}" : $"Layer{i}";
        names[Default] = "Default";
        names[IgnoreRaycast] = "Ignore Raycast";
        names[UI] = "UI";
        names[Boundary] = "Boundary";
        names[GeneralCtrller] = "GeneralCtrller";
        names[Character] = "Character";
        return names;
    }
}
