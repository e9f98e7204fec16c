using System.Buffers.Binary;
using Engine.Audio;
using Engine.Scenes;
using Player.AI;

namespace Player.Tests.AI;

public sealed class SoundUtilityTests : PlayerTest
{
    private readonly string file = Path.GetTempFileName();

    public override void Dispose()
    {
        File.Delete(file);
        base.Dispose();
    }

    [Fact]
    public void SamplesBecomeAFileAndTheFileASound()
    {
        SoundUtility.SaveWav(file, [1, -1, 0.5f], 16000);
        var written = File.ReadAllBytes(file);
        Assert.Equal([32767, -32767, 16383], new[] { 44, 46, 48 }.Select(at => (int)BinaryPrimitives.ReadInt16LittleEndian(written.AsSpan(at))));
        // What every other program makes of it.
        var heard = AudioClip.Decode("", written);
        Assert.Equal((1, 16000, 3), (heard.Channels, heard.Rate, heard.Samples));

        // Half a sample at the end is kept, but not counted.
        SoundUtility.SaveWav(file, new byte[2001], 22050, 2, 16);
        written = File.ReadAllBytes(file);
        Assert.Equal((2045, 2036, 2000, 88200, 4), (written.Length, Number(4), Number(40), Number(28), BinaryPrimitives.ReadInt16LittleEndian(written.AsSpan(32))));
        var clip = SoundUtility.ToAudioClip(written);
        Assert.Equal(("StreamedAudio", 2, 22050, 500), (clip.Name, clip.Channels, clip.Rate, clip.Samples));

        int Number(int at) => BinaryPrimitives.ReadInt32LittleEndian(written.AsSpan(at));
    }

    [Theory]
    [InlineData(8, new byte[] { 0, 128, 192 }, new[] { -1f, 0, 0.5f })]
    [InlineData(16, new byte[] { 0, 128, 0, 64, 9 }, new[] { -1f, 0.5f, 7 })]
    [InlineData(24, new byte[] { 1, 2, 3 }, new[] { 7f, 7, 7 })]
    public void BytesBecomeSamplesByTheirWidth(int bits, byte[] bytes, float[] expected)
    {
        float[] samples = [7, 7, 7];
        SoundUtility.ByteArrayToFloatArray(bytes, samples, 1, bits);
        Assert.Equal(expected, samples);
    }

    [Fact]
    public void OnlyWhatSwingsUpwardsIsHeard()
    {
        Assert.True(SoundUtility.IsSilent([-1, 0], 0.002f));
        Assert.False(SoundUtility.IsSilent([-1, 0.002f], 0.002f));
    }

    private sealed class Ear : Component
    {
        public readonly List<string> Heard = [];
        public void Hear(string text) => Heard.Add(text);
    }

    [Fact]
    public void ASoundIsHandedOnAsNumbersWhileItPlays()
    {
        var ear = new SceneObject("ear").Add<Ear>();
        var numbers = new SceneObject("numbers").Add<FwvAudioToFloatsString>(made => made.floatFromSpectrumData = false);
        numbers.drivingEventAllways.Wire(new(ear, "Hear"));
        Frames();
        // Two channels, whose samples stand side by side.
        numbers.StartTransData(new("tone", [.. Enumerable.Range(0, 240).Select(value => (float)value)], 2, 600));
        numbers.StartTransData(new("other", [7], 1, 600));
        Seconds(0.5);
        Assert.Equal(Enumerable.Range(0, 240).Select(value => $"{value}"), string.Join(',', ear.Heard.Where(text => text != "")).Split(','));

        numbers.EndTransData();
        numbers.floatFromSpectrumData = true;
        ear.Heard.Clear();
        numbers.StartTransData(new("tone", new float[48000], 1, 48000));
        Frames(2);
        Assert.Equal(128, ear.Heard[0].Split(',').Length);
    }

    /// <summary>It is made while it is heard: a second player would take away every other piece.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void SpeechIsShownWhereItIsHeard(bool pitches)
    {
        var (ear, asked) = (new SceneObject("ear").Add<Ear>(), 0);
        var numbers = new SceneObject("numbers").Add<FwvAudioToFloatsString>(made => made.floatFromSpectrumData = pitches);
        numbers.drivingEventAllways.Wire(new(ear, "Hear"));
        var mouth = new SceneObject("mouth").Add<AudioSource>();
        Frames();
        mouth.Clip = new("speech", 1, 24000, samples =>
        {
            for (var i = 0; i < samples.Length; i++) samples[i] = MathF.Sin(asked++ * 0.2f);
        });
        mouth.Play();
        numbers.StartTransData(mouth.Clip);
        Seconds(1);
        Assert.InRange(asked, 24000, 25000);
        var heard = ear.Heard.Where(text => text != "").SelectMany(text => text.Split(',')).Select(float.Parse).ToList();
        Assert.InRange(heard.Max(), 0.4f, 1.1f);
        if (!pitches) Assert.InRange(heard.Count, 23000, 24000);
        numbers.EndTransData();
        Assert.True(mouth.IsPlaying);
        // Hidden in the middle of it, it is free again.
        numbers.StartTransData(mouth.Clip);
        numbers.Owner.Active = false;
        numbers.Owner.Active = true;
        // The next speech is another clip.
        numbers.StartTransData(mouth.Clip);
        mouth.Clip = null;
        Frames(2);
        ear.Heard.Clear();
        numbers.StartTransData(new("tone", new float[48000], 1, 48000));
        Frames(2);
        Assert.NotEmpty(ear.Heard);
    }
}
