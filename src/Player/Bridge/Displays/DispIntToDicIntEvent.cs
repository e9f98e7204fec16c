using Engine.Scenes;

namespace Player.Bridge;

public sealed class DicIntEvent
{
    public int dicKey;
    public SceneEvent targetEvent = new();
}

/// <summary>Fires the event that stands for a number.</summary>
public sealed class DispIntToDicIntEvent : DisplayBase
{
    public DicIntEvent?[] intToEventsDictionary = [];

    public void Show(int value)
    {
        OnStartShow();
        if (intToEventsDictionary.Length == 0) Warn(".intToEventsDictionary 未配置");
        Array.Find(intToEventsDictionary, entry => entry?.dicKey == value)?.targetEvent.Invoke();
        OnEndShow();
    }
}
