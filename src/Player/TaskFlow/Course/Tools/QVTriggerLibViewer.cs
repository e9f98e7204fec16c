using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.TaskFlow.Course;

/// <summary>The panel of the tool library: a button for each tool, on while the tool is in the scene.</summary>
public sealed class QVTriggerLibViewer : QVStaticWindow
{
    [Part] public Rows tools = null!;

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
