using Engine.Interface;
using Engine.Scenes;

namespace Player.Media;

/// <summary>A column of buttons, each of which opens a window of its own. Entries may be lists again.</summary>
public sealed class QVListWindow : QVWindow
{
    [Part] public Rows content = null!;

    public override WindowType winType => WindowType.ListWindow;

    public override void setContent(IReadOnlyList<TriggerUnit> triggerUnits) =>
        content.Show(triggerUnits, (Button row, TriggerUnit unit) => row.Label!.Text = unit.Owner.Name);

    public void OpenUnit(TriggerUnit unit) => unit.Open();
}
