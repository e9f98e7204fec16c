/*
 * Runs the bridge/AgentStation scene against a local ModelService: an answer of the agent becomes
 * a sound file that reaches the knowledge base, and recorded speech is kept on disk. The tests
 * press the scene's own buttons and wait for what follows, so the wiring inside the scene is
 * tested along with its parts.
 */
using Engine.Audio;
using Engine.Files;
using LocalServer;
using Player.AI;
using Player.Core;

namespace Player.Tests.AI;

/// <summary>A customer's agent that speaks, and what is kept of it.</summary>
public sealed class AgentStationTests : StationTest
{
    private readonly ModelService service = new() { Pause = () => Task.CompletedTask, Speak = text => Task.FromResult(Voice.InTones(text)) };

    /// <summary>
    /// The scene goes first, so that nothing in it still asks a service that is gone.
    /// </summary>
    public override void Dispose()
    {
        base.Dispose();
        service.Dispose();
    }

    [Fact]
    public void WhatTheAgentAnswersIsSpokenIntoAFileThatTheKnowledgeBaseTakes()
    {
        Open("bridge/AgentStation");
        // The settings may come after the scene.
        Installation.Current.ServiceAccess["FwvQStringToAStringByKQRMBAgentCfg"] = $$"""{"url":"{{service.Root + ModelService.CustomerPath}}","apiKey":"{{ModelService.Key}}"}""";
        // The sound and library parts have addresses of their own, apart from the agent's
        // settings, so both are pointed at the local service.
        Part<WOutTextToSoundFileByAliCosy>("Sound").url = service.Root + ModelService.SynthesisPath;
        Part<WOutFileToRAGLibrary>("Library").apiUrl = service.Root + ModelService.KnowledgePath;
        Click("Second");
        Until(() => Station.Find("List")!.ChildCount > 0);
        Frames(2);
        Press(Station.Find("List")!.Child(0).Get<Player.Controllers.Actor>()!);
        Until(() => Station.Find("Right")!.Active);
        Assert.Equal(["回答.wav"], service.Files.Keys);
        Assert.Empty(Errors);
    }

    [Fact]
    public void WhatIsSaidMovesTheBarsAndIsKept()
    {
        Open("bridge/AgentStation");
        Microphone.Spoken = new("voice", Tones.Speak("滴定", 16000), 1, 16000);
        Click("First");
        // A height other than 1 shows that the sound has reached the bars.
        Until(() => Station.Find("Bars")!.Child(1).LocalScale.Y != 1);
        var kept = Path.Combine(Folders.Persistent, "QVFwvMicrophoneToMulti");
        Until(() => Directory.Exists(kept) && Directory.GetFiles(kept, "*.wav").Length == 1);
    }
}
