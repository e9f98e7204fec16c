/*
 * Runs the websocket handshake for a single request by building the middleware on the spot, with
 * the talk as its next step, so the application's pipeline need not contain it.
 */
using System.Net.WebSockets;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.WebSockets;
using Microsoft.Extensions.Logging.Abstractions;
using Microsoft.Extensions.Options;

namespace LocalServer;

/// <summary>Answers a request for a websocket.</summary>
public static class Conversation
{
    /// <summary>Talks until either side has had enough. A client may leave in the middle.</summary>
    public static Task Hold(HttpContext context, Func<WebSocket, Task> talk) => new WebSocketMiddleware(async accepted =>
    {
        if (!accepted.WebSockets.IsWebSocketRequest)
        {
            accepted.Response.StatusCode = StatusCodes.Status426UpgradeRequired;
            return;
        }
        using var socket = await accepted.WebSockets.AcceptWebSocketAsync();
        try
        {
            await talk(socket);
            // Closing is tried only in states that still allow sending, since the talk may have
            // closed the socket itself. CloseOutputAsync does not wait for the client's answer, so
            // a silent client cannot hold this up.
            if (socket.State is WebSocketState.Open or WebSocketState.CloseReceived) await socket.CloseOutputAsync(WebSocketCloseStatus.NormalClosure, "", default);
        }
        catch (Exception e) when (e is WebSocketException or IOException or OperationCanceledException) { }
    }, Options.Create(new WebSocketOptions()), NullLoggerFactory.Instance).Invoke(context);
}
