using System.Net.Sockets;
using Engine.Base;
using Engine.Files;
using Engine.Net;
using Engine.Video;

namespace Player.Core;

/// <summary>Why something could not be fetched, in the learner's words. What the transport itself says goes to the log.</summary>
internal static class Reason
{
    internal const string NetworkSignIn = "网络需要先登录：请打开浏览器";

    private const string Silent = "服务器没有响应", CutOff = "网络连接中断";

    public static string Of(Request request) => Of(request.Address, request.Outcome, request.Error, request.Cause);

    /// <summary>A reason with what the learner can do where only the answer was lost: the server may have done what it was asked for.</summary>
    public static string With(string reason, string advice) => reason is Silent or CutOff ? $"{reason}。{advice}" : reason;

    /// <summary>What may fill the learner's part of a disk are earlier downloads, and he can do without them.</summary>
    public static string Of(Download download) => Of(download.Path, download.Outcome, download.Error, download.Cause) + (Disk.IsFull(download.Cause) ? "，可以在“设置”里清除缓存" : "");

    /// <summary>What is wrong with a file of this machine.</summary>
    public static string Of(Exception cause) => Disk.IsFull(cause) ? "磁盘空间不足" : cause switch
    {
        FileNotFoundException or DirectoryNotFoundException => "找不到文件",
        UnauthorizedAccessException => "没有权限读写文件",
        FileInUseException => cause.Message,
        _ => "文件无法读写",
    };

    /// <summary>Why a film or a stream cannot be played.</summary>
    /// <param name="told">What the player says of it, mostly in the words of the program that reads films.</param>
    public static string OfFilm(string told)
    {
        return told switch
        {
            VideoPlayer.NoReader => told,
            _ when Says("No such file", "404 Not Found") => "找不到文件",
            _ when Says("does not answer", "timed out") => Silent,
            _ when Says("Connection refused", "Failed to resolve", "unreachable", "No route to host") => "无法连接服务器",
            _ when Says("Invalid data", "moov atom not found", "no moving picture", "no picture that can be read") => "文件已损坏，或者不是视频",
            _ => "请检查网络或文件",
        };

        bool Says(params string[] words) => Array.Exists(words, word => told.Contains(word, StringComparison.OrdinalIgnoreCase));
    }

    private static string Of(string name, Outcome outcome, string error, Exception? cause)
    {
        Log.Info($"{WebAddress.WithoutQuery(name)}: {error}");
        return cause switch
        {
            TimeoutException => Silent,
            ForeignPageException page => page.IsPage ? NetworkSignIn : "服务器出错",
            // Old machines forget the date when they are switched off.
            HttpRequestException { InnerException: CertificateDateException } => $"服务器的证书在 {Time.LocalNow:yyyy-MM-dd} 无效，请先核对这台电脑的日期",
            HttpRequestException { HttpRequestError: HttpRequestError.SecureConnectionError } => "这台电脑不信任服务器的证书",
            HttpRequestException { HttpRequestError: HttpRequestError.ResponseEnded } or HttpRequestException { InnerException: IOException } or HttpIOException or IOException { InnerException: SocketException } => CutOff,
            IOException or UnauthorizedAccessException => Of(cause),
            not null => "无法连接服务器",
            _ when outcome == Outcome.DataError => "文件已损坏",
            _ => error.Split(' ') switch
            {
                [_, "404" or "410", ..] => "服务器上没有该文件",
                [_, "401" or "403", ..] => "没有访问权限",
                // Where they do not answer with their page, such networks lead to it.
                [_, ['3', ..] or "511", ..] => NetworkSignIn,
                [_, "413", ..] => "文件太大，服务器不接收",
                [_, ['5', ..], ..] => "服务器出错",
                _ => "服务器拒绝了请求",
            },
        };
    }
}
