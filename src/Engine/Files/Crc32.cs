namespace Engine.Files;

/// <summary>The check sum that archives keep of each file.</summary>
public static class Crc32
{
    private static readonly uint[] Table = [.. Enumerable.Range(0, 256).Select(value =>
    {
        var sum = (uint)value;
        for (var bit = 0; bit < 8; bit++) sum = (sum & 1) == 0 ? sum >> 1 : sum >> 1 ^ 0xEDB88320;
        return sum;
    })];

    /// <param name="before">The sum of what came before these bytes.</param>
    public static uint Of(ReadOnlySpan<byte> bytes, uint before = 0)
    {
        var sum = ~before;
        foreach (var value in bytes) sum = sum >> 8 ^ Table[(byte)(sum ^ value)];
        return ~sum;
    }
}
