using System.Numerics;
using Engine.Interface;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;

namespace Player.Controllers;

/// <summary>Has the texts of what hangs below it in another language.</summary>
public interface ITranslator
{
    string DisplayText(Component component, string fieldPath, string fallback);
}

/// <summary>
/// A scene object that reacts to hands. By itself it shows its name and an outline while a hand points at it, knows the
/// pose it started with and can go back there. What else it does, subclasses say by overriding the DoWn operations.
/// </summary>
public partial class Actor : Component
{
    // Shared by all actors; others read them for their own highlights.
    public static Color highlightColor = new(1, 1, 1, 1), highlightBackColor = new(1, 1, 1, 0.25f);
    public static Color selectedColor = new(0, 1, 0, 1), selectedBackColor = new(0, 1, 0, 0.25f);
    public static Color errorHighlightColor = new(1, 0, 0, 1), errorHighlightBackColor = new(1, 0, 0, 0.25f);
    public static Color yellowHighlightColor = new(1, 235 / 255f, 4 / 255f, 1), yellowHighlightBackColor = new(1, 1, 0, 0.25f);

    /// <summary>What the learner reads; the object's name if not set.</summary>
    public string actorName = "";

    /// <summary>The same in the language that the learner has chosen.</summary>
    public string ShownName => Owner.GetAbove<ITranslator>() is { } mission ? mission.DisplayText(this, nameof(actorName), actorName) : Wording.Of(actorName);

    /// <summary>What makes the actor hittable; everything at and below the object if not set.</summary>
    public Collider[] colliders = [];

    /// <summary>For subclasses.</summary>
    public int highlighterColorType;

    /// <summary>The outline around the object.</summary>
    [NotAuthored] public Outline? highlighter;

    /// <summary>Whether the view keeps still while the main hand holds this actor.</summary>
    public bool pausingMouseRotViewWhenHolding { get; protected set; }

    /// <summary>Whether the learner is to drag it now.</summary>
    public virtual bool WaitsForDrag => false;

    /// <summary>Whether a click on it would be right now.</summary>
    public virtual bool WaitsForClick => WaitsForDrag;

    /// <summary>What hands take that move things about freely.</summary>
    internal virtual Actor? AsPart => this;

    /// <summary>Called after the actor was made hittable or unhittable.</summary>
    [NotAuthored] public Action? uiUpdatingAction;

    /// <summary>Called on a click.</summary>
    [NotAuthored] public Action? trackingAction;

    /// <summary>The layers of the colliders while hands can hit them; a copy of a closed thing has to know them, too.</summary>
    [Authored] private int[] oriLayerNumOfColliders = [];
    private bool livesBelow, isIgnored;

    /// <summary>With a headset both hands often are.</summary>
    private Hand[] pointedAtBy = [];
    private Routine? hiding;

    // Where the actor is at home, in the space of its parent there.
    public Vector3 oriPos { get; protected set; }
    public Vector3 oriEulur { get; private set; }
    public Vector3 oriScale { get; private set; }
    public SceneObject? oriParent { get; private set; }

    protected override void OnWake()
    {
        highlighter = Owner.GetOrAdd<Outline>();
        (highlighter.FrontColor, highlighter.HiddenColor) = (highlightColor, highlightBackColor);
        highlighter.Enabled = false;
        if (colliders.Length == 0) colliders = [.. Owner.GetAllBelow<Collider>(inactiveToo: true)];
        if (oriLayerNumOfColliders.Length != colliders.Length) oriLayerNumOfColliders = Array.ConvertAll(colliders, collider => collider.Owner.Layer);
        if (isIgnored) IgnoreCols();
        SetCurPoseToOriPose();
    }

    protected override void OnStart()
    {
        if (actorName.Length == 0) actorName = Owner.Name;
    }

    public virtual void DoWnFuncBtnDn(Hand hand) { }

    /// <summary>Every frame from the press to the release, wherever the pointer is.</summary>
    public virtual void DoWnFuncBtnHold(Hand hand) { }

    /// <summary>The end of a press: a click only if <see cref="Hand.ReleasedOnPressed"/>.</summary>
    public virtual void DoWnFuncBtnUp(Hand hand)
    {
        if (hand.ReleasedOnPressed) trackingAction?.Invoke();
    }

