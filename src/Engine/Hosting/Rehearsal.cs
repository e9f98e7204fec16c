using System.ComponentModel;
using System.Diagnostics;
using System.Numerics;
using System.Reflection;
using Engine.Base;
using Engine.Content.Shapes;
using Engine.Files;
using Engine.Hosting.Sdl;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Hosting;

/// <summary>
/// Where the processor draws, the driver makes a program for each kind of surface when it is first seen, in frames of a tenth
/// of a second, and keeps it for later starts. On a machine that is new to the player, another process has that done in a
/// window that nobody sees, while the learner signs in.
/// </summary>
public static class Rehearsal
{
    /// <summary>What the program is started with to do it.</summary>
    public const string Word = "--rehearse";

    private const int MostFrames = 600;

    /// <summary>Whether it is done on this machine. Beside what the driver keeps: whoever empties one empties both.</summary>
    private static string? Mark => DriverCache.Folder is { } kept ? Path.Combine(kept, Folders.ProductName, "Rehearsed") : null;

    /// <summary>Starts the other process, if this machine has not seen it yet. Asked with an open window.</summary>
    public static void Begin()
    {
        if (!OperatingSystem.IsLinux() || !Card.IsSoftware || Mark is not { } mark || Environment.ProcessPath is not { } program) return;
        var wanted = Card.Programs;
        // A school without a starter for this system calls the runtime with our code.
        string[] words = Path.GetFileName(program) == "dotnet" ? [Assembly.GetEntryAssembly()!.Location, Word] : [Word];
        // Whoever reads along what the player says would wait for the end of both.
        var start = new ProcessStartInfo(program, words) { RedirectStandardOutput = true, RedirectStandardError = true };
        Task.Run(() =>
        {
            try
            {
                if (IsDue(mark, wanted)) Process.Start(start)!.Dispose();
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException or Win32Exception) { Log.Warn($"The first pictures will take longer: {e.Message}"); }
        });
    }

    /// <summary>
    /// Notes that it begins. One that did not come to its end, as when the machine was switched off, is begun once more, but no
    /// third time: something may end each of them.
    /// </summary>
    internal static bool IsDue(string mark, string wanted)
    {
        const string begun = " begun";
        var noted = File.Exists(mark) ? File.ReadAllText(mark) : "";
        if (noted == wanted) return false;
        Directory.CreateDirectory(Path.GetDirectoryName(mark)!);
        File.WriteAllText(mark, noted == wanted + begun ? wanted : wanted + begun);
        return true;
    }

    /// <summary>What that process does. Nobody waits for it, so nobody is told when it cannot.</summary>
    public static void Run()
    {
        Log.ToConsole = false;
        try
        {
            Process.GetCurrentProcess().PriorityClass = ProcessPriorityClass.Idle;
            // Where memory runs out the system ends the largest program, which is the learner's own.
            File.WriteAllText("/proc/self/oom_score_adj", "1000");
            using var window = Window.Open("", 640, 360, isHidden: true);
            // Who is impatient at the first start has soon started two players.
            using var held = Mark is { } mark ? HeldPlace.Take(mark) : null;
            if (held is null) return;
            App.Start(new() { Window = window, DrivenClock = true });
            Show();
            File.WriteAllText(held.Path, Card.Programs);
            App.Stop();
        }
        catch (Exception) { /* The display may be gone by now, or the disk full: the first pictures only take longer. */ }
    }

    /// <summary>
    /// What lies over a scene comes first, since the sign-in ends with it; then one of each kind of surface, quickly and with
    /// smooth edges, a line around something, a fade, and a picture of it all.
    /// </summary>
    internal static void Show()
    {
        var pages = new QuadBatch();
        for (var i = 0; i < 8; i++) pages.Add(new(new(new Picture(3 + (i & 1), 3 + (i >> 1 & 1))) { Smaller = i < 4 }, new(0, 0, 8, 8)));
        pages.Show();
        App.Frame(1 / 60.0);
        pages.Hide();
        var camera = new SceneObject("Camera").Add<Camera>();
        new SceneObject("Sun") { LocalEuler = new(50, 30, 0) }.Add<Light>();
        var surfaces = Surfaces().ToArray();
        var side = (int)MathF.Ceiling(MathF.Sqrt(surfaces.Length));
        for (var i = 0; i < surfaces.Length; i++)
        {
            var place = new Vector2(i % side, i / side) * (3f / side) - new Vector2(1.4f);
            new SceneObject("Surface") { Position = new(place, 4) }.Add<MeshRenderer>(shown => (shown.Mesh, shown.SharedMaterial) = (Shape.Box(new(0.3f)), surfaces[i]));
        }
        World.First<MeshRenderer>()!.Owner.Add<Outline>();
        App.Frame(1 / 60.0);
        Graphics.Fade(new(default, new(64, 64, 0)), 0.1f);
        camera.Owner.Position = new(0.1f, 0, 0);
        App.Frame(1 / 60.0);
        Finish();
        Graphics.CaptureScene(64);
        // Few lessons have people.
        for (var i = 0; i < 5; i++)
        {
            var person = new SceneObject("Person") { Position = new(-2, 0.6f * i - 1.4f, 4) };
            person.Add<SkinnedMeshRenderer>(shown => (shown.Mesh, shown.SharedMaterial, shown.Bones) = (Skin(), surfaces[i], [person]));
        }
        App.Frame(1 / 60.0);
        Finish();

        static void Finish()
        {
            for (var i = 0; i < MostFrames && !Graphics.IsFinished; i++) App.Frame(1 / 60.0);
        }
    }

    /// <summary>What people have, whose corners follow bones.</summary>
    internal static Mesh Skin()
    {
        var box = Shape.Box(new(0.3f));
        return new("Skin", box.Positions, box.Indices)
        {
            Normals = box.Normals,
            Uvs = box.Uvs,
            BoneIndices = new Vector4[box.Positions.Length],
            BoneWeights = [.. box.Positions.Select(static _ => Vector4.UnitX)],
        };
    }

    /// <summary>What lessons are made of. Drivers tell pictures apart by whether their sides are powers of two.</summary>
    private static IEnumerable<Material> Surfaces()
    {
        Texture odd = new(new Picture(3, 3)), wide = new(new Picture(4, 3)), tall = new(new Picture(3, 4)), even = new(new Picture(4, 4)), tiled = new(new Picture(4, 4)) { Repeat = true };
        foreach (var picture in (Texture?[])[null, odd, wide, tall, even]) yield return new() { MainTexture = picture };
        foreach (var picture in (Texture?[])[null, odd, wide, even, tiled]) yield return new() { MainTexture = picture, Transparent = true };
        foreach (var picture in (Texture[])[odd, wide, even]) yield return Glowing(picture);
        var (clear, lamp, behind) = (Glowing(even), new Material { Emission = Color.White }, new Material());
        clear.Transparent = true;
        behind.SetInt("_ZWrite", 0);
        yield return clear;
        yield return lamp;
        yield return behind;

        static Material Glowing(Texture picture)
        {
            var material = new Material { MainTexture = picture };
            material.SetTexture("_EmissionMap", picture);
            return material;
        }
    }
}
