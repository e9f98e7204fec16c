using Engine.Files;
using Engine.Rendering;
using Player.Controllers;
using Player.CourseModel;
using Player.Panorama;
using Player.Tests.Hub;

namespace Player.Tests.Panorama;

/// <summary>The main scene, and tours written in the test with small pictures of one colour.</summary>
public abstract class TourTest : HubTest
{
    protected static readonly string Folder = "tours";

    protected static PanoSourcePlayer Player => PanoSourcePlayer.Instance!;

    protected static Head Head => CtrllerManager.instance!.myCtrller!.head!;

    protected static string Place => Path.Combine(Folders.Persistent, Folder);

    /// <summary>What the learner sees of the panorama, whatever its colour.</summary>
    protected static bool IsSeen => Player.curPanoNode is not null && Player.panoScreen.Active && !Player.fadeScreen.Active;

    /// <summary>Writes a tour and its pictures, which are the nodes' addresses that end in ".png".</summary>
    protected static QVSrcCell Tour(string name, string json, params string[] pictures)
    {
        Disk.Write(Path.Combine(Place, name + ".pano"), json.Replace('\'', '"'));
        foreach (var picture in pictures)
            Disk.Write(Path.Combine(Place, name + "_PanoSrc", picture), new Picture(64, 32, [.. Enumerable.Repeat((byte)(40 + picture.Length), 64 * 32 * 4)]).EncodePng());
        return Entry($"""<src name="{name}" url="{Path.Combine(Place, name + ".pano")}"/>""");
    }

    /// <summary>Opens a tour, and waits until its first picture is seen.</summary>
    protected static void Enter(QVSrcCell tour)
    {
        Show(tour);
        Until(() => IsSeen);
    }
}
