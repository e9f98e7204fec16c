/*
 * Holds where one mark of a map leads, and shows whether it leads anywhere and whether it is
 * pointed at. Waking adds a KnowledgeMarkButton, which calls HandEnter, HandExit and Load for the
 * pointer. KnowledgeMapManager can replace the target through SetOverInfo, which redraws the mark
 * just as its start does.
 */
using Engine.Animation;
using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;

namespace Player.Courses;

/// <summary>A mark of a knowledge map: a topic that leads to a resource. One without an address leads nowhere.</summary>
public sealed class KnowledgeMark : Component
{
    private Animator? markAnimator;
    /// <summary>
    /// Pairs the two events: a second enter or an exit without an enter is dropped.
    /// </summary>
    private bool handOvering;

    public string markName = "";
    public string targetSrcUrl = "";
    public string targetSrcPara = "";

    public SceneEvent eventWnHandEnter = new(), eventWnHandExit = new();

    public void HandEnter()
    {
        Log.Info("HandEnter------");
        if (handOvering) return;
        handOvering = true;
        eventWnHandEnter.Invoke();
        Hover();
    }

    public void HandExit()
    {
        Log.Info("HandExit------");
        if (!handOvering) return;
        handOvering = false;
        eventWnHandExit.Invoke();
        Hover();
    }

    /// <summary>Opens what the mark leads to. The window that shows the map makes room for it.</summary>
    public void Load() => MapWindows.MakeRoomFor(() => Outgoing.For(Owner.Origin, () => CourseSrcUtility.GeneralLoad(targetSrcUrl, name: markName)));

    public void SetOverInfo(string url, string para, string name)
    {
        (targetSrcUrl, targetSrcPara, markName) = (url, para, name);
        ShowWhetherItLeads();
    }

    protected override void OnWake() => Owner.GetOrAdd<KnowledgeMarkButton>();

    protected override void OnStart()
    {
        markAnimator = Owner.GetBelow<Animator>();
        ShowWhetherItLeads();
    }

    /// <summary>
    /// Ends a hover that is still on, so that listeners get the exit for their enter; otherwise
    /// HandExit returns at once.
    /// </summary>
    protected override void OnDisable() => HandExit();

    private void ShowWhetherItLeads()
    {
        // Only a mark with a button on its own object is dimmed.
        if (Owner.Get<Button>() is not { } button) return;
        button.Interactable = targetSrcUrl.Length > 0;
        Owner.GetOrAdd<Group>().Alpha = button.Interactable ? 1 : 0.4f;
    }

    private void Hover()
    {
        // The animator is looked up at the start and may be missing; the events are raised all the
        // same.
        if (markAnimator != null) markAnimator.SetBool("Hover", handOvering);
    }
}
