using System.Net;
using Engine.Base;
using Engine.Files;

namespace Engine.Net;

// Which version of a file the server has, and whether what lies here, whole or half, belongs to it.
internal sealed partial class Transfer
{
    /// <summary>Servers made safe by the book answer to GET and POST only: there a single byte tells of the file.</summary>
    private async Task<HttpResponseMessage> AskForVersion(CancellationToken stop)
    {
        var head = await Ask(HttpMethod.Head, null, default, stop);
        if (head.IsSuccessStatusCode && ForeignPageException.MayBe(WebAddress.Escape(Address), head.Content.Headers))
        {
            // Only the body tells whether it is one, and by then what is here would have made room for it.
            using var page = await Ask(HttpMethod.Get, null, default, stop);
            await using var body = await page.Content.ReadAsStreamAsync(stop);
            var beginning = new byte[2000];
            ForeignPageException.Check(WebAddress.Escape(Address), page.Content.Headers, beginning.AsSpan(0, await body.ReadAtLeastAsync(beginning, beginning.Length, throwOnEndOfStream: false, stop)), isFile: true);
        }
        var isRefused = head.StatusCode is HttpStatusCode.Forbidden or HttpStatusCode.MethodNotAllowed or HttpStatusCode.NotImplemented;
        // Some answer HEAD as if every file were empty. One that is has no first byte either.
        if (!isRefused && !(head.IsSuccessStatusCode && head.Content.Headers.ContentLength == 0)) return head;
        var first = await Ask(HttpMethod.Get, 0, default, stop, to: 0);
        var (answer, other) = isRefused || first.IsSuccessStatusCode ? (first, head) : (head, first);
        other.Dispose();
        return answer;
    }

    /// <summary>Whether the file that is here is the one that the server has now.</summary>
    private bool IsCurrent(FileVersion version)
    {
        var (file, origin) = (new FileInfo(Path), OriginOf(Path));
        if (options.Renew || file.Length != version.Length) return false;
        // A corrected number leaves a lesson as long as it was.
        if (version.Condition is null) return true;
        try { if (File.Exists(origin)) return File.ReadAllText(origin) == version.ToString(); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Log.Info($"{origin} cannot be read: {e.Message}"); }
        return !(version.Changed > file.LastWriteTimeUtc);
    }

    /// <summary>Lies beside a file until it is whole.</summary>
    public static string NoteOf(string path) => path + ".version";

    private static string OriginOf(string path) => path + ".origin";

    /// <summary>Keeps beside a whole file which one it is.</summary>
    private void Note()
    {
        try { Disk.Move(note, origin, Disk.LongPatience); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Info($"{origin} cannot be written: {e.Message}");
            Disk.TryDelete(origin);
        }
    }

    /// <summary>Whether what has been begun is the beginning of the file that the server has now.</summary>
    private bool GoesOn(FileVersion version)
    {
        // A length alone does not tell one version from the next.
        if (File.Exists(note)) return Length >= 0 && version.Condition is not null && File.ReadAllText(note) == version.ToString();
        var begun = new FileInfo(part);
        // It was whole, and may be an older one.
        if (options.InPlace && File.Exists(origin)) return begun.Length == Length && File.ReadAllText(origin) == version.ToString();
        // Others may have begun a file in its own place; then its age is all there is to go by.
        return options.InPlace && (begun.Length == Length && !(version.Changed > begun.LastWriteTimeUtc) || Length >= 0 && version.Changed <= begun.LastWriteTimeUtc);
    }

    /// <summary>Removes a half that cannot go on. One that somebody holds open stays for the clearing at the next start, and others take its place.</summary>
    private void Clear()
    {
        try { Disk.Patiently(part, () => File.Delete(part)); }
        catch (Exception e) when (!options.InPlace && e is IOException or UnauthorizedAccessException)
        {
            Log.Info($"{part} cannot be removed: {e.Message}");
            (part, note) = (Half(), Half());
        }

        string Half() => System.IO.Path.Combine(System.IO.Path.GetDirectoryName(target)!, $".{Guid.NewGuid():N}.part");
    }
}
