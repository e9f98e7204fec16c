using Engine.Scenes;

namespace Player.Bridge;

/// <summary>Hands the texts of a device on.</summary>
public abstract class FwvDeviceToDataString : FwvDeviceReader
{
    /// <summary>What stands before a text, and behind it.</summary>
    public string headStr = "", endStr = "";
    public bool onlyDriveWhenResultDataStringChange, ignoreEmpty;
    public SceneEvent drivingEventByDataString = new();

    private string? resultDataString, lastResultDataString;
    private bool resultDataStringIsNew;

    /// <summary>Whether it stops when nobody takes its text.</summary>
    private protected virtual bool NeedsListener => true;

    private protected bool Take(string text)
    {
        if (ignoreEmpty && text == "") return false;
        resultDataString = text;
        return resultDataStringIsNew = haveResultData = true;
    }

    protected override void OnUpdateDrivingEvent()
    {
        if (!resultDataStringIsNew) return;
        // Whoever is only hidden for a moment gets the latest when he is back.
        if (ValueHop.IsHidden(drivingEventByDataString))
        {
            OnUnheard();
            return;
        }
        resultDataStringIsNew = false;
        var text = resultDataString;
        var isChanged = text != lastResultDataString;
        lastResultDataString = text;
        if (onlyDriveWhenResultDataStringChange && !isChanged) return;
        var taken = true;
        DriveEventWithString(drivingEventByDataString, text, ref taken);
        if (taken) return;
        if (NeedsListener) transferring = false;
        else OnUnheard();
    }

    private protected virtual void OnUnheard() { }

    /// <summary>What stands between the first head and the end behind it; empty if one of them is missing.</summary>
    private protected string Cut(string text)
    {
        var start = text.IndexOf(headStr, StringComparison.Ordinal);
        if (start < 0) return "";
        start += headStr.Length;
        var stop = endStr == "" ? text.Length : text.IndexOf(endStr, start, StringComparison.Ordinal);
        return stop < 0 ? "" : text[start..stop];
    }
}
