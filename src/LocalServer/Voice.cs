using System.Buffers.Binary;
using System.Diagnostics;
using System.Text;

namespace LocalServer;

/// <summary>Makes sound of texts: 16 bits, one channel, 22,050 samples a second.</summary>
public static class Voice
{
    public const int Rate = 22050;

    private const string Program = "espeak-ng";
    private const int HeaderLength = 44;

    private static readonly Lazy<Dictionary<char, string>> Readings = new(ReadReadings);

    /// <summary>What people have recorded is heard as they said it, and the rest in a voice of this machine; without one there is a second of silence.</summary>
    /// <param name="missing">Called when there is no voice.</param>
    public static async Task<byte[]> Speak(string text, Action? missing = null)
    {
        using var sound = new MemoryStream();
        var rest = "";
        foreach (var sentence in Sentences.Split(text))
        {
            if (Recordings.Find(sentence) is not { } recorded)
            {
                rest += sentence;
                continue;
            }
            await SayRest();
            sound.Write(recorded);
        }
        await SayRest();
        return sound.ToArray();

        async Task SayRest()
        {
            if (rest.Any(char.IsLetterOrDigit)) sound.Write(await Say(rest, missing) ?? new byte[Rate * 2]);
            rest = "";
        }
    }

    public static byte[] InTones(string text) => Bytes(Tones.Speak(text, Rate));

    /// <summary>What a WAV file has before its samples, which have 16 bits and one channel.</summary>
    /// <param name="length">How many bytes follow.</param>
    public static byte[] Header(int rate, int length)
    {
        using var header = new MemoryStream(HeaderLength);
        using var writer = new BinaryWriter(header);
        writer.Write("RIFF"u8);
        writer.Write((uint)length + HeaderLength - 8);
        writer.Write("WAVEfmt "u8);
        writer.Write(16);
        writer.Write((short)1);
        writer.Write((short)1);
        writer.Write(rate);
        writer.Write(rate * 2);
        writer.Write((short)2);
        writer.Write((short)16);
        writer.Write("data"u8);
        writer.Write(length);
        return header.ToArray();
    }

    /// <summary>Samples from -1 to 1 as bytes.</summary>
    public static byte[] Bytes(float[] samples)
    {
        var bytes = new byte[samples.Length * 2];
        for (var i = 0; i < samples.Length; i++) BinaryPrimitives.WriteInt16LittleEndian(bytes.AsSpan(i * 2), (short)(Math.Clamp(samples[i], -1, 1) * 32767));
        return bytes;
    }

    private static async Task<byte[]?> Say(string text, Action? missing)
    {
        var isChinese = text.Any(static letter => letter >= '\u2E80');
        if (OperatingSystem.IsWindows())
        {
            var said = WindowsVoice.Say(text, isChinese);
            if (said is null) missing?.Invoke();
            return said;
        }
        try
        {
            using var program = Process.Start(new ProcessStartInfo(Program, ["-v", isChinese ? "cmn-latn-pinyin" : "en", "-s", "170", "--stdin", "--stdout"])
            {
                RedirectStandardInput = true,
                RedirectStandardOutput = true,
                RedirectStandardError = true,
                StandardInputEncoding = new UTF8Encoding(false),
            })!;
            using var sound = new MemoryStream();
            var hearing = program.StandardOutput.BaseStream.CopyToAsync(sound);
            var complaining = program.StandardError.ReadToEndAsync();
            await program.StandardInput.WriteAsync(isChinese ? Spelled(text) : text);
            program.StandardInput.Close();
            await Task.WhenAll(hearing, complaining, program.WaitForExitAsync());
            return program.ExitCode == 0 && sound.Length > HeaderLength ? sound.ToArray()[HeaderLength..] : null;
        }
        catch (System.ComponentModel.Win32Exception)
        {
            missing?.Invoke();
            return null;
        }
        catch (IOException) { return null; }
    }

    /// <summary>The program knows few characters, but all syllables.</summary>
    private static string Spelled(string text)
    {
        var spelled = new StringBuilder();
        foreach (var letter in text)
            if (Readings.Value.TryGetValue(letter, out var reading)) spelled.Append(' ').Append(reading).Append(' ');
            else spelled.Append("，、。？！：；".IndexOf(letter) is >= 0 and var sign ? ",,.?!:;"[sign] : letter);
        return spelled.ToString();
    }

    private static Dictionary<char, string> ReadReadings()
    {
        var readings = new Dictionary<char, string>();
        using var lines = new StreamReader(typeof(Voice).Assembly.GetManifestResourceStream("pinyin.txt")!);
        // Lines of readings, the usual one first, with their characters at the end; those behind them are about strokes.
        while (lines.ReadLine() is { } line)
            if (char.IsAsciiLetter(line[0]))
                foreach (var character in line[(line.LastIndexOf(' ') + 1)..]) readings[character] = line[..line.IndexOf(' ')].ToLowerInvariant();
        return readings;
    }
}
