using Engine.Base;
using Engine.Hosting;

[assembly: Xunit.v3.Parallelization(Mode = Xunit.Sdk.ParallelMode.None)]

namespace Engine.Tests;

/// <summary>A test that runs the real frame loop without a window, with a clock of its own and the log at hand.</summary>
public abstract class EngineTest : IDisposable
{
    private static EngineTest? running;
    private readonly Lock keeping = new();

    /// <summary>Another list with each line: other threads log while a test reads.</summary>
    protected List<LogEntry> LogLines { get; private set; } = [];

    /// <summary>The home of a learner who was never here before; gone after the test.</summary>
    protected readonly string LearnerFolder = Path.Combine(Path.GetTempPath(), Path.GetRandomFileName());

    protected EngineTest()
    {
        running = this;
        Log.ToConsole = false;
        Log.Written += Keep;
        App.Start(Options with { LearnerFolder = LearnerFolder });
    }

    protected virtual AppOptions Options => new() { DrivenClock = true };

    /// <summary>Runs frames of a sixtieth of a second.</summary>
    protected static void Frames(int count = 1)
    {
        for (var i = 0; i < count; i++) App.Frame(1 / 60.0);
    }

    /// <summary>Runs frames until the time has passed.</summary>
    protected static void Seconds(double seconds) => Frames((int)Math.Ceiling(seconds * 60 - 1e-9));

    /// <summary>Runs frames until work of other threads has had its effect; fails when that never comes.</summary>
    protected static void Until(Func<bool> condition)
    {
        for (var begun = Environment.TickCount64; !condition(); Thread.Sleep(1))
        {
            if (Environment.TickCount64 - begun >= 60_000) Assert.Fail("What was waited for never came. The log ends with:\n" + running!.LastLines());
            Frames();
        }
    }

    /// <summary>Has all go that nobody holds any more.</summary>
    protected static void Collect()
    {
        GC.Collect();
        GC.WaitForPendingFinalizers();
        GC.Collect();
    }

    protected IEnumerable<string> Errors => LogLines.Where(line => line.Level == LogLevel.Error).Select(line => line.Text);

    public virtual void Dispose()
    {
        App.Stop();
        Log.Written -= Keep;
        for (var tries = 0; Directory.Exists(LearnerFolder); tries++)
        {
            // A download that was cut off may just be clearing up after itself.
            try { Directory.Delete(LearnerFolder, recursive: true); }
            catch (IOException) when (tries < 100) { Thread.Sleep(10); }
        }
        GC.SuppressFinalize(this);
    }

    private string LastLines()
    {
        return string.Join('\n', LogLines.TakeLast(25).Select(line => "  " + (line.Text.Length > 200 ? line.Text[..200] : line.Text)));
    }

    private void Keep(LogEntry entry)
    {
        lock (keeping) LogLines = [.. LogLines, entry];
    }
}
