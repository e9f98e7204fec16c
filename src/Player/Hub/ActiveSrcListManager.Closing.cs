using Engine.Scenes;
using Player.Core;

namespace Player.Hub;

// What the learner is asked before a resource closes.
public sealed partial class ActiveSrcListManager
{
    /// <summary>Closes the resource in front, and asks first if that would lose work or end the program's only purpose.</summary>
    public void RemoveCurFocusSrcCell()
    {
        if (curActiveSrcCell is not { } front) return;
        if (Launch.Current.IsBoundLocally && activeSrcCellList.Count == 1) Ask("是否确定退出", "是", GoHome);
        else if (front.MyMainBody is var body && body != null && body.GetBelow<ICommonMissionSrc>() is { IsUnderway: true })
            Ask("任务还没有完成，现在离开，已做的步骤不会保留。", "离开", ActionOfRemovingCurFocusSrcCell);
        else ActionOfRemovingCurFocusSrcCell();
    }

    private static void Ask(string question, string answer, Action then)
    {
        if (MsgWinManager.Instance != null) MsgWinManager.Instance.ShowMsg(question, answer, then);
    }

    private static void GoHome()
    {
        Launch.Current.IsBoundLocally = false;
        BuiltInScenes.StartAgain();
    }
}
