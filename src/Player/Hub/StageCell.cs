using Engine.Base;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.Worlds;

namespace Player.Hub;

/// <summary>Shows a 3D resource of a kind that has no viewer of its own: a model before the view, or a scene around it, with its mission.</summary>
public sealed class StageCell : BaseSourceUICell
{
    private ResourceHost? host;

    public override void LoadSrcUI(QVSrcCell entry, Action? exitAction)
    {
        base.LoadSrcUI(entry, exitAction);
        CloseHost();
        entry.Visit.BeginLoad();
        if (ResourceKind.Of(entry.Type).Role == SceneRole.Scene) LoadScene(entry, entry.Visit);
        else StartRoutine(LoadModel(entry, entry.Visit));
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

    private IEnumerator<IWait?> LoadModel(QVSrcCell entry, Visit visit)
    {
        using var load = ResManager.Instance.LoadObject(entry.Url, ProgressWin.Report);
        yield return load;
        if (load.Take() is not { } model) Fail(entry, visit, load.Reason);
        else if (visit.Show(model))
        {
            host = ResourceHost.Show(model, entry, under: Owner);
            ResourceHost.BringIntoView(model);
        }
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
