using Engine.Files;

namespace Player.CourseModel;

/// <summary>The Latin letters by which Chinese names are found.</summary>
public static class MsPinYinHelper
{
    /// <summary>The first letter of each Chinese character's usual reading; everything else stays.</summary>
    public static string FirstPinYin(string chinese) =>
        string.Concat(chinese.Select(sign => Pinyin.Readings(sign) is [var first, ..] ? first[0] : sign));

    /// <summary>The usual readings without their tones; everything else stays.</summary>
    public static string PinYin(string chinese) =>
        string.Concat(chinese.Select(sign => Pinyin.Readings(sign) is [var first, ..] ? first[..^1] : sign.ToString()));

    public static bool IsPolyphone(char chr) => PinYinCount(chr) > 1;

    public static bool IsPolyphone(string chinese) => chinese.Length > 0 && IsPolyphone(chinese[0]);

    public static int PinYinCount(char chr) => Pinyin.Readings(chr).Count;

    public static int PinYinCount(string chinese) => chinese.Sum(PinYinCount);

    public static int StrokeNumber(char chr) => Pinyin.Strokes(chr);

    public static int StrokeNumber(string chinese) => chinese.Sum(StrokeNumber);
}
