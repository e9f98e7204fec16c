using System.Diagnostics;
using System.Numerics;
using Engine.Content;
using Engine.Content.Shapes;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using LocalServer;
using Player.AI;
using Player.Chat;
using Window = Engine.Hosting.Window;

namespace Bench;

/// <summary>Long answers, and long conversations.</summary>
internal static class ChatBench
{
    private const int Pairs = 200;

    public static void Run()
    {
        using var service = new ModelService { PieceLength = 20, Pause = () => Task.CompletedTask };
        // Twenty letters of an answer travel in 150 of the reply.
        var text = string.Concat(Enumerable.Repeat("滴定终点是指示剂变色的一点。", 10_000));
        service.Knowledge.Add("short", text[..1_333]);
        service.Knowledge.Add("long", text[..13_333]);
        Measure.InEngine(() =>
        {
            var chat = new SceneObject("chat").Add<FwvQStringToAStringStreamByAli>();
            Measure.Frame();
            chat.SetAuthInfo($$"""{"url":"{{service.Root + ModelService.ChatPath}}","apiKey":"{{ModelService.Key}}","model":"m"}""");
            Reading(chat, "long");
            var (small, large) = (Median(() => Reading(chat, "short")), Median(() => Reading(chat, "long")));
            Measure.Report("one look at 100,000 letters of a reply", large, 5, "ms");
            Measure.Report("reading a reply ten times as long", large / small, 15, "times");
        });
        using var screen = Window.Open("bench", 1280, 720);
        Measure.InEngine(() =>
        {
            Laboratory();
            Store.Create("VeltranoAIAgentWin");
            var window = VeltranoAIAgentWin.Instance!;
            window.OpenWindow();
            window.InitializeViewer();
            window.ShowQuestionAnswerWin();
            for (var i = 0; i < Pairs; i++)
            {
                Add(window, "AIQuestionItem", "什么是滴定终点？");
                Add(window, "AIAnswerItem", text[..120]);
            }
            for (var i = 0; i < 60; i++) Measure.Frame();
            Measure.Report($"scrolling {Pairs} questions with their answers, to a list at rest", Scrolling(window), 1.2, "times");
        }, screen);
    }

    /// <summary>Milliseconds of the longest frame: that in which all of an answer is read at once.</summary>
    private static double Reading(FwvQStringToAStringStreamByAli chat, string question)
    {
        var (ended, longest) = (false, 0.0);
        void End() => ended = true;
        chat.endingEvent.Add(End);
        chat.StartTransData(question);
        while (!ended)
        {
            // All of it has come before the next look.
            Thread.Sleep(20);
            var begun = Stopwatch.GetTimestamp();
            Measure.Frame();
            longest = Math.Max(longest, Stopwatch.GetElapsedTime(begun).TotalMilliseconds);
        }
        chat.endingEvent.Remove(End);
        return longest;
    }

    private static double Median(Func<double> measure) => Enumerable.Range(0, 3).Select(_ => measure()).Order().ElementAt(1);

    private static void Add(VeltranoAIAgentWin window, string template, string text) =>
        Store.Create(template, window.aiContentParent.Owner)!.GetBelow<Label>(inactiveToo: true)!.Text = text;

    /// <summary>What the learner sees beside the window: 500 lit objects.</summary>
    private static void Laboratory()
    {
        new SceneObject("Eye") { LocalPosition = new(0, 0, -20) }.Add<Camera>();
        new SceneObject("Sun") { LocalEuler = new(50, 30, 0) }.Add<Light>();
        var box = Shape.Box(new(0.8f));
        for (var i = 0; i < 500; i++) new SceneObject("Thing") { LocalPosition = new(i % 25 - 12, i / 25 - 10, 0) }.Add<MeshRenderer>(renderer => renderer.Mesh = box);
    }

    /// <summary>How much longer a frame takes, with all drawing, in which the list is moved. Turn about, so that whatever else the machine does hits both alike.</summary>
    private static double Scrolling(VeltranoAIAgentWin window)
    {
        var (moved, still, eye) = (new double[200], new double[200], World.Find("Eye")!);
        for (var i = 0; i < moved.Length; i++)
        {
            still[i] = Time(0);
            moved[i] = Time(i % 100 < 50 ? 12 : -12);
        }
        Array.Sort(moved);
        Array.Sort(still);
        return moved[100] / still[100];

        double Time(float way)
        {
            // Without it the scene behind would not be drawn anew.
            eye.LocalPosition += new Vector3(0.0001f, 0, 0);
            var begun = Stopwatch.GetTimestamp();
            window.mainScrollRect.ScrollBy(0, way);
            Measure.Frame();
            return Stopwatch.GetElapsedTime(begun).TotalMilliseconds;
        }
    }
}
