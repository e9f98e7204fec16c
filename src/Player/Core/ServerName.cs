namespace Player.Core;

/// <summary>A server as people name it: a host and a port, which together make the root "http://host:port/".</summary>
/// <param name="Port">With the school's folder behind it where it has only that, as "9800/school".</param>
public readonly record struct ServerName(string Host, string Port, string Root)
{
    /// <summary>Host and port of a root. One without a port has the one that its scheme stands for.</summary>
    public static (string Host, string Port) Of(string root)
    {
        var (scheme, host, port) = Split(root);
        return (host, WithPort(scheme, port));
    }

    /// <summary>What was typed into two fields; a whole address in the first one says all by itself. None if it is no server, without a port if none was named.</summary>
    /// <param name="now">The root in force, whose scheme stays when host and port do.</param>
    public static ServerName? Typed(string host, string port, string now)
    {
        var (scheme, name, own) = Split(Plain(host));
        port = Plain(port).Trim('/', '\\', ':');
        // "9800" beside "http://school/physics" belongs in between.
        if (own == "" || own.StartsWith('/')) own = port == "" && scheme != "" ? WithPort(scheme, own) : port == "" ? "" : port + own;
        if (scheme == "") scheme = Of(now) == (name, own) && now.StartsWith("https:", StringComparison.OrdinalIgnoreCase) ? "https" : "http";
        if (name == "") return null;
        var root = $"{scheme}://{name}:{own}/";
        return own == "" || Uri.TryCreate(root, UriKind.Absolute, out _) ? new(name, own, root) : null;
    }

    private static string WithPort(string scheme, string port) => port == "" || port.StartsWith('/') ? (scheme == "https" ? "443" : "80") + port : port;

    /// <summary>Chinese keyboards write "10。1。1。5：9800".</summary>
    private static string Plain(string typed) => string.Concat(typed.Where(static sign => !char.IsWhiteSpace(sign)).Select(static sign => sign switch
    {
        '。' => '.',
        >= '！' and <= '～' => (char)(sign - '！' + '!'),
        _ => sign,
    }));

    private static (string Scheme, string Host, string Port) Split(string text)
    {
        var at = text.IndexOf("//", StringComparison.Ordinal);
        var scheme = at < 0 ? "" : text[..at].TrimEnd(':').ToLowerInvariant();
        var rest = text[(at < 0 ? 0 : at + 2)..].TrimEnd('/', '\\');
        var path = rest.IndexOf('/') is >= 0 and var stroke ? rest[stroke..] : "";
        var host = rest[..^path.Length];
        // Addresses such as "fe80::1" hold colons themselves, and stand in brackets where a port follows.
        if (!host.StartsWith('[') && host.IndexOf(':') != host.LastIndexOf(':')) return (scheme, $"[{host}]", path);
        return host.IndexOf(':', host.IndexOf(']') + 1) is >= 0 and var colon ? (scheme, host[..colon], host[(colon + 1)..] + path) : (scheme, host, path);
    }
}
