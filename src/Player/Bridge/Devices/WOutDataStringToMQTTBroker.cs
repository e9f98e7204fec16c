using Engine.Base;

namespace Player.Bridge;

/// <summary>Writes texts to a topic of an MQTT broker.</summary>
public sealed class WOutDataStringToMQTTBroker : WOutDataStringToDevice
{
    public string brokerAddress = "tcp://127.0.0.1:1883";

    /// <summary>Empty for those that this installation has for its own broker.</summary>
    public string username = "", password = "";
    public string topic = "test";

    private MQTTDataPort? mqttDataPort;

    private protected override string PortKind => "MQTT ";

    private protected override DevicePort Bind()
    {
        mqttDataPort = MQTTDataPort.GetMQTTDataPort(Owner, brokerAddress);
        mqttDataPort.InitializePort(brokerAddress, username, password, null);
        return mqttDataPort;
    }

    private protected override Task<bool> Send(string frame)
    {
        if (mqttDataPort != null) mqttDataPort.SendData(topic, frame);
        return Task.FromResult(mqttDataPort != null);
    }

    private protected override void OnSent(string frame, bool taken)
    {
        if (enableVerboseLog) Log.Info($"Sent to MQTT: topic={topic}, value={frame}", this);
    }
}
