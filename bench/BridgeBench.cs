using Engine.Scenes;
using Player.Bridge;

namespace Bench;

/// <summary>What it costs that a value finds its way by the name of a method.</summary>
internal static class BridgeBench
{
    private const int Hops = 1000;

    private sealed class Sender : FarWeaveBase
    {
        public SceneEvent driven = new();
        private bool flag;

        public void Send(string text) => DriveEventWithString(driven, text, ref flag);

        public void Send(bool value) => DriveEventWithBool(driven, value, ref flag);
    }

    private sealed class TextShower : DisplayBase
    {
        public string shown = "";

        public void Show(string text)
        {
            startingEvent.Invoke();
            shown = text;
            endedEvent.Invoke();
        }
    }

    public static void Run() => Measure.InEngine(() =>
    {
        var (text, lamp) = (new SceneObject("text").Add<TextShower>(), new SceneObject("lamp").Add<DispBoolToEvent>());
        var (toText, toLamp) = (new SceneObject().Add<Sender>(), new SceneObject().Add<Sender>());
        toText.driven.Wire(new(text, "Show"));
        toLamp.driven.Wire(new(lamp, "Show"));
        Report("a text that hops, in direct calls", () => text.Show("x"), () => toText.Send("x"));
        Report("a bool that hops, in direct calls", () => lamp.Show(true), () => toLamp.Send(true));
    });

    private static void Report(string name, Action direct, Action hop) => Measure.Report(name, Time(hop) / Time(direct), 10, "times");

    private static double Time(Action action) => Measure.Time(() =>
    {
        for (var i = 0; i < Hops; i++) action();
    }, 300);
}
