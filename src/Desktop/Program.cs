using System.Globalization;
using Engine.Hosting;

namespace Desktop;

internal static class Program
{
    private static int Main(string[] args)
    {
        var seconds = double.Parse(After("--seconds") ?? "Infinity", CultureInfo.InvariantCulture);
        try
        {
            using var window = Window.Open("虚拟仿真资源平台", 1600, 900);
            App.Start(new() { Window = window });
            while (!App.QuitRequested && Time.Real < seconds) App.Frame();
            App.Stop();
            return 0;
        }
        catch (PlatformNotSupportedException e)
        {
            Console.Error.WriteLine(e.Message);
            return 1;
        }

        string? After(string option) => Array.IndexOf(args, option) is >= 0 and var at && at + 1 < args.Length ? args[at + 1] : null;
    }
}
