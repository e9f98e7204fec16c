using System.Globalization;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Shows how far something long has come. Opens with the first report and closes by itself near the end.</summary>
[OneInProgram]
public sealed class ProgressWin : QVStaticWindow
{
    public static ProgressWin? Instance => World.Latest<ProgressWin>();

    [Part] public Label progressValueText = null!;
    [Part] public Label tipsText = null!;
    [Part("ProgressSlider")] public ScaleMarks slider = null!;

    /// <summary>Shows how far something has come, if the scene has a window for it; can be handed over as a progress callback.</summary>
    public static void Report(float progress)
    {
        if (Instance != null) Instance.ShowProgress(progress);
    }

    /// <summary>From 0 to 1.</summary>
    public void ShowProgress(float progress)
    {
        if (!isOpen) OpenWindow(true);
        slider.Value = progress;
        progressValueText.Text = MathF.Round(progress * 100).ToString(CultureInfo.InvariantCulture) + "%";
        if (1 - progress < 0.1f) CloseWindow(true);
    }

    public void SetTips(string tipsStr)
    {
        tipsText.Text = tipsStr;
    }
}
