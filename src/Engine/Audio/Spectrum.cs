using System.Numerics;

namespace Engine.Audio;

/// <summary>How a piece of sound is faded at its ends before its pitches are told apart.</summary>
public enum SpectrumWindow { Rectangular, Triangle, Hamming, Hann, Blackman, BlackmanHarris }

internal static class Spectrum
{
    /// <summary>The strength of each pitch: 1 for a full wave that fits the piece.</summary>
    /// <param name="strengths">Half as many as there are samples, which must be a power of two.</param>
    public static void Of(ReadOnlySpan<float> samples, SpectrumWindow window, Span<float> strengths)
    {
        var count = samples.Length;
        if (!BitOperations.IsPow2(count)) throw new ArgumentException($"{count} samples are no power of two");
        var values = new Complex[count];
        var total = 0.0;
        for (var i = 0; i < count; i++)
        {
            var weight = Weight(window, (double)i / count);
            total += weight;
            // Each sample begins at the place whose number has the same bits turned round.
            var place = 0;
            for (var bit = 1; bit < count; bit <<= 1) place = place << 1 | ((i & bit) != 0 ? 1 : 0);
            values[place] = samples[i] * weight;
        }
        for (var half = 1; half < count; half *= 2)
            for (var k = 0; k < half; k++)
            {
                var turn = Complex.FromPolarCoordinates(1, -Math.PI * k / half);
                for (var i = k; i < count; i += 2 * half)
                {
                    var other = values[i + half] * turn;
                    (values[i], values[i + half]) = (values[i] + other, values[i] - other);
                }
            }
        for (var i = 0; i < strengths.Length; i++) strengths[i] = (float)(values[i].Magnitude * (i == 0 ? 1 : 2) / total);
    }

    private static double Weight(SpectrumWindow window, double at)
    {
        return window switch
        {
            SpectrumWindow.Triangle => 1 - Math.Abs(2 * at - 1),
            SpectrumWindow.Hamming => 0.54 - 0.46 * Wave(1),
            SpectrumWindow.Hann => 0.5 - 0.5 * Wave(1),
            SpectrumWindow.Blackman => 0.42 - 0.5 * Wave(1) + 0.08 * Wave(2),
            SpectrumWindow.BlackmanHarris => 0.35875 - 0.48829 * Wave(1) + 0.14128 * Wave(2) - 0.01168 * Wave(3),
            _ => 1,
        };
        double Wave(int times) => Math.Cos(2 * Math.PI * times * at);
    }
}
