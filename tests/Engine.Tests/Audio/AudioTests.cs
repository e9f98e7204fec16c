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

    /// <summary>That of a class fills a gigabyte. Copied as it grew it took four, which many a school's machine has not.</summary>
    [Fact]
    public void ALongRecordingIsInMemoryOnce()
    {
        var tone = Resource("tone.mp3");
        var frames = tone[tone.AsSpan().IndexOf((ReadOnlySpan<byte>)[0xff, 0xf3, 0x40])..];
        byte[] file = [.. Enumerable.Repeat(frames, 500).SelectMany(static each => each)];
        var before = GC.GetAllocatedBytesForCurrentThread();
        var clip = AudioClip.Decode("class", file);
        var taken = GC.GetAllocatedBytesForCurrentThread() - before;
        Assert.InRange(clip.Seconds, 250, 300);
        Assert.InRange(taken / (clip.Data.Length * 4.0), 1, 1.5);
    }

    [Fact]
    public void DamagedFilesAreRefusedOrGiveWhatIsLeft()
    {
        var random = new Random(1);
        Assert.Throws<InvalidDataException>(() => AudioClip.Decode("text", "no sound"u8.ToArray()));
        Assert.Throws<InvalidDataException>(() => AudioClip.Decode("empty", []));
        // Hours of it fit into a small file, and into no memory.
        Assert.Throws<InvalidDataException>(() => AudioClip.Decode("silence", Resource("silence.ogg")));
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
        Mixer.Play(new Voice(Clip(seconds: 0.5)));
        var second = new Voice(new("right", [.. Enumerable.Range(0, 48000).SelectMany(i => new float[] { 0, 0.25f })], 2, 48000));
        Mixer.Play(second);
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
    public void ASourceIsHeldTurnedDownAndMovedWhileItPlays()
    {
        using var heard = new SoundRecorder();
        source.Clip = Clip(seconds: 2);
        source.Time = 1;
        source.Play();
        Seconds(0.5);
        Assert.Equal((1.5f, 0.5f), (source.Time, heard.Peak), new Near(0.02f));

        source.Pause();
        Seconds(0.1);
        heard.Clear();
        Seconds(5);
        Assert.Equal((1.5f, 0f), (source.Time, heard.Peak), new Near(0.02f));
        Assert.False(source.IsPlaying);
        // Something was opened over it meanwhile.
        source.Owner.Aside = true;
        Frames(2);
        source.Owner.Aside = false;

        source.Volume = 0.5f;
        AudioListener.Volume = 0.5f;
        source.Play();
        Seconds(0.1);
        Assert.Equal((1.6f, 0.125f), (source.Time, heard.Peak), new Near(0.02f));
        source.IgnoresListenerVolume = true;
        Seconds(0.1);
        Assert.Equal(0.25f, heard.Peak, 0.01f);

        source.Mute = source.Loop = true;
        Seconds(0.1);
        heard.Clear();
        Seconds(0.3);
        Assert.Equal((0.1f, 0f), (source.Time, heard.Peak), new Near(0.02f));
        var strengths = new float[128];
        foreach (var window in Enum.GetValues<SpectrumWindow>())
        {
            source.ReadSpectrum(strengths, window);
            Assert.Equal(5, strengths.IndexOf(strengths.Max())); // 440 of 22050 / 256
            Assert.InRange(strengths[5], 0.4f, 0.55f);
        }
    }

    [Fact]
    public void ASoundPlaysFromTheStartAndNobodyHearsTheNightThroughWhichTheMachineSlept()
    {
        using var heard = new SoundRecorder();
        new SceneObject("humming").Add<AudioSource>(made => (made.Clip, made.Loop, made.PlayOnStart) = (Clip(seconds: 0.5), true, true));
        Frames();
        App.Frame(8 * 3600);
        Assert.InRange(heard.Samples.Length, 48000 * 2, 51000 * 2);
    }

    [Fact]
    public void ASoundCanBeMadeOrWrittenWhileItPlays()
    {
        using var heard = new SoundRecorder();
        var asked = 0;
        source.Clip = new("speech", 1, 24000, samples => { asked += samples.Length; samples.Fill(asked > 12000 ? 0.25f : 0); });
        source.Play();
        Seconds(1);
        Assert.InRange(asked, 24000, 25000);
        Assert.InRange(Array.FindIndex(heard.Samples, sample => sample > 0.2f), 46000, 48100);
        Assert.True(source.IsPlaying);

        source.Clip = new("written", new float[48000], 1, 48000);
        source.Play();
        Seconds(0.1);
        heard.Clear();
        source.Clip.Data.AsSpan(24000).Fill(0.5f);
        Seconds(0.8);
        Assert.Equal(0.5f, heard.Peak, 0.01f);
    }

    [Fact]
    public void AMicrophoneCanHearARecording()
    {
        Microphone.Spoken = Clip(seconds: 0.5);
        Assert.Equal(["tone"], Microphone.Devices);
        var clip = Microphone.Start(1);
        Seconds(0.25);
        Assert.InRange(Microphone.Position, 3900, 4100);
        for (var i = 0; i < 3900; i++) Assert.Equal(Tone(i / 16000.0), clip.Data[i], 0.07);
        Assert.True(Microphone.IsRecording);
        Seconds(0.8);
        Assert.False(Microphone.IsRecording);
        Assert.Equal(0, clip.Data[^1]);

        clip = Microphone.Start(0.5f, loop: true);
        Seconds(0.75);
        Assert.InRange(Microphone.Position, 3900, 4100);
        Microphone.Stop();
        Assert.False(Microphone.IsRecording);
    }

    /// <summary>Compares pairs that are only about equal.</summary>
    private sealed class Near(float tolerance) : IEqualityComparer<(float, float)>
    {
        public bool Equals((float, float) a, (float, float) b) => Math.Abs(a.Item1 - b.Item1) <= tolerance && Math.Abs(a.Item2 - b.Item2) <= tolerance;

        public int GetHashCode((float, float) pair) => 0;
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
