/*
 * Gives tests of converters a local ModelService and a Listener that records what their events
 * bring. Make adds a converter below Host and wires its events to Heard; a test then starts it,
 * waits with WaitForEnd and looks at Heard and at Asked, which reads the recorded requests back as
 * Json. Pause returns at once, so the service's pauses cost no time.
 */
using Engine.Files;
using Engine.Scenes;
using LocalServer;
using Player.AI;
using Player.Bridge;

namespace Player.Tests.AI;

/// <summary>A converter before the local model service, with what it hands on.</summary>
public abstract class ChatTest : PlayerTest
{
    protected readonly ModelService Service = new() { Recording = true, Pause = () => Task.CompletedTask };
    protected readonly FarweaveSrc Host = new SceneObject("resource").Add<FarweaveSrc>();
    protected readonly Listener Heard;

    protected ChatTest() => Heard = new SceneObject("listener").Add<Listener>();

    public override void Dispose()
    {
        base.Dispose();
        Service.Dispose();
    }

    /// <summary>What the events of a converter bring.</summary>
    protected sealed class Listener : Component
    {
        public readonly List<string> Whole = [], Growing = [], Pieces = [];
        public int Started, Ended;

        /// <summary>
        /// Events are wired to these methods by name, as in new(Heard, "TakeWhole"), so renaming
        /// one means changing those strings too.
        /// </summary>
        public void TakeWhole(string text) => Whole.Add(text);
        public void TakeGrowing(string text) => Growing.Add(text);
        public void TakePiece(string text) => Pieces.Add(text);
        public void Start() => Started++;
        public void End() => Ended++;
    }

    protected T Make<T>(Action<T>? change = null) where T : ChatConverter, new()
    {
        var made = new SceneObject(typeof(T).Name, Host.Owner).Add<T>(converter =>
        {
            converter.startingEvent.Wire(new(Heard, "Start"));
            converter.endingEvent.Wire(new(Heard, "End"));
            converter.drivingEventByLastDatum.Wire(new(Heard, "TakeWhole"));
            // Runs last, so a test can add to the wiring above or alter it.
            change?.Invoke(converter);
        });
        Frames();
        return made;
    }

    protected static string Access(string url, string key = ModelService.Key) => $$"""{"url":"{{url}}","apiKey":"{{key}}","model":"qwen-plus"}""";

    /// <summary>What the service was asked, question by question.</summary>
    protected IEnumerable<Json> Asked => Service.Calls.Select(call => Json.Parse(System.Text.Encoding.UTF8.GetString(call.Body)));

    /// <summary>
    /// Ended counts on across runs, so a second run is awaited with 2, not 1. The match is exact:
    /// one end too many does not pass for it.
    /// </summary>
    protected void WaitForEnd(int runs = 1) => Until(() => Heard.Ended == runs);
}
