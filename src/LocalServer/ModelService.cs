using System.Collections.Concurrent;
using System.Security.Cryptography;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;
using Microsoft.AspNetCore.Http;

namespace LocalServer;

/// <summary>
/// The cloud's models on this machine: a language model that answers whole or piece by piece, and agents that remember
/// whom they talk to. It speaks, and reads back what it has said itself; of any other voice it understands nothing.
/// </summary>
/// <param name="tell">Gets what people should know of its limits.</param>
/// <param name="voiceless">Called when a text should be read and this machine has no voice.</param>
public sealed partial class ModelService(int port = 0, Action<string>? tell = null, Action? voiceless = null) : LoopbackServer(port)
{
    /// <summary>The one key that is served; nobody but this machine can ask.</summary>
    public const string Key = "sample";

    public const string ChatPath = "compatible-mode/v1/chat/completions", AgentPath = "api/v1/apps/titration/completion", SpeechPath = "api-ws/v1/inference",
        TranscriptionPath = "api/v1/services/audio/asr/transcription";

    private static readonly JsonSerializerOptions Json = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    /// <summary>The last question of each session.</summary>
    private readonly ConcurrentDictionary<string, string> sessions = new();

    public SampleAnswers Knowledge { get; } = new();

    /// <summary>So many letters come with each piece of an answer.</summary>
    public int PieceLength { get; set; } = 4;

    /// <summary>So many bytes come with each piece of sound: a fifth of a second.</summary>
    public int SoundPieceLength { get; set; } = Voice.Rate / 5 * 2;

    /// <summary>What passes before each piece but the first.</summary>
    public Func<Task> Pause { get; set; } = static () => Task.Delay(60);

    /// <summary>Makes sound of a text.</summary>
    public Func<string, Task<byte[]>> Speak { get; set; } = text => Voice.Speak(text, voiceless);

    internal void Tell(string text) => tell?.Invoke(text);

    protected override async Task Answer(HttpContext context)
    {
        var (path, request) = (context.Request.Path.Value ?? "", context.Request);
        // Whoever has the address of a transcript may read it, as with files.
        if (path.StartsWith(Transcripts, StringComparison.Ordinal)) await Transcript(context.Response, path[Transcripts.Length..]);
        else if (path.StartsWith(Sounds, StringComparison.Ordinal)) await Sound(context.Response, path[Sounds.Length..]);
        // These two show who they are in ways of their own.
        else if (path.StartsWith(Places, StringComparison.Ordinal)) await TakeFile(context, path[Places.Length..]);
        else if (path.StartsWith(Knowledges, StringComparison.Ordinal) && path.Contains("/datacenter/category/")) await Lease(context);
        else if (!request.Headers.Authorization.ToString().Equals("Bearer " + Key, StringComparison.OrdinalIgnoreCase)) context.Response.StatusCode = 401;
        else if (path == "/" + SpeechPath) await Conversation.Hold(context, socket => new SpeechTasks(socket, this).Run());
        else if (path.StartsWith(Tasks, StringComparison.Ordinal)) await TellTask(context.Response, path[Tasks.Length..]);
        else if (path.StartsWith(Knowledges, StringComparison.Ordinal) && request.Method == "PUT") await AddFile(context.Response, await Read(request));
        else if (request.Method != "POST") context.Response.StatusCode = 404;
        else if (path == "/" + TranscriptionPath) await Transcribe(context.Response, await Read(request));
        else if (path == "/" + SynthesisPath) await Synthesise(context.Response, await Read(request));
        else if (path == "/" + CustomerPath) await AnswerCustomer(context.Response, await Read(request));
        else if (path == "/" + ChatPath) await Chat(context.Response, await Read(request));
        else if (path.StartsWith("/api/v1/apps/", StringComparison.Ordinal)) await Agent(context.Response, await Read(request));
        else context.Response.StatusCode = 404;
    }

    private async Task Chat(HttpResponse response, JsonNode ask)
    {
        var said = ask["messages"]!.AsArray().Where(message => (string)message!["role"]! == "user").Select(message => (string)message!["content"]!).ToArray();
        var answer = Knowledge.To(said[^1], said.Length > 1 ? said[^2] : null);
        var id = Guid.NewGuid().ToString();
        JsonObject Usage() => new() { ["prompt_tokens"] = said.Sum(text => text.Length), ["completion_tokens"] = answer.Length };
        if (ask["stream"]?.GetValue<bool>() != true)
        {
            response.ContentType = "application/json";
            await response.WriteAsync(Text(new() { ["choices"] = new JsonArray(new JsonObject { ["message"] = Message(answer), ["finish_reason"] = "stop" }), ["usage"] = Usage(), ["request_id"] = id }));
            return;
        }
        // The first event only says who speaks. Behind the last piece comes what all of it has used.
        await Send(response, Event(Message(""), null));
        await foreach (var piece in Pieces(answer)) await Send(response, Event(new() { ["content"] = piece }, null));
        await Send(response, Event(new() { ["content"] = "" }, "stop") + $"data: {Text(new() { ["choices"] = new JsonArray(), ["usage"] = Usage(), ["request_id"] = id })}\n\ndata: [DONE]\n\n");

        static JsonObject Message(string text) => new() { ["role"] = "assistant", ["content"] = text };

        string Event(JsonObject delta, string? end) =>
            $"data: {Text(new() { ["choices"] = new JsonArray(new JsonObject { ["delta"] = delta, ["finish_reason"] = end }), ["request_id"] = id })}\n\n";
    }

    private async Task Agent(HttpResponse response, JsonNode ask)
    {
        var (question, session) = ((string)ask["input"]!["prompt"]!, (string?)ask["input"]!["session_id"]);
        if (string.IsNullOrEmpty(session)) session = RandomNumberGenerator.GetHexString(32, lowercase: true);
        var answer = Knowledge.To(question, sessions.GetValueOrDefault(session));
        sessions[session] = question;
        var (id, number) = (Guid.NewGuid().ToString(), 0);
        await foreach (var piece in Pieces(answer)) await Send(response, Event(piece, "null"));
        await Send(response, Event("", "stop"));

        string Event(string text, string end) => $"id:{++number}\nevent:result\n:HTTP_STATUS/200\ndata:{Text(new()
        {
            ["output"] = new JsonObject { ["session_id"] = session, ["finish_reason"] = end, ["text"] = text },
            ["usage"] = new JsonObject { ["models"] = new JsonArray(new JsonObject { ["input_tokens"] = question.Length, ["output_tokens"] = answer.Length, ["model_id"] = "qwen-plus" }) },
            ["request_id"] = id,
        })}\n\n";
    }

    private async IAsyncEnumerable<string> Pieces(string answer)
    {
        for (var at = 0; at < answer.Length; at += PieceLength)
        {
            if (at > 0) await Pause();
            yield return answer[at..Math.Min(at + PieceLength, answer.Length)];
        }
    }

    private static async Task Send(HttpResponse response, string events)
    {
        if (!response.HasStarted) response.ContentType = "text/event-stream; charset=utf-8";
        await response.WriteAsync(events, response.HttpContext.RequestAborted);
        await response.Body.FlushAsync(response.HttpContext.RequestAborted);
    }

    private static async Task<JsonNode> Read(HttpRequest request) => (await JsonNode.ParseAsync(request.Body))!;

    internal static string Text(JsonObject json) => json.ToJsonString(Json);
}
