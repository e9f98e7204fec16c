using System.Net.Http.Headers;

namespace Engine.Net;

/// <summary>What a server says of the file that it has now, to tell it from the one that it had yesterday.</summary>
/// <param name="Length">-1 if the server does not say.</param>
internal readonly record struct FileVersion(long Length, EntityTagHeaderValue? Tag, DateTimeOffset? Changed)
{
    public static FileVersion Of(HttpResponseMessage reply)
    {
        var content = reply.Content.Headers;
        // The length of something packed says nothing about the file. A weak tag may stand for several files.
        return new(content.ContentEncoding.Count > 0 ? -1 : content.ContentRange is { } piece ? piece.Length ?? -1 : content.ContentLength ?? -1, reply.Headers.ETag is { IsWeak: false } tag ? tag : null, content.LastModified);
    }

    /// <summary>Under which a server sends the rest of this file, and otherwise all of the new one.</summary>
    public RangeConditionHeaderValue? Condition => Tag is not null ? new(Tag) : Changed is { } changed ? new(changed) : null;

    /// <summary>Whether tag and date are the same; a length alone can be a slip of the server.</summary>
    public bool IsLike(FileVersion other) => Equals(Tag, other.Tag) && Changed == other.Changed;

    public override string ToString() => $"{Length} {Tag} {Changed:u}";
}
