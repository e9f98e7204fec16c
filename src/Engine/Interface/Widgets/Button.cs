using System.Reflection;
using Engine.Base;
using Engine.Content;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Does something when it is clicked, or when Enter or Space is pressed while it has the focus.</summary>
public class Button : Widget, IPointerClickHandler, ISubmitHandler
{
    /// <summary>What takes less time than this needs no sign of waiting.</summary>
    private const float Patience = 0.3f;

    private WaitingMarks? marks;

    /// <summary>How it looked when the first of several quick clicks came.</summary>
    private (bool, ButtonLook, string) clicked;

    /// <summary>How it looks: primary for the next sensible action, of which there is only one at a time.</summary>
    [Authored] public ButtonLook Look { get; set { field = value; RefreshLook(); } }

    /// <summary>Shown as switched on, for tools that stay open.</summary>
    [Authored] public bool On { get; set { if (field == value) return; field = value; RefreshLook(); } }

    /// <summary>Makes its ground or its picture brighter, as for a flash that draws the learner to it; 1 is as it should look.</summary>
    [Authored]
    public float Brightness
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            if (Owner != null && Owner.Get<Image>() is { } picture) picture.Brightness = value;
            RefreshLook();
        }
    } = 1;

    /// <summary>What the press began is still going on: it keeps its width, shows the waiting marks and cannot be pressed again.</summary>
    [Authored]
    public bool Waiting
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            if (!Awake) return;
            if (!value) HideMarks();
            else if (IsActiveAndEnabled) StartRoutine(ShowMarks());
        }
    }

    /// <summary>Quick clicks count as one, though nothing on it shows that the first has been heard: each would go a step further.</summary>
    [Authored] public bool Once { get; set; }

    /// <summary>Enter does not press it, not even where the ring is: who writes strikes that key without a look.</summary>
    public bool NeverByEnter { get; set; }

    /// <summary>Whether nobody can have read yet what it stands for: a click is meant for what was there before.</summary>
    public Func<PointerEvent, bool>? IsUnread { get; set; }

    public SceneEvent onClick = new();

    /// <summary>
    /// The method that a click calls, on the nearest component above that has it; the search ends at the nearest window.
    /// It may take what the row around the button stands for.
    /// </summary>
    [Authored, MethodName] public string Click { get; set; } = "";

    /// <summary>The first text below it.</summary>
    // A window of the program may hang from a stranger's button.
    public Label? Label => Fence.IsFree(Owner.Origin) ? Owner.GetBelow<Label>(inactiveToo: true) : Owner.etBelow<Label>(inactiveToo: true);

    public void OnPointerClick(PointerEvent pointer)
    {
        if (pointer.Button != PointerEvent.Left) return;
        if (pointer.Clicks == 1) clicked = Shown;
        // What the first of several quick clicks has switched, the others do not switch back.
        var window = Owner.GetAbove<Window>();
        if (Once && pointer.Clicks > 1 || Shown != clicked || window != null && window.IsArriving || IsUnread?.Invoke(pointer) == true || !CanSubmit) return;
        TellClicked();
        Submit();
    }

    /// <summary>What changes when a click switches something, in difference to one that goes on, such as to the next page.</summary>
    private (bool, ButtonLook, string) Shown => (On, Look, Owner.GetBelow<Icon>(inactiveToo: true) is { } icon ? icon.Glyph : "");

    private bool CanSubmit => IsActiveAndEnabled && IsInteractable && !Waiting;

    /// <summary>The same as a click, unless it is locked.</summary>
    public void Submit()
    {
        if (!CanSubmit) return;
        onClick.Invoke();
        if (Click.Length > 0) CallAbove();
    }

    protected internal override void OnEnable()
    {
        base.OnEnable();
        if (Waiting) StartRoutine(ShowMarks());
    }

    protected override void ShowState()
    {
        var ground = Looks.Button(Look, State | (On ? WidgetState.Chosen : 0));
        if (Owner.Get<Box>() is { } box) box.Show(ground with { Fill = ground.Fill * Brightness }, State);
        if (marks != null) marks.Color = ground.Text;
        // Rows of lists colour their texts by what these say.
        if (Look is ButtonLook.Bare or ButtonLook.Row) return;
        var shown = marks != null ? 0 : 1;
        foreach (var label in Owner.GetAllBelow<Label>(inactiveToo: true)) (label.Color, label.Bold) = (ground.Text with { A = ground.Text.A * shown }, ground.Bold);
        foreach (var icon in Owner.GetAllBelow<Icon>(inactiveToo: true)) icon.Color = ground.Icon with { A = ground.Icon.A * shown };
    }

    private void CallAbove()
    {
        var (receiver, end) = MethodAbove.Find(Owner, Click);
        foreach (var method in receiver == null ? [] : MethodAbove.Named(receiver, Click))
        {
            var wanted = method.GetParameters();
            var arguments = Array.ConvertAll(wanted, parameter => Entry.Around(Owner, parameter.ParameterType));
            if (Array.IndexOf(arguments, null) >= 0) continue;
            method.Invoke(receiver, BindingFlags.DoNotWrapExceptions, null, arguments, null);
            return;
        }
        Log.Error($"No component up to {end.Name} has a method {Click} that this click could call", this);
    }

    private IEnumerator<IWait?> ShowMarks()
    {
        yield return Wait.Seconds(Patience);
        if (!Waiting || marks != null || Store.Create("WaitingMarks", Owner) is not { } made) yield break;
        var place = made.Get<Rect>()!;
        (place.Free, place.Dock) = (true, "center");
        marks = made.Get<WaitingMarks>();
        RefreshLook();
    }

    private void HideMarks()
    {
        if (marks != null) marks.Owner.Destroy();
        marks = null;
        RefreshLook();
    }
}

/// <summary>A component that Space works on while it has the focus.</summary>
public interface ISubmitHandler
{
    /// <summary>Whether Enter works on it too, instead of pressing the window's primary button.</summary>
    bool TakesEnter => true;

    void Submit();
}
