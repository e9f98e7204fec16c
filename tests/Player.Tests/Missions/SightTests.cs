using System.Numerics;
using Engine.Base;
using Engine.Content;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Hub;
using Player.Missions;
using Player.TaskFlow;
using Player.Viewers;
using RARadiz;

namespace Player.Tests.Missions;

/// <summary>
/// What a learner sees of a thing is that thing for his pointer, too: whoever clicks it where another one answers pays for a
/// mistake that he has not made.
/// </summary>
public sealed class SightTests : StationTest
{
    private const int Places = 20;

    private readonly List<string> wrong = [];

    [Theory]
    [InlineData("titration[iani]", 1.5f)]
    [InlineData("gearbox-assembly[iani]", 1.3f)]
    [InlineData("pump-dismantling[iani]", 1.3f)]
    [InlineData("consultation-patient[iani]", 2.7f)]
    [InlineData("consultation-safety[iani]", 3)]
    public void AMissionsThingsAreHitWhereTheyAreSeen(string folder, float ahead)
    {
        Screen.Resize(1366, 749);
        Store.Create("SceneWindows");
        using var bundle = Bundle.OpenFolder(Path.Combine(ContentFolder, folder))!;
        var lesson = bundle.Load<SceneObject>(bundle.AssetNames[0])!.Copy();
        ResourceHost.Show(lesson);
        var camera = CtrllerUtility.ParsePreCam(lesson)!;
        View.FollowingPreCam(camera, CtrllerUtility.ParsePreCamTarget(camera, ahead));
        Begin(lesson);
        var mission = lesson.GetBelow<CommonMissionSrc>()!;
        Press(mission.myCommonStepViewer!.missionStartBtn);
        foreach (var step in mission.stepsList)
        {
            Seconds(2);
            Look(step.stepName, Of(step));
            if (step is CommonStep) step.AutoExecuteStep();
            else step.FinishSelf();
            Until(() => step.IsFinished);
        }
        Assert.True(wrong.Count == 0, string.Join('\n', wrong));
    }

    [Theory]
    [InlineData("robot-power-up[gtf]")]
    [InlineData("boiler-start[gtf]")]
    public void AFlowsThingsAreHitWhereTheyAreSeen(string folder)
    {
        Screen.Resize(1366, 749);
        Store.Create("SceneWindows");
        using var bundle = Bundle.OpenFolder(Path.Combine(ContentFolder, folder))!;
        var scene = SceneLoad.Add(bundle.Source, bundle.ScenePaths[0])[0];
        foreach (var camera in scene.GetAllBelow<Camera>(inactiveToo: true)) camera.Enabled = false;
        var mission = scene.GetBelow<TaskFlowSrc>()!;
        var viewer = Store.Create("TaskStepViewer", Store.Create("ResourceHost")!.GetBelow<ResourceHost>()!.Owner)!.Get<TaskStepViewer>()!;
        viewer.resource = mission;
        Begin(scene);
        Press(viewer.myMissionStatusWin.startBtn);
        while (mission.CurStep() is { IsFinished: false } step)
        {
            Seconds(2);
            if (step is QVOperableTriggerStep { myStepTrigger: var trigger } && trigger != null && trigger.IsActive())
            {
                Look(step.stepName, [trigger]);
                trigger.AutoExecute();
            }
            Seconds(3);
            if (!step.IsFinished) step.FinishSelf();
            Seconds(0.5);
        }
        Assert.True(wrong.Count == 0, string.Join('\n', wrong));
    }

    private void Begin(SceneObject lesson)
    {
        // All that is drawn can be hit, for the eye alone.
        foreach (var drawn in lesson.GetAllBelow<MeshRenderer>(inactiveToo: true))
            if (drawn.Mesh is { } mesh) new SceneObject("Seen", drawn.Owner) { Layer = Layers.IgnoreRaycast }.Add<MeshCollider>(surface => surface.Mesh = mesh);
        Seconds(1.1);
        if (lesson.GetBelow<HotFixInheritComponent>() != null) Answer("运行程序");
        Seconds(0.5);
    }

