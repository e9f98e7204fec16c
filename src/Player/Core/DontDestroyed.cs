using Engine.Base;
using Engine.Hosting;
using Engine.Scenes;

namespace Player.Core;

/// <summary>On the object that stays through every change of scenes: sets how often a second the picture is drawn, and counts it.</summary>
[OneInProgram]
public sealed class DontDestroyed : Component
{
    public int FrameRate = 60;

    /// <summary>Kept with the scenes that set it; nothing acts on it.</summary>
    public float UpdateInterval;

    [NotAuthored] public float m_LastUpdateTime, m_FrameCount;

    /// <summary>The pictures a second that were drawn lately.</summary>
    public static float m_FPS;

    private bool rateSet;

    protected override void OnWake() => Owner.KeepAcrossScenes();

    protected override void OnStart() => (m_LastUpdateTime, m_FPS) = ((float)Time.Real, 0);

    protected override void OnUpdate()
    {
        if (!rateSet && Launch.Current.Controls is { } controls)
        {
            rateSet = true;
            if (controls.SetsFrameRate) App.FrameRate = FrameRate;
        }
        m_FrameCount++;
        var passed = (float)Time.Real - m_LastUpdateTime;
        if (passed < 1) return;
        (m_FPS, m_LastUpdateTime, m_FrameCount) = (m_FrameCount / passed, (float)Time.Real, 0);
    }
}
