using Engine.Scenes;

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

    private static bool Matches(string text, string key, float tolerance)
    {
        var longer = Math.Max(text.Length, key.Length);
        return longer == 0 || 1 - Distance(text, key) / (float)longer >= 1 - tolerance;
    }

    /// <summary>How many letters must be put in, taken out or exchanged to make one text of the other.</summary>
    private static int Distance(string from, string to)
    {
        var row = new int[to.Length + 1];
        for (var j = 0; j <= to.Length; j++) row[j] = j;
        for (var i = 1; i <= from.Length; i++)
        {
            var diagonal = row[0];
            row[0] = i;
            for (var j = 1; j <= to.Length; j++)
            {
                var exchanged = diagonal + (from[i - 1] == to[j - 1] ? 0 : 1);
                diagonal = row[j];
                row[j] = Math.Min(exchanged, Math.Min(row[j], row[j - 1]) + 1);
            }
        }
        return row[^1];
    }
}
