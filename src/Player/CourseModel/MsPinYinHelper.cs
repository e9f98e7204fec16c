using Engine.Base;
using Engine.Files;

namespace Player.CourseModel;

/// <summary>The Latin letters by which Chinese names are found.</summary>
public static class MsPinYinHelper
{
    /// <summary>The first letter of each Chinese character's usual reading; everything else stays.</summary>
    public static string FirstPinYin(string chinese) => Spell(chinese, reading => reading[..1], "首字母转化出错！");

    /// <summary>The usual readings without their tones; everything else stays.</summary>
    public static string PinYin(string chinese) => Spell(chinese, reading => reading[..^1], "全拼转化出错！");

    public static bool IsPolyphone(char chr) => PinYinCount(chr) > 1;

    public static bool IsPolyphone(string chinese) => chinese.Length > 0 && IsPolyphone(chinese[0]);

    public static int PinYinCount(char chr) => Pinyin.Readings(chr).Count;

    public static int PinYinCount(string chinese) => chinese.Sum(PinYinCount);

    public static int StrokeNumber(char chr) => Pinyin.Strokes(chr);

    public static int StrokeNumber(string chinese) => chinese.Sum(StrokeNumber);

    private static string Spell(string chinese, Func<string, string> part, string problem)
    {
        try
        {
            return string.Concat(chinese.Select(sign => Pinyin.Readings(sign) is [var usual, ..] ? part(usual) : sign.ToString()));
        }
        catch (Exception e)
        {
            Log.Error(problem + e.Message);
            return "";
        }
    }
}
