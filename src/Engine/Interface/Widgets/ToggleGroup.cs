using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Keeps exactly one of its toggles on. Switched off, it lets them do as they like.</summary>
public sealed class ToggleGroup : Component
{
    private readonly List<Toggle> toggles = [];

    /// <summary>Whether the one that is on can be switched off, and none need be on.</summary>
    [Authored] public bool MayAllBeOff { get; set; }

    /// <summary>The one that is on.</summary>
    public Toggle? Current => toggles.Find(toggle => toggle.IsOn);

    public IReadOnlyList<Toggle> Toggles => toggles;

    protected internal override void OnEnable()
    {
        var first = Current;
        if (first != null) TurnOthersOff(first, tell: true);
    }

    protected internal override void OnStart()
    {
        if (!MayAllBeOff && Current == null && toggles.Find(toggle => toggle.CanFocus) is { } first) first.IsOn = true;
    }

    internal void Join(Toggle toggle)
    {
        if (!toggles.Contains(toggle)) toggles.Add(toggle);
        if (toggle.IsOn && Enabled) TurnOthersOff(toggle, tell: false);
    }

    internal void Leave(Toggle toggle) => toggles.Remove(toggle);

    internal bool IsOnlyOne(Toggle toggle) => !toggles.Exists(other => other != toggle && other.IsOn);

    internal void TurnOthersOff(Toggle chosen, bool tell)
    {
        foreach (var other in toggles.ToArray())
        {
            if (other == chosen || !other.IsOn) continue;
            if (tell) other.IsOn = false;
            else other.SetIsOnWithoutNotify(false);
        }
    }
}
