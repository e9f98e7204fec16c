/*
 * Measures three tools of a teacher: drawing across the whole screen, sending messages to 64
 * connected machines, and taking a large folder into a course. Each runs in its own call of
 * Measure.InEngine and plays the user through scripted input, a scripted file dialog or real
 * sockets on the loopback. Painting and broadcasting also check their outcome and throw, so that a
 * run in which nothing happened cannot pass for a fast one.
 */
using System.Buffers.Binary;
using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using Engine.Base;
using Engine.Content;
using Engine.Files;
using Engine.Input;
using Engine.Scenes;
using Player.Core;
using Player.Courses;
using Player.Lan;
using Player.Shell;

namespace Bench;

/// <summary>What a teacher uses: the pen, the link to the machines of a room, and the editor of courses.</summary>
internal static class ClassroomBench
{
    private const int Machines = 64, Messages = 100, Strokes = 50, Subjects = 1000;

    public static void Run()
    {
        Measure.InEngine(Paint);
        Measure.InEngine(Broadcast);
        Measure.InEngine(ImportCourse, driven: false);
    }

    private static void ImportCourse()
    {
        var material = Path.Combine(Folders.Persistent, "material");
        // Makes 10 folders of 100 subjects with 10 files each, 10,000 files in all. Subject 237
        // lies in 2/237.
        for (var subject = 0; subject < Subjects; subject++)
            for (var file = 0; file < 10; file++) Disk.Write(Path.Combine(material, $"{subject / 100}/{subject}/{file}.png"), "x");
        var page = SceneLoad.Start(Store.Source, "gallery/player/editors.xml");
        while (!page.IsDone) Measure.Frame();
        Measure.Frame();
        var editor = CourseEdittingWindow.Instance!;
        // The dialog is scripted with the folder of the new course first and the material second,
        // matching the calls of NewCourse and ImportCourse below.
        FileDialog.Driver = new ScriptedFileDialog(Path.Combine(Folders.Persistent, "new"), material);
        editor.NewCourse();
        while (editor.nameField.Text != "未命名课程") Measure.Frame();
        editor.ImportCourse();
        var longest = 0.0;
        // The import runs on over many frames. It counts as done when all 10 chapters, one for
        // each 100 subjects, are there and the waiting tip has stopped; either alone could come
        // too early.
        while (editor.curCourse!.chapters.Count < 10 || TipsWinManager.Instance!.dyEllipsis)
        {
            var begun = Stopwatch.GetTimestamp();
            Measure.Frame();
            longest = Math.Max(longest, Stopwatch.GetElapsedTime(begun).TotalMilliseconds);
        }
        Measure.Report($"longest frame while a course takes in {Subjects:#,0} subjects", longest, 100, "ms");
        Measure.Report("rows that it shows", editor.listView.GetAllBelow<EditorRow>().Count, 40, "");
    }

    private static void Paint()
    {
        Screen.Resize(1920, 1080);
        Store.Create("MainPainter");
        Measure.Frame();
        MainPainter.Instance!.StartPainter();
        for (var i = 0; i < 60; i++) Measure.Frame();
        var (before, times) = (GC.GetTotalMemory(true), new List<double>());
        for (var stroke = 0; stroke < Strokes; stroke++)
        {
            ScriptedInput.Move(100, 200 + stroke * 15);
            // The pointer gets a frame at its new place before it is pressed, so that the stroke
            // begins there and not where the last one ended.
            Measure.Frame();
            ScriptedInput.Press();
            Measure.Frame();
            for (var step = 1; step <= 60; step++)
            {
                // Sixty steps of 28 carry the wave from x = 100 to 1780, so that a stroke crosses
                // most of the screen. Each stroke starts 15 lower than the one before.
                ScriptedInput.Move(100 + step * 28, 200 + stroke * 15 + MathF.Sin(step * 0.3f) * 150);
                var begun = Stopwatch.GetTimestamp();
                Measure.Frame();
                times.Add(Stopwatch.GetElapsedTime(begun).TotalMilliseconds);
            }
            ScriptedInput.Release();
            Measure.Frame();
        }
        if (!MainPainter.Instance.surface.CanUndo) throw new InvalidOperationException("nothing was drawn");
        // The median of 50 × 60 = 3,000 frames. Those of moving, pressing and releasing are not
        // among them.
        Measure.Report("a frame of drawing on 1920 x 1080", times.Order().ElementAt(times.Count / 2), 16, "ms");
        Measure.Report($"memory that {Strokes} strokes across the screen take", (GC.GetTotalMemory(true) - before) / (double)(1 << 20), 500, "MB");
    }

    private static void Broadcast()
    {
        using var free = new TcpListener(IPAddress.Loopback, 0);
        free.Start();
        // Binding to port 0 lets the system pick a free port; the listener is stopped so that the
        // server can take that number.
        var port = ((IPEndPoint)free.LocalEndpoint).Port;
        free.Stop();
        var server = new SceneObject("server").Add<SocketServer>(made => (made.ip, made.serverPort) = ("127.0.0.2", port));
        Measure.Frame();
        server.StartAsServer("", null);
        var clients = Enumerable.Range(0, Machines).Select(_ => new TcpClient("127.0.0.2", port)).ToList();
        while (server.conns.Count(conn => conn.isUse) < Machines) Measure.Frame();
        // The readers work on other threads, because this one has to go on driving the server's
        // frames.
        var reading = clients.Select(client => Task.Run(() => Read(client.GetStream()))).ToArray();
        var watch = Stopwatch.StartNew();
        for (var i = 0; i < Messages; i++)
        {
            server.Broadcast($"News|{i:000}");
            Measure.Frame();
        }
        while (!Task.WhenAll(reading).IsCompleted) Measure.Frame();
        Measure.Report($"{Messages} messages to {Machines} machines of a room", watch.Elapsed.TotalMilliseconds, 1000, "ms");
        // All tasks have ended here, so Result does not block. If a reader failed, its exception
        // comes out at this point.
        if (!reading.All(one => one.Result)) throw new InvalidOperationException("messages came in another order");
        clients.ForEach(client => client.Dispose());
        server.StopServer();
    }

    /// <summary>Whether all came, in their order.</summary>
    private static bool Read(NetworkStream stream)
    {
        // A message is its length in four bytes, lowest first, then that many bytes of UTF-8:
        // News|007 arrives as 8, 0, 0, 0 and eight letters. If the connection ends early,
        // ReadExactly throws.
        Span<byte> head = stackalloc byte[4];
        for (var i = 0; i < Messages; i++)
        {
            stream.ReadExactly(head);
            var text = new byte[BinaryPrimitives.ReadInt32LittleEndian(head)];
            stream.ReadExactly(text);
            if (System.Text.Encoding.UTF8.GetString(text) != $"News|{i:000}") return false;
        }
        return true;
    }
}
