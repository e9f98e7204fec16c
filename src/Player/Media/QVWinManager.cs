using System.Numerics;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Media;

/// <summary>The panel on which content windows stand: finds them by their model, or makes them from their templates.</summary>
public sealed partial class QVWinManager : Component
{
    /// <summary>The panel that can be seen now.</summary>
    public static QVWinManager? instance { get; private set; }

    /// <summary>How much of the panel's left side is left to a list that stands beside the windows.</summary>
    public float LeftRoom
    {
        get;
        set
        {
            if (field == value) return;
            var (rect, change) = (Owner.Get<Rect>()!, value - field);
            field = value;
            rect.SizeDelta -= new Vector2(change, 0);
            rect.Offset += new Vector2(change * (1 - rect.Pivot.X), 0);
        }
    }

    /// <summary>The window called by a name, made when it is first asked for.</summary>
    public QVWindow getWindow(string name, WindowType type) =>
        Find(type, WindowModel.Default, window => window.Owner.Name == name) ?? Make(type, WindowModel.Default, window => window.Owner.Name = name);

    /// <summary>The window of a group, made when it is first asked for.</summary>
    public QVWindow getWindow(int group, WindowType type) =>
        Find(type, WindowModel.Single, window => window.windowGroup == group) ?? Make(type, WindowModel.Single, window => window.windowGroup = group);

    /// <summary>A new window that goes when it is closed.</summary>
    public QVWindow getWindow(WindowType type) => Make(type, WindowModel.Disposable, window =>
    {
        window.Owner.Get<Window>()!.AfterClosing = ClosedWindow.Destroyed;
        window.minWinBtn.Owner.Active = true;
    });

    internal static void openWindow(QVWindow window)
    {
        if (window.winModel == WindowModel.Single && window.Owner.GetAbove<QVWinManager>() is { } manager)
            foreach (var other in manager.Owner.GetAllBelow<QVWindow>())
                if (other != window && other.winModel == WindowModel.Single && other.windowGroup == window.windowGroup && other.isOpen) other.closeSelf();
        window.Owner.Get<Window>()!.Open();
    }

    protected override void OnStart() => DeckFolder.ClearLeft();

    protected override void OnEnable() => instance = this;

    protected override void OnDisable()
    {
        // What they were loading has ended with the panel; they must not come back half empty.
        foreach (var window in Owner.GetAllBelow<QVWindow>(inactiveToo: true))
            if (window.isOpen) window.Owner.Get<Window>()!.Close(atOnce: true);
        if (instance == this) instance = null;
    }

    private QVWindow? Find(WindowType type, WindowModel model, Predicate<QVWindow> fits) =>
        Owner.GetAllBelow<QVWindow>(inactiveToo: true).FindLast(window => window.winType == type && window.winModel == model && fits(window));

    private QVWindow Make(WindowType type, WindowModel model, Action<QVWindow> set)
    {
        var window = Store.Create(type.ToString(), Owner)!.Get<QVWindow>()!;
        window.winModel = model;
        set(window);
        // Until it is opened it costs nothing.
        window.Owner.Active = false;
        return window;
    }
}
