using System.Net.WebSockets;
using System.Text;

namespace Engine.Net;

/// <summary>What has come over a connection: a message, or a part of a long one.</summary>
/// <param name="Text">The part of a text message, without half characters; empty for bytes.</param>
/// <param name="IsLast">Whether the message ends with it.</param>
/// <param name="Closed">Why the other side has closed the connection; none while it goes on.</param>
public sealed record WebPiece(byte[] Bytes, string Text, bool IsText, bool IsLast, WebSocketCloseStatus? Closed);

/// <summary>A websocket: both sides talk whenever they like. Nothing here waits; what becomes of a call is told by its task.</summary>
public sealed class WebConnection : IDisposable
{
    private static readonly TimeSpan Farewell = TimeSpan.FromSeconds(2);

    private readonly Decoder letters = Encoding.UTF8.GetDecoder();
    private ClientWebSocket socket = new();
    private Task sending;
    private bool isOver;

    /// <summary>Begins to connect to a "ws" or "wss" address, with headers of the caller's own.</summary>
    public WebConnection(string address, IEnumerable<KeyValuePair<string, string>>? headers = null) => sending = Connected = Connect(address, headers);

    /// <summary>Done when both sides can talk; otherwise it fails with the reason.</summary>
    public Task Connected { get; }

    public bool IsOpen => Connected.IsCompletedSuccessfully && socket.State == WebSocketState.Open;

    /// <summary>Sends a text as one message, after all that was sent before.</summary>
    public Task Send(string text) => Send(Encoding.UTF8.GetBytes(text), WebSocketMessageType.Text);

    public Task Send(byte[] bytes) => Send(bytes, WebSocketMessageType.Binary);

    /// <summary>Waits for the next piece, of so many bytes at most. One call at a time.</summary>
    public async Task<WebPiece> Receive(int most = 1 << 16, CancellationToken stop = default)
    {
        await Connected;
        var buffer = new byte[most];
        var got = await socket.ReceiveAsync(buffer.AsMemory(), stop);
        if (got.MessageType == WebSocketMessageType.Close) return new([], "", false, true, socket.CloseStatus ?? WebSocketCloseStatus.Empty);
        var bytes = buffer[..got.Count];
        if (got.MessageType == WebSocketMessageType.Binary) return new(bytes, "", false, got.EndOfMessage, null);
        var text = new char[letters.GetCharCount(bytes, flush: got.EndOfMessage)];
        letters.GetChars(bytes, text, flush: got.EndOfMessage);
        return new(bytes, new(text), true, got.EndOfMessage, null);
    }

    /// <summary>Says goodbye after what is still being sent, and goes after two seconds at most, whatever the other side does.</summary>
    public async Task Close()
    {
        using var limit = new CancellationTokenSource(Farewell);
        try
        {
            await sending.WaitAsync(limit.Token).ConfigureAwait(false);
            if (socket.State is WebSocketState.Open or WebSocketState.CloseReceived)
                await socket.CloseOutputAsync(WebSocketCloseStatus.NormalClosure, "", limit.Token).ConfigureAwait(false);
        }
        catch (Exception) { } // it is gone already
        finally
        {
            isOver = true;
            socket.Dispose();
        }
    }

    /// <summary>Closes the connection without waiting for it.</summary>
    public void Dispose() => _ = Close();

    private async Task Connect(string address, IEnumerable<KeyValuePair<string, string>>? headers)
    {
        KeyValuePair<string, string>[] own = [.. headers ?? []];
        for (var refusals = 0; ; refusals++)
        {
            foreach (var (name, value) in own) socket.Options.SetRequestHeader(name, value);
            socket.Options.CollectHttpResponseDetails = true;
            try
            {
                await socket.ConnectAsync(new Uri(address), Transport.Client, CancellationToken.None);
                return;
            }
            // Where a whole class speaks at once, services refuse some of it, and nobody a moment later.
            catch (WebSocketException) when (Transport.IsRefusal(socket.HttpStatusCode) && refusals < Transport.MostRefusals)
            {
                await Task.Delay(Transport.BetweenTries);
                if (isOver) throw;
                socket.Dispose();
                socket = new();
            }
        }
    }

    private Task Send(byte[] bytes, WebSocketMessageType kind)
    {
        return sending = After(sending);

        async Task After(Task before)
        {
            // What failed before was told to whoever sent it.
            await before.ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
            await socket.SendAsync(bytes, kind, endOfMessage: true, CancellationToken.None).ConfigureAwait(false);
        }
    }
}
