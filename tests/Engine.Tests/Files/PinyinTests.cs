/*
 * Checks the readings and stroke counts that Pinyin gives for single characters.
 */
using Engine.Files;

namespace Engine.Tests.Files;

public class PinyinTests
{
    /// <summary>
    /// The order of readings counts, as they are compared as one text. The tone is a digit at the
    /// end, and 绿 is spelt with V. An unknown character gives no readings and 0 strokes instead of
    /// failing.
    /// </summary>
    [Theory]
    [InlineData('中', "ZHONG1 ZHONG4", 4)]
    [InlineData('重', "ZHONG4 CHONG2", 9)]
    [InlineData('绿', "LV4 LU4", 11)]
    [InlineData('吗', "MA5 MA2 MA3", 6)]
    [InlineData('万', "WAN4 MO4", 3)]
    [InlineData('A', "", 0)]
    [InlineData('\ud840', "", 0)] // half of a character beyond the first 65536
    public void Characters_have_readings_and_strokes(char character, string readings, int strokes) =>
        Assert.Equal((readings, strokes), (string.Join(' ', Pinyin.Readings(character)), Pinyin.Strokes(character)));

    [Fact]
    public void Common_characters_are_all_known() =>
        Assert.All("虚拟仿真实验离心泵滴定管机器人课程化学物理烧杯安全帽", character => Assert.NotEmpty(Pinyin.Readings(character)));
}
