using System.Numerics;
using Engine.Base;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>The message box: a text with one or two actions and, where that makes sense, a way out.</summary>
[OneInProgram]
public sealed class MsgWinManager : QVStaticWindow
{
    public static MsgWinManager? Instance => World.Latest<MsgWinManager>();

    [Part("Text")] public Label tipsText = null!;
    [Part("ButtonA")] public Button btn1 = null!;
    [Part("ButtonB")] public Button btn2 = null!;

    /// <summary>Seconds in which nobody can have read a question that he did not ask for.</summary>
    private const double TimeToRead = 1;

    /// <summary>Whoever clicks again sooner has not stopped what he was doing, such as what a lesson has told him to click fast.</summary>
    private const double TimeToStop = 0.5;

    /// <summary>Seconds in which he who has said no can leave the resource that wanted it.</summary>
    private const double TimeToLeave = 3;

    private double readable, quietUntil;

    /// <summary>Often a question follows the answer to another one, whose button was there: a slow double click would answer both.</summary>
    private ShownAnswer asked;

    /// <summary>Often it lies over the very thing that was let go: who drags there wants that one again, and answers nothing.</summary>
    internal bool LiesOverDrag { get; set; }

    private Func<string, string>? words;

    /// <summary>What Escape means where the cancel button is an answer.</summary>
    private Action? putAway;

    /// <summary>Asks about a resource that wants something by itself. It has no part in how that is said.</summary>
    /// <param name="putAway">For who presses Escape and has said neither; otherwise that refuses.</param>
    public void AskAbout(string question, string agree, Action agreed, Action? refused = null, string refuse = "取消", Action? putAway = null)
    {
        words = Wording.OfProgram;
        ShowMsg(question, agree, agreed, refused, refuse, destroys: true);
        words = null;
        this.putAway = putAway;
        ComesUnasked();
    }

    public override void Cancel()
    {
        if (putAway is not { } said)
        {
            base.Cancel();
            return;
        }
        if (readable > 0) return;
        CloseWindow(false);
        said();
    }

    /// <summary>The same for what a resource can want in each frame: it takes the place of no other question, and comes back only after a while.</summary>
    public void AskNowAndThen(string question, string agree, Action agreed)
    {
        if (!IsTaken) AskAbout(question, agree, agreed, LetLeave);
    }

    /// <summary>Something else is asked, or the learner has just said no to what would ask again at once.</summary>
    public bool IsTaken => isOpen || Time.Now < quietUntil;

    /// <summary>What can want something in each frame asks nothing for a while: the box would lie over the way out.</summary>
    public void LetLeave() => quietUntil = Time.Now + TimeToLeave;

    /// <summary>
    /// The question that stands there came by itself: a click or key that was meant for something else does not answer it.
    /// Its buttons rest until it can have been read, and Enter never agrees.
    /// </summary>
    public void ComesUnasked()
    {
        readable = Time.Now + TimeToRead;
        btn1.NeverByEnter = btn2.NeverByEnter = true;
        Rest(true);
    }

    protected override void OnUpdate()
    {
        if (readable > 0 && Pointers.List.Any(static pointer => pointer.Pressed)) readable = Math.Max(readable, Time.Now + TimeToStop);
        if (readable > 0 && Time.Now >= readable) Rest(false);
    }

    private void Rest(bool rests)
    {
        if (!rests) readable = 0;
        foreach (var button in new[] { btn1, btn2, cancelBtn })
            if (button != null) button.Interactable = !rests;
    }

    public void ShowMsg(string msgString) => ShowMsg(msgString, null);

    /// <summary>Something to be read; there is only one answer.</summary>
    public void ShowMsg(string msgString, Action? read)
    {
        Open(msgString);
        Wire(btn1, "确定", read);
        Hide(btn2);
        Hide(cancelBtn);
    }

    /// <param name="destroys">What is agreed to cannot be taken back: Enter does not agree.</param>
    public void ShowMsg(string msgString, string btn1Str, Action action1, Action? cancelAction = null, string cancelStr = "取消", bool destroys = false)
    {
        Open(msgString);
        Wire(btn1, btn1Str, action1);
        if (destroys) btn1.Look = ButtonLook.Danger;
        Hide(btn2);
        Wire(cancelBtn, cancelStr, cancelAction);
    }

    public void ShowMsg(string msgString, string btn1Str, string btn2Str, Action action1, Action action2, Action? cancelAction = null)
    {
        Open(msgString);
        Wire(btn1, btn1Str, action1);
        Wire(btn2, btn2Str, action2);
        Wire(cancelBtn, "取消", cancelAction);
    }

    private void Open(string text)
    {
        OpenWindow(false);
        asked.Show();
        Rest(false);
        LiesOverDrag = false;
        putAway = null;
        btn1.NeverByEnter = btn2.NeverByEnter = false;
        btn1.Look = ButtonLook.Primary;
        tipsText.Text = (words ?? Wording.Of)(text);
    }

    /// <summary>
    /// The box closes before the action runs, so that a question which the action asks stays open. No lesson exchanges what the
    /// program calls its buttons: "Hand in" for its contrary.
    /// </summary>
    private void Wire(Button? button, string label, Action? action)
    {
        if (button == null) return;
        button.Owner.Active = true;
        if (button.Owner.GetBelow<Label>(inactiveToo: true) is { } text) text.Text = Wording.OfProgram(label) is var own && own != label ? own : (words ?? Wording.Of)(label);
        button.IsUnread = click => !asked.WasRead || LiesOverDrag && IsDrag(click);
        button.onClick.ClearAll();
        button.onClick.Add(() =>
        {
            CloseWindow(false);
            action?.Invoke();
        });
    }

    /// <summary>A finger slips further when it taps, and the ray of a hand when its trigger is pulled.</summary>
    private static bool IsDrag(PointerEvent click) => Vector2.Distance(click.Position, click.PressPosition) > Pointer.DragDistance * (click.PointerId == Pointers.Mouse.Id ? 1 : 3);

    private static void Hide(Button? button)
    {
        if (button != null) button.Owner.Active = false;
    }
}
