using System.Buffers.Binary;
using Engine.Audio;
using Engine.Base;
using Engine.Files;
using Player.CourseModel.Records;

namespace Player.AI;

/// <summary>Sound files without any compression, and samples as services want and give them.</summary>
public static class SoundUtility
{
    private const int HeaderLength = 44;

    private static float maxVolumeHistory;

    /// <summary>Writes samples that are bytes already. The folder must be there.</summary>
    public static void SaveWav(string filePath, byte[] audioData, int sampleRate, int channels, int bitsPerSample)
    {
        using var file = File.Create(filePath);
        WriteWavHeader(file, audioData.Length / (bitsPerSample / 8), sampleRate, channels, bitsPerSample);
        WriteAudioData(file, audioData);
    }

    /// <summary>Writes samples of one channel from -1 to 1, with 16 bits each.</summary>
    public static void SaveWav(string filePath, float[] samples, int sampleRate)
    {
        using var file = File.Create(filePath);
        WriteWavHeader(file, samples.Length, sampleRate, 1, 16);
        WriteAudioData(file, ConvertFloatArrayToByteArray(samples, 16));
    }

    /// <summary>Writes a recording into a folder of the learner's. One that cannot be kept is told in the log, and nothing fails for it.</summary>
    /// <param name="name">Of whatever it is a recording; its time follows.</param>
    /// <param name="save">Gets the file's path.</param>
    public static void Keep(string folder, string name, Action<string> save)
    {
        try { save(Path.Combine(Directory.CreateDirectory(Path.Combine(Folders.Persistent, folder)).FullName, $"{ReportFile.NameOf(name)}{Time.LocalNow:yyyyMMddhhmmss}.wav")); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Log.Error("The recording cannot be kept", e); }
    }

    /// <param name="dataLength">How many samples follow, those of all channels.</param>
    public static void WriteWavHeader(Stream stream, int dataLength, int sampleRate, int channels, int bitsPerSample)
    {
        var bytesPerSample = bitsPerSample / 8;
        using var writer = new BinaryWriter(stream, System.Text.Encoding.ASCII, leaveOpen: true);
        writer.Write("RIFF"u8);
        writer.Write(dataLength * bytesPerSample + HeaderLength - 8);
        writer.Write("WAVEfmt "u8);
        writer.Write(16);
        writer.Write((short)1);
        writer.Write((short)channels);
        writer.Write(sampleRate);
        writer.Write(channels * bytesPerSample * sampleRate);
        writer.Write((short)(channels * bytesPerSample));
        writer.Write((short)bitsPerSample);
        writer.Write("data"u8);
        writer.Write(dataLength * bytesPerSample);
    }

    public static void WriteAudioData(Stream stream, byte[] audioData) => stream.Write(audioData);

    public static void WritePcmData(Stream stream, short[] pcmData)
    {
        Span<byte> bytes = stackalloc byte[2];
        foreach (var sample in pcmData)
        {
            BinaryPrimitives.WriteInt16LittleEndian(bytes, sample);
            stream.Write(bytes);
        }
    }

    /// <summary>The sound of a whole file whose samples follow a plain header.</summary>
    public static AudioClip ToAudioClip(byte[] wavFileData)
    {
        var file = wavFileData.AsSpan();
        int channels = BinaryPrimitives.ReadInt16LittleEndian(file[22..]), bitsPerSample = BinaryPrimitives.ReadInt16LittleEndian(file[34..]);
        var data = wavFileData[HeaderLength..];
        var samples = new float[data.Length / channels / (bitsPerSample / 8) * channels];
        ByteArrayToFloatArray(data, samples, channels, bitsPerSample);
        return new("StreamedAudio", samples, channels, BinaryPrimitives.ReadInt32LittleEndian(file[24..]));
    }

    /// <summary>Fills samples from bytes; those of an unknown width stay as they are.</summary>
    public static void ByteArrayToFloatArray(byte[] byteArray, float[] floatArray, int channels, int bitsPerSample)
    {
        if (bitsPerSample is not (8 or 16))
        {
            Log.Info("Unsupported bits per sample: " + bitsPerSample);
            return;
        }
        var count = byteArray.Length / (channels * (bitsPerSample / 8)) * channels;
        for (var i = 0; i < count; i++)
            floatArray[i] = bitsPerSample == 8 ? (byteArray[i] - 128) / 128f : BinaryPrimitives.ReadInt16LittleEndian(byteArray.AsSpan(i * 2)) / 32768f;
    }

    /// <param name="bitsPerSample">16; nobody asks for another width.</param>
    public static byte[] ConvertFloatArrayToByteArray(float[] audioData, int bitsPerSample)
    {
        if (bitsPerSample != 16) throw new NotSupportedException($"Samples of {bitsPerSample} bits");
        var bytes = new byte[audioData.Length * 2];
        for (var i = 0; i < audioData.Length; i++) BinaryPrimitives.WriteInt16LittleEndian(bytes.AsSpan(i * 2), unchecked((short)(int)(audioData[i] * 32767)));
        return bytes;
    }

    /// <summary>Whether no sample reaches the threshold upwards; a voice swings both ways.</summary>
    public static bool IsSilent(float[] samples, float silenceThreshold)
    {
        var peak = 0f;
        foreach (var sample in samples) peak = Math.Max(peak, sample);
        if (peak > maxVolumeHistory)
        {
            maxVolumeHistory = peak;
            Log.Info("累计历史最大值 : " + maxVolumeHistory);
        }
        return peak < silenceThreshold;
    }
}
