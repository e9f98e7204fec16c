using System.Numerics;
using Engine.Base;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Controllers.Typing;

/// <summary>
/// The keyboard for those who have none at hand, before stereo screens and with headsets: it comes to the text field that
/// is chosen, and fills it.
/// </summary>
[OneInProgram]
public sealed class VirtualKeyboardManager : Component
{
    private const float FadeTime = 0.2f, TowardsViewer = 20, Gap = 12;

    /// <summary>Before it covers more of the scene than it must, it becomes so small.</summary>
    private const float Smallest = 0.7f;

    public static VirtualKeyboardManager? Instance => World.Latest<VirtualKeyboardManager>();

    /// <summary>Whether letters are large at first.</summary>
    public bool isUppercase;

    /// <summary>From so many characters on no more are taken, so that a text can have one more.</summary>
    public int maxInputLength = 200;

    /// <summary>Shows what is typed.</summary>
    public Label? inputText;

    /// <summary>What the keys lie below.</summary>
    public SceneObject? keys;

    /// <summary>Told of the whole text after each key.</summary>
    public static Action<string>? OnInputTextIsChanged;

    private readonly List<Key> keyList = [];
    private string typed = "";
    private bool capslockFlag;
    private Group? m_CanvasGroup;
    private Routine? onDisplayCoroutine;
    private InputField? m_Focus_InputField, noticed;
    private Rect? contentRectTran;

    /// <summary>Where the learner's eye was when it came, seen from its canvas: it stays while he moves his head, or he would miss its keys.</summary>
    private Vector3 seenFrom;

    public bool IsShown { get; private set; }

    protected override void OnWake()
    {
        if (keys != null) keys.CollectBelow(keyList);
        m_CanvasGroup = Owner.Get<Group>();
        contentRectTran = Owner.Find("Content") is { } content ? content.Get<Rect>() : null;
    }

    protected override void OnStart()
    {
        foreach (var key in keyList) key.Hear(GenerateInput);
        capslockFlag = isUppercase;
        CapsLock();
        Display(false, true);
    }

    protected override void OnUpdate()
    {
        var field = Focus.Current as InputField;
        // Whoever has finished his text and presses the field again wants to go on.
        if (field != noticed || field != null && field.IsPressed && !IsShown)
        {
            noticed = field;
            if (field != null && !field.ReadOnly && CtrllerManager.instance != null && CtrllerManager.instance.Device.HasKeyboard)
            {
                SetFocusInputField(field);
                Display(true, false);
            }
        }
        // A real keyboard, or the program, may write there as well.
        else if (IsShown && m_Focus_InputField != null && m_Focus_InputField.Text != typed) ResetToText(m_Focus_InputField.Text);
        // Its window may have been closed, or the learner may have turned to something else.
        if (IsShown && (m_Focus_InputField == null || !m_Focus_InputField.IsActiveAndEnabled || field == null)) FadeOut();
    }

    // What has just opened is laid out at the end of the frame, and may still move.
    protected override void OnLateUpdate()
    {
        if (IsShown) ComeToField();
    }

    public void GenerateInput(string s)
    {
        if (Present.Length <= maxInputLength) Change(Present + s);
    }

    public void Backspace()
    {
        if (Present.Length > 0) Change(Present[..^1]);
    }

    private string Present => m_Focus_InputField != null ? m_Focus_InputField.Text : typed;

    public void Clear() => Change("");

    private void Change(string text)
    {
        ResetToText(text);
        if (m_Focus_InputField != null) m_Focus_InputField.Text = text;
        OnInputTextIsChanged?.Invoke(text);
    }

    /// <summary>Shows another text without telling anybody.</summary>
    public void ResetToText(string text)
    {
        typed = text;
        // Nobody reads a password on it either.
        var hidden = m_Focus_InputField != null && m_Focus_InputField is { Kind: FieldKind.Password, Revealed: false };
        if (inputText != null) inputText.Text = hidden ? new('•', text.Length) : text;
    }

    public void CapsLock()
    {
        foreach (var key in keyList) key.CapsLock(capslockFlag);
        capslockFlag = !capslockFlag;
    }

    public void Shift()
    {
        foreach (var key in keyList) key.ShiftKey();
    }

