using System.Buffers.Binary;
using NLayer;
using NVorbis;

namespace Engine.Audio;

/// <summary>Sound files as samples.</summary>
internal static class AudioFile
{
    /// <summary>What encoder and decoder of an MP3 file put before its first sample.</summary>
    private const int Mp3Delay = 1105;

    /// <summary>Samples of all channels. No recording has a hundred for each byte of its file, but silence has: an hour of it takes half a megabyte there, and three gigabytes here. So much may be silent.</summary>
    private const int MostSilent = 1 << 25;

    public static (float[] Data, int Channels, int Rate) Decode(byte[] file)
    {
        var start = file.AsSpan();
        if (start.StartsWith("RIFF"u8)) return Wav(file);
        if (start.StartsWith("OggS"u8)) return Ogg(file);
        if (start.StartsWith("ID3"u8) || start is [0xff, >= 0xe0, ..]) return Mp3(file);
        throw new InvalidDataException("this is neither a WAV nor an OGG nor an MP3 file");
    }

    private static (float[], int, int) Ogg(byte[] file)
    {
        using var reader = new VorbisReader(new MemoryStream(file), closeOnDispose: true);
        return (ReadAll(reader.ReadSamples, reader.Channels, reader.TotalSamples, file.Length), reader.Channels, reader.SampleRate);
    }

    private static (float[], int, int) Mp3(byte[] file)
    {
        using var reader = new MpegFile(new MemoryStream(file));
        var channels = reader.Channels;
        if (channels > 0)
        {
            var delay = new float[Mp3Delay * channels];
            for (int done = 0, count; done < delay.Length && (count = reader.ReadSamples(delay.AsSpan(done))) > 0;) done += count;
        }
        return (ReadAll(reader.ReadSamples, channels, reader.Length / sizeof(float) / Math.Max(1, channels) - Mp3Delay, file.Length), channels, reader.SampleRate);
    }

    private delegate int Read(Span<float> into);

    /// <param name="samples">How many each channel has by the file's own account.</param>
    private static float[] ReadAll(Read read, int channels, long samples, int bytes)
    {
        if (channels < 1) throw new InvalidDataException("the sound has no channel");
        // The recording of a class takes a gigabyte: if it were copied as it grows, four. Small files may claim anything.
        var data = new float[Math.Clamp(samples, 1 << 12, Math.Min(bytes * 100L + (1 << 20), Array.MaxLength) / channels) * channels];
        var most = (int)(Math.Min(bytes * 100L + MostSilent, Array.MaxLength) / channels * channels);
        var (filled, more) = (0, new float[(1 << 12) * channels]);
        while (true)
        {
            var isFull = filled == data.Length;
            var count = read(isFull ? more : data.AsSpan(filled));
            if (count <= 0) break;
            if (isFull)
            {
                if (filled + count > most) throw new InvalidDataException("nearly all of the sound is silence, which would fill the memory");
                Array.Resize(ref data, (int)Math.Min(data.Length * 2L, most));
                more.AsSpan(0, count).CopyTo(data.AsSpan(filled));
            }
            filled += count;
        }
        return filled == data.Length ? data : data[..(filled / channels * channels)];
    }

    private static (float[], int, int) Wav(ReadOnlySpan<byte> file)
    {
        if (file.Length < 12 || !file[8..].StartsWith("WAVE"u8)) throw new InvalidDataException("this is no WAV file");
        ReadOnlySpan<byte> format = default;
        for (var rest = file[12..]; rest.Length >= 8;)
        {
            // Recorders that were cut off leave a length of 0 or far beyond the end.
            var length = BinaryPrimitives.ReadUInt32LittleEndian(rest[4..]);
            var isData = rest.StartsWith("data"u8);
            var chunk = rest[8..];
            if (length < chunk.Length && !(isData && length == 0)) chunk = chunk[..(int)length];
            if (rest.StartsWith("fmt "u8)) format = chunk;
            else if (isData) return Samples(format, chunk);
            // Chunks begin at even places.
            rest = rest[Math.Min(8 + chunk.Length + (chunk.Length & 1), rest.Length)..];
        }
        throw new InvalidDataException("the WAV file holds no sound");
    }

    private static (float[], int, int) Samples(ReadOnlySpan<byte> format, ReadOnlySpan<byte> bytes)
    {
        if (format.Length < 16) throw new InvalidDataException("the WAV file does not say what it holds");
        int kind = BinaryPrimitives.ReadUInt16LittleEndian(format);
        int channels = BinaryPrimitives.ReadUInt16LittleEndian(format[2..]);
        var rate = BinaryPrimitives.ReadInt32LittleEndian(format[4..]);
        int bits = BinaryPrimitives.ReadUInt16LittleEndian(format[14..]);
        if (kind == 0xfffe && format.Length >= 26) kind = BinaryPrimitives.ReadUInt16LittleEndian(format[24..]); // the extended form
        if (channels == 0 || rate <= 0) throw new InvalidDataException($"the WAV file claims {channels} channels at {rate} samples a second");

        var size = bits / 8;
        var data = new float[size == 0 ? 0 : bytes.Length / size / channels * channels];
        for (var i = 0; i < data.Length; i++)
        {
            var sample = bytes[(i * size)..];
            data[i] = (kind, bits) switch
            {
                (1, 8) => (sample[0] - 128) / 128f,
                (1, 16) => BinaryPrimitives.ReadInt16LittleEndian(sample) / 32768f,
                (1, 24) => (sample[0] << 8 | sample[1] << 16 | sample[2] << 24) / 2147483648f,
                (1, 32) => BinaryPrimitives.ReadInt32LittleEndian(sample) / 2147483648f,
                (3, 32) => BinaryPrimitives.ReadSingleLittleEndian(sample),
                (3, 64) => (float)BinaryPrimitives.ReadDoubleLittleEndian(sample),
                _ => throw new InvalidDataException($"WAV files of kind {kind} with {bits} bits are not supported"),
            };
        }
        return (data, channels, rate);
    }
}
