using Engine.Base;
using MQTTnet;
using MQTTnet.Exceptions;
using MQTTnet.Formatter;
using MQTTnet.Protocol;

namespace Player.Bridge;

/// <summary>Where a broker is, and as whom it is asked.</summary>
internal sealed record MqttAccess(string Host, int Port, MqttProtocolVersion Version, string User = "", string Password = "");

/// <summary>
/// A connection to an MQTT broker. Once it has stood it is made again whenever it ends, until it is closed. Whoever has it is
/// told on the main thread, and of nothing after the closing.
/// </summary>
/// <param name="mark">What its lines in the log begin with.</param>
internal sealed class MqttConnection(MqttAccess access, string mark, object source)
{
    private readonly IMqttClient client = new MqttClientFactory().CreateMqttClient();
    private readonly CancellationTokenSource end = new();
    private readonly HashSet<string> topics = [];
    private readonly DeviceWork requests = new();
    private Task running = Task.CompletedTask;
    private TaskCompletionSource<string>? lost;
    private bool hasFailed;

    public MqttAccess Access => access;
    public bool IsConnected => !end.IsCancellationRequested && client.IsConnected;

    /// <summary>Asked whenever the connection has ended.</summary>
    public Func<bool> Reconnects { private get; init; } = static () => true;
    public Action? Connected { private get; init; }
    public Action? Disconnected { private get; init; }
    public Action<string, string>? Received { private get; init; }

    /// <summary>Begins to connect, unless it does already.</summary>
    public void Open()
    {
        if (!running.IsCompleted || end.IsCancellationRequested) return;
        running = Task.Run(Run);
    }

    /// <summary>Ends everything, an attempt to connect too; waits for nothing.</summary>
    public void Close()
    {
        if (end.IsCancellationRequested) return;
        end.Cancel();
        Task.Run(async () =>
        {
            await running.ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
            await client.TryDisconnectAsync(MqttClientDisconnectOptionsReason.NormalDisconnection);
            client.Dispose();
        });
    }

    public void Publish(string topic, string message, bool retain) => Do("无法发布消息", $"发布成功 | 主题: {topic} | 内容: {message}", "发布失败",
        () => client.PublishStringAsync(topic, message, MqttQualityOfServiceLevel.AtMostOnce, retain, end.Token));

    /// <summary>Also after each later connection.</summary>
    public void Subscribe(string topic)
    {
        lock (topics) topics.Add(topic);
        Do("无法订阅", "订阅成功 | 主题: " + topic, "订阅失败", () => client.SubscribeAsync(topic, cancellationToken: end.Token));
    }

    /// <summary>The same without a word if there is no connection yet.</summary>
    public void SubscribeSoon(string topic)
    {
        if (IsConnected) Subscribe(topic);
        else lock (topics) topics.Add(topic);
    }

    public void Unsubscribe(string topic)
    {
        lock (topics) topics.Remove(topic);
        if (IsConnected) Do("", "取消订阅 | 主题: " + topic, "取消订阅失败", () => client.UnsubscribeAsync(topic, end.Token));
    }

    /// <summary>One after the other: "on" and then "off" must not arrive as "off" and "on".</summary>
    private async void Do(string refused, string done, string failed, Func<Task> work)
    {
        if (!IsConnected)
        {
            Log.Warn($"{mark} 未连接，{refused}", source);
            return;
        }
        try
        {
            await requests.Wait(work);
            if (!end.IsCancellationRequested) Log.Info($"{mark} {done}", source);
        }
        catch (Exception e)
        {
            if (!end.IsCancellationRequested) Log.Error($"{mark} {failed}", e, source);
        }
    }

    private async Task Run()
    {
        client.ApplicationMessageReceivedAsync += Take;
        client.DisconnectedAsync += Lose;
        try
        {
            // Some ask again in every frame.
            if (hasFailed) await Task.Delay(250, end.Token);
            for (var isFirst = true; ; isFirst = false)
            {
                if (!isFirst) Log.Info(mark + " 正在尝试重新连接...", source);
                var ended = lost = new(TaskCreationOptions.RunContinuationsAsynchronously);
                hasFailed = !await Connect(isFirst);
                if (!hasFailed)
                {
                    Tell(Connected);
                    await SubscribeAll();
                    var reason = await ended.Task.WaitAsync(end.Token);
                    Log.Warn($"{mark} 已断开连接，原因: {reason}", source);
                    Tell(Disconnected);
                }
                else if (isFirst) return;
                if (!Reconnects()) return;
                await Task.Delay(DevicePort.BetweenAttempts, end.Token);
            }
        }
        catch (OperationCanceledException) when (end.IsCancellationRequested) { }
        finally
        {
            client.ApplicationMessageReceivedAsync -= Take;
            client.DisconnectedAsync -= Lose;
        }
    }

    private async Task<bool> Connect(bool isFirst)
    {
        var options = new MqttClientOptionsBuilder().WithClientId("CoursePlayer" + Guid.NewGuid().ToString()[..8]).WithTcpServer(access.Host, access.Port)
            .WithProtocolVersion(access.Version).WithCleanSession().WithTimeout(TimeSpan.FromSeconds(10));
        if (access.User != "") options.WithCredentials(access.User, access.Password);
        try
        {
            var answer = await client.ConnectAsync(options.Build(), end.Token);
            if (answer.ResultCode != MqttClientConnectResultCode.Success) throw new IOException("Broker 拒绝了连接: " + answer.ResultCode);
            Log.Info(isFirst ? $"{mark} 成功连接到 Broker: {access.Host}:{access.Port}" : mark + " 重新连接成功", source);
            return true;
        }
        catch (Exception e) when (!end.IsCancellationRequested)
        {
            Log.Error($"{mark} {(!isFirst ? "重新连接失败" : e is MqttProtocolViolationException ? "协议错误" : "连接失败")}: {e.Message}", source: source);
            return false;
        }
    }

    private async Task SubscribeAll()
    {
        string[] wanted;
        lock (topics) wanted = [.. topics];
        foreach (var topic in wanted)
        {
            try { await client.SubscribeAsync(topic, cancellationToken: end.Token); }
            catch (Exception e) when (!end.IsCancellationRequested) { Log.Error(mark + " 订阅失败", e, source); }
        }
    }

    private Task Take(MqttApplicationMessageReceivedEventArgs arrived)
    {
        var (topic, text) = (arrived.ApplicationMessage.Topic, arrived.ApplicationMessage.ConvertPayloadToString() ?? "");
        if (end.IsCancellationRequested) return Task.CompletedTask;
        Log.Info($"{mark} 收到消息 | 主题: {topic} | 内容: {text}", source);
        Tell(() => Received?.Invoke(topic, text));
        return Task.CompletedTask;
    }

    private Task Lose(MqttClientDisconnectedEventArgs ended)
    {
        lost?.TrySetResult(ended.Reason.ToString());
        return Task.CompletedTask;
    }

    private void Tell(Action? listener) => MainThread.Post(() =>
    {
        if (!end.IsCancellationRequested) listener?.Invoke();
    });
}
