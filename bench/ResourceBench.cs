/*
 * Opens and closes 200 resources through the hub and compares memory and textures after all of
 * them with those after the first ten, so that whatever is left behind shows as a ratio above 1.
 * OpenAndClose runs frames until each stage is over, and Counts lets the engine settle and
 * collects garbage before it reads.
 */
using System.Runtime.Loader;
using Engine.Rendering;
using Player.Core;
using Player.Hub;
using Window = Engine.Hosting.Window;

namespace Bench;

/// <summary>A school day: 200 resources opened and closed, one of them with a program of its own.</summary>
internal static class ResourceBench
{
    private const int First = 10, All = 200;

    private static readonly string[] Kinds = ["ph-meter[cuso]", "microscope[iani]", "pump[sani]", "boiler[iani]", "bolt[cuso]", "practice[cuss]"];

    public static void Run()
    {
        using var window = Window.Open("bench", 160, 90);
        Measure.InEngine(() =>
        {
            BuiltInScenes.AddMain();
            Measure.Frame();
            // Ten is more than the six kinds, so each has been opened once and what is kept from a
            // first use is already in the base figure.
            for (var i = 0; i < First; i++) OpenAndClose(i);
            var first = Counts();
            for (var i = First; i < All; i++) OpenAndClose(i);
            var last = Counts();
            Measure.Report("memory after 200 resources, against that after ten", last.Bytes / (double)first.Bytes, 1.1, "");
            Measure.Report("textures after 200 resources, against those after ten", last.Textures / (double)first.Textures, 1.1, "");
            Measure.Report("programs of closed resources that are still loaded", last.Programs, 0, "");
        }, window);
    }

    private static void OpenAndClose(int number)
    {
        var hub = ActiveSrcListManager.Instance!;
        // The kinds come round in turn: number 7 opens index 1.
        hub.LoadSrcByUrlName(Path.Combine(BundleBench.Root(), "content", Kinds[number % Kinds.Length]), "", "", null, null);
        while (!hub.CurActiveSrcCell!.Loaded || !hub.backBtn.Interactable) Measure.Frame();
        for (var i = 0; i < 10; i++) Measure.Frame();
        hub.ActionOfRemovingCurFocusSrcCell();
        while (ResManager.Instance.IsChangingScene) Measure.Frame();
        Measure.Frame();
    }

    private static (long Bytes, int Textures, int Programs) Counts()
    {
        for (var i = 0; i < 120; i++) Measure.Frame();
        // An object with a finalizer needs one collection to be found and a later one to be freed,
        // hence several rounds.
        for (var i = 0; i < 5; i++)
        {
            GC.Collect();
            GC.WaitForPendingFinalizers();
            Measure.Frame();
        }
        // An unloaded context stays in this list until it is collected, so those still counted are
        // held by something.
        return (GC.GetTotalMemory(true), Graphics.TextureCount, AssemblyLoadContext.All.Count(context => context.Name == "Dll"));
    }
}
