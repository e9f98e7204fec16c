using System.Buffers.Binary;
using System.Diagnostics;
using System.Runtime.InteropServices;
using Engine.Files;
using Player.Core;

namespace Desktop.Tests;

/// <summary>A screen that nobody sees, with a window manager and somebody who moves mouse and keys.</summary>
internal sealed class VirtualDisplay : IDisposable
{
    private readonly DirectoryInfo memory = Directory.CreateTempSubdirectory("screen");
    private readonly Process server, manager;
    private readonly string name;
    private readonly int width;

    private VirtualDisplay(int width, int height, string[] options)
    {
        this.width = width;
        server = Start("Xvfb", "", ["-displayfd", "1", "-screen", "0", $"{width}x{height}x24", "-fbdir", memory.FullName, .. options]);
        name = ":" + server.StandardOutput.ReadLine();
        manager = Start("openbox", name);
    }

    /// <summary>Skips the test on a machine without what it takes.</summary>
    /// <param name="options">More for the server that plays the screen.</param>
    public static VirtualDisplay Open(int width, int height, params string[] options)
    {
        string[] needed = ["Xvfb", "openbox", "xdotool"];
        var folders = (Environment.GetEnvironmentVariable("PATH") ?? "").Split(Path.PathSeparator);
        var missing = needed.Where(program => !folders.Any(folder => File.Exists(Path.Combine(folder, program))));
        Assert.SkipWhen(missing.Any(), $"This machine has no {string.Join(", no ", missing)}");
        return new(width, height, options);
    }

    /// <summary>Starts the built program on this screen, its output to be read.</summary>
    public Process StartProgram(params string[] arguments) => StartAsAuthor(name, arguments);

    /// <summary>The same for a learner whose files lie in a folder of their own.</summary>
    public Process StartProgramFor(string home, params string[] arguments) => Start("env", name, ["XDG_CONFIG_HOME=" + home, "XDG_DATA_HOME=" + home, Path.Combine(AppContext.BaseDirectory, "Desktop"), .. arguments]);

