using Engine.Base;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>
/// Sends texts to a device, each between a head and an end. They wait in a queue until the device's port is open, and nothing
/// that the device does holds the scene.
/// </summary>
public abstract class WOutDataStringToDevice : WOutBase
{
    public string headStr = "", endStr = "#";

    /// <summary>How many seconds a text waits for the port to open before all that wait are given up; 0 for any time.</summary>
    public float timeOut = 10;

    /// <summary>Of more texts than this the oldest go; 0 for any number.</summary>
    public int maxSendQueue = 64;
    public bool enableVerboseLog;

    private readonly Queue<string> sendQueue = new();
    private Routine? sendLoopCoroutine;
    private DevicePort? port;

    private protected abstract DevicePort? Bind();

    /// <summary>How the log calls the port.</summary>
    private protected abstract string PortKind { get; }
    private protected virtual string TimedOut => PortKind + "连接超时，丢弃当前队列发送";

    /// <summary>How often a text is sent again that the device did not take.</summary>
    private protected virtual int Repeats => 0;

    /// <returns>Whether the device has taken it.</returns>
    private protected abstract Task<bool> Send(string frame);

    private protected virtual void OnSent(string frame, bool taken) { }

    protected override void OnStart() => port = Bind();

    public void Out(string? data)
    {
        if (port == null) port = Bind();
        if (port == null)
        {
            Log.Error(PortKind + "数据站未初始化", source: this);
            return;
        }
        if (!Reach.May(this, port.Kind, "", () => Out(data))) return;
        OnStartOut();
        var frame = headStr + data + endStr;
        port.Use(this);
        if (enableVerboseLog) Log.Info("发送数据入队：" + frame, this);
        while (maxSendQueue > 0 && sendQueue.Count >= maxSendQueue) sendQueue.Dequeue();
        sendQueue.Enqueue(frame);
        if (sendLoopCoroutine is not { IsDone: false }) sendLoopCoroutine = StartRoutine(SendAll());
    }

    protected override void OnDisable()
    {
        if (port != null) port.Leave(this);
    }

    protected override void OnDestroy() => sendQueue.Clear();

    private IEnumerator<IWait?> SendAll()
    {
        while (sendQueue.Count > 0)
        {
            for (var began = Now; port == null || !port.IsOpen;)
            {
                if (port == null) port = Bind();
                if (port != null) port.Use(this);
                yield return null;
                if (timeOut <= 0 || Now - began <= timeOut) continue;
                Log.Warn(TimedOut, this);
                sendQueue.Clear();
                // Whoever hears of it may send the next text.
                sendLoopCoroutine = null;
                OnEndOut();
                yield break;
            }
            var frame = sendQueue.Dequeue();
            for (var left = Math.Max(0, Repeats); ; left--)
            {
                var sending = Send(frame);
                if (!sending.IsCompleted) yield return Wait.For(sending);
                var taken = sending is { IsCompletedSuccessfully: true, Result: true };
                if (taken || left == 0)
                {
                    OnSent(frame, taken);
                    break;
                }
                yield return Wait.Seconds(0.05f);
                if (port != null) port.Use(this);
            }
            OnEndOut();
            yield return null;
        }
    }
}
