using System.Numerics;
using Engine.Base;
using Engine.Content;
using Engine.Files;
using Engine.Rendering;
using Player.Controllers;
using Player.Missions;
using Player.Panorama;

namespace Player.Tests.Clumsy;

// The exercise of a tour: the learner walks to where a mark brings out what the step is done with.
public abstract partial class ClumsyTest
{
    private static PanoSourcePlayer Tour => PanoSourcePlayer.Instance!;

    private static bool IsInTour => Tour.curPanoSrc is not null;

    /// <summary>Puts a tour together as a school's server has it: with its pictures and its exercise.</summary>
    private string PackTour(string address)
    {
        var (school, source) = (Path.Combine(LearnerFolder, "school"), Path.Combine(StationTest.ContentFolder, address));
        var (folder, media) = (Path.GetDirectoryName(source)!, Path.GetFileNameWithoutExtension(source) + "_PanoSrc");
        foreach (var file in Directory.GetFiles(folder, "*", SearchOption.AllDirectories))
        {
            // The pictures of the places lie beside the tour, where others use them as well. What is seen on them is of no matter here, and they are large.
            var isPlace = file.EndsWith(".jpg") && Path.GetDirectoryName(file) == folder;
            Disk.Write(Path.Combine(school, Path.GetDirectoryName(address)!, isPlace ? media : "", Path.GetRelativePath(folder, file)), isPlace ? new Picture(64, 32).EncodePng() : File.ReadAllBytes(file));
        }
        Assert.Equal(0, Packer.Pack(Path.Combine(StationTest.ContentFolder, "campus[cms]"), school));
        return school;
    }

    private void GoTo(CommonStepBase step)
    {
        var mission = step.MyCommonMissionSrc()!.Owner;
        var place = Tour.curPanoSrc!.panoGroups.SelectMany(static group => group.panoNodes).First(node => node.extActors.Exists(Brings));
        if (Tour.curPanoNode != place)
        {
            ClickMark<PanoExtNodeActor>(way => way.targetNode == place);
            Until(() => Tour.curPanoNode == place && Tour.panoScreen.Active && !Tour.fadeScreen.Active);
            Seconds(1);
        }
        var thing = ((CommonStep)step).stepTrigger!;
        if (!thing.Owner.Active) ClickMark<PanoExtEventActor>(mark => mark.targetEvents!.Any(Opens));
        if (thing.Owner.ActiveInHierarchy) TurnTo(thing);

        bool Brings(ExtActor mark) => mark.targetEvents?.Any(Opens) == true;
        bool Opens(PanoExtEvent happens) => happens.eventType == PanoExtEventType.ShowCommonMissionSrcStep && mission.Find(happens.eventPara) == step.Owner;
    }

    private void ClickMark<T>(Predicate<T> which) where T : PanoMark
    {
        var mark = ExtActorsManager.Instance!.prefabsParent.GetAllBelow<T>().Find(which)!;
        TurnTo(mark);
        Click(mark);
        Seconds(0.5);
    }

    /// <summary>Pulls the picture round until something stands before him.</summary>
    private void TurnTo(Actor thing)
    {
        for (var pulls = 0; pulls < 40; pulls++)
        {
            var eye = Head.myMainCam!.Owner;
            var way = eye.DirectionToLocal(thing.Owner.Position - eye.Position);
            var (right, up) = (MathF.Atan2(way.X, way.Z), MathF.Atan2(way.Y, new Vector2(way.X, way.Z).Length()));
            if (MathF.Abs(right) < 0.2f && MathF.Abs(up) < 0.3f) return;
            var from = new Vector2(Screen.Width * 0.4f, Screen.Height * 0.7f);
            var by = new Vector2(-MathF.Sign(right) * MathF.Min(MathF.Abs(right) * 600, 250), -MathF.Sign(up) * MathF.Min(MathF.Abs(up) * 600, 150));
            Move(from);
            Down();
            for (var i = 1; i <= 10; i++) Move(from + by * i / 10);
            Up();
        }
        Assert.Fail($"he cannot turn to {thing.Owner.Name}");
    }
}
