using System.Reflection;
using Engine.Base;
using Engine.Hosting;
using Engine.Tests;
using Player.Core;

namespace Player.Tests;

/// <summary>A test of the application: a fresh learner, nobody signed in, no launch arguments. The sample content is his own.</summary>
public abstract class PlayerTest : EngineTest
{
    protected PlayerTest()
    {
        Launch.Current.AuthorsFolder = Path.Combine(StationTest.ContentFolder, "own");
        // Saved reports and the like would open windows of the machine that runs the tests.
        Launcher.Opener = static _ => { };
    }

    /// <summary>Somebody sets the machine's clock, forwards or back.</summary>
    protected static void SetClock(double hours)
    {
        var start = typeof(Time).GetField("drivenStart", BindingFlags.NonPublic | BindingFlags.Static)!;
        start.SetValue(null, ((DateTimeOffset)start.GetValue(null)!).AddHours(hours));
    }
}
