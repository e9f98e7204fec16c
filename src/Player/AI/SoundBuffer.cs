using System.Buffers.Binary;

namespace Player.AI;

/// <summary>Sound that has come and was not heard yet. The device's thread takes it out, and never waits for more than one piece to be put in.</summary>
internal sealed class SoundBuffer
{
    private readonly Lock guard = new();
    private readonly Queue<float[]> pieces = new();

    /// <summary>How much of the first piece is gone.</summary>
    private int taken;
    private int count;

    public int Count { get { lock (guard) return count; } }

    /// <param name="bytes">Samples of 16 bits.</param>
    public void Add(ReadOnlySpan<byte> bytes)
    {
        var samples = new float[bytes.Length / 2];
        for (var i = 0; i < samples.Length; i++) samples[i] = BinaryPrimitives.ReadInt16LittleEndian(bytes[(i * 2)..]) / 32767f;
        if (samples.Length == 0) return;
        lock (guard)
        {
            pieces.Enqueue(samples);
            count += samples.Length;
        }
    }

    /// <summary>Takes out what is wanted; silence stands for what has not come yet.</summary>
    public void Read(Span<float> samples)
    {
        lock (guard)
        {
            while (samples.Length > 0 && pieces.TryPeek(out var first))
            {
                var part = first.AsSpan(taken, Math.Min(first.Length - taken, samples.Length));
                part.CopyTo(samples);
                samples = samples[part.Length..];
                taken += part.Length;
                count -= part.Length;
                if (taken < first.Length) continue;
                pieces.Dequeue();
                taken = 0;
            }
        }
        samples.Clear();
    }

    public void Clear()
    {
        lock (guard)
        {
            pieces.Clear();
            taken = count = 0;
        }
    }
}
