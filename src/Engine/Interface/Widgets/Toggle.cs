using Engine.Base;
using Engine.Scenes;

namespace Engine.Interface;

public enum ToggleLook { Switch, CheckBox, Radio, Segment, Tab, Option, Row, ListedRow }

public enum Judgement { None, Right, Wrong }

/// <summary>Something that is on or off: a switch, a check box, one of several choices, a tab.</summary>
public sealed class Toggle : Widget, IPointerClickHandler, ISubmitHandler
{
    private ToggleGroup? named, joined;
    private bool isOn;
    private double markedAt = double.NegativeInfinity;

    [Authored] public ToggleLook Look { get; set { field = value; RefreshLook(); } }

    /// <summary>The toggles of which only one is on. If none is named, choices join the nearest group above; switches and check boxes do not.</summary>
    [Authored]
    public ToggleGroup? Group
    {
        get => named;
        set
        {
            named = value;
            if (Awake && IsActiveAndEnabled) Join();
        }
    }

    /// <summary>Shows whether a judged option is right, beside its colour.</summary>
    public Icon? verdict;

    public SceneEvent<bool> onValueChanged = new();

    /// <summary>Setting it tells the listeners.</summary>
    [Authored] public bool IsOn { get => isOn; set => Set(value, tell: true); }

    /// <summary>Whether the answer that this option stands for is right, once that may be seen.</summary>
    [Authored] public Judgement Judged { get; set { field = value; RefreshLook(); } }

    /// <summary>Stands on a light sheet.</summary>
    [Authored] public bool OnPaper { get; set { field = value; RefreshLook(); } }

    /// <summary>
    /// A row is opened by Enter; anything else is only chosen, and Enter is meant for the window. But where only one answer
    /// counts, whoever has gone on to another one means that: Enter would hand in the one before.
    /// </summary>
    public bool TakesEnter => Look is ToggleLook.Row or ToggleLook.ListedRow || Look == ToggleLook.Option && !isOn && CanFocus && Joined != null;

    public void SetIsOnWithoutNotify(bool value) => Set(value, tell: false);

    public void OnPointerClick(PointerEvent pointer)
    {
        // What the first of several quick clicks has marked, the others do not take back.
        if (pointer is not { Button: PointerEvent.Left, Clicks: 1 } || !IsActiveAndEnabled || !IsInteractable) return;
        // Nor does a slow double click an answer: whoever clicks like that could give none.
        if (Look == ToggleLook.Option && isOn && Time.Real - markedAt < LastClick.TimeToSee) return;
        TellClicked();
        Submit();
        if (isOn) markedAt = Time.Real;
    }

    public void Submit()
    {
        if (IsActiveAndEnabled && IsInteractable) IsOn = !isOn;
    }

    /// <summary>The group that has a say at the moment.</summary>
    internal ToggleGroup? Joined => joined != null && joined.Enabled ? joined : null;

    internal WidgetState MarkState => State | (isOn ? WidgetState.Chosen : 0)
        | Judged switch { Judgement.Right => WidgetState.Right, Judgement.Wrong => WidgetState.Wrong, _ => 0 };

    protected internal override void OnEnable()
    {
        Join();
        base.OnEnable();
    }

    protected internal override void OnDisable()
    {
        if (joined != null) joined.Leave(this);
        joined = null;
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
            ToggleLook.ListedRow => Looks.ListRow(state, onCard: true),
            ToggleLook.CheckBox or ToggleLook.Radio => Looks.MarkedRow(state, OnPaper),
            _ => null,
        };
        if (ground is not { } look) return;
        // The mark of a check box has the ring itself.
        if (Owner.Get<Box>() is { } box) box.Show(look, Look is ToggleLook.CheckBox or ToggleLook.Radio ? state & ~WidgetState.Focused : state);
        Dress(look);
        if (verdict != null) (verdict.Owner.Active, verdict.Glyph) = (Judged != Judgement.None, Judged == Judgement.Wrong ? "error" : "success");
    }

    private void Join()
    {
        var wanted = named != null || Look is ToggleLook.Switch or ToggleLook.CheckBox ? named : Owner.GetAbove<ToggleGroup>();
        if (joined != null && joined != wanted) joined.Leave(this);
        joined = wanted;
        if (joined != null) joined.Join(this);
    }

    private void Set(bool value, bool tell)
    {
        if (value == isOn) return;
        var group = Awake ? Joined : null;
        if (!value && group != null && !group.MayAllBeOff && group.IsOnlyOne(this)) return;
        isOn = value;
        RefreshLook();
        if (value && group != null) group.TurnOthersOff(this, tell);
        if (tell && Awake) onValueChanged.Invoke(value);
    }
}
