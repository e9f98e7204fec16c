using System.Net.WebSockets;
using System.Threading.Channels;
using Engine.Base;
using Engine.Net;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>
/// Talks with a service over a websocket. Whoever uses it has a port of its own, runs the routines that send and receive,
/// and is told what became of them.
/// </summary>
public sealed class WebsocketDataPort : DataPortBase
{
    private const string NotOpen = "WebSocket不存在或没有开启";

    private WebConnection? webSocket;

    /// <summary>Ends the receiving of bytes.</summary>
    private CancellationTokenSource? receiveCts;

    public override bool IsOpen => webSocket is { IsOpen: true };

    /// <summary>Whether the other side has not answered yet.</summary>
    public bool IsConnecting => webSocket is { Connected.IsCompleted: false };

    /// <summary>Begins to connect; <see cref="IsOpen"/> tells when both sides can talk. An earlier connection is closed.</summary>
    public void InitializePort(string? url, IEnumerable<KeyValuePair<string, string>> headerValueDic)
    {
        webSocket?.Dispose();
        webSocket = null;
        if (string.IsNullOrEmpty(url)) return;
        webSocket = new(url, headerValueDic);
        StartRoutine(TellWhetherConnected(webSocket));
    }

    public IEnumerator<IWait?> SendText(string text, Action<string>? doneAction, Action<string>? failedAction)
    {
        if (!IsOpen)
        {
            failedAction?.Invoke(NotOpen);
            yield break;
        }
        var sending = webSocket!.Send(text);
        yield return Wait.For(sending);
        if (sending.IsCompletedSuccessfully) doneAction?.Invoke("发送状态：" + sending.Status);
        else failedAction?.Invoke("websocket指令发送失败: " + Reason(sending));
    }

    public IEnumerator<IWait?> SendBytes(byte[] byteBuffer, Action<string>? doneAction, Action<string>? failedAction)
    {
        if (!IsOpen)
        {
            failedAction?.Invoke(NotOpen);
            yield break;
        }
        var sending = webSocket!.Send(byteBuffer);
        yield return Wait.For(sending);
        if (sending.IsCompletedSuccessfully)
        {
            Log.Info("Data sent successfully.", this);
            doneAction?.Invoke("Data sent successfully.SendTask.Status：" + sending.Status);
            yield break;
        }
        var problem = "Error sending data: " + Reason(sending);
        Log.Error(problem, this);
        failedAction?.Invoke(problem);
    }

    /// <summary>Receives pieces of messages, of <paramref name="chunkSize"/> bytes at most: one, or all until the connection ends.</summary>
    /// <param name="textAction">Gets those of text messages; without it they are bytes like all others.</param>
    public IEnumerator<IWait?> ReceiveBytes(Action<byte[]>? doneAction, Action<string>? failedAction, bool loop, int chunkSize, Action<string>? textAction = null) =>
        Receive(piece =>
        {
            if (piece.IsText && textAction is not null) textAction(piece.Text);
            else doneAction?.Invoke(piece.Bytes);
        }, failedAction, loop, chunkSize, "WebSocket closed with status: ", "Error receiving message: ");

    /// <summary>Receives pieces of text messages, without half characters: one, or all until the connection ends.</summary>
    public IEnumerator<IWait?> ReceiveString(Action<string>? doneAction, Action<string>? failedAction, bool loop, int chunkSize) =>
        Receive(piece =>
        {
            if (piece.IsText) doneAction?.Invoke(piece.Text);
        }, failedAction, loop, chunkSize, "WebSocke关闭状态: ", "接收消息出错: ");

    public void InterruptReceive()
    {
        receiveCts?.Cancel();
        receiveCts = null;
    }

    public void ClearTask() => InterruptReceive();

    public override void ClosePort()
    {
        if (webSocket is null) return;
        Forget(webSocket);
        Log.Info("数据站套接字关闭.", this);
    }

    protected override void OnDestroy() => ClosePort();

    private IEnumerator<IWait?> Receive(Action<WebPiece> take, Action<string>? failedAction, bool loop, int chunkSize, string closed, string failed)
    {
        if (!IsOpen)
        {
            failedAction?.Invoke(NotOpen);
            yield break;
        }
        InterruptReceive();
        var (connection, stop, pieces) = (webSocket!, receiveCts = new(), Channel.CreateUnbounded<WebPiece>());
        var receiving = Task.Run(() => ReceiveInto(pieces.Writer, connection, loop, chunkSize, stop.Token));
        // Everything that has come is handed over in one frame: a voice must not wait for a slow picture.
        while (true)
        {
            var isOver = receiving.IsCompleted;
            while (!stop.IsCancellationRequested && pieces.Reader.TryRead(out var piece)) take(piece);
            if (isOver || stop.IsCancellationRequested) break;
            yield return null;
        }
        if (stop.IsCancellationRequested) Log.Info("receiveTask.Status = " + TaskStatus.Canceled, this);
        else if (receiving.IsFaulted || receiving.Result is not null)
        {
            var problem = receiving.IsFaulted ? failed + Reason(receiving) : closed + receiving.Result;
            Log.Info(problem, this);
            Forget(connection);
            failedAction?.Invoke(problem);
        }
    }

    /// <returns>Why the other side has closed the connection, if it has.</returns>
    private static async Task<WebSocketCloseStatus?> ReceiveInto(ChannelWriter<WebPiece> pieces, WebConnection connection, bool loop, int chunkSize, CancellationToken stop)
    {
        do
        {
            var piece = await connection.Receive(chunkSize, stop);
            if (piece.Closed is not null) return piece.Closed;
            pieces.TryWrite(piece);
        }
        while (loop);
        return null;
    }

    /// <summary>It closes beside the frames.</summary>
    private void Forget(WebConnection connection)
    {
        connection.Dispose();
        if (webSocket == connection) webSocket = null;
    }

    private IEnumerator<IWait?> TellWhetherConnected(WebConnection connection)
    {
        yield return Wait.For(connection.Connected);
        if (webSocket != connection) yield break;
        if (connection.IsOpen) Log.Info("WebSocket connected.", this);
        else Log.Error("WebSocket connection failed: " + Reason(connection.Connected), this);
    }

    private static string Reason(Task task) => task.Exception?.InnerException?.Message ?? task.Status.ToString();
}
