using Engine.Interface;
using Player.Core;

namespace Player.Missions;

/// <summary>Holds the windows that steps open: questions, input, hints. Appears with the first of them.</summary>
public sealed class CommonTrigger2DViewer : QVStaticWindow
{
    protected override void OnUpdate()
    {
        if (IsSeen) OcuviaStepView.KeepInView(Owner.Get<Rect>()!);
    }

    public void OpenWindow() => OpenWindow(false);

    public void CloseWindow() => CloseWindow(false);
}
