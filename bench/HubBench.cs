/*
 * Looks for objects, textures and routines that stay behind when resources are opened and closed.
 * Run makes 30 entries once and reuses them in every round. Round opens them all through the hub
 * and then closes them one by one, and Counts reads the totals after things have settled. The
 * result is the difference between the counts after two rounds and after ten, so what is filled
 * once and kept does not show.
 */
using Engine.Files;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.Hub;
using Window = Engine.Hosting.Window;

namespace Bench;

/// <summary>A learner who opens 30 resources and closes them all, again and again.</summary>
internal static class HubBench
{
    private const int Entries = 30, Rounds = 10;

    public static void Run()
    {
        using var window = Window.Open("bench", 1280, 720);
        Measure.InEngine(() =>
        {
            BuiltInScenes.AddMain();
            Measure.Frame();
            var entries = Enumerable.Range(0, Entries).Select(Entry).ToArray();
            // Twice: the list of what was opened lately is full only then.
            for (var i = 0; i < 2; i++) Round(entries);
            var first = Counts();
            // Starts at 2, as two rounds are already done: eight more make ten.
            for (var i = 2; i < Rounds; i++) Round(entries);
            var last = Counts();
            Measure.Report("objects left by 30 resources opened and closed ten times", last.Objects - first.Objects, 0, "");
            Measure.Report("textures left by them", last.Textures - first.Textures, 0, "");
            Measure.Report("routines left by them", last.Routines - first.Routines, 0, "");
        }, window);
    }

    /// <summary>
    /// The frames let delayed removal finish. Then the collector and the finalizers run, and one
    /// more frame follows them before the totals are read.
    /// </summary>
    private static (int Objects, int Textures, int Routines) Counts()
    {
        for (var i = 0; i < 120; i++) Measure.Frame();
        GC.Collect();
        GC.WaitForPendingFinalizers();
        Measure.Frame();
        return (World.ObjectCount, Graphics.TextureCount, RoutineRunner.Count);
    }

    /// <summary>
    /// Opening is complete only when the entry has loaded and the back button can be used again,
    /// and the next one is not opened before that.
    /// </summary>
    private static void Round(QVSrcCell[] entries)
    {
        var hub = ActiveSrcListManager.Instance!;
        foreach (var entry in entries)
        {
            hub.OpenSrcCell(entry);
            while (!entry.Loaded || !hub.backBtn.Interactable) Measure.Frame();
        }
        while (hub.CurActiveSrcCell is not null)
        {
            hub.ActionOfRemovingCurFocusSrcCell();
            Measure.Frame();
        }
    }

    /// <summary>By turns a text, a picture and a model.</summary>
    private static QVSrcCell Entry(int number)
    {
        // The switch binds tighter than the plus, so number 4 gives "4.png" and number 5 gives
        // "5[cuso]", which is a folder with a bundle of its own.
        var path = Path.Combine(Folders.Persistent, $"{number}" + (number % 3) switch { 0 => ".txt", 1 => ".png", _ => "[cuso]" });
        if (number % 3 == 0) Disk.Write(path, "正文");
        else if (number % 3 == 1) Disk.Write(path, new Picture(64, 64).EncodePng());
        else
        {
            Disk.Write(path + "/bundle.xml", """<Bundle> <Asset path="a.xml" /> </Bundle>""");
            Disk.Write(path + "/a.xml", """<Object name="Model"> <CustomObjSrc /> <MeshRenderer mesh="box 1" material="steel" /> </Object>""");
        }
        return CourseSrcUtility.MakeSrcCell(Xml.Parse($"""<src name="{number}" url="{path}"/>""").DocumentElement!, "");
    }
}
