using Engine.Base;

namespace Player.Lan;

/// <summary>A machine that is connected to this host.</summary>
public sealed class NetPlayer(SocketConn conn)
{
    public readonly SocketConn conn = conn;

    public string Address { get; } = conn.GetAdress();

    public void Logout() => Log.Info(Address + "玩家已经退出，若有数据可以保存");
}