    /// <summary>Has xdotool do what its arguments say, in the order given.</summary>
    public void Do(string arguments)
    {
        string wrong;
        do
        {
            using var hands = Start("xdotool", name, arguments.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries));
            var told = hands.StandardError.ReadToEndAsync();
            Assert.True(hands.WaitForExit(60_000), $"xdotool {arguments} does not end");
            wrong = hands.ExitCode == 0 ? "" : told.Result;
        }
        // A search ends like this, before anything is done, when some window closes while it walks through all of them.
        while (wrong.Contains("BadWindow"));
        Assert.Equal("", wrong);
    }

    /// <summary>Waits until a colour, written as 0xRRGGBB, is seen somewhere on the screen.</summary>
    /// <param name="wide">How many pixels of it stand in a row; a button has more than a scale or a line.</param>
    /// <param name="tall">How many such rows lie on each other: a button is filled, and the edge of what glows is not.</param>
    public void WaitFor(int color, int wide = 1, int tall = 1) => Wait(color, shown: true, wide, tall);

    /// <summary>Waits until a colour is seen nowhere any more.</summary>
    public void WaitForNo(int color) => Wait(color, shown: false);

    /// <summary>Waits until the screen has stood still for two seconds, however slow the machine is.</summary>
    /// <param name="columns">How many from the left count; all if not said.</param>
    public void WaitForRest(int columns = int.MaxValue)
    {
        for (var begun = Environment.TickCount64; ;)
        {
            var before = Pixels().ToArray();
            Thread.Sleep(2000);
            if (Same(before, Pixels(), Math.Min(columns, width))) return;
            Assert.True(Environment.TickCount64 - begun < 60_000, "The screen does not come to rest");
        }
    }

    private bool Same(ReadOnlySpan<int> one, ReadOnlySpan<int> other, int columns)
    {
        for (var row = 0; row + width <= one.Length; row += width)
            if (!one.Slice(row, columns).SequenceEqual(other.Slice(row, columns))) return false;
        return true;
    }

    /// <summary>How many marks of a colour stand side by side in one row of pixels: the most in any row.</summary>
    public int Marks(int color)
    {
        var most = 0;
        var pixels = Pixels();
        for (int i = 1, marks = 0; i < pixels.Length; i++)
        {
            if (i % width == 0) marks = 0;
            if ((pixels[i] & 0xFFFFFF) == color && (pixels[i - 1] & 0xFFFFFF) != color) most = Math.Max(most, ++marks);
        }
        return most;
    }

    /// <summary>Whether a colour is seen in a row of so many pixels, and in so many rows on each other.</summary>
    public bool Shows(int color, int wide, int tall = 1) => Widest(color, tall).Width >= wide;

    /// <summary>Waits until a colour is seen and has come to rest, and clicks into the middle of where it is widest.</summary>
    public void ClickOn(int color, int tall = 1)
    {
        WaitFor(color, tall: tall);
        var (place, before) = (Middle(color, tall), (0, 0));
        for (; place != before; place = Middle(color, tall))
        {
            before = place;
            Thread.Sleep(500);
        }
        Do($"mousemove {place.X} {place.Y} sleep 0.5 click 1");
    }

    /// <summary>
    /// Clicks on what has a colour and is gone once clicked. On a machine busy with its first start the window may still
    /// move under the mouse; whoever sees that nothing happened clicks again.
    /// </summary>
    public void ClickAway(int color, int tall = 1)
    {
        // What takes its place may have a thin mark of the same colour.
        const int thin = 8;
        for (var tries = 0; tries < 2; tries++)
        {
            ClickOn(color, tall);
            for (var begun = Environment.TickCount64; Environment.TickCount64 - begun < 20_000; Thread.Sleep(20))
                if (Widest(color, tall).Width <= thin) return;
        }
        Assert.Fail($"The colour {color:X6} stayed");
    }

    private (int X, int Y) Middle(int color, int tall)
    {
        var (_, x, y) = Widest(color, tall);
        return (x, y);
    }

    /// <summary>The longest row of pixels in a colour, and its middle.</summary>
    private (int Width, int X, int Y) Widest(int color, int tall = 1)
    {
        var (best, x, y) = (0, 0, 0);
        var pixels = Pixels();
        for (int i = 0, run = 0; i < pixels.Length; i++)
        {
            run = (pixels[i] & 0xFFFFFF) == color && i % width > 0 ? run + 1 : 0;
            if (run > best && Lies(pixels, i - run / 2)) (best, x, y) = (run, i % width - run / 2, i / width + tall / 2);
        }
        return (best, x, y);

        bool Lies(ReadOnlySpan<int> all, int from)
        {
            for (var row = 1; row < tall; row++)
                if (from + row * width >= all.Length || (all[from + row * width] & 0xFFFFFF) != color) return false;
            return true;
        }
    }

    private void Wait(int color, bool shown, int wide = 1, int tall = 1)
    {
        for (var begun = Environment.TickCount64; Shows(color, wide, tall) != shown; Thread.Sleep(20))
            Assert.True(Environment.TickCount64 - begun < 60_000, $"The colour {color:X6} {(shown ? "never showed" : "stayed")}");
    }

    public bool Shows(int color)
    {
        foreach (var pixel in Pixels())
            if ((pixel & 0xFFFFFF) == color) return true;
        return false;
    }

    private ReadOnlySpan<int> Pixels()
    {
        var screen = File.ReadAllBytes(Path.Combine(memory.FullName, "Xvfb_screen0"));
        // The size of the header stands at its start, the number of colours of 12 bytes that follow it in its 20th number.
        var start = BinaryPrimitives.ReadInt32BigEndian(screen) + BinaryPrimitives.ReadInt32BigEndian(screen.AsSpan(19 * 4)) * 12;
        return MemoryMarshal.Cast<byte, int>(screen.AsSpan(start));
    }

    public void Dispose()
    {
        foreach (var process in new[] { manager, server })
        {
            process.Kill();
            process.WaitForExit();
            process.Dispose();
        }
        memory.Delete(true);
    }

    public static Process Start(string program, string display, params string[] arguments)
    {
        // Nobody calls it from where it lies.
        var start = new ProcessStartInfo(program, arguments) { RedirectStandardOutput = true, RedirectStandardError = true, WorkingDirectory = Path.GetTempPath() };
        start.Environment["DISPLAY"] = display;
        start.Environment["SDL_VIDEODRIVER"] = display == "" ? "offscreen" : "x11";
        start.Environment["SDL_AUDIODRIVER"] = "dummy";
        return Process.Start(start)!;
    }

    /// <summary>Starts the built program without any screen.</summary>
    public static Process StartUnseen(params string[] arguments) => StartAsAuthor("", arguments);

    /// <summary>Whoever has made a folder has said so before.</summary>
    private static Process StartAsAuthor(string display, string[] arguments)
    {
        foreach (var folder in arguments.Where(Directory.Exists)) Authorship.Keep(folder, isAuthor: true);
        Preferences.Save();
        return Start(Path.Combine(AppContext.BaseDirectory, "Desktop"), display, arguments);
    }
}
