using System.Collections.Concurrent;
using System.Runtime.InteropServices;
using System.Text.Json.Nodes;
using Microsoft.AspNetCore.Http;

namespace LocalServer;

// Sound files are written down in the background: a task is handed in, asked for, and leads to its transcript.
public sealed partial class ModelService
{
    private const string Tasks = "/api/v1/tasks/", Transcripts = "/transcripts/";

    private static readonly HttpClient Web = new();

    /// <summary>What was handed in, by its number; ready when it was asked for often enough.</summary>
    private readonly ConcurrentDictionary<string, (Task<string> Text, int Asked)> transcriptions = new();

    /// <summary>How often a task is still said to run.</summary>
    public int RunningAnswers { get; set; } = 1;

    private async Task Transcribe(HttpResponse response, JsonNode ask)
    {
        var id = Guid.NewGuid().ToString();
        transcriptions[id] = (Listen((string)ask["input"]!["file_urls"]![0]!), 0);
        await Say(response, new() { ["output"] = new JsonObject { ["task_id"] = id, ["task_status"] = "PENDING" } });
    }

    private async Task TellTask(HttpResponse response, string id)
    {
        if (!transcriptions.TryGetValue(id, out var task))
        {
            response.StatusCode = 404;
            return;
        }
        transcriptions[id] = task with { Asked = task.Asked + 1 };
        var output = new JsonObject { ["task_id"] = id, ["task_status"] = task.Text.IsFaulted ? "FAILED" : !task.Text.IsCompleted || task.Asked < RunningAnswers ? "RUNNING" : "SUCCEEDED" };
        if (task.Text.IsFaulted) output["message"] = task.Text.Exception!.InnerException!.Message;
        if ((string)output["task_status"]! == "SUCCEEDED") output["results"] = new JsonArray(new JsonObject { ["transcription_url"] = Root.TrimEnd('/') + Transcripts + id });
        await Say(response, new() { ["output"] = output });
    }

    private async Task Transcript(HttpResponse response, string id)
    {
        if (!transcriptions.TryGetValue(id, out var task)) response.StatusCode = 404;
        else await Say(response, new() { ["transcripts"] = new JsonArray(new JsonObject { ["text"] = $"<|Speech|>{await task.Text}<|/Speech|>" }) });
    }

    private async Task<string> Listen(string file)
    {
        const int header = 44;
        var bytes = await Web.GetByteArrayAsync(file);
        var samples = MemoryMarshal.Cast<byte, short>(bytes.AsSpan(header));
        var heard = new Tones.Reader(BitConverter.ToInt32(bytes, 24));
        var values = new float[samples.Length];
        for (var i = 0; i < values.Length; i++) values[i] = samples[i] / 32768f;
        var text = heard.Read(values);
        if (text.Length > 0 || heard.Voice == 0) return text;
        // Whoever judges what was said must not judge a sentence that nobody said.
        throw new NotSupportedException("本机的示例服务不能识别语音");
    }

    private static Task Say(HttpResponse response, JsonObject json)
    {
        response.ContentType = "application/json";
        return response.WriteAsync(Text(json));
    }
}
