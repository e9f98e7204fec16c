using Engine.Base;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.Worlds;

namespace Player.Hub;

/// <summary>Shows a scene around the learner, with its mission, as long as its kind has no viewer of its own.</summary>
public sealed class StageCell : BaseSourceUICell
{
    private ResourceHost? host;

    public override void LoadSrcUI(QVSrcCell entry, Action? exitAction)
    {
        base.LoadSrcUI(entry, exitAction);
        CloseHost();
        entry.Visit.BeginLoad();
        LoadScene(entry, entry.Visit);
    }

    public override void DestroyMyself()
    {
        CloseHost();
        base.DestroyMyself();
    }

    private void CloseHost()
    {
        if (host != null) host.Close();
    }

    private void LoadScene(QVSrcCell entry, Visit visit) => CussesManager.Instance!.LoadCussSrc(entry.Url, true, () =>
    {
        // What hangs from our own root was there before the scene.
        var missions = World.All<ICommonMissionSrc>().ConvertAll(mission => ((Component)mission).Owner).FindAll(mission => this == null || mission.Root != Owner.Root);
        if (visit.Show(missions.FirstOrDefault()) && visit.MainBody is var mission && mission != null) host = ResourceHost.Show(mission, entry, under: Owner);
    }, ProgressWin.Report, reason => Fail(entry, visit, reason));

    private static void Fail(QVSrcCell entry, Visit visit, string reason)
    {
        if (visit.Fail(reason)) TipsWinManager.Tell($"{entry.Name}：{reason}");
    }
}
