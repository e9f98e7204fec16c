using Engine.Base;
using Engine.Rendering;

namespace Engine.Video;

/// <summary>
/// What a camera of this machine sees. Several can look through one at the same time, and it goes off when nobody does any more.
/// </summary>
public sealed class WebCamera : IDisposable
{
    /// <summary>Gives the next picture, four bytes a point from the upper left, on the device's thread.</summary>
    internal delegate void Taker(ReadOnlySpan<byte> pixels, int width, int height);

    private readonly Source source;
    private bool disposed;

    private WebCamera(Source source) => this.source = source;

    /// <summary>Names the system's cameras, and opens one by its name.</summary>
    internal static Func<IReadOnlyList<string>> List { get; set; } = null!;
    internal static Func<string?, Taker, IDisposable> Open { get; set; } = null!;

    /// <summary>A film that is seen in place of the system's cameras, again and again; none for the cameras themselves.</summary>
    public static string? Filmed { get; set; }

    /// <summary>The names of all cameras, the usual one first; none when there is none.</summary>
    public static IReadOnlyList<string> Devices => Filmed is { } film ? [Path.GetFileName(film)] : List();

    /// <summary>Looks through a camera until it is disposed of. The first picture comes a while later.</summary>
    /// <param name="name">Which camera; none for the usual one.</param>
    public static WebCamera Look(string? name = null)
    {
        var source = Source.Running.Find(known => known.Name == name && known.Problem is null);
        if (source is null) Source.Running.Add(source = new(name));
        source.Viewers++;
        return new(source);
    }

    /// <summary>The latest picture. It belongs to the camera, and one of another size has another texture.</summary>
    public Texture? Texture => disposed ? null : source.Texture;

    /// <summary>0 until the first picture has come.</summary>
    public int Width => source.Texture?.Width ?? 0;
    public int Height => source.Texture?.Height ?? 0;

    /// <summary>How many pictures have been shown so far; tells whether there is a new one.</summary>
    public long Number => source.Number;

    /// <summary>The points of the latest picture, four bytes each from the upper left, until the end of the frame.</summary>
    public ReadOnlySpan<byte> Pixels => source.Shown.AsSpan(0, Width * Height * 4);

    /// <summary>Why no picture comes; none while one still may.</summary>
    public string? Problem => source.Problem;

    public void Dispose()
    {
        if (disposed) return;
        disposed = true;
        if (--source.Viewers > 0) return;
        Source.Running.Remove(source);
        source.Dispose();
    }

    /// <summary>Once a frame.</summary>
    internal static void Update()
    {
        foreach (var source in Source.Running) source.Update();
    }

    internal static void Reset()
    {
        Source.Running.ForEach(source => source.Dispose());
        Source.Running.Clear();
        Filmed = null;
    }

    /// <summary>One camera that is on.</summary>
    private sealed class Source : IDisposable
    {
        public static readonly List<Source> Running = [];

        private readonly Lock guard = new();
        private readonly Task<IDisposable> opening;
        private readonly CancellationTokenSource end = new();
        private byte[] arrived = [];
        private (int Width, int Height) size;
        private bool isNew;

        public Source(string? name)
        {
            Name = name;
            opening = Filmed is { } film ? Film(film) : Task.Run(() => Open(name, Take));
        }

        public string? Name { get; }
        public int Viewers { get; set; }
        public Texture? Texture { get; private set; }
        public long Number { get; private set; }
        public byte[] Shown { get; private set; } = [];
        public string? Problem { get; private set; }

        public void Dispose()
        {
            end.Cancel();
            // One that is still being opened is switched off as soon as it is on; that takes its time.
            opening.ContinueWith(static opened => opened.Result.Dispose(), TaskContinuationOptions.OnlyOnRanToCompletion);
            Texture?.Dispose();
        }

        public unsafe void Update()
        {
            if (Problem is null && opening.IsFaulted)
            {
                Problem = opening.Exception!.InnerException!.Message is { Length: > 0 } reason ? reason : "there is none";
                Log.Warn($"The camera cannot be opened: {Problem}");
            }
            lock (guard)
            {
                if (!isNew) return;
                isNew = false;
                (arrived, Shown) = (Shown, arrived);
                if (Texture is null || (Texture.Width, Texture.Height) != size)
                {
                    Texture?.Dispose();
                    Texture = new(size.Width, size.Height) { Name = "Camera" };
                }
            }
            fixed (byte* first = Shown) Texture.Update(0, 0, Texture.Width, Texture.Height, (nint)first, Texture.Width * 4);
            Number++;
        }

        private void Take(ReadOnlySpan<byte> pixels, int width, int height)
        {
            lock (guard)
            {
                if (arrived.Length != pixels.Length) arrived = new byte[pixels.Length];
                pixels.CopyTo(arrived);
                (size, isNew) = ((width, height), true);
            }
        }

        private async Task<IDisposable> Film(string path)
        {
            var file = await VideoFile.Open(path, end.Token);
            _ = Task.Run(async () =>
            {
                while (!end.IsCancellationRequested)
                {
                    using var stream = new VideoStream(file, 0);
                    var seen = false;
                    for (var shown = 0; !end.IsCancellationRequested && !(seen && stream.IsRead && shown / file.FrameRate > stream.Until); shown++)
                    {
                        stream.Show(shown / file.FrameRate, pixels =>
                        {
                            Take(pixels, file.Width, file.Height);
                            seen = true;
                        });
                        await Task.Delay(TimeSpan.FromSeconds(1 / file.FrameRate));
                    }
                }
            });
            return end;
        }
    }
}
