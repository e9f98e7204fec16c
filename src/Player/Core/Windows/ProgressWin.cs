using System.Globalization;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Shows how far something long has come. Opens with the first report and closes by itself near the end.</summary>
[OneInProgram]
public sealed class ProgressWin : QVStaticWindow
{
    public static ProgressWin? Instance => World.Latest<ProgressWin>();

    public Label? progressValueText;
    public Label? tipsText;
    public ScaleMarks? slider;

    protected override void OnWake()
    {
        base.OnWake();
        if (progressValueText == null) progressValueText = Part<Label>("ProgressValueText");
        if (tipsText == null) tipsText = Part<Label>("TipsText");
        slider = Part<ScaleMarks>("ProgressSlider");
    }

    /// <summary>Shows how far something has come, if the scene has a window for it; can be handed over as a progress callback.</summary>
    public static void Report(float progress)
    {
        if (Instance != null) Instance.ShowProgress(progress);
    }

    /// <summary>From 0 to 1.</summary>
    public void ShowProgress(float progress)
    {
        if (!isOpen) OpenWindow(true);
        if (slider != null) slider.Value = progress;
        if (progressValueText != null) progressValueText.Text = MathF.Round(progress * 100).ToString(CultureInfo.InvariantCulture) + "%";
        if (1 - progress < 0.1f) CloseWindow(true);
    }

    public void SetTips(string tipsStr)
    {
        if (tipsText != null) tipsText.Text = tipsStr;
    }

    /// <summary>The parts may stand in rows of the window's layout.</summary>
    private T? Part<T>(string name) where T : Component => Owner.GetAllBelow<T>(inactiveToo: true).Find(part => part.Owner.Name == name);
}
