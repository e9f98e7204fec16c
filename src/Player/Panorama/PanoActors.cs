/*
 * Turns clicks on the marks around a panorama node into actions. PanoMark decides when a released
 * button is a click and calls Click, which each kind of mark fills in. PanoExtEventActor runs its
 * events in order through the actions set on PanoSourcePlayer, and PanoExtNodeActor has that
 * player show another node.
 */
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.CourseModel;
using Player.Hub;
using RARadiz;

namespace Player.Panorama;

/// <summary>A mark in a panorama. Looking round by dragging it is no click.</summary>
public abstract class PanoMark : Actor
{
    protected abstract void Click();

    /// <summary>One without a name shows none, also not its object's.</summary>
    protected override void OnStart() { }

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        if (hand.ReleasedOnPressed) Click();
    }
}

/// <summary>Does all that the tour's author has it do.</summary>
public sealed class PanoExtEventActor : PanoMark
{
    [NotAuthored] public PanoExtEvent[]? targetEvents;

    private static QVSrcCell? Front => ActiveSrcListManager.Instance is var hub && hub != null ? hub.CurActiveSrcCell : null;

    protected override void Click()
    {
        // The learner is told only if the list is null; an empty one does nothing. The loop below
        // takes null as empty, so no return is needed.
        if (targetEvents is null) TipsWinManager.Tell("未指定目标事件，targetEvents is null");
        var player = PanoSourcePlayer.Instance!;
        foreach (var action in targetEvents ?? [])
        {
            var text = action.eventPara;
            switch (action.eventType)
            {
                case PanoExtEventType.ShowIntro:
                    Do(player.showIntroAction, text.StartsWith('@') ? "@" + PanoUtility.GetFullPath(text[1..]) : text, "showIntroAction is null");
                    break;
                case PanoExtEventType.OpenVLVRSrc:
                    // Remembered before opening, so that the mark's name goes only to a cell that
                    // has newly come to the front, not to one that was there already.
                    var before = Front;
                    Outgoing.For(GeneralUtility.GetTotalUrl(PanoUtility.panoSrcPath, inStreamingAssets: true), () => Do(player.openVLVRSrcAction, PanoUtility.GetFullPath(text), "openVLVRSrcAction is null"));
                    // It is called like its mark, not like its file.
                    if (actorName.Length > 0 && Front is { IsNamedByFile: true } opened && opened != before) opened.SetName(actorName);
                    break;
                case PanoExtEventType.ShowCommonMissionSrcStep: Do(player.showCommonStepTriggerAction, text, "showCommonTriggerAction is null"); break;
                case PanoExtEventType.ShowABModelInFront: Do(player.showABModelInFrontAction, PanoUtility.GetFullPath(text), "openIsolateSrcAction is null"); break;
                case PanoExtEventType.ShowABModelAtPos:
                    // This action also takes the mark's object, so it is wrapped to fit Do. If it
                    // is not set, null is passed on and Do tells the learner.
                    Do(player.showABModelAtPosAction is { } show ? path => show(path, Owner) : null, PanoUtility.GetFullPath(text), "openIsolateSrcAction is null");
                    break;
            }
        }
    }

    /// <summary>
    /// Runs the action, or shows the given message if none is set, so one missing action does not
    /// stop the events after it.
    /// </summary>
    private static void Do(Action<string>? action, string text, string missing)
    {
        if (action is null) TipsWinManager.Tell(missing);
        else action(text);
    }
}

/// <summary>Leads to another node; one that leads nowhere does nothing.</summary>
public sealed class PanoExtNodeActor : PanoMark
{
    [NotAuthored] public PanoNode? targetNode;

    protected override void Click() => PanoSourcePlayer.Instance!.InitializePanoNode(targetNode);
}
