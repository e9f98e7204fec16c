/*
 * Checks answers that are read while they arrive, and WebSocket connections, against the test's
 * own server. A test sets a handler with Server.On, starts the client without awaiting it and
 * waits with Until for a state the client shows, so that both sides go forward in known steps.
 * Conversation.Hold keeps the server's end of a connection for the handler.
 */
using System.Net.WebSockets;
using System.Text;
using Engine.Net;
using LocalServer;

namespace Engine.Tests.Net;

/// <summary>Answers that grow, and connections on which both sides talk.</summary>
public class ConversationTests : ServerTest
{
    /// <summary>
    /// The mark and the four characters make 3 + 12 = 15 bytes, sent as 4, 4, 4 and 3. After 4
    /// bytes only the mark and a third of 滴 are there, so no text is new; 8 bytes complete 滴, 12
    /// complete 定终, 15 complete 点.
    /// </summary>
    [Fact]
    public void AnAnswerIsReadWhileItArrivesWithoutHalfCharacters()
    {
        var more = new SemaphoreSlim(0);
        var bytes = Encoding.UTF8.GetBytes("\uFEFF滴定终点");
        Server.On("/answer").Answer(async context =>
        {
            foreach (var piece in bytes.Chunk(4))
            {
                await context.Response.Body.WriteAsync(piece);
                await context.Response.Body.FlushAsync();
                // Holds back the next piece until the test has read this one; otherwise pieces
                // could run together and the parts would vary.
                await more.WaitAsync();
            }
        });
        var request = Request.Get(Server.Root + "answer").Send();
        Assert.Equal("", request.NewText());
        var parts = new List<string>();
        for (var sent = 4; sent < bytes.Length; sent += 4)
        {
            Until(() => request.BytesReceived == sent);
            parts.Add(request.NewText());
            more.Release();
        }
        // The handler waits after its last piece too: four waits, of which the loop released
        // three, at 4, 8 and 12 bytes.
        more.Release();
        Until(() => request.IsDone);
        parts.Add(request.NewText());
        Assert.Equal(["", "滴", "定终", "点"], parts);
        Assert.Equal(("", "滴定终点"), (request.NewText(), request.Text));
    }

    [Fact]
    public void AConnectionBringsItsHeadersAndCarriesTextsAndBytesInOrder()
    {
        Server.On("/talk").Answer(context => Conversation.Hold(context, async socket =>
        {
            await socket.SendAsync(Encoding.UTF8.GetBytes(context.Request.Headers.Authorization.ToString()), WebSocketMessageType.Text, true, default);
            var buffer = new byte[1000];
            // Echoes what comes with its own kind and end mark, until the client closes and the
            // handler can return.
            while (await socket.ReceiveAsync(buffer, default) is { MessageType: not WebSocketMessageType.Close } got)
                await socket.SendAsync(buffer.AsMemory(0, got.Count), got.MessageType, got.EndOfMessage, default);
        }));

        using var talk = new WebConnection(Server.Root.Replace("http:", "ws:") + "talk", [new("Authorization", "bearer 1234")]);
        Assert.False(talk.IsOpen);
        talk.Send("滴定"); // waits until the other side is there
        talk.Send([1, 2, 3]);
        Until(() => talk.IsOpen);
        Assert.Equal("bearer 1234", Next().Text);
        // Six bytes in pieces of four: the second character is cut.
        Assert.Equal([("滴", true, false), ("定", true, true)], new[] { Next(4), Next(4) }.Select(piece => (piece.Text, piece.IsText, piece.IsLast)));
        Assert.Equal([1, 2, 3], Next().Bytes);
        var closing = talk.Close();
        Until(() => closing.IsCompleted);
        Assert.False(talk.IsOpen);

        WebPiece Next(int most = 1000)
        {
            var coming = talk.Receive(most);
            Until(() => coming.IsCompleted);
            return coming.Result;
        }
    }

    /// <summary>As where a whole class speaks at once, and the service listens to only so many.</summary>
    [Theory]
    [InlineData(503)]
    [InlineData(429)]
    public void AConnectionThatIsRefusedForAMomentIsAskedForAgain(int status)
    {
        var heard = "";
        Server.On("/talk").Answer(context => Conversation.Hold(context, async socket =>
        {
            var buffer = new byte[1000];
            var got = await socket.ReceiveAsync(buffer, default);
            heard = context.Request.Headers.Authorization + Encoding.UTF8.GetString(buffer, 0, got.Count);
        }));
        // Being newer, this refusal takes the first two requests; the third falls through to the
        // conversation above.
        Server.On("/talk").Times(2).Answer(status);
        using var talk = new WebConnection(Server.Root.Replace("http:", "ws:") + "talk", [new("Authorization", "1234 ")]);
        var sent = talk.Send("滴定");
        // A failed send ends the wait too, since nothing would be heard after it.
        Until(() => sent.IsFaulted || heard.Length > 0);
        Assert.Equal("1234滴定", heard.Replace(" ", ""));
    }

    [Fact]
    public void AConnectionThatNobodyTakesFailsWithItsReason()
    {
        using var talk = new WebConnection(Server.Root.Replace("http:", "ws:") + "nothing");
        var sent = talk.Send("?");
        Until(() => talk.Connected.IsCompleted && sent.IsCompleted);
        // The task wraps its failure in an AggregateException, so the reason is the inner one.
        Assert.Contains("404", talk.Connected.Exception!.InnerException!.Message);
        Assert.True(sent.IsFaulted);
    }
}
