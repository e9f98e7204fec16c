using Engine.Base;
using Engine.Scenes;
using MQTTnet.Formatter;
using Player.Core;

namespace Player.Bridge;

/// <summary>Talks with one MQTT broker from its start on, and tells listeners of each message.</summary>
public sealed class MQTTManager : Component
{
    /// <summary>Empty for the broker of this installation.</summary>
    public string brokerAddress = "";
    public int brokerPort = 1883;
    public string subscribeTopic = "testtopic/#";
    public MqttProtocolVersion protocolVersion = MqttProtocolVersion.V500;

    public SceneEvent connectedEvent = new(), disconnectedEvent = new();

    private MqttConnection? mqttClient;
    private bool isDestroyedOrCancelled;

    public event Action? OnConnected, OnDisconnected;
    public event Action<string, string>? OnMessageReceived;

    protected override void OnStart() => InitializeMQTTClient();

    public void InitializeMQTTClient()
    {
        if (isDestroyedOrCancelled || !Reach.May(this, Outside.Broker, "", InitializeMQTTClient)) return;
        mqttClient?.Close();
        var (host, port) = brokerAddress == "" ? DevicePort.ParseAddress(Installation.Current.Broker.Address, 1883, "mqtt://") : (brokerAddress, brokerPort);
        mqttClient = new(new(host, port, protocolVersion), "[MQTT]", this)
        {
            Connected = () => Tell(OnConnected, connectedEvent),
            Disconnected = () => Tell(OnDisconnected, disconnectedEvent),
            Received = message => { if (message.IsFirst) OnMessageReceived?.Invoke(message.Topic, message.Text); },
        };
        if (subscribeTopic != "") mqttClient.SubscribeSoon(subscribeTopic);
        mqttClient.Open();
    }

    public void PublishMessage(string topic, string message, bool retain = false)
    {
        if (mqttClient is { } open) open.Publish(topic, message, retain);
        else Log.Warn("[MQTT] 未连接，无法发布消息", this);
    }

    public void SubscribeToTopic(string topic)
    {
        if (mqttClient is { IsConnected: true } open) open.Subscribe(topic);
        else Log.Warn("[MQTT] 未连接，无法订阅", this);
    }

    public void UnsubscribeFromTopic(string topic) => mqttClient?.Unsubscribe(topic);

    public bool IsConnected() => mqttClient is { IsConnected: true };

    public void Disconnect() => End("已手动断开连接");

    protected override void OnQuit()
    {
        isDestroyedOrCancelled = true;
        End("应用退出，已断开连接");
    }

    protected override void OnDestroy()
    {
        isDestroyedOrCancelled = true;
        mqttClient?.Close();
        mqttClient = null;
    }

    private void End(string told)
    {
        var wasConnected = IsConnected();
        mqttClient?.Close();
        mqttClient = null;
        if (!wasConnected) return;
        Log.Info("[MQTT] " + told, this);
        if (!isDestroyedOrCancelled) Tell(OnDisconnected, disconnectedEvent);
    }

    private static void Tell(Action? listeners, SceneEvent wired)
    {
        listeners?.Invoke();
        wired.Invoke();
    }
}
