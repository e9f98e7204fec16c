using Engine.Base;

namespace Player.Bridge;

/// <summary>Hands on each message of an MQTT topic.</summary>
public sealed class FwvMqttToDataString : FwvDeviceToDataString
{
    public string brokerAddress = "tcp://127.0.0.1:1883";

    /// <summary>Empty for those that this installation has for its own broker.</summary>
    public string username = "", password = "";

    /// <summary>May hold "+" for any one level and end with "#" for any number of them.</summary>
    public string topic = "test";
    public float connectTimeOut = 10;

    private MQTTDataPort? mqttDataPort, listening;
    private MQTTDataPort.Listener? messages;

    private protected override string PortKind => "MQTT ";
    private protected override float Patience => connectTimeOut;

    /// <summary>Where the last message was written.</summary>
    public string resultTopic { get; private set; } = "";

    public void SetBrokerAddress(string address)
    {
        brokerAddress = address;
        Initialize();
    }

    public void SetTopic(string name)
    {
        topic = name;
        Initialize();
    }

    public void SetUsername(string name)
    {
        username = name;
        Initialize();
    }

    public void SetPassword(string word)
    {
        password = word;
        Initialize();
    }

    private protected override DevicePort Bind()
    {
        mqttDataPort = MQTTDataPort.GetMQTTDataPort(Owner, brokerAddress);
        mqttDataPort.InitializePort(brokerAddress, username, password, null);
        if (messages is not null) Listen();
        return mqttDataPort;
    }

    private protected override void OnReading(bool begins)
    {
        if (begins) Listen();
        else StopListening();
    }

    private protected override void OnConnected() => Log.Info($"MQTT 已连接并订阅 Topic: {topic}，启动数据处理循环", this);

    private protected override void Read()
    {
        // All that has come: a device that tells more often than is looked would be shown later and later.
        while (messages is not null && messages.Messages.TryDequeue(out var message))
        {
            resultTopic = message.Topic;
            if (Take(Cut(message.Payload))) OnUpdateDrivingEvent();
        }
    }

    private void Listen()
    {
        if (messages?.Topic == topic && listening == mqttDataPort) return;
        StopListening();
        (listening, messages) = (mqttDataPort, mqttDataPort!.Listen(topic));
    }

    private void StopListening()
    {
        if (messages is not null && listening != null) listening.Forget(messages);
        (listening, messages) = (null, null);
    }
}