    private static Actor?[] Of(CommonStepBase step) => step switch
    {
        CommonStep { stepTrigger: var trigger } => [trigger, .. trigger!.conditionTools],
        Common2DChoosingStep question => [question.actorForShowingTrigger],
        Common3DChoosingStep question => [question.actorForShowingTrigger],
        CommonInputFieldStep written => [written.actorForShowingTrigger],
        CommonChatStep talk => [talk.actorForShowingTrigger],
        CommonVoiceJudgeStep said => [said.myCommonVoicePickup],
        _ => [],
    };

    private void Look(string step, Actor?[] things)
    {
        foreach (var person in World.All<SkinnedMeshRenderer>()) person.Owner.Find("Seen")!.Get<MeshCollider>()!.Mesh = Posed(person);
        foreach (var thing in things)
        {
            if (thing == null) continue;
            var (random, seen, met) = (new Random(7), 0, new List<string>());
            // Some are only a place, and outline what they stand for.
            var outlined = thing.Owner.GetBelow<MeshRenderer>() == null && thing.Owner.Get<Outline>() is var line && line != null ? line.Renderers : [];
            var bounds = outlined.Aggregate(GeneralUtility.GetBounds(thing.Owner), static (all, part) => all.Union(part.Bounds));
            // With what was fitted onto it before, and answers no more.
            bool Shows(SceneObject surface) => outlined.Exists(part => part.Owner == surface) || surface.GetAllAbove<Actor>().FirstOrDefault(static actor => actor.Enabled) is { } near && near.Owner == thing.Owner;
            for (var tries = 0; tries < 4000 && seen < Places; tries++)
            {
                var place = bounds.Min + bounds.Size * new Vector3(random.NextSingle(), random.NextSingle(), random.NextSingle());
                var shown = View.myMainCam!.WorldToScreen(place);
                if (shown.Z <= 0 || shown.X < 0 || shown.Y < 0 || shown.X >= Screen.Width || shown.Y >= Screen.Height) continue;
                var ray = View.myMainCam.ScreenToRay(new(shown.X, shown.Y));
                if (Seen(ray) is not { } surface || !Shows(surface)) continue;
                seen++;
                var hit = Colliders.Raycast(ray, out var first, HandRay.MaxDistance, HandRay.Hittable) ? Named(first.Object) : null;
                if (hit != thing.Owner) met.Add($"{(hit == null ? "nothing" : hit.Name)} at {surface.Name}");
            }
            if (met.Count > 0 || seen == 0) wrong.Add($"{step}: {thing.Owner.Name} is {string.Join(", ", met.CountBy(static name => name).Select(static each => $"{each.Value} x {each.Key}"))} of {seen}");
        }
    }

    private static SceneObject? Named(SceneObject hit) => hit.GetAbove<Actor>() is { Enabled: true } actor ? actor.Owner : null;

    private static SceneObject? Seen(Ray ray)
    {
        var hits = new List<RayHit>();
        Colliders.RaycastAll(ray, hits, HandRay.MaxDistance, Layers.Mask(Layers.IgnoreRaycast));
        return hits.Select(static hit => hit.Collider.Owner.Parent!).FirstOrDefault(static surface => surface.Get<MeshRenderer>() is { Enabled: true });
    }

    /// <summary>A person's shape as he sits or lies now.</summary>
    private static Mesh Posed(SkinnedMeshRenderer person)
    {
        var mesh = person.Mesh!;
        var bones = person.Bones.Select((bone, i) => person.InverseBinds[i] * bone!.LocalToWorld * person.Owner.WorldToLocal).ToArray();
        return new("posed", [.. mesh.Positions.Select((corner, i) =>
        {
            var (at, numbers, shares) = (Vector3.Zero, mesh.BoneIndices![i], mesh.BoneWeights![i]);
            for (var k = 0; k < 4; k++) at += shares[k] * Vector3.Transform(corner, bones[(int)numbers[k]]);
            return at;
        })], mesh.Indices);
    }
}
