using Engine.Base;
using Engine.Scenes;
using MQTTnet.Formatter;
using Player.Core;

namespace Player.Bridge;

/// <summary>Talks over an MQTT broker. Messages wait here until somebody takes them.</summary>
public sealed class MQTTDataPort : DevicePort
{
    internal override Outside Kind => Outside.Broker;

    private const int MostMessages = 1000, MostLetters = 10_000_000;

    /// <summary>The one that woke last.</summary>
    public static MQTTDataPort? Instance => World.Latest<MQTTDataPort>();

    public static Dictionary<string, MQTTDataPort> dicBrokerToMQTTDataPorts => Known<MQTTDataPort>();

    public string brokerAddress = "127.0.0.1";
    public int brokerPort = 1883;
    public string username = "", password = "";

    /// <summary>Subscribed with every connection.</summary>
    public string subscribeTopic = "";
    public MqttProtocolVersion protocolVersion = MqttProtocolVersion.V500;
    public bool autoReconnect = true;

    /// <summary>How long the broker may take to answer.</summary>
    public TimeSpan Patience { get; set; } = TimeSpan.FromSeconds(10);

    private readonly Queue<(string Topic, string Payload)> messageQueue = new();
    private readonly List<Listener> listeners = [];
    private readonly HashSet<string> heard = [];
    private MqttConnection? connection;

    public event Action? OnConnected, OnDisconnected;
    public event Action<string, string>? OnMessageReceived;

    public bool portEnable { get; private set; } = true;

    public override bool IsOpen => portEnable && connection is { IsConnected: true };

    internal override bool IsLost => connection is { HasGivenUp: true };

    /// <summary>Somebody who wants all messages of a topic, and has a queue of his own for them.</summary>
    internal sealed class Listener(string topic)
    {
        public string Topic => topic;
        public Queue<(string Topic, string Payload)> Messages { get; } = new();

        /// <summary>Of these topics he has had a message since the connection stands.</summary>
        public HashSet<string> Heard { get; } = [];
    }

    public static MQTTDataPort GetMQTTDataPort(SceneObject owner, string? brokerKey) => Find<MQTTDataPort>(owner, brokerKey);

    public void InitializePort(string? brokerUrlOrAddress, string? user, string? pass, string? topic)
    {
        var (host, port) = ParseAddress(brokerUrlOrAddress, 1883, "mqtt://");
        InitializePort(host, port, user, pass, topic);
    }

    /// <summary>What is empty stays as it was. A connection with other settings ends, and is made anew if it was in use.</summary>
    public void InitializePort(string host, int port, string? user, string? pass, string? topic)
    {
        (brokerAddress, brokerPort, portEnable) = (host, port, true);
        if (!string.IsNullOrEmpty(user)) username = user;
        if (!string.IsNullOrEmpty(pass)) password = pass;
        if (!string.IsNullOrEmpty(topic) && topic != subscribeTopic)
        {
            if (subscribeTopic != "") connection?.Unsubscribe(subscribeTopic);
            subscribeTopic = topic;
            connection?.SubscribeSoon(topic);
        }
        if (connection is not { } earlier || earlier.Access == Access()) return;
        connection = null;
        earlier.Close();
        if (users.Count > 0) OpenPort();
    }

    private protected override void BeginToOpen()
    {
        if (!portEnable)
        {
            Log.Warn("[MQTTDataPort] 数据站未启用，无法连接", this);
            return;
        }
        // The settings may have come after the lesson that began to connect.
        if (connection is { IsConnected: false } earlier && earlier.Access != Access())
        {
            connection = null;
            earlier.Close();
        }
        if (connection is null)
        {
            connection = new(Access(), "[MQTTDataPort]", this)
            {
                Patience = Patience,
                Reconnects = () => autoReconnect,
                Connected = () =>
                {
                    heard.Clear();
                    foreach (var listener in listeners) listener.Heard.Clear();
                    OnConnected?.Invoke();
                },
                Disconnected = () => OnDisconnected?.Invoke(),
                Received = Take,
            };
            if (subscribeTopic != "") connection.SubscribeSoon(subscribeTopic);
            foreach (var listener in listeners) connection.SubscribeSoon(listener.Topic);
        }
        connection.Open();
    }

    public override void ClosePort()
    {
        if (connection is not { } open) return;
        var wasOpen = IsOpen;
        connection = null;
        open.Close();
        if (!wasOpen) return;
        Log.Info("[MQTTDataPort] 已断开连接", this);
        OnDisconnected?.Invoke();
    }

    public void PublishMessage(string topic, string message, bool retain = false)
    {
        if (connection is { } open) open.Publish(topic, message, retain);
        else Log.Warn("[MQTTDataPort] 未连接，无法发布消息", this);
    }

    public void SendData(string topic, string message, bool retain = false) => PublishMessage(topic, message, retain);

    public void SubscribeToTopic(string topic)
    {
        if (IsOpen) connection!.Subscribe(topic);
        else Log.Warn("[MQTTDataPort] 未连接，无法订阅", this);
    }

    public void UnsubscribeFromTopic(string topic) => connection?.Unsubscribe(topic);

    /// <summary>Takes the oldest message that waits.</summary>
    public (string Topic, string Payload)? GetLatestMessage() => messageQueue.TryDequeue(out var message) ? message : null;

    public IEnumerator<IWait?> WaitUntilOpen(float timeout) => WaitUntilOpen(timeout, "[MQTTDataPort] 连接超时");

    /// <summary>From now on all messages that a topic covers are kept for this listener, whatever others listen to.</summary>
    internal Listener Listen(string topic)
    {
        var listener = new Listener(topic);
        // Also one that others listen to: the broker may keep a message that they have had.
        if (topic != "") connection?.SubscribeSoon(topic);
        listeners.Add(listener);
        return listener;
    }

    internal void Forget(Listener listener)
    {
        if (listeners.Remove(listener) && listener.Topic != "" && !IsWanted(listener.Topic)) connection?.Unsubscribe(listener.Topic);
    }

    protected override void OnWake() => CloseOthers<MQTTDataPort>();

    protected override void OnQuit() => ClosePort();

    private bool IsWanted(string topic) => topic == subscribeTopic || listeners.Exists(listener => listener.Topic == topic);

    /// <summary>The installation's user and password are for its own broker only: a scene may name any other.</summary>
    private MqttAccess Access()
    {
        var own = Installation.Current.Broker;
        var isOwn = ParseAddress(own.Address, 1883, "mqtt://") == (brokerAddress, brokerPort);
        return new(brokerAddress, brokerPort, protocolVersion, username == "" && isOwn ? own.User : username, password == "" && isOwn ? own.Password : password);
    }

    private void Take(MqttMessage message)
    {
        foreach (var listener in listeners)
            if (message.Through.Contains(listener.Topic) && (listener.Heard.Add(message.Topic) || !message.IsKept)) Keep(listener.Messages);
        if (!message.IsFirst || !heard.Add(message.Topic) && message.IsKept) return;
        Keep(messageQueue);
        OnMessageReceived?.Invoke(message.Topic, message.Text);

        void Keep(Queue<(string, string)> queue)
        {
            // Most lessons take none from here, and a message can be a picture.
            while (queue.Count >= MostMessages || queue.Count > 0 && queue.Sum(static waiting => (long)waiting.Item2.Length) > MostLetters) queue.Dequeue();
            queue.Enqueue((message.Topic, message.Text));
        }
    }
}
