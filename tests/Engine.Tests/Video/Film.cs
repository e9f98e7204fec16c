using System.Diagnostics;

namespace Engine.Tests.Video;

/// <summary>A film of three seconds: red, green, blue, with a tone that begins in the second one.</summary>
public sealed class Film : IDisposable
{
    public string Path { get; } = System.IO.Path.Combine(System.IO.Path.GetTempPath(), $"红绿蓝 {Guid.NewGuid():N}.mp4");

    public Film()
    {
        string[] colors = [.. new[] { "red", "lime", "blue" }.SelectMany(color => new[] { "-f", "lavfi", "-i", $"color={color}:s=64x48:r=10:d=1" })];
        using var making = Process.Start("ffmpeg", ["-loglevel", "error", "-nostdin", .. colors, "-f", "lavfi", "-i", "sine=440:d=3",
            "-filter_complex", "[0][1][2]concat=n=3[v];[3]volume=0:enable='lt(t,1)'[a]", "-map", "[v]", "-map", "[a]", "-y", Path]);
        making.WaitForExit();
    }

    public void Dispose() => File.Delete(Path);
}
