/*
 * Answers a question through Knowledge, as one JSON message or, if response_mode is "streaming",
 * as server-sent events: a start, the pieces of the answer, each with a ping behind it, and an
 * end.
 */
using System.Text.Json.Nodes;
using Microsoft.AspNetCore.Http;

namespace LocalServer;

// The agent of a customer, which has a way of its own to answer.
public sealed partial class ModelService
{
    public const string CustomerPath = "v1/chat-messages";

    private async Task AnswerCustomer(HttpResponse response, JsonNode ask)
    {
        // No earlier question is handed over, so each one is answered by itself.
        var answer = Knowledge.To((string)ask["query"]!, null);
        if ((string?)ask["response_mode"] != "streaming")
        {
            await Say(response, new() { ["event"] = "message", ["answer"] = answer });
            return;
        }
        await Send(response, Packet("workflow_started", ""));
        await foreach (var piece in Pieces(answer)) await Send(response, Packet("agent_message", piece) + Packet("ping", ""));
        await Send(response, Packet("message_end", null));

        static string Packet(string name, string? answer)
        {
            var told = new JsonObject { ["event"] = name };
            // Null leaves the member out, while "" sends it empty.
            if (answer is not null) told["answer"] = answer;
            return $"data: {Text(told)}\n\n";
        }
    }
}
