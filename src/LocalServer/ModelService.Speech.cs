/*
 * Turns a text into sound and hands it out in two requests: Synthesise stores the sound in spoken
 * under a new id and replies with an address, and Sound delivers the bytes found under that id.
 */
using System.Collections.Concurrent;
using System.Text.Json.Nodes;
using Microsoft.AspNetCore.Http;

namespace LocalServer;

// A text is spoken into a file, which waits for whoever asked.
public sealed partial class ModelService
{
    public const string SynthesisPath = "api/v1/services/audio/tts/SpeechSynthesizer";

    private const string Sounds = "/sounds/";

    /// <summary>
    /// Fetching a sound does not remove it, so an address can be used again while the service
    /// lives.
    /// </summary>
    private readonly ConcurrentDictionary<string, byte[]> spoken = new();

    private async Task Synthesise(HttpResponse response, JsonNode ask)
    {
        var (text, id) = ((string)ask["input"]!["text"]!, Guid.NewGuid().ToString());
        var sound = await Speak(text);
        // Only "pcm" gets the bare samples; any other format, or none, gets a header in front.
        spoken[id] = (string?)ask["input"]!["format"] == "pcm" ? sound : [.. Voice.Header(Voice.Rate, sound.Length), .. sound];
        await Say(response, new()
        {
            ["output"] = new JsonObject { ["audio"] = new JsonObject { ["url"] = Root.TrimEnd('/') + Sounds + id } },
            ["usage"] = new JsonObject { ["characters"] = text.Length },
            ["request_id"] = id,
        });
    }

    private async Task Sound(HttpResponse response, string id)
    {
        if (spoken.TryGetValue(id, out var sound)) await response.Body.WriteAsync(sound);
        else response.StatusCode = 404;
    }
}
