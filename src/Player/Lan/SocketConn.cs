using System.Net.Sockets;
using Engine.Base;

namespace Player.Lan;

/// <summary>A place for one client at the host; free again when the connection has ended.</summary>
public sealed class SocketConn
{
    private LanLine? line;

    public bool isUse;

    /// <summary>The second at which the client was last heard.</summary>
    public long lastTickTime = long.MinValue;

    public NetPlayer? player;

    public string GetAdress() => isUse ? line!.RemoteAddress : "无法获取地址";

    public void Send(ProtocolBase message)
    {
        if (SocketServer.Instance is var server && server != null) server.Send(this, message);
    }

    public void Close()
    {
        if (!isUse) return;
        var address = GetAdress();
        if (player is not null && NetworkConnectManager.Instance is var network && network != null && network.dicAddressToNetPlayerInfo.ContainsKey(player.Address))
        {
            network.RemovePlayer(player.Address);
            player.Logout();
        }
        player = null;
        Log.Info("[断开连接]" + address);
        line!.Dispose();
        isUse = false;
    }

    internal LanLine Init(Socket socket, ProtocolBase template)
    {
        line = new(socket, template);
        isUse = true;
        lastTickTime = Sys.GetTimeStamp();
        return line;
    }

    /// <summary>Whether it is still this connection that the place holds.</summary>
    internal bool Has(LanLine connection) => isUse && line == connection;

    internal Task<string?> Send(byte[] payload) => line!.Send(payload);
}
