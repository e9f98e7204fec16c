using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.Media;

/// <summary>Each has a template of its name.</summary>
public enum WindowType { BaseWindow, TextWindow, ImageWindow, ListWindow, WebWindow, VideoWindow, PptWindow, AudioWindow }

public enum WindowModel
{
    /// <summary>One for each name, kept when it is closed.</summary>
    Default,

    /// <summary>Opening one closes the others of its group.</summary>
    Single,

    /// <summary>Made for one use. Only these can be minimised.</summary>
    Disposable,
}

/// <summary>
/// A floating window that shows a resource. Here: how it is opened and closed, and who hears of it. Each kind of window
/// says what it does with its content.
/// </summary>
public abstract partial class QVWindow : Component
{
    private Action? exitCallBack;

    public WindowModel winModel;
    public int windowGroup;

    /// <summary>Opens as large as its panel.</summary>
    public bool defaultMaxWindow;

    [Part("TitleBar/Title")] public Label titleText = null!;
    [Part("TitleBar/MinBtn")] public Button minWinBtn = null!;
    [Part("TitleBar/MaxBtn")] public Button maxWinBtn = null!;
    [Part("TitleBar/CloseBtn")] public Button closeWinBtn = null!;

    public abstract WindowType winType { get; }

    /// <summary>False from the moment in which it begins to close.</summary>
    public bool isOpen => Owner.Active && Owner.Get<Window>()!.IsOpen;

    /// <summary>The frame in which it was last given something to show.</summary>
    internal long Opened { get; private set; }

    /// <summary>Lies before its neighbours.</summary>
    public bool isActiveWindow => Owner.Get<WindowFrame>()!.IsFront;

    /// <summary>Told the page that is shown, counted from 0.</summary>
    protected Action<int>? updateStepNumAction { get; private set; }

    /// <summary>Told how many pages there are.</summary>
    protected Action<int>? updateStepCountAction { get; private set; }

    public virtual void setWindowTitle(string title) => titleText.Text = Wording.Of(title);

    /// <summary>What takes a while to come is told of.</summary>
    protected T Awaited<T>(T load) where T : IWait
    {
        ProgressWin.Await(() => titleText.Text, () => this != null && isOpen && !load.IsDone);
        return load;
    }

    public virtual void openSelf()
    {
        Opened = Time.Frame;
        var opens = !isOpen;
        QVWinManager.openWindow(this);
        if (isFull) return;
        if (opens) StandBeside();
        if (defaultMaxWindow) maxWindow();
        if (opens && HandedOn) ShowFull();
    }

    /// <summary>The callbacks hold until an opening brings others.</summary>
    public void openSelf(Action? exit, Action<int>? stepNumber, Action<int>? stepCount)
    {
        openSelf();
        (exitCallBack, updateStepNumAction, updateStepCountAction) = (exit, stepNumber, stepCount);
    }

    public virtual void closeSelf()
    {
        if (isFull) closedFull = Time.Frame;
        LeaveFull();
        Owner.Get<Window>()!.Close();
    }

    /// <summary>The learner closes it: whoever opened it is told.</summary>
    public void closeSelfWithCallBack()
    {
        closeSelf();
        closedFull = -1;
        exitCallBack?.Invoke();
    }

    /// <summary>Only windows made for one use leave an entry from which they come back.</summary>
    public void minisizeSelf()
    {
        if (winModel == WindowModel.Disposable && Owner.GetAbove<QVWinManager>() is { } manager) manager.minisizeWindow(this);
    }

    protected override void OnWake()
    {
        RememberArea();
        minWinBtn.onClick.Add(minisizeSelf);
        maxWinBtn.onClick.Add(switchMaxMinWindow);
        closeWinBtn.onClick.Add(closeSelfWithCallBack);
    }

    public virtual void setContent(string content) { }

    public virtual void setContent(IReadOnlyList<string> contents) { }

    /// <param name="para">Which part of the content is meant.</param>
    public virtual void setContent(string content, string para) => setContent(content);

    public virtual void setContent(IReadOnlyList<TriggerUnit> triggerUnits) { }
}
