using System.Buffers.Binary;
using Engine.Audio;
using Engine.Content;
using Engine.Hosting;
using Engine.Scenes;

namespace Engine.Tests.Audio;

public class AudioTests : EngineTest
{
    private readonly AudioSource source = new SceneObject("source").Add<AudioSource>();

    /// <summary>Half a second of the same tone in every kind of file: 440 waves a second, half as loud as can be.</summary>
    public static TheoryData<string, byte[], double> Files => new()
    {
        { "ogg", Resource("tone.ogg"), 0.03 },
        { "mp3", Resource("tone.mp3"), 0.03 },
        { "wav 8", Wav(1, 8, (value, into) => into[0] = (byte)Math.Round(128 + value * 128)), 0.005 },
        { "wav 16", Wav(1, 16, (value, into) => BinaryPrimitives.WriteInt16LittleEndian(into, (short)(value * 32768))), 0.0001 },
        { "wav 24", Wav(1, 24, (value, into) => { var all = (int)(value * 8388608); (into[0], into[1], into[2]) = ((byte)all, (byte)(all >> 8), (byte)(all >> 16)); }), 0.0001 },
        { "wav float", Wav(3, 32, (value, into) => BinaryPrimitives.WriteSingleLittleEndian(into, (float)value)), 0.0001 },
    };

    [Theory, MemberData(nameof(Files))]
    public void EveryKindOfFileGivesTheSameSamples(string name, byte[] file, double tolerance)
    {
        var clip = AudioClip.Decode(name, file);
        Assert.Equal((name, 1, 22050), (clip.Name, clip.Channels, clip.Rate));
        Assert.InRange(clip.Seconds, 0.5f, 0.56f); // an MP3 file ends with a little silence
        // The edges suffer from compression; a sample too early or too late would be 0.06 off.
        for (var i = 2000; i < 9000; i++) Assert.Equal(Tone(i / 22050.0), clip.Data[i], tolerance);
    }

    [Fact]
    public void DamagedFilesAreRefusedOrGiveWhatIsLeft()
    {
        var random = new Random(1);
        Assert.Throws<InvalidDataException>(() => AudioClip.Decode("text", "no sound"u8.ToArray()));
        Assert.Throws<InvalidDataException>(() => AudioClip.Decode("empty", []));
        foreach (var file in Files.Select(row => row.Data.Item2))
            for (var round = 0; round < 100; round++)
            {
                var damaged = file[..random.Next(file.Length / 2, file.Length)];
                for (var i = 0; i < 10; i++) damaged[random.Next(damaged.Length)] = (byte)random.Next(256);
                try { Assert.InRange(AudioClip.Decode("damaged", damaged).Samples, 0, 1 << 20); }
                catch (Exception e) when (e is not Xunit.Sdk.XunitException) { }
            }
    }

    [Fact]
    public void ASourcePlaysItsClipOnceInTheTimeOfTheFrames()
    {
        source.Play();
        Assert.False(source.IsPlaying);

        source.Clip = Clip(seconds: 1);
        source.Play();
        Seconds(0.9);
        Assert.True(source.IsPlaying);
        source.Play(); // from the start
        Seconds(0.9);
        Assert.True(source.IsPlaying);
        Seconds(0.2);
        Assert.False(source.IsPlaying);

        source.Play();
        source.Stop();
        Assert.False(source.IsPlaying);
        source.Play();
        source.Owner.Active = false;
        Assert.False(source.IsPlaying);
        source.Play();
        Assert.False(source.IsPlaying);
    }

    [Fact]
    public void SoundsAreAddedUpAtTheirOwnRateAndEndWithoutACrack()
    {
        Mixer.Play(Clip(seconds: 0.5));
        var second = Mixer.Play(new("right", [.. Enumerable.Range(0, 48000).SelectMany(i => new float[] { 0, 0.25f })], 2, 48000));
        var mix = new float[9600];
        Mixer.Mix(mix);
        for (var i = 10; i < 4800; i++)
        {
            Assert.Equal(Tone(i / 48000.0), mix[2 * i], 0.001);
            Assert.Equal(Tone(i / 48000.0) + 0.25, mix[2 * i + 1], 0.001);
        }

        second.Stop();
        Mixer.Mix(mix);
        for (var i = 1; i < 4800; i++) Assert.InRange(mix[2 * i + 1] - mix[2 * i] - (mix[2 * i - 1] - mix[2 * i - 2]), -0.01, 0.0001);
        Assert.Equal(mix[9598], mix[9599]);
    }

    [Fact]
    public void ScenesNameSoundsByTheirFiles()
    {
        var folder = Directory.CreateTempSubdirectory();
        try
        {
            File.WriteAllBytes(Path.Combine(folder.FullName, "bell.ogg"), Resource("tone.ogg"));
            File.WriteAllText(Path.Combine(folder.FullName, "scene.xml"), "<Scene><Object name=\"Bell\"><AudioSource clip=\"bell.ogg\" /></Object></Scene>");
            using var content = new FolderSource(folder.FullName);
            SceneLoad.Place(SceneFile.Read(content, "scene.xml")!);
            var clip = World.Find("Bell")?.Get<AudioSource>()?.Clip;
            Assert.Equal(("bell", 0.5f), (clip?.Name, clip?.Seconds));
        }
        finally { folder.Delete(recursive: true); }
    }

    private static double Tone(double seconds) => 0.5 * Math.Sin(2 * Math.PI * 440 * seconds);

    private static AudioClip Clip(double seconds) =>
        new("tone", [.. Enumerable.Range(0, (int)(seconds * 22050)).Select(i => (float)Tone(i / 22050.0))], 1, 22050);

    private static byte[] Resource(string name)
    {
        using var stream = typeof(AudioTests).Assembly.GetManifestResourceStream($"Engine.Tests.Audio.{name}")!;
        var bytes = new byte[stream.Length];
        stream.ReadExactly(bytes);
        return bytes;
    }

    private delegate void Write(double value, Span<byte> into);

    private static byte[] Wav(short kind, short bits, Write write)
    {
        var (count, size) = (11025, bits / 8);
        var data = new byte[count * size];
        for (var i = 0; i < count; i++) write(Tone(i / 22050.0), data.AsSpan(i * size));
        var file = new MemoryStream();
        var writer = new BinaryWriter(file);
        writer.Write("RIFF"u8);
        writer.Write(0);
        writer.Write("WAVELIST"u8);
        writer.Write(3); // a chunk of odd length in front, as editors leave them
        writer.Write("abc\0fmt "u8);
        writer.Write(16);
        writer.Write(kind);
        writer.Write((short)1);
        writer.Write(22050);
        writer.Write(22050 * size);
        writer.Write((short)size);
        writer.Write(bits);
        writer.Write("data"u8);
        writer.Write(data.Length);
        writer.Write(data);
        return file.ToArray();
    }
}

public class SpeakerTests : EngineTest
{
    protected override AppOptions Options => new();

    [Fact]
    public void ARealDeviceKeepsTheTimeAndIsGivenBack()
    {
        for (var round = 0; round < 3; round++)
        {
            var source = new SceneObject("source").Add<AudioSource>();
            source.Clip = new("silence", new float[4800], 1, 48000);
            source.Play();
            Assert.True(source.IsPlaying);
            while (source.IsPlaying)
            {
                Thread.Sleep(1);
                App.Frame();
            }
            App.Stop();
            App.Start(Options);
        }
        Assert.Empty(Errors);
    }
}
