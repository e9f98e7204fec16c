using Engine.Base;
using Engine.Scenes;
using Player.Core;

namespace Player.Judging;

/// <summary>A step, as the triggers know it that do it.</summary>
public interface IOperatedStep
{
    bool IsFinished { get; }

    /// <summary>It is done, and nothing has been done since.</summary>
    bool IsLatest { get; }

    /// <summary>Takes a share of the step's points and tells the learner why.</summary>
    void MinusOperateScoreOfStepByRatio(float ratio, string reason);

    void FinishSelf();
}

/// <summary>
/// How a trigger answers an operation: for which of its steps, what it costs out of turn, how long the scene responds, and
/// the end of the step that was operated, whichever is open by then.
/// </summary>
public sealed class Answer<TStep>(Component trigger) where TStep : Component, IOperatedStep
{
    private readonly List<TStep> steps = [];
    private TStep? answered, valued;

    /// <summary>One trigger can serve several steps.</summary>
    public IReadOnlyList<TStep> Steps => steps;

    /// <summary>The one that it works for now.</summary>
    public TStep? Step { get; private set; }

    /// <summary>From the operation until its step is finished.</summary>
    public bool IsRunning { get; private set; }

    /// <summary>It has fired, and its value is set.</summary>
    public bool HasFired { get; private set; }

    private double endedAt = double.NegativeInfinity;

    /// <summary>The scene has answered only now: whoever clicks the same thing on and on has not seen yet that its step is done.</summary>
    public bool HasJustEnded => Time.Now - endedAt < 0.5;

    public void Serve(TStep step)
    {
        if (!steps.Contains(step)) steps.Add(step);
    }

    /// <summary>Whether a step is one of its own; then it works for that.</summary>
    public bool AimAt(TStep? step) => (Step = step != null && steps.Contains(step) ? step : null) != null;

    /// <summary>The operation is a mistake, and a step pays for it.</summary>
    public static void Refuse(TStep? step, float share, string reason)
    {
        SoundManager.TellMistake();
        if (step != null) step.MinusOperateScoreOfStepByRatio(share, reason);
    }

    /// <summary>The learner has just done with the thing what was due, or all that it is there for: who operates it once more makes sure, and pays nothing of another step.</summary>
    public bool IsSettled => steps.Exists(static step => step.IsLatest) || steps.Count > 0 && steps.TrueForAll(static step => step.IsFinished);

    /// <returns>Whether nothing is left to do with it; then he has been told.</returns>
    public bool RefuseDone()
    {
        if (!IsSettled) return false;
        SoundManager.TellMistake();
        TipsWinManager.Tell("当前步骤不应该做此操作");
        return true;
    }

    /// <param name="respond">Lets the scene respond, and calls what it is handed when that is over.</param>
    /// <param name="operate">The trigger's own share, which still sees whether it fired before.</param>
    /// <param name="again">It sets its value however often it fires.</param>
    public void Run(Action<Action> respond, Action operate, bool again, Action? ended = null)
    {
        var step = answered = Step;
        IsRunning = true;
        respond(() =>
        {
            (IsRunning, endedAt) = (false, Time.Now);
            if (trigger == null)
            {
                if (step != null) step.FinishSelf();
                return;
            }
            ended?.Invoke();
            if (step != null) step.FinishSelf();
        });
        operate();
        if (again || HasFired) return;
        (HasFired, valued) = (true, step);
    }

    /// <summary>Whether the scene responds to what was done for a step.</summary>
    public bool IsFor(TStep step) => IsRunning && answered == step;

    /// <summary>Whether the scene was just responding for a step that is taken back.</summary>
    public bool CallOff(TStep step)
    {
        if (!IsFor(step)) return false;
        IsRunning = false;
        return true;
    }

    /// <summary>A step was taken back: the trigger sets its value again, unless it had done so for an earlier one. Closing a valve would be judged as if it were to be opened.</summary>
    public void Reopen(TStep step) => HasFired &= valued != step;
}
