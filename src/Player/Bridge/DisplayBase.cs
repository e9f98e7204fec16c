using Engine.Base;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>Shows a value in the scene; others call its Show with the value.</summary>
public class DisplayBase : Component
{
    /// <summary>Before everything else that a value does here, also when it does nothing.</summary>
    public SceneEvent startingEvent = new();

    /// <summary>After everything else.</summary>
    public SceneEvent endedEvent = new();

    /// <summary>Refuses a value while another one is shown.</summary>
    protected bool lockIn;

    private Action? next;

    internal virtual void OnStartShow() => startingEvent.Invoke();

    internal virtual void OnEndShow()
    {
        endedEvent.Invoke();
        if (next is not { } show) return;
        next = null;
        show();
    }

    /// <summary>Whether something is still loading, which is told.</summary>
    /// <param name="show">Done when that has come: a file or folder may have gained something meanwhile.</param>
    private protected bool IsBusy(Action? show = null)
    {
        if (!lockIn) return false;
        Warn(" 正在加载中，请稍后再试");
        next ??= show;
        return true;
    }

    public virtual void Reset() { }

    private protected void Warn(string problem) => WarnOfObject($" 的 {GetType().Name}{problem}");

    private protected void WarnOfObject(string problem) => Log.Warn(Owner.Name + problem, this);
}
