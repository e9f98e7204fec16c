using Engine.Events;
using Engine.Scenes;

namespace Engine.Interface;

public enum ToggleLook { Switch, CheckBox, Radio, Segment, Tab, Option, Row }

public enum Judgement { None, Right, Wrong }

/// <summary>Something that is on or off: a switch, a check box, one of several choices, a tab.</summary>
public sealed class Toggle : Widget, IPointerClickHandler, ISubmitHandler
{
    private bool isOn;

    [Authored] public ToggleLook Look { get; set { field = value; RefreshLook(); } }

    /// <summary>The toggles of which only one is on; the nearest group above if none is named.</summary>
    public ToggleGroup? group;

    public SceneEvent<bool> onValueChanged = new();

    /// <summary>Setting it tells the listeners.</summary>
    [Authored] public bool IsOn { get => isOn; set => Set(value, tell: true); }

    /// <summary>Whether the answer that this option stands for is right, once that may be seen.</summary>
    [Authored] public Judgement Judged { get; set { field = value; RefreshLook(); } }

    /// <summary>Stands on a light sheet.</summary>
    [Authored] public bool OnPaper { get; set { field = value; RefreshLook(); } }

    public void SetIsOnWithoutNotify(bool value) => Set(value, tell: false);

    public void OnPointerClick(PointerEvent pointer)
    {
        if (pointer.Button == PointerEvent.Left) Submit();
    }

    public void Submit()
    {
        if (IsActiveAndEnabled && IsInteractable) IsOn = !isOn;
    }

    internal WidgetState MarkState => State | (isOn ? WidgetState.Chosen : 0)
        | Judged switch { Judgement.Right => WidgetState.Right, Judgement.Wrong => WidgetState.Wrong, _ => 0 };

    protected internal override void OnEnable()
    {
        if (group == null) group = Owner.GetAbove<ToggleGroup>();
        if (group != null) group.Join(this);
        base.OnEnable();
    }

    protected internal override void OnDisable()
    {
        if (group != null) group.Leave(this);
        base.OnDisable();
    }

    protected override void ShowState()
    {
        var state = MarkState;
        foreach (var mark in Owner.GetAllBelow<ToggleMark>(inactiveToo: true)) mark.Repaint();
        Ground? ground = Look switch
        {
            ToggleLook.Segment => Looks.Segment(state),
            ToggleLook.Tab => Looks.Tab(state),
            ToggleLook.Option => Looks.Option(state, OnPaper),
            ToggleLook.Row => Looks.ListRow(state),
            _ => null,
        };
        if (ground is not { } look) return;
        if (Owner.Get<Box>() is { } box) box.Show(look, state);
        foreach (var label in Owner.GetAllBelow<Label>(inactiveToo: true)) (label.Color, label.Bold) = (look.Text, look.Bold);
        foreach (var icon in Owner.GetAllBelow<Icon>(inactiveToo: true)) icon.Color = look.Icon;
    }

    private void Set(bool value, bool tell)
    {
        if (value == isOn) return;
        var joined = group != null && group.Enabled && Awake;
        if (!value && joined && !group!.MayAllBeOff && group.IsOnlyOne(this)) return;
        isOn = value;
        RefreshLook();
        if (value && joined) group!.TurnOthersOff(this, tell);
        if (tell && Awake) onValueChanged.Invoke(value);
    }
}

/// <summary>Lets one of its toggles be on at a time. Switched off, it lets them do as they like.</summary>
public sealed class ToggleGroup : Component
{
    private readonly List<Toggle> toggles = [];

    /// <summary>Whether the one that is on can be switched off.</summary>
    [Authored] public bool MayAllBeOff { get; set; }

    /// <summary>The one that is on.</summary>
    public Toggle? Current => toggles.Find(toggle => toggle.IsOn);

    public IReadOnlyList<Toggle> Toggles => toggles;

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
