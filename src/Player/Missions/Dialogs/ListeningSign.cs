using Engine.Audio;
using Engine.Base;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Missions;

/// <summary>Stands at the foot of the scene as long as a microphone listens: how loud it is there, and for how long it has been on.</summary>
public sealed class ListeningSign : Component
{
    [Part("Level")] public ScaleMarks level = null!;
    [Part("Time")] public Label timeText = null!;

    private double began;

    /// <summary>Shows it where the windows of a mission's steps stand.</summary>
    internal static ListeningSign? Show(CommonMissionSrc? mission)
    {
        if (mission == null || mission.trigger2DViewer == null) return null;
        var sign = Store.Create("ListeningSign", mission.trigger2DViewer.Owner)?.Get<ListeningSign>();
        if (sign == null) return null;
        mission.trigger2DViewer.OpenWindow();
        OcuviaStepView.FitGeneratedWindow(sign.Owner.Get<Rect>());
        CommonUiLang.ApplyChrome(sign, mission, sign.timeText);
        sign.Owner.Get<Window>()!.Open();
        return sign;
    }

    public void Close() => Owner.Get<Window>()!.Close();

    protected override void OnStart() => began = Time.Now;

    protected override void OnUpdate()
    {
        // Speech seldom reaches a third of what a microphone can take.
        level.Value = MathF.Min(1, Microphone.Level * 3);
        timeText.Text = Length((float)(Time.Now - began));
    }

    /// <summary>Minutes and seconds of a recording.</summary>
    internal static string Length(float seconds) => $"{(int)seconds / 60}:{(int)seconds % 60:D2}";
}