    public virtual void DoWnFuncBtnDoubleClick(Hand hand) { }
    public virtual void DoWnMenuBtnDn(Hand hand) { }
    public virtual void DoWnMenuBtnHold(Hand hand) { }
    public virtual void DoWnMenuBtnUp(Hand hand) { }
    public virtual void Select(Hand hand) { }
    public virtual void Unselect(Hand hand) { }

    /// <summary>Nobody tells an actor that is gone or switched off that the hand has left it.</summary>
    protected override void OnDisable()
    {
        foreach (var hand in pointedAtBy) HideName(hand);
        HideHighlight();
    }

    public virtual void DoWnHandEnter(Hand hand)
    {
        pointedAtBy = [.. pointedAtBy.Where(other => other != hand), hand];
        if (!hand.IsDraggingView) ShowPointedAt();
    }

    /// <summary>Names and outlines what a hand points at. While the view is dragged that waits, or everything on the way would flash up.</summary>
    internal void ShowPointedAt()
    {
        if (pointedAtBy is not [.., var hand] || hand == null) return;
        if (hand.hitInfoTextTran != null)
        {
            hand.hitInfoTextTran.Active = true;
            if (hand.hitInfoTextTran.GetBelow<Engine.Interface.IText>() is { } text) text.Text = ShownName;
        }
        else if (HoverTips.Instance != null) HoverTips.Instance.ShowTips(ShownName, false);
        ShowHighlight(0, 0);
    }

    public virtual void DoWnHandExit(Hand hand)
    {
        HideName(hand);
        HideHighlight();
    }

    private void HideName(Hand hand)
    {
        pointedAtBy = [.. pointedAtBy.Where(other => other != hand)];
        if (hand == null) return;
        if (hand.hitInfoTextTran != null) hand.hitInfoTextTran.Active = false;
        else if (HoverTips.Instance != null) HoverTips.Instance.HideTips();
    }

    /// <summary>Makes the object visible and hittable, with all that hangs below it.</summary>
    public virtual void ShowBody() => SetBody(true);

    public virtual void HideBody() => SetBody(false);

    private void SetBody(bool shown)
    {
        if (Owner.Get<Renderer>() is { } renderer) renderer.Enabled = shown;
        if (Owner.Get<Collider>() is { } collider) collider.Enabled = shown;
        foreach (var child in Owner.Children.ToArray()) child.Active = shown;
    }

    public void SetName(string name) => actorName = name;

    public void SetUIUpdatingAction(Action? action) => uiUpdatingAction = action;

    /// <summary>Removes the actor; the object stays.</summary>
    public void DestroyActorComponent() => Destroy();

    /// <summary>Shows the outline, for some seconds or, with 0, until it is hidden.</summary>
    /// <param name="type">0 normal, 1 selected, 2 error, 3 attention.</param>
    public void ShowHighlight(float duration, int type)
    {
        // Nobody would end it: what is switched off counts no time.
        if (highlighter == null || duration > 0 && !IsActiveAndEnabled) return;
        (highlighter.FrontColor, highlighter.HiddenColor) = type switch
        {
            1 => (Shown(selectedColor), selectedBackColor),
            2 => (errorHighlightColor, errorHighlightBackColor),
            3 => (Shown(yellowHighlightColor), yellowHighlightBackColor),
            _ => (highlightColor, highlightBackColor),
        };
        highlighter.Enabled = true;
        // An earlier highlight's time is not this one's.
        StopRoutine(hiding);
        hiding = duration > 0 ? StartRoutine(HideLater(duration)) : null;
    }

    /// <summary>How a colour of the highlights is seen: pure green and yellow stand out of every scene, but belong to none.</summary>
    public static Color Shown(Color told) => told == new Color(0, 1, 0, 1) ? Theme.ColorOf("accent") : told == new Color(1, 235 / 255f, 4 / 255f, 1) ? Theme.ColorOf("outline") : told;

    public void HideHighlight()
    {
        if (highlighter != null) highlighter.Enabled = false;
    }

    private IEnumerator<IWait?> HideLater(float seconds)
    {
        yield return Wait.Seconds(seconds);
        HideHighlight();
    }
}
