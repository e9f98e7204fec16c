using System.Globalization;
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Text;
using Engine.Tests.Devices.OpenXr;

/// <summary>
/// Plays a headset by a text file, for trying a lesson by hand on a machine without one:
///   dotnet publish scripts/headset -o /tmp/headset
///   echo '{"runtime":{"library_path":"/tmp/headset/Headset.so"}}' >/tmp/headset/headset.json
///   XR_RUNTIME_JSON=/tmp/headset/headset.json HEADSET_SCRIPT=/tmp/headset/script.txt ./play "content/titration[iani]" --rig PicoVR
/// The file is read again whenever it changes. Places are metres to the right, up and ahead from where the learner began, turns
/// are degrees to the right, up and clockwise:
///   head 0 1.7 0  0 0 0
///   right 0.2 1.2 0.4  10 -5 0
///   left off
///   right at 320 250           (held before the left eye, pointing at this pixel of its picture)
///   press right trigger/value
///   recentre                   (each time the file is read)
///   wearing Worn               (or TakenOff, BehindOtherProgram, BehindMenu, Ended)
///   profile htc/vive_controller
///   crash                      (until the line is gone)
///   hang xrEndFrame            (the same: this call answers nobody)
///   see /tmp/headset/eye       (writes eye0.ppm and eye1.ppm)
/// </summary>
internal static class TextScript
{
    private static readonly string File = Environment.GetEnvironmentVariable("HEADSET_SCRIPT") ?? "headset.txt";
    private static DateTime read;
    private static string? wanted;
    private static int told;

#pragma warning disable CA2255 // a library that a stranger loads has no other beginning
    [ModuleInitializer]
    internal static void Begin()
    {
        ScriptedHeadset.Reset();
        (ScriptedHeadset.Size, ScriptedHeadset.Milliseconds) = (600, 11);
        ScriptedHeadset.FrameEnded = WritePictures;
        new Thread(Follow) { IsBackground = true }.Start();
    }
#pragma warning restore CA2255

    private static void Follow()
    {
        for (; ; Thread.Sleep(50))
        {
            for (; told < ScriptedHeadset.Faults.Count; told++) Console.Error.WriteLine($"headset: {ScriptedHeadset.Faults[told]}");
            var written = System.IO.File.GetLastWriteTimeUtc(File);
            if (written == read || !System.IO.File.Exists(File)) continue;
            read = written;
            ScriptedHeadset.Pressed.Clear();
            ScriptedHeadset.HangsIn = "";
            ScriptedHeadset.Restart();
            foreach (var line in System.IO.File.ReadAllLines(File))
            {
                try { Do(line.Split(' ', StringSplitOptions.RemoveEmptyEntries)); }
                catch (Exception e) when (e is FormatException or ArgumentException or IndexOutOfRangeException) { Console.Error.WriteLine($"headset: \"{line}\": {e.Message}"); }
            }
        }
    }

    private static void Do(string[] words)
    {
        switch (words.FirstOrDefault())
        {
            case "head": ScriptedHeadset.Head = Place(words); break;
            case "left" or "right": ScriptedHeadset.Hands[words[0] == "right" ? 1 : 0] = words[1] switch { "off" => null, "at" => PointingAt(Number(words[2]), Number(words[3])), _ => Place(words) }; break;
            case "press": ScriptedHeadset.Pressed[$"/user/hand/{words[1]}/input/{words[2]}"] = 1; break;
            case "wearing": ScriptedHeadset.Wearing = Enum.Parse<Wearing>(words[1]); break;
            case "profile": ScriptedHeadset.Profile = words[1]; break;
            case "crash": ScriptedHeadset.Crash(); break;
            case "hang": ScriptedHeadset.HangsIn = words[1]; break;
            case "recentre": ScriptedHeadset.Recentre(); break;
            case "see": wanted = words[1]; break;
        }
    }

    private static float Number(string word) => float.Parse(word, CultureInfo.InvariantCulture);

    private static ScriptedHeadset.Place PointingAt(float x, float y)
    {
        var (at, field) = ScriptedHeadset.Eyes[0];
        var (left, right, up, down) = (MathF.Tan(field.Left), MathF.Tan(field.Right), MathF.Tan(field.Up), MathF.Tan(field.Down));
        var (across, above) = (left + (right - left) * x / ScriptedHeadset.Size, up + (down - up) * y / ScriptedHeadset.Size);
        var turn = Quaternion.CreateFromYawPitchRoll(-MathF.Atan(across), MathF.Atan(above / MathF.Sqrt(1 + across * across)), 0);
        return ScriptedHeadset.Head * new ScriptedHeadset.Place(at, turn);
    }

    private static ScriptedHeadset.Place Place(string[] words)
    {
        var n = words[1..].Select(Number).Concat(new float[3]).Take(6).ToArray();
        return new(new(n[0], n[1], -n[2]), Quaternion.CreateFromYawPitchRoll(-float.DegreesToRadians(n[3]), float.DegreesToRadians(n[4]), -float.DegreesToRadians(n[5])));
    }

    /// <summary>On the thread that draws.</summary>
    private static void WritePictures()
    {
        if (Interlocked.Exchange(ref wanted, null) is not { } name || ScriptedHeadset.Pictures == 0) return;
        for (var eye = 0; eye < 2; eye++)
        {
            var (seen, size) = (ScriptedHeadset.See(eye), ScriptedHeadset.Size);
            using var file = System.IO.File.Create($"{name}{eye}.ppm");
            file.Write(Encoding.ASCII.GetBytes($"P6 {size} {size} 255\n"));
            for (var row = size - 1; row >= 0; row--)
                for (var x = 0; x < size; x++) file.Write(seen, (row * size + x) * 4, 3);
        }
    }
}