    public void SetFocusInputField(InputField field)
    {
        if (m_Focus_InputField != null) m_Focus_InputField.onEndEdit.Remove(Finished);
        m_Focus_InputField = field;
        field.onEndEdit.Add(Finished);
        ResetToText(field.Text);
    }

    /// <summary>Shows the keyboard at the field, or hides it.</summary>
    public void Display(bool displayed, bool immediately)
    {
        IsShown = displayed;
        if (displayed)
        {
            ComeToFront();
            seenFrom = contentRectTran != null && contentRectTran.Above is var room && room != null && CtrllerManager.TryGetHead(out var head) ? room.Owner.PointToLocal(head.Carrier.Position) : default;
            ComeToField();
        }
        if (m_CanvasGroup == null) return;
        StopRoutine(onDisplayCoroutine);
        m_CanvasGroup.Interactable = m_CanvasGroup.BlocksPointers = displayed;
        if (immediately) m_CanvasGroup.Alpha = displayed ? 1 : 0;
        else onDisplayCoroutine = StartRoutine(Fade(m_CanvasGroup, displayed));
    }

    /// <summary>The window in which a file is named lies before all others.</summary>
    private void ComeToFront()
    {
        if (m_Focus_InputField == null || Owner.GetAbove<Canvas>() is not { } own) return;
        foreach (var canvas in m_Focus_InputField.Owner.GetAllAbove<Canvas>())
            if (canvas != own) own.Order = Math.Max(own.Order, canvas.Order + 1);
    }

    private static IEnumerator<IWait?> Fade(Group group, bool displayed)
    {
        for (var start = Time.Now; Time.Now - start <= FadeTime;)
        {
            var share = (float)(Time.Now - start) / FadeTime;
            group.Alpha = displayed ? share : 1 - share;
            yield return null;
        }
        group.Alpha = displayed ? 1 : 0;
    }

    /// <summary>Below the field, or above one that stands low, and nearer to the learner than all windows.</summary>
    private void ComeToField()
    {
        if (m_Focus_InputField == null || m_Focus_InputField.Owner.Get<Rect>() is not { } field || contentRectTran == null || contentRectTran.Above == null) return;
        var room = contentRectTran.Above;
        var (low, _, high, _) = field.WorldCorners;
        Vector3 from = Seen(room, low), to = Seen(room, high);
        var (below, above) = (from.Y - Gap - room.LocalMin.Y, room.LocalMax.Y - to.Y - Gap);
        var isBelow = below >= contentRectTran.Size.Y * Smallest || below >= above;
        var scale = Math.Clamp((isBelow ? below : above) / contentRectTran.Size.Y, Smallest, 1);
        var size = contentRectTran.Size * scale;
        var lower = Math.Clamp(isBelow ? from.Y - Gap - size.Y : to.Y + Gap, room.LocalMin.Y, MathF.Max(room.LocalMin.Y, room.LocalMax.Y - size.Y));
        var left = Math.Clamp((from.X + to.X - size.X) / 2, room.LocalMin.X, MathF.Max(room.LocalMin.X, room.LocalMax.X - size.X));
        contentRectTran.Owner.LocalScale = new(scale);
        contentRectTran.Owner.LocalPosition = new(left + size.X * contentRectTran.Pivot.X, lower + size.Y * contentRectTran.Pivot.Y, -TowardsViewer);
    }

    /// <summary>Where on the canvas the learner sees a place: a field may stand far behind it in the scene.</summary>
    private Vector3 Seen(Rect room, Vector3 place)
    {
        var at = room.Owner.PointToLocal(place);
        return seenFrom.Z < 0 && at.Z > seenFrom.Z ? Vector3.Lerp(seenFrom, at, -seenFrom.Z / (at.Z - seenFrom.Z)) : at;
    }

    private void Finished(string text)
    {
        if (IsShown) FadeOut();
    }

    public void FadeOut() => Display(false, false);

    /// <summary>The text is finished: whoever waits for that is told, and the keyboard goes.</summary>
    public void Enter()
    {
        var field = m_Focus_InputField;
        FadeOut();
        if (field == null) return;
        field.EndEdit();
        if (ReferenceEquals(Focus.Current, field)) Focus.Set(null);
    }
}
