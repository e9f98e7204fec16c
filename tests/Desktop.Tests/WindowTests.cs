/*
 * Opens and closes fifty windows in one process, each a pixel wider than the last, and watches
 * size and thread count.
 */
using System.Diagnostics;
using Engine.Base;
using Engine.Hosting;

[assembly: Xunit.v3.Parallelization(Mode = Xunit.Sdk.ParallelMode.None)]

namespace Desktop.Tests;

public class WindowTests
{
    [Fact]
    public void AWindowCanBeOpenedAndClosedManyTimes()
    {
        var threads = 0;
        for (var i = 0; i < 50; i++)
        {
            using var window = Window.Open("test", 320 + i, 200);
            App.Start(new() { Window = window });
            Assert.Equal((320 + i, 200), (Screen.Width, Screen.Height));
            App.Frame();
            App.Stop();
            window.Dispose();
            // The count after the sixth window is the mark; later ones must stay less than ten
            // above it.
            var now = Process.GetCurrentProcess().Threads.Count;
            if (i == 5) threads = now;
            if (i > 5) Assert.True(now < threads + 10, $"{now} threads after {i} windows");
        }
    }
}
