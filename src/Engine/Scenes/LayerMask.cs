namespace Engine.Scenes;

/// <summary>A set of layers, authored by their names: "Default, UI" or "all but Ignore Raycast".</summary>
public readonly record struct LayerMask(int Bits)
{
    public static implicit operator int(LayerMask mask) => mask.Bits;

    public static implicit operator LayerMask(int bits) => new(bits);

    public static bool TryParse(string text, out LayerMask mask)
    {
        mask = default;
        text = text.Trim();
        if (int.TryParse(text, out var bits)) { mask = bits; return true; }
        if (text == "all") { mask = Layers.All; return true; }
        var inverted = text.StartsWith("all but ", StringComparison.Ordinal);
        if (inverted) text = text["all but ".Length..];
        foreach (var name in text.Split(',', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries))
        {
            var layer = Layers.Number(name);
            if (layer < 0) return false;
            mask = mask.Bits | 1 << layer;
        }
        if (inverted) mask = ~mask.Bits;
        return true;
    }
}
