using Engine.Scenes;
using Player.Core;

namespace Player.Bridge;

public sealed class DicStringEvent
{
    public string dicKey = "";

    /// <summary>How much of the text may differ: 0 nothing, 1 everything.</summary>
    public float tolerance;
    public SceneEvent targetEvent = new();
}

/// <summary>Fires the event of the first text that is similar enough.</summary>
public sealed class DispStringToDicStringEvent : DisplayBase
{
    public DicStringEvent?[] stringToEventsDictionary = [];

    public void Show(string? value)
    {
        OnStartShow();
        if (stringToEventsDictionary.Length == 0) Warn(".stringToEventsDictionary 未配置");
        Array.Find(stringToEventsDictionary, entry => entry is not null && Matches(value ?? "", entry.dicKey ?? "", Math.Clamp(entry.tolerance, 0, 1)))?.targetEvent.Invoke();
        OnEndShow();
    }

    private static bool Matches(string text, string key, float tolerance) => 1 - TextDistance.Share(text, key) >= 1 - tolerance;
}
