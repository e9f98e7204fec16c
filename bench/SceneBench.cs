/*
 * Measures three costs of a scene, each in an engine run of its own: objects that do nothing,
 * running tweens, and wired events. Where an action is timed, the objects it needs are made
 * beforehand, so that only the frames or calls count.
 */
using Engine.Animation;
using Engine.Animation.Tweens;
using Engine.Scenes;

namespace Bench;

internal static class SceneBench
{
    private sealed class Idle : Component;

    private sealed class Counter : Component
    {
        public int Count;
        public void Add(int value) => Count += value;
    }

    public static void Run()
    {
        Measure.InEngine(() =>
        {
            // The empty frame is timed before the objects exist and subtracted below, so that only
            // what they add is reported.
            var empty = Measure.Time(Measure.Frame, 2000);
            for (var i = 0; i < 10_000; i++) new SceneObject("idle").Add<Idle>();
            Measure.Report("10,000 idle objects, a frame", Measure.Time(Measure.Frame, 2000) - empty, 0.1, "ms");
            Measure.Report("allocated in an idle frame", Measure.Allocated(Measure.Frame, 1000), 0, "bytes");
        });
        Measure.InEngine(() =>
        {
            var objects = new SceneObject[10_000];
            for (var i = 0; i < objects.Length; i++) objects[i] = new("moving");
            Measure.Frame();
            foreach (var moving in objects) Tween.To(moving, Animatable.LocalPosition, new System.Numerics.Vector3(1, 2, 3), 1000);
            Measure.Report("10,000 tweens, a frame", Measure.Time(Measure.Frame, 200), 0.5, "ms");
        });
        Measure.InEngine(() =>
        {
            var counter = new SceneObject("counter").Add<Counter>();
            var plain = new SceneEvent();
            // The plain event carries the fixed argument 1, while the typed one hands its own
            // value on to Add.
            plain.Wire(new(counter, nameof(Counter.Add), 1));
            var typed = new SceneEvent<int>();
            typed.Wire(new(counter, nameof(Counter.Add), passValue: true));
            void Call()
            {
                // 500 rounds of two events make the 1,000 calls; one Call adds 500 + 124,750 =
                // 125,250 to Count.
                for (var i = 0; i < 500; i++)
                {
                    plain.Invoke();
                    typed.Invoke(i);
                }
            }
            Measure.Report("1,000 scene-event calls", Measure.Time(Call, 500), 0.1, "ms");
            Measure.Report("allocated by 1,000 scene-event calls", Measure.Allocated(Call, 100), 0, "bytes");
        });
    }
}
