using Engine.Interface;
using Engine.Scenes;

namespace Player.Media;

/// <summary>Makes a button open a window with a content; below a list, an entry of it.</summary>
public sealed class TriggerUnit : Component
{
    public WindowType winType;
    public int windowGroup;

    /// <summary>Stored scenes name it; the window is always the one of the group.</summary>
    public WindowModel winModel;

    /// <summary>A text or its address, or a slide deck's address.</summary>
    public string content = "";

    /// <summary>Addresses of pictures, films, sounds or pages.</summary>
    public string[] urls = [];

    /// <summary>The entries of a list.</summary>
    public TriggerUnit[] triggerUnits = [];

    /// <summary>Opens the window of the group, made when it is first needed.</summary>
    public void Open()
    {
        var manager = QVWinManager.instance;
        if (manager == null) return;
        var window = manager.getWindow(windowGroup, winType);
        window.openSelf();
        switch (winType)
        {
            case WindowType.TextWindow or WindowType.PptWindow: window.setContent(content); break;
            case WindowType.ImageWindow or WindowType.WebWindow or WindowType.VideoWindow or WindowType.AudioWindow: window.setContent(urls); break;
            case WindowType.ListWindow: window.setContent(triggerUnits); break;
        }
    }

    protected override void OnStart()
    {
        if (Owner.Get<Button>() is { } button) button.onClick.Add(Open);
    }
}
