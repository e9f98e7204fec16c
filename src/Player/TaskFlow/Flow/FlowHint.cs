using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Player.Missions;

namespace Player.TaskFlow;

/// <summary>The hint of a step, in the window that hints of other missions have. It stays until the step is done, or the learner closes it.</summary>
internal sealed class FlowHint
{
    private CommonStepHint? window;

    /// <summary>The learner has it before him.</summary>
    public bool IsShown => window != null;

    /// <param name="viewer">Shows the mission.</param>
    /// <param name="closed">Called when it goes.</param>
    /// <returns>Whether there is a place for it.</returns>
    public bool Show(FlowStep step, Component? viewer, Action closed)
    {
        if (IsShown) return true;
        window = viewer == null ? null : Store.Create("CommonHintWinPrefab", viewer.Owner)?.Get<CommonStepHint>();
        if (window == null) return false;
        window.hintText.Text = step.tipsContent;
        window.Owner.Get<StandsBeside>()!.speaksOf = () => step != null ? step.ToClick : [];
        window.hintImage.Owner.Active = window.haveSoundToggle.Owner.Active = false;
        RefreshLanguage();
        // The step is done in a panel at the foot of the screen; it stands below the tips.
        if (step.IsOnScreen) (window.Owner.Get<Rect>()!.Dock, window.Owner.Get<Rect>()!.Margin) = ("top center", "0 196 0 0");
        OcuviaStepView.FitGeneratedWindow(window.Owner.Get<Rect>());
        var frame = window.Owner.Get<Window>()!;
        frame.onClosed.Add(closed);
        frame.Open();
        return true;
    }

    public void Hide()
    {
        if (window != null) window.HideHint();
        window = null;
    }

    public void RefreshLanguage()
    {
        if (window != null) LessonLanguage.Relabel(window.Owner);
    }
}
