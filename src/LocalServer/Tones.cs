using System.Text;

namespace LocalServer;

/// <summary>
/// Speaks without a voice: each letter is a short chord of four notes, one for each hexadecimal digit of its number. Unlike
/// speech it can be read back.
/// </summary>
public static class Tones
{
    private const double Lowest = 400, Step = 37.5, Length = 0.1, Gap = 0.04, Fade = 0.008;

    /// <summary>What of a chord is looked at: whole turns of all notes, so that they do not disturb one another.</summary>
    private const double Window = 2 / Step;

    public static float[] Speak(string text, int rate)
    {
        var (tone, all) = ((int)(Length * rate), (int)((Length + Gap) * rate));
        var samples = new float[text.Length * all];
        for (var letter = 0; letter < text.Length; letter++)
        {
            for (var i = 0; i < tone; i++)
            {
                var (at, sum) = ((double)i / rate, 0.0);
                for (var band = 0; band < 4; band++) sum += Math.Sin(2 * Math.PI * Note(band, text[letter] >> (band * 4) & 15) * at);
                samples[letter * all + i] = (float)(0.12 * sum * Math.Min(1, Math.Min(at, Length - at) / Fade));
            }
        }
        return samples;
    }

    private static double Note(int band, int digit) => Lowest + Step * (band * 16 + digit);

    /// <summary>Reads letters out of a sound that is still coming.</summary>
    public sealed class Reader(int rate)
    {
        private readonly List<float> chord = [];
        private readonly int frame = rate / 200;
        private readonly List<float> coming = [];

        /// <summary>Seconds of something that is no letter: somebody speaks.</summary>
        public double Voice { get; private set; }

        /// <summary>Seconds since something was heard.</summary>
        public double Silence { get; private set; }

        public string Read(ReadOnlySpan<float> samples)
        {
            var text = new StringBuilder();
            coming.AddRange(samples);
            for (; coming.Count >= frame; coming.RemoveRange(0, frame))
            {
                var isLoud = Math.Sqrt(coming.Take(frame).Average(sample => sample * sample)) > 0.01;
                Silence = isLoud ? 0 : Silence + (double)frame / rate;
                if (isLoud) chord.AddRange(coming.Take(frame));
                if (chord.Count == 0 || (isLoud && chord.Count < rate)) continue;
                if (Letter() is { } letter) text.Append(letter);
                else Voice += (double)chord.Count / rate;
                chord.Clear();
            }
            return text.ToString();
        }

        private char? Letter()
        {
            var length = (int)(Window * rate);
            if (chord.Count < length || chord.Count > (Length + Gap) * rate) return null;
            var middle = chord.GetRange((chord.Count - length) / 2, length);
            var (number, known) = (0, 0.0);
            for (var band = 0; band < 4; band++)
            {
                var (strength, digit) = Enumerable.Range(0, 16).Select(digit => (Strength(middle, Note(band, digit)), digit)).Max();
                number |= digit << (band * 4);
                known += strength;
            }
            return known > 0.8 * middle.Sum(sample => sample * sample) ? (char)number : null;
        }

        /// <summary>How much of a sound's energy a note has.</summary>
        private double Strength(List<float> samples, double note)
        {
            var (sine, cosine) = (0.0, 0.0);
            for (var i = 0; i < samples.Count; i++)
            {
                var (s, c) = Math.SinCos(2 * Math.PI * note * i / rate);
                sine += s * samples[i];
                cosine += c * samples[i];
            }
            return 2 * (sine * sine + cosine * cosine) / samples.Count;
        }
    }
}
