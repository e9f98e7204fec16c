using System.Text;

namespace Engine.Net;

/// <summary>How addresses are read that authors write by hand.</summary>
public static class WebAddress
{
    /// <summary>Whether the address is asked of a server; all others name local files.</summary>
    public static bool IsWeb(string address) =>
        address.StartsWith("http://", StringComparison.OrdinalIgnoreCase) || address.StartsWith("https://", StringComparison.OrdinalIgnoreCase);

    /// <summary>Whether somebody elsewhere hears of it when the address is opened: that of a server, or of something sent live.</summary>
    public static bool IsSent(string address) => IsWeb(address) || address.TrimStart() is var live
        && (live.StartsWith("rtsp:", StringComparison.OrdinalIgnoreCase) || live.StartsWith("rtmp:", StringComparison.OrdinalIgnoreCase) || live.StartsWith("rtmps:", StringComparison.OrdinalIgnoreCase));

    /// <summary>Whether two web addresses are asked of the same program on the same machine.</summary>
    public static bool IsSameServer(string one, string other) =>
        Uri.TryCreate(one, UriKind.Absolute, out var a) && Uri.TryCreate(other, UriKind.Absolute, out var b) && a.Host.Length > 0 && IsSameServer(a, b);

    internal static bool IsSameServer(Uri one, Uri other) => Uri.Compare(one, other, UriComponents.SchemeAndServer, UriFormat.SafeUnescaped, StringComparison.OrdinalIgnoreCase) == 0;

    /// <summary>The address as it may be logged: what follows "?" can hold passwords and tokens.</summary>
    public static string WithoutQuery(string address)
    {
        var query = address.IndexOf('?');
        if (query >= 0) address = address[..query];
        if (!IsWeb(address)) return address;
        var host = address.IndexOf("//", StringComparison.Ordinal) + 2;
        var path = address.IndexOf('/', host);
        var user = address.LastIndexOf('@', path < 0 ? address.Length - 1 : path);
        return user < host ? address : address[..host] + address[(user + 1)..];
    }

    /// <summary>
    /// The address with what may not stand in one escaped: blanks, Chinese, and "#", which marks folders here and never
    /// a place in a page. Escapes that are there already stay, letter by letter, since addresses may be signed.
    /// </summary>
    internal static Uri Escape(string address)
    {
        var path = address.IndexOfAny(['/', '?', '#'], address.IndexOf("//", StringComparison.Ordinal) + 2);
        if (path < 0) return new Uri(address);
        var text = new StringBuilder(address, 0, path, address.Length + 32);
        if (address[path] != '/') text.Append('/');
        var bytes = Encoding.UTF8.GetBytes(address[path..]);
        for (var i = 0; i < bytes.Length; i++)
        {
            var letter = (char)bytes[i];
            var isEscape = letter == '%' && i + 2 < bytes.Length && char.IsAsciiHexDigit((char)bytes[i + 1]) && char.IsAsciiHexDigit((char)bytes[i + 2]);
            if (isEscape || char.IsAsciiLetterOrDigit(letter) || "-._~!$&'()*+,;=:@/?".Contains(letter)) text.Append(letter);
            else text.Append('%').Append(bytes[i].ToString("X2"));
        }
        return new Uri(text.ToString(), new UriCreationOptions { DangerousDisablePathAndQueryCanonicalization = true });
    }

    /// <summary>The path of a local file, taken literally after "file://".</summary>
    public static string LocalPath(string address)
    {
        if (!address.StartsWith("file://", StringComparison.OrdinalIgnoreCase)) return address;
        var path = address[7..];
        // "file:///C:/..." has one stroke more than the path.
        return path.Length > 2 && path[0] == '/' && path[2] == ':' ? path[1..] : path;
    }
}
