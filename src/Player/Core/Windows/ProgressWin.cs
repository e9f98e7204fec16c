using System.Globalization;
using Engine.Base;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>
/// Shows how far something long has come. Opens with the first report and closes by itself near the end. Of what was asked for
/// it says that it is on its way until the first report, and stays until it stands before the learner.
/// </summary>
[OneInProgram]
public sealed class ProgressWin : QVStaticWindow
{
    public static ProgressWin? Instance => World.Latest<ProgressWin>();

    /// <summary>Seconds after which somebody wonders whether his click was heard.</summary>
    private const float Patience = 0.3f;

    private (Func<string> Name, Func<bool> Goes, double Since)? awaited;
    private bool isReported;

    [Part] public Label progressValueText = null!;
    [Part] public Label tipsText = null!;
    [Part("ProgressSlider")] public ScaleMarks slider = null!;

    /// <summary>Shows how far something has come, if the scene has a window for it; can be handed over as a progress callback.</summary>
    public static void Report(float progress)
    {
        if (Instance != null) Instance.ShowProgress(progress);
    }

    /// <summary>Something was asked for. If it takes a while, the window says so until the first report, or until it no longer goes on.</summary>
    /// <param name="name">Windows get theirs only after they have been opened.</param>
    public static void Await(Func<string> name, Func<bool> goes)
    {
        if (Instance == null) return;
        Instance.EndWaiting();
        (Instance.awaited, Instance.isReported) = ((name, goes, Time.Now), false);
    }

    /// <summary>Something on its way was given up, and reports no end. What was asked for since goes on.</summary>
    public static void GiveUp()
    {
        if (Instance is var window && window != null && window.isOpen && window.awaited is null) window.CloseWindow(true);
    }

    /// <summary>From 0 to 1.</summary>
    public void ShowProgress(float progress)
    {
        var isEnding = 1 - progress < 0.1f;
        // Opened for its last word it would only flash up.
        if (!isOpen && isEnding) return;
        isReported = true;
        if (!isOpen) OpenWindow(true);
        slider.Value = progress;
        progressValueText.Text = MathF.Round(progress * 100).ToString(CultureInfo.InvariantCulture) + "%";
        if (isEnding && awaited is null) CloseWindow(true);
    }

    /// <summary>What it said of the last thing is not true of the next one.</summary>
    public override void OpenWindow(bool immediately)
    {
        if (!isOpen) tipsText.Text = "正在加载";
        base.OpenWindow(immediately);
    }

    protected override void OnUpdate()
    {
        if (awaited is not { } waiting) return;
        var passed = Time.Now - waiting.Since;
        if (!waiting.Goes()) EndWaiting();
        else if (passed > Patience || isReported)
        {
            if (!isOpen) OpenWindow(true);
            tipsText.Text = $"正在打开 {waiting.Name()}";
            if (!isReported) (progressValueText.Text, slider.Value) = (new string('·', 1 + (int)(passed * 2) % 3), 0);
        }
    }

    private void EndWaiting()
    {
        if (awaited is not null && isOpen) CloseWindow(true);
        awaited = null;
    }

    public void SetTips(string tipsStr)
    {
        tipsText.Text = tipsStr;
    }
}
