/*
 * Serves speech tasks over one WebSocket, where text messages are JSON commands and binary ones
 * are sound. Run handles each message to its end before it reads the next, so the fields need no
 * lock and sends do not overlap. A run-task command resets the fields and sets the direction: with
 * a Reader in ears the task turns sound into sentences, without one it turns text into sound. The
 * last command flushes what is left and reports the end.
 */
using System.Buffers.Binary;
using System.Net.WebSockets;
using System.Text;
using System.Text.Json.Nodes;

namespace LocalServer;

/// <summary>One connection to the speech service: tasks that listen or speak, one after the other.</summary>
internal sealed class SpeechTasks(WebSocket socket, ModelService service)
{
    /// <summary>What is written down of any voice.</summary>
    public const string SetSentence = "什么是滴定终点？";

    private const int ListeningRate = 16000;

    private string task = "";
    /// <summary>
    /// Null while a task speaks, and before the first task.
    /// </summary>
    private Tones.Reader? ears;
    private string sentence = "", told = "";
    /// <summary>
    /// Characters spoken so far, or letters read from tones. While listening, 0 means that no tone
    /// was understood, which lets SetSentence stand in.
    /// </summary>
    private int letters;

    /// <summary>What is still to be spoken: a sentence that is not whole yet.</summary>
    private string unspoken = "";

    public async Task Run()
    {
        // The pattern does not match null, so a close message ends the loop.
        while (await Next() is var (kind, bytes))
        {
            if (kind == WebSocketMessageType.Binary) await Hear(bytes);
            else await Do(JsonNode.Parse(bytes)!);
        }
    }

    private async Task Do(JsonNode command)
    {
        var (payload, action) = (command["payload"]!, (string)command["header"]!["action"]!);
        if (action == "run-task")
        {
            task = (string)command["header"]!["task_id"]!;
            (ears, sentence, told, letters, unspoken) = ((string)payload["task"]! == "asr" ? new(ListeningRate) : null, "", "", 0, "");
            await Tell("task-started", []);
            // Sound begins like a file, as long as one can be: nobody knows yet how much will follow.
            if (ears is null) await socket.SendAsync(Voice.Header(Voice.Rate, int.MaxValue), WebSocketMessageType.Binary, true, default);
        }
        else if ((string)command["header"]!["task_id"]! != task)
        {
            await Tell("task-failed", new() { ["output"] = new JsonObject() });
            return;
        }
        // Whoever sends nothing further says so at the beginning.
        var isLast = action == "finish-task" || (string?)command["header"]!["streaming"] == "out";
        if (ears is null)
        {
            // A run-task command gets here too, so its own text can be spoken at once. A missing
            // text adds nothing, but the input object must be there.
            unspoken += (string?)payload["input"]!["text"];
            var length = isLast ? unspoken.Length : Sentences.WholeLength(unspoken);
            var text = unspoken[..length];
            unspoken = unspoken[length..];
            if (text != "") await Say(text);
        }
        if (!isLast) return;
        if (ears is not null) await EndSentence();
        await Tell("task-finished", new() { ["output"] = new JsonObject(), ["usage"] = new JsonObject { ["characters"] = letters } });
    }

    private async Task Say(string text)
    {
        letters += text.Length;
        var sound = await service.Speak(text);
        // Three and a half pieces of sound make four messages with three pauses, none before the
        // first.
        for (var at = 0; at < sound.Length; at += service.SoundPieceLength)
        {
            if (at > 0) await service.Pause();
            await socket.SendAsync(sound.AsMemory(at, Math.Min(service.SoundPieceLength, sound.Length - at)), WebSocketMessageType.Binary, true, default);
        }
        await Tell("result-generated", new() { ["output"] = new JsonObject(), ["usage"] = new JsonObject { ["characters"] = letters } });
    }

    private async Task Hear(byte[] bytes)
    {
        if (ears is null) return;
        var before = sentence;
        var samples = new float[bytes.Length / 2];
        // Brings 16-bit samples into the range from -1 to just under 1. An odd last byte is
        // dropped by the halved length.
        for (var i = 0; i < samples.Length; i++) samples[i] = BinaryPrimitives.ReadInt16LittleEndian(bytes.AsSpan(i * 2)) / 32768f;
        var read = ears.Read(samples);
        // It was no voice after all.
        if (letters == 0 && read != "") sentence = "";
        letters += read.Length;
        // One message may end several sentences: "好。是" sends "好。" as whole, and then "是" as
        // unfinished below.
        foreach (var letter in read)
        {
            sentence += letter;
            if ("。？！".Contains(letter)) await EndSentence();
        }
        // Runs only until the first sentence has ended, because told is filled then. With 1 second
        // of voice, 1.0 * 5 gives the first five of the eight characters.
        if (letters == 0 && ears.Voice > 0.2 && told == "")
        {
            if (sentence == "") service.Tell($"这里不能识别语音：无论说什么，都写成“{SetSentence}”");
            // It grows while somebody speaks.
            sentence = SetSentence[..Math.Min(SetSentence.Length, (int)(ears.Voice * 5))];
            // Silence is counted in received samples, not by the clock, so it grows only while
            // sound keeps coming.
            if (ears.Silence > 0.8) await EndSentence();
        }
        if (sentence != "" && sentence != before) await TellSentence(isWhole: false);
    }

    private async Task EndSentence()
    {
        // With nothing begun no message goes out, so the end of a task can call this after a
        // sentence has already ended.
        if (sentence == "") return;
        if (letters == 0) sentence = SetSentence;
        // Must come before the fields change, since TellSentence reads sentence.
        await TellSentence(isWhole: true);
        (told, sentence) = (told + sentence, "");
    }

    private Task TellSentence(bool isWhole) =>
        Tell("result-generated", new() { ["output"] = new JsonObject { ["sentence"] = new JsonObject { ["text"] = sentence, ["sentence_end"] = isWhole, ["heartbeat"] = false } } });

    private Task Tell(string name, JsonObject payload) => socket.SendAsync(
        Encoding.UTF8.GetBytes(ModelService.Text(new() { ["header"] = new JsonObject { ["task_id"] = task, ["event"] = name, ["attributes"] = new JsonObject() }, ["payload"] = payload })),
        WebSocketMessageType.Text, true, default);

    /// <summary>The next whole message; none when the other side goes.</summary>
    private async Task<(WebSocketMessageType Kind, byte[] Bytes)?> Next()
    {
        using var message = new MemoryStream();
        // A longer message arrives in several reads and is collected until EndOfMessage. A close
        // in between drops the collected part.
        var buffer = new byte[8192];
        while (true)
        {
            var got = await socket.ReceiveAsync(buffer, default);
            if (got.MessageType == WebSocketMessageType.Close) return null;
            message.Write(buffer, 0, got.Count);
            if (got.EndOfMessage) return (got.MessageType, message.ToArray());
        }
    }
}
