using Engine.Base;

namespace Player.Lan;

public delegate void MsgCallBack(ProtocolBase message);

/// <summary>Keeps the messages that a client got and hands a few of them to their listeners each frame, in order.</summary>
public sealed class ClientMsgDistribution
{
    /// <summary>How many a frame.</summary>
    public int num = 15;

    public readonly Queue<ProtocolBase> msgList = [];
    public readonly Dictionary<string, MsgCallBack> eventDict = [], onceDict = [];

    /// <summary>Queues a message; the listener is added to those of its name unless it is there.</summary>
    public void AddProtocalToMsgList(ProtocolBase message, MsgCallBack listener)
    {
        msgList.Enqueue(message);
        var name = Key(message);
        if (!eventDict.TryGetValue(name, out var known) || !known.GetInvocationList().Contains(listener)) AddListener(name, listener);
    }

    public void AddListener(string name, MsgCallBack listener) => Add(eventDict, name, listener);

    public void AddOnceListener(string name, MsgCallBack listener) => Add(onceDict, name, listener);

    public void DelListener(string name, MsgCallBack listener) => Remove(eventDict, name, listener);

    public void DelOnceListener(string name, MsgCallBack listener) => Remove(onceDict, name, listener);

    public void DispatchMsgEvent(ProtocolBase message)
    {
        var key = Key(message);
        Log.Info("分发处理消息：" + key);
        if (eventDict.TryGetValue(key, out var listeners))
        {
            Log.Info($"eventDict[{key}]消息执行");
            listeners(message);
        }
        else Log.Info("eventDict不包含该协议名的命令");
        if (onceDict.Remove(key, out var once)) once(message);
    }

    public void Update()
    {
        for (var i = 0; i < num && msgList.TryDequeue(out var message); i++) DispatchMsgEvent(message);
    }

    /// <summary>The name of the operation that handles a message.</summary>
    internal static string Key(ProtocolBase message) => "Msg" + message.GetName();

    private static void Add(Dictionary<string, MsgCallBack> all, string name, MsgCallBack listener) =>
        all[name] = all.GetValueOrDefault(name) + listener;

    private static void Remove(Dictionary<string, MsgCallBack> all, string name, MsgCallBack listener)
    {
        if (!all.TryGetValue(name, out var listeners)) return;
        if (listeners - listener is { } rest) all[name] = rest;
        else all.Remove(name);
    }
}
