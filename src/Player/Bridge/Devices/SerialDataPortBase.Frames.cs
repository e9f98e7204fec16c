using System.Runtime.InteropServices;
using System.Text;
using Engine.Base;

namespace Player.Bridge;

// What has come, cut into frames.
public abstract partial class SerialDataPortBase
{
    private readonly List<FrameProtocol> frameProtocols = [];
    private long snapshotFrame = -1;

    /// <summary>How somebody's frames begin and end, and the latest of them.</summary>
    private sealed class FrameProtocol(string head, string end)
    {
        public readonly string head = head, end = end;
        public readonly byte[] Head = Encoding.ASCII.GetBytes(head), End = Encoding.ASCII.GetBytes(end);
        public string? latestPayload;
    }

    /// <summary>From now on frames between these two are looked for.</summary>
    /// <param name="head">May be empty: then a frame begins where the one before ended.</param>
    public void RegisterFrameProtocol(string? head, string? end) => ProtocolOf(head, end);

    /// <summary>The latest complete frame, the same for everybody in one frame of the program, and until a newer one comes.</summary>
    public bool TryGetLatestFrame(string? head, string? end, out string? payload)
    {
        payload = null;
        if (ProtocolOf(head, end) is not { } protocol) return false;
        TakeSnapshot();
        payload = protocol.latestPayload;
        return payload is not null;
    }

    /// <summary>Takes the oldest complete frame out.</summary>
    public bool TryDequeueFrame(string? head, string? end, out string? payload)
    {
        payload = null;
        if (bytesList.Count == 0) return false;
        if (string.IsNullOrEmpty(end))
        {
            Log.Warn("[SerialDataPort] endStr 为空，无法定界", this);
            return false;
        }
        var start = Encoding.ASCII.GetBytes(head ?? "");
        var at = CollectionsMarshal.AsSpan(bytesList).IndexOf(start);
        if (at < 0) return false;
        bytesList.RemoveRange(0, at);
        var rest = CollectionsMarshal.AsSpan(bytesList)[start.Length..];
        var length = rest.IndexOf(Encoding.ASCII.GetBytes(end));
        if (length < 0) return false;
        payload = Encoding.ASCII.GetString(rest[..length]);
        bytesList.RemoveRange(0, start.Length + length + end.Length);
        return true;
    }

    public void ClearReceiveBuffer()
    {
        bytesList.Clear();
        snapshotFrame = -1;
        foreach (var protocol in frameProtocols) protocol.latestPayload = null;
    }

    /// <summary>Forgets all whole frames. The piece of one that is still coming stays, or its rest would be taken for a whole one.</summary>
    private protected void SkipFrames()
    {
        snapshotFrame = -1;
        TakeSnapshot();
        foreach (var protocol in frameProtocols) protocol.latestPayload = null;
    }

    /// <summary>The line is closed: who reads it next names his frames anew.</summary>
    private protected void ForgetProtocols()
    {
        ClearReceiveBuffer();
        frameProtocols.Clear();
    }

    protected override void OnLateUpdate()
    {
        if (frameProtocols.Count > 0) TakeSnapshot();
    }

    private FrameProtocol? ProtocolOf(string? head, string? end)
    {
        if (string.IsNullOrEmpty(end)) return null;
        head ??= "";
        foreach (var known in frameProtocols)
            if (known.head == head && known.end == end) return known;
        var added = new FrameProtocol(head, end);
        frameProtocols.Add(added);
        return added;
    }

    private void TakeSnapshot()
    {
        if (snapshotFrame == Time.Frame) return;
        snapshotFrame = Time.Frame;
        var consumed = 0;
        var buffer = CollectionsMarshal.AsSpan(bytesList);
        foreach (var protocol in frameProtocols)
        {
            if (FindLatest(buffer, protocol) is not { } found) continue;
            protocol.latestPayload = Encoding.ASCII.GetString(buffer[found.Payload]);
            consumed = Math.Max(consumed, found.Length);
        }
        if (consumed > 0) bytesList.RemoveRange(0, consumed);
    }

    /// <returns>Where the latest complete frame lies, and how much of the buffer is done with it.</returns>
    private (Range Payload, int Length)? FindLatest(ReadOnlySpan<byte> buffer, FrameProtocol protocol)
    {
        for (var until = buffer.LastIndexOf(protocol.End); until >= 0; until = buffer[..until].LastIndexOf(protocol.End))
        {
            var before = buffer[..until];
            var start = protocol.Head.Length > 0 ? before.LastIndexOf(protocol.Head) : -1;
            if (start >= 0) start += protocol.Head.Length;
            else start = before.LastIndexOf(protocol.End) is >= 0 and var last ? last + protocol.End.Length : 0;
            // On a line with frames of several kinds it may be one of another kind.
            if (!HoldsHeadOfAnother(before[start..], protocol)) return (start..until, until + protocol.End.Length);
        }
        return null;
    }

    private bool HoldsHeadOfAnother(ReadOnlySpan<byte> piece, FrameProtocol than)
    {
        // The end of the line before is nobody's head.
        piece = piece.TrimStart("\r\n"u8);
        foreach (var other in frameProtocols)
            if (other.Head.Length > 0 && other.head != than.head && piece.IndexOf(other.Head) >= 0) return true;
        return false;
    }
}
