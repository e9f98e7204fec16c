using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.TaskFlow.Course;

/// <summary>The panel of the tool library: a button for each tool, on while the tool is in the scene.</summary>
public sealed class QVTriggerLibViewer : QVStaticWindow
{
    /// <summary>What the list at the right takes of the screen, with the gap beside it; the panel stands in the middle.</summary>
    private const float RoomBeside = 552;

    [Part] public Rows tools = null!;
    [Part] public ScrollView shelf = null!;

    private QVTriggerLib? toolLib;

    public void LoadToolLibUI(QVTriggerLib library)
    {
        toolLib = library;
        tools.Show(library.InLabTriggers, (Toggle toggle, InLibTrigger tool) =>
        {
            toggle.Owner.GetBelow<Label>(inactiveToo: true)!.Text = tool.triggerName;
            var picture = toggle.Owner.Find("TriggerIcon")!.Get<Image>()!;
            if (tool.myIcon is not null) picture.Texture = tool.myIcon;
            picture.Owner.Active = tool.myIcon is not null;
            toggle.Owner.Find("Glyph")!.Active = tool.myIcon is null;
            toggle.SetIsOnWithoutNotify(!tool.isInLib);
            toggle.onValueChanged.ClearAdded();
            toggle.onValueChanged.Add(on => Switch(tool, toggle, on));
        });
        Log.Info("加载工具库完毕！", this);
        CloseWindow(false);
    }

    /// <summary>As wide as its tools, unless they do not fit beside the list: then it scrolls.</summary>
    protected override void OnUpdate()
    {
        if (Owner.Get<Rect>() is not { } panel || Owner.Parent!.Get<Rect>() is not { } screen) return;
        (panel.MaxWidth, shelf.Owner.Get<Rect>()!.WantedWidth) = (MathF.Max(screen.Size.X - 2 * RoomBeside, 200), shelf.content!.Size.X);
    }

    private void Switch(InLibTrigger tool, Toggle toggle, bool on)
    {
        if (!on)
        {
            toolLib!.JudgeStepAndBackTrigger(tool, toggle);
            return;
        }
        toolLib!.JudgeStepAndShowTrigger(tool, toggle);
        CloseWindow(false);
    }
}
