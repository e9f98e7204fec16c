/*
 * Maps the names of connection messages to a host's reactions: a heartbeat renews the connection's
 * time stamp, a registration is answered, and a logout closes the connection.
 */
namespace Player.Lan;

/// <summary>What a host does with the messages that concern the connection itself.</summary>
public sealed class HandleConnMsg
{
    /// <summary>
    /// The keys are the method names, the same form that ClientMsgDistribution.Key builds: a
    /// message named "HeartBeat" gives "MsgHeartBeat". Renaming a method therefore changes its key.
    /// </summary>
    internal readonly Dictionary<string, Action<SocketConn, ProtocolBase>> All;

    public HandleConnMsg() => All = new()
    {
        [nameof(MsgHeartBeat)] = MsgHeartBeat,
        [nameof(MsgRegisterAS)] = MsgRegisterAS,
        [nameof(MsgRegisterAC)] = MsgRegisterAC,
        [nameof(MsgLogin)] = MsgLogin,
        [nameof(MsgLogout)] = MsgLogout,
    };

    public void MsgHeartBeat(SocketConn conn, ProtocolBase message) => conn.lastTickTime = Sys.GetTimeStamp();

    public void MsgRegisterAS(SocketConn conn, ProtocolBase message) => conn.Send(new ProtocolStr("RegisterAC"));

    public void MsgRegisterAC(SocketConn conn, ProtocolBase message) => conn.Send(new ProtocolStr("RegisterAC"));

    public void MsgLogin(SocketConn conn, ProtocolBase message)
    {
    }

    public void MsgLogout(SocketConn conn, ProtocolBase message) => conn.Close();
}
