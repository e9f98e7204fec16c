using System.Net.Sockets;

namespace Player.Lan;

/// <summary>Why a machine cannot host or join, in the learner's words.</summary>
internal static class LanProblem
{
    public static string Of(Exception cause, int port) => cause switch
    {
        OperationCanceledException => "主机没有回应",
        // There is no address to begin with.
        FormatException => "这台电脑没有连接到网络",
        SocketException { SocketErrorCode: SocketError.AddressAlreadyInUse or SocketError.AccessDenied } => $"端口 {port} 已被其他程序占用",
        SocketException { SocketErrorCode: SocketError.ConnectionRefused } => "主机已经停止",
        SocketException { SocketErrorCode: SocketError.AddressNotAvailable or SocketError.NetworkUnreachable or SocketError.HostUnreachable or SocketError.NetworkDown } => "网络不通",
        _ => cause.Message,
    };
}
