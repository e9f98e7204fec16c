using Engine.Base;
using MQTTnet;
using MQTTnet.Exceptions;
using MQTTnet.Formatter;
using MQTTnet.Protocol;

namespace Player.Bridge;

/// <summary>Where a broker is, and as whom it is asked.</summary>
internal sealed record MqttAccess(string Host, int Port, MqttProtocolVersion Version, string User = "", string Password = "");

/// <param name="Through">The subscriptions for which it was sent.</param>
/// <param name="IsKept">The broker had it already when one of them began.</param>
/// <param name="IsFirst">Each message is that once, however many subscriptions it was sent for.</param>
internal sealed record MqttMessage(string Topic, string Text, string[] Through, bool IsKept, bool IsFirst);

/// <summary>
/// A connection to an MQTT broker. Once it has stood it is made again whenever it ends, until it is closed. Whoever has it is
/// told on the main thread, and of nothing after the closing.
/// </summary>
/// <param name="mark">What its lines in the log begin with.</param>
internal sealed class MqttConnection(MqttAccess access, string mark, object source)
{
    private readonly IMqttClient client = new MqttClientFactory().CreateMqttClient();
    private readonly CancellationTokenSource end = new();

    /// <summary>With the numbers by which a broker says for which of them it sends a message: it may send one for each.</summary>
    private readonly Dictionary<string, uint> topics = [];
    private uint lastNumber;
    private readonly DeviceWork requests = new();
    private Task running = Task.CompletedTask;
    private TaskCompletionSource<string>? lost;
    private bool hasFailed, numbersCount;

    /// <summary>How long a broker may take to answer. What has taken a call may say nothing for ever.</summary>
    public TimeSpan Patience { private get; init; } = TimeSpan.FromSeconds(10);

    public MqttAccess Access => access;
    public bool IsConnected => !end.IsCancellationRequested && client.IsConnected;

    /// <summary>The first attempt has failed, and no other follows by itself.</summary>
    public bool HasGivenUp => running.IsCompleted && hasFailed;

    /// <summary>Asked whenever the connection has ended.</summary>
    public Func<bool> Reconnects { private get; init; } = static () => true;
    public Action? Connected { private get; init; }
    public Action? Disconnected { private get; init; }
    public Action<MqttMessage>? Received { private get; init; }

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

    /// <summary>Also after each later connection. A topic that is subscribed again brings the messages again that the broker keeps.</summary>
    public void Subscribe(string topic)
    {
        Remember(topic);
        Do("无法订阅", "订阅成功 | 主题: " + topic, "订阅失败", () => Ask(topic));
    }

    /// <summary>The same without a word if there is no connection yet.</summary>
    public void SubscribeSoon(string topic)
    {
        if (IsConnected) Subscribe(topic);
        else Remember(topic);
    }

    public void Unsubscribe(string topic)
    {
        lock (topics) topics.Remove(topic);
        if (IsConnected) Do("", "取消订阅 | 主题: " + topic, "取消订阅失败", () => client.UnsubscribeAsync(topic, end.Token));
    }

    private void Remember(string topic)
    {
        lock (topics) topics.TryAdd(topic, ++lastNumber);
    }

    private Task Ask(string topic)
    {
        var options = new MqttClientSubscribeOptionsBuilder().WithTopicFilter(topic);
        lock (topics)
            if (numbersCount && topics.TryGetValue(topic, out var number)) options.WithSubscriptionIdentifier(number);
        return client.SubscribeAsync(options.Build(), end.Token);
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
            .WithProtocolVersion(access.Version).WithCleanSession().WithTimeout(Patience);
        if (access.User != "") options.WithCredentials(access.User, access.Password);
        // The client keeps to a time of its own only where nobody else can end the attempt.
        using var limit = CancellationTokenSource.CreateLinkedTokenSource(end.Token);
        limit.CancelAfter(Patience);
        try
        {
            var answer = await client.ConnectAsync(options.Build(), limit.Token);
            if (answer.ResultCode != MqttClientConnectResultCode.Success) throw new IOException("Broker 拒绝了连接: " + answer.ResultCode);
            numbersCount = access.Version == MqttProtocolVersion.V500 && answer.SubscriptionIdentifiersAvailable;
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
        lock (topics) wanted = [.. topics.Keys];
        foreach (var topic in wanted)
        {
            try { await Ask(topic); }
            catch (Exception e) when (!end.IsCancellationRequested) { Log.Error(mark + " 订阅失败", e, source); }
        }
    }

    private Task Take(MqttApplicationMessageReceivedEventArgs arrived)
    {
        var (topic, text) = (arrived.ApplicationMessage.Topic, arrived.ApplicationMessage.ConvertPayloadToString() ?? "");
        if (end.IsCancellationRequested) return Task.CompletedTask;
        Log.Info($"{mark} 收到消息 | 主题: {topic} | 内容: {text}", source);
        string[] matching, through;
        lock (topics)
        {
            matching = [.. topics.Keys.Where(filter => MqttTopicFilterComparer.Compare(topic, filter) == MqttTopicFilterCompareResult.IsMatch)];
            var numbers = arrived.ApplicationMessage.SubscriptionIdentifiers;
            through = numbers is not { Count: > 0 } ? matching : [.. matching.Where(filter => numbers.Contains(topics[filter]))];
        }
        var message = new MqttMessage(topic, text, through, arrived.ApplicationMessage.Retain, matching.Length == 0 || through.Contains(matching[0]));
        Tell(() => Received?.Invoke(message));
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
