using System.Net.WebSockets;
using System.Text;
using Engine.Audio;
using Engine.Files;
using Engine.Scenes;
using Engine.Tests;
using LocalServer;
using Player.AI;

namespace Player.Tests.AI;

/// <summary>A converter before the local speech service, which speaks in tones that can be read back.</summary>
public abstract class SpeechTest : ChatTest
{
    protected SpeechTest() => Service.Speak = text => Task.FromResult(Voice.InTones(text));

    protected T MakeSpeech<T>(Action<T>? change = null) where T : SpeechConverter, new()
    {
        var made = new SceneObject(typeof(T).Name, Host.Owner).Add<T>(converter =>
        {
            converter.startingEvent.Wire(new(Heard, "Start"));
            converter.endingEvent.Wire(new(Heard, "End"));
            converter.patience = 1000; // the clock of a test runs faster than its service
            change?.Invoke(converter);
        });
        Frames();
        return made;
    }

    protected string SpeechAccess => $$"""{"url":"{{Service.Root.Replace("http:", "ws:") + ModelService.SpeechPath}}","apiKey":"{{ModelService.Key}}","workspace":"w","model":"cosyvoice-v3-flash"}""";

    /// <summary>Another service in place of the local one: it gets each command, and a way to send texts, cut wherever it likes.</summary>
    protected void Serve(Func<Json, Func<string, Task>, Task> answer) => Service.On("/" + ModelService.SpeechPath).Answer(context => Conversation.Hold(context, async socket =>
    {
        var buffer = new byte[10_000];
        while (await socket.ReceiveAsync(buffer, default) is { MessageType: not WebSocketMessageType.Close } got)
            if (got.MessageType == WebSocketMessageType.Text)
                await answer(Json.Parse(Encoding.UTF8.GetString(buffer, 0, got.Count)), text => socket.SendAsync(Encoding.UTF8.GetBytes(text), WebSocketMessageType.Text, true, default));
    }));

    /// <summary>Refuses tasks over connections that it has taken, and closes them, as where a whole class speaks at once.</summary>
    protected void RefuseTasks(int times) => Service.On("/" + ModelService.SpeechPath).Times(times).Answer(context => Conversation.Hold(context, async socket =>
    {
        await socket.ReceiveAsync(new byte[10_000], default);
        await socket.SendAsync("""{"header":{"event":"task-failed"}}"""u8.ToArray(), WebSocketMessageType.Text, true, default);
    }));

    /// <summary>What a text sounds like.</summary>
    protected static AudioClip Spoken(string text) => new("spoken", Tones.Speak(text, Voice.Rate), 1, Voice.Rate);
}
