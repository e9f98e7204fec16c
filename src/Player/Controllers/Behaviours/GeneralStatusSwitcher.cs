using Engine.Base;
using Engine.Content;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>One state of an object: what happens when it comes into it and when it leaves it.</summary>
public sealed class EventStatus
{
    public string statusID = "", statusName = "";
    public SceneEvent enterStatusEvent = new(), exitStatusEvent = new();

    public void Enter() => enterStatusEvent.Invoke();

    public void Exit() => exitStatusEvent.Invoke();
}

/// <summary>Walks an object through a list of states.</summary>
public sealed class GeneralStatusSwitcher : Component
{
    /// <summary>After the last state comes the first again.</summary>
    public bool loop = true;

    /// <summary>The present state; -1 before the first.</summary>
    public int curStatusNum = -1;
    public EventStatus[]? eventStatuses;

    private int Last => (eventStatuses?.Length ?? 0) - 1;

    /// <summary>What the author of a thing that switches it forgets: nobody could do the step.</summary>
    /// <param name="conditionStatusNumCanOperate">The state in which the thing can be operated.</param>
    internal AuthorsMistake? FindMistake(Component thing, int conditionStatusNumCanOperate, string step) => conditionStatusNumCanOperate >= 0 || curStatusNum < 0 ? null
        : new(thing, $"{thing.Owner.Name} does not say in which state it can be operated, so nobody can do the step {step}; write {nameof(conditionStatusNumCanOperate)}=\"{curStatusNum}\"", nameof(conditionStatusNumCanOperate), UnlessCalled: "SetConditionStatusNumCanOperate");

    protected override void OnStart() => curStatusNum = Math.Clamp(curStatusNum, -1, Math.Max(-1, Last));

    /// <summary>Goes on to the next state.</summary>
    public void SwitchStatus()
    {
        if (eventStatuses is null) return;
        if (eventStatuses.Length == 0)
        {
            Log.Info("没有可以切换的状态", this);
            return;
        }
        if (!loop && curStatusNum >= Last)
        {
            eventStatuses[Last].Exit();
            // With three states and more, running past the end is remembered.
            if (eventStatuses.Length > 2) curStatusNum = eventStatuses.Length;
            return;
        }
        Change(curStatusNum + 1 <= Last ? curStatusNum + 1 : 0);
    }

    public void SwitchStatus(int willGetStatusNum)
    {
        if (eventStatuses is not { Length: > 0 }) return;
        if (willGetStatusNum < 0 || willGetStatusNum > Last)
        {
            Log.Error("要切换的状态不合法,已自动取最近的合法值", this);
            willGetStatusNum = Math.Clamp(willGetStatusNum, 0, Last);
        }
        if (!LeavesForGood()) Change(willGetStatusNum);
    }

    public void SwitchStatus(string willGetStatusID)
    {
        if (eventStatuses is not { Length: > 0 } || LeavesForGood()) return;
        var found = Array.FindIndex(eventStatuses, status => status.statusID == willGetStatusID);
        if (found >= 0) Change(found);
    }

    /// <summary>Without a loop the last state is only ever left.</summary>
    private bool LeavesForGood()
    {
        if (loop || curStatusNum < Last) return false;
        eventStatuses![Last].Exit();
        return true;
    }

    private void Change(int to)
    {
        if (curStatusNum >= 0 && curStatusNum <= Last) eventStatuses![curStatusNum].Exit();
        // Set first: whoever is told may already ask.
        curStatusNum = to;
        eventStatuses![to].Enter();
    }
}
