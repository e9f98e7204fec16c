using System.Diagnostics;

namespace Engine.Tests.Video;

/// <summary>A film of three seconds: red, green, blue, with a tone that begins in the second one.</summary>
public sealed class Film : IDisposable
{
    public string Path { get; } = System.IO.Path.Combine(System.IO.Path.GetTempPath(), $"红绿蓝 {Guid.NewGuid():N}.mp4");

    public Film() : this([.. new[] { "red", "lime", "blue" }.Select(static color => $"color={color}:s=64x48:r=10:d=1")])
    {
    }

    /// <param name="pictures">What is seen one after the other; the tone stays as it is.</param>
    internal Film(params string[] pictures)
    {
        string[] colors = [.. pictures.SelectMany(static picture => new[] { "-f", "lavfi", "-i", picture })];
        using var making = Process.Start("ffmpeg", ["-loglevel", "error", "-nostdin", .. colors, "-f", "lavfi", "-i", "sine=440:d=3",
            "-filter_complex", $"concat=n={pictures.Length}[v];[{pictures.Length}]volume=0:enable='lt(t,1)'[a]", "-map", "[v]", "-map", "[a]", "-y", Path]);
        making.WaitForExit();
    }

    public void Dispose() => File.Delete(Path);
}
