/*
 * Counts graphics-card textures to show which closed bundles ResManager lets go and which it keeps
 * for another opening. Laboratory packs a bundle with one textured wall, OpenAndClose loads copies
 * of it and destroys them, and Textures forces garbage collection before it reads the count.
 * ResManager.RoomForClosed is static, so the tests change it freely and Dispose puts the first
 * value back.
 */
using System.Runtime.CompilerServices;
using Engine.Hosting;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;

namespace Player.Tests.Core;

/// <summary>What opened resources leave behind, counted on the graphics card.</summary>
public class ClosedResourcesTests : ContentTest
{
    private readonly Window window = Window.Open("test", 200, 100);
    private readonly long usual = ResManager.RoomForClosed;

    protected override AppOptions Options => base.Options with { Window = window };

    public override void Dispose()
    {
        // The limit outlives this test object; left at 0 or 60_000 it would change what later
        // tests keep.
        ResManager.RoomForClosed = usual;
        base.Dispose();
        window.Dispose();
    }

    private string Laboratory(string name)
    {
        var folder = Directory.CreateDirectory(Path.Combine(Folder, "source", $"{name}[cuss]")).FullName;
        // The picture goes into the source folder before Serve packs that folder; written
        // afterwards it would be missing from the bundle.
        File.WriteAllBytes(Path.Combine(folder, "tile.png"), new Picture(64, 64).EncodePng());
        return Serve(name, "<Asset path=\"Lab.xml\" />",
            ("Lab.xml", $"<Object name=\"{name}\"> <Object name=\"Wall\"> <MeshRenderer mesh=\"box\" material=\"tile\" /> </Object> </Object>"),
            ("materials/tile.xml", "<Material texture=\"tile.png\" />"));
    }

    /// <summary>
    /// Inlined into the caller, the list of copies could stay reachable from its frame, and the
    /// collector would then count textures that are already let go.
    /// </summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private static void OpenAndClose(string address, int copies = 1)
    {
        var made = new List<SceneObject>();
        for (var i = 0; i < copies; i++) Loader.LoadBundleObjFromStreamingAssetsPath(address, copy => made.Add(copy!));
        Until(() => made.Count == copies);
        Frames(2);
        foreach (var copy in made)
        {
            Assert.True(Loader.dicAssetInfo[address].IsLoaded, "a living copy needs its template");
            copy.Destroy();
            Frames();
        }
    }

    /// <param name="wanted">On a busy machine the collector needs longer until there are no more.</param>
    private static int Textures(int wanted = int.MaxValue)
    {
        // Makes at least three passes, then goes on while the count exceeds wanted, up to 100.
        // With the default of int.MaxValue it stops after three.
        for (var i = 0; i < 3 || Graphics.TextureCount > wanted && i < 100; i++)
        {
            GC.Collect();
            GC.WaitForPendingFinalizers();
            Frames();
            // Another thread may still hold the last one.
            if (i >= 3) Thread.Sleep(20);
        }
        return Graphics.TextureCount;
    }

    [Fact]
    public void OfTenLaboratoriesOnlyThoseStayForWhichThereIsRoom()
    {
        OpenAndClose(Laboratory("Warm"));
        ResManager.RoomForClosed = 0;
        OpenAndClose(Laboratory("Warmer"), copies: 2);
        // The baseline is taken with no room left, after Warmer was opened as two copies that
        // shared one template.
        var before = Textures();
        var all = Enumerable.Range(0, 10).Select(number => Laboratory($"Lab{number}")).ToList();
        foreach (var address in all) OpenAndClose(address);
        // The collector may still see one that was just let go.
        Assert.InRange(Textures(before + 1), before - 1, before + 1);

        ResManager.RoomForClosed = 60_000;
        foreach (var address in all) OpenAndClose(address);
        // Two laboratories fit into 60_000, and one more is allowed for a late collector, hence
        // before + 3.
        Assert.InRange(Textures(before + 3), before + 1, before + 3);
        Assert.Equal(all[8..], all.Where(address => Loader.dicAssetInfo[address].IsLoaded));
        // Opened once in each round: the count of requests goes on although the template was
        // unloaded in between.
        Assert.Equal(2, Loader.dicAssetInfo[all[0]].RefCount);
    }

    [Fact]
    public void AClosedResourceOpensFromItsTemplateWhileItsFileIsTheSame()
    {
        var address = Laboratory("Lab");
        OpenAndClose(address);
        var template = Loader.dicAssetInfo[address]._Object;
        OpenAndClose(address);
        Assert.Same(template, Loader.dicAssetInfo[address]._Object);
        // Packing under the same name gives the same address with another file behind it, so the
        // kept template may no longer be used.
        Serve("Lab", "<Asset path=\"Lab.xml\" />", ("Lab.xml", "<Object name=\"A newer one\" />"));
        OpenAndClose(address);
        Assert.Equal("A newer one", Loader.dicAssetInfo[address]._Object!.Name);
    }
}
