/*
 * Steps through a fixed list of samples, one for each call from outside, and plays each
 * measurement over the following frames. The call only picks the sample and notes the time; Update
 * does the rest until it puts the time back to NaN, which means that nothing is being measured.
 */
using Engine.Base;
using Engine.Interface;
using Player.Viewers;

namespace PhMeter;

/// <summary>Measures one sample after the other: the reading settles, then the meter says what it means.</summary>
public sealed class Meter : HotFixClassBase
{
    private const float Settling = 1.5f;

    private static readonly (string Name, double Ph, string Meaning)[] Samples =
    [
        ("自来水", 7.02, "接近中性"),
        ("稀盐酸", 1.24, "强酸性"),
        ("氢氧化钠溶液", 12.86, "强碱性"),
    ];

    private int sample = -1;
    private double reading = 7.02;
    private double begun = double.NaN;

    public override void VDefaultVoidMethod()
    {
        // The index starts at -1, so the first call takes sample 0; after the last it wraps to 0.
        sample = (sample + 1) % Samples.Length;
        begun = Time.Now;
    }

    public override void Update()
    {
        if (double.IsNaN(begun)) return;
        var (name, ph, meaning) = Samples[sample];
        var settled = Time.Now - begun >= Settling;
        // The exponent makes the approach independent of the frame rate. After 1.5 s about e^-6 of
        // the gap is left, 0.014 between 7.02 and 1.24, and the last step sets the exact value.
        reading = settled ? ph : reading + (ph - reading) * (1 - Math.Exp(-4 * Time.Delta));
        Show("Panel/Reading", reading.ToString("0.00"));
        Show("Panel/State", settled ? "就绪" : "测量");
        Show("Sign/Meaning", settled ? $"{name}：pH {ph:0.00}，{meaning}" : $"正在测量{name}");
        if (settled) begun = float.NaN;
    }

    private void Show(string label, string text)
    {
        var place = myTransform!.Find(label);
        if (place != null) place.Get<SceneText>()!.Text = text;
    }
}
