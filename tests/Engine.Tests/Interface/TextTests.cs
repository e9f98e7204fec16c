using Engine.Interface;
using SkiaSharp;

namespace Engine.Tests.Interface;

public class TextTests
{
    private static readonly TextLook Body = new(18, 28) { Wrap = true };

    private static string[] Lines(TextBlock block)
    {
        var lines = new List<string>();
        var at = 0;
        for (var i = 0; i < block.LineCount; i++)
        {
            // A hit at the left edge, one pixel below the top of the next line, gives the index
            // where that line begins: y = 29 for the second. This holds only while lines are 28
            // high, so enlarged letters cannot be tested with it.
            var end = i + 1 < block.LineCount ? block.IndexAt(0, (i + 1) * 28 + 1) : block.Text.Length;
            lines.Add(block.Text[at..end].Trim('\n'));
            at = end;
        }
        return [.. lines];
    }

    [Fact]
    public void LinesBreakWhereChineseAndLatinMay()
    {
        // A width of 100 holds five letters of 18; a sixth would need 108.
        Assert.Equal(["滴定管读数", "准确。"], Lines(TextBlock.Set("滴定管读数准确。", Body, 100)));
        // Behind 3 * 18 = 54 there is still room for the opening bracket, but it may not end a
        // line.
        Assert.Equal(["读数为", "（1.5 mL）"], Lines(TextBlock.Set("读数为（1.5 mL）", Body, 100)));
        Assert.Equal(["one two ", "three"], Lines(TextBlock.Set("one two three", Body, 80)));
        Assert.Equal(["a", "", "b"], Lines(TextBlock.Set("a\n\nb", Body, 80)));
        // A single word wider than the line is broken inside.
        Assert.True(TextBlock.Set("incomprehensibilities", Body, 60).LineCount > 1);
        // The limit is the exact width without the space after "two", so a space at the end of a
        // line must not count.
        Assert.Equal(["one two ", "three"], Lines(TextBlock.Set("one two three", Body, TextBlock.Set("one two", Body).Width)));
        Assert.Equal(28, TextBlock.Set("", Body, 60).Height);
    }

    /// <summary>A font that other programs bring along on Linux: account names and points were rows of boxes.</summary>
    [Fact]
    public void LettersAndDigitsCanBeReadThoughTheChineseFontHasNone()
    {
        using var chinese = SKTypeface.FromStream(new MemoryStream(Convert.FromBase64String(OnlyChinese)));
        // A face that has the letter is returned itself; for the digit, which it lacks, another
        // one has to step in.
        Assert.Same(chinese, Fonts.FaceFor(new('中'), chinese, isBold: false));
        using var font = new SKFont(Fonts.FaceFor(new('7'), chinese, isBold: false));
        Assert.True(font.ContainsGlyph('7'));
    }

    /// <summary>Where only SimSun was left of a machine's fonts, no text was drawn.</summary>
    [Fact]
    public void AFontThatTheSystemDoesNotOfferByItselfIsFound()
    {
        using var font = new SKFont(Fonts.Installed('7'));
        Assert.True(font.ContainsGlyph('7'));
        // U+FFFFE is a noncharacter in Unicode, so the search should find no font for it and end
        // with null.
        Assert.Null(Fonts.Installed(0xFFFFE));
    }

    /// <summary>A font with 中 alone, as a square.</summary>
    private const string OnlyChinese = "AAEAAAAKAIAAAwAgT1MvMpMLnMkAAAEoAAAAYGNtYXAADE6AAAABkAAAADRnbHlmJDW7+wAAAcwAAAAaaGVhZDG1e6wAAACsAAAANmhoZWEHWgPWAAAA5AAAACRobXR4BEwAAAAAAYgAAAAGbG9jYQANAAAAAAHEAAAABm1heHAABAAGAAABCAAAACBuYW1luklgMwAAAegAAABvcG9zdGl1c+EAAAJYAAAALAABAAAAAQAAdKam9F8PPPUAAwPoAAAAAOdbm9YAAAAA51ub1gBkAAADhAMgAAAAAwACAAAAAAAAAAEAAANw/4gAAAPoAGQAZAOEAAEAAAAAAAAAAAAAAAAAAAABAAEAAAACAAQAAQAAAAAAAgAAAAAAAAAAAAAAAAAAAAAAAwPoAZAABQAEAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAACAAAAAAAAAAAAAAAPz8/PwAATi1OLQNwAAAAAANwAHgAAAAAAAAAAAAAAAAAAAAgAAAD6AAAAGQAAAAAAAIAAAADAAAAFAADAAEAAAAUAAQAIAAAAAQABAABAABOLf//AABOLf//sdQAAQAAAAAAAAAAAA0AAAABAGQAAAOEAyAAAwAAMxEhEWQDIAMg/OAAAAAAAAAEADYAAQAAAAAAAQAMAAAAAQAAAAAAAgAHAAwAAwABBAkAAQAYABMAAwABBAkAAgAOACtPbmx5IENoaW5lc2VSZWd1bGFyAE8AbgBsAHkAIABDAGgAaQBuAGUAcwBlAFIAZQBnAHUAbABhAHIAAAIAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAgAAAQIFemhvbmc=";

    [Fact]
    public void QuotesStandCloseToTheTextAroundThem()
    {
        var block = TextBlock.Set("找到“齿伦”了", Body);
        // Five letters of 18 and two quotes of 9 make 108. The caret after the opening quote is at
        // 2 * 18 + 9 = 45, the one after the closing quote at 45 + 2 * 18 + 9 = 90.
        Assert.Equal(6 * 18, block.Width, 0.1f);
        Assert.Equal((45, 90), (block.Caret(3).X, block.Caret(6).X));
    }

    [Fact]
    public void WhatDoesNotFitIsCut()
    {
        // Thirteen letters need 234 and are cut at 120, while four need only 72. Wrapped, the
        // thirteen would fill three lines, of which two are kept.
        var cut = TextBlock.Set("圆柱齿轮减速器的拆装与测量", Body with { Wrap = false, MostLines = 1 }, 120);
        Assert.True(cut is { IsCut: true, LineCount: 1 } && cut.Width <= 120);
        Assert.False(TextBlock.Set("圆柱齿轮", Body with { Wrap = false, MostLines = 1 }, 120).IsCut);
        Assert.Equal(2, TextBlock.Set("圆柱齿轮减速器的拆装与测量", Body with { MostLines = 2 }, 120).LineCount);
    }

    /// <summary>
    /// A start tag goes only if its end tag follows somewhere, so the unclosed one stays. In the
    /// last case the end of b comes while i is the innermost open tag and is shown as text; the end
    /// of i fits and goes.
    /// </summary>
    [Theory]
    [InlineData("a <b>bold</b> word", "a bold word")]
    [InlineData("<color=#FF0000>红</color><size=30>大</size>", "红大")]
    [InlineData("a < b and <c>", "a < b and <c>")]
    [InlineData("<b>never closed", "<b>never closed")]
    [InlineData("wrong <b><i>order</b></i>", "wrong order</b>")]
    public void TagsAreTakenOutAndWhatIsNoTagStays(string source, string shown) =>
        Assert.Equal(shown, TextBlock.Set(source, Body with { Rich = true }).Text);

    /// <summary>It would hold the program for minutes if each looked for its end anew.</summary>
    [Fact]
    public void ATextMayHaveAnyNumberOfTags() =>
        Assert.Equal("<<x", TextBlock.Set(new string('<', 2) + string.Concat(Enumerable.Repeat("<b>", 300_000)) + "x</b>", Body with { Rich = true }).Text);

    [Fact]
    public void EnlargedLettersMakeTheirLineHigher()
    {
        // The line grows with its letters: 28 * 36 / 18 = 56, and 56 + 28 = 84 in all. A hit far
        // to the right in the first line gives 2, before the line break, and one in the second
        // line gives 3, behind it.
        var block = TextBlock.Set("<size=36>标题</size>\n正文", Body with { Rich = true });
        Assert.Equal((84, 56), (block.Height, block.Caret(3).Y));
        Assert.Equal((2, 3), (block.IndexAt(1000, 50), block.IndexAt(0, 60)));
    }

    [Fact]
    public void CaretsStandBetweenLetters()
    {
        // The thumb and its skin tone are two code points of two chars each. Together they are one
        // letter at indexes 2 to 5, and no caret may stand inside it.
        var block = TextBlock.Set("滴a👍🏽b", Body);
        Assert.Equal([0, 1, 2, 6, 7], Walk(block));
        Assert.Equal(2, block.Previous(6));
        // Just to the right of a caret, the hit test has to give back the index that the caret was
        // asked for.
        for (var i = 0; i < block.Text.Length; i = block.Next(i)) Assert.Equal(i, block.IndexAt(block.Caret(i).X + 0.1f, 5));
        Assert.Equal(7, block.IndexAt(1000, 5));
        Assert.Single(block.Selection(0, 2));

        static IEnumerable<int> Walk(TextBlock block)
        {
            var at = 0;
            for (; at < block.Text.Length; at = block.Next(at)) yield return at;
            // The end of the text is a caret place too, though no letter begins there.
            yield return at;
        }
    }

    [Fact]
    public void HalfALetterAndVeryLongTextsAreDrawn()
    {
        using var surface = SKSurface.Create(new SKImageInfo(400, 100));
        // The slice keeps only the first half of a surrogate pair. Nothing is asserted, since the
        // test is that drawing it does not throw.
        TextBlock.Set("提示👍"[..3], Body, 300).Draw(surface.Canvas, 0, 0);
        // 20,000 letters at 16 to a line of 300 make about 1,250 lines.
        var long1 = TextBlock.Set(string.Concat(Enumerable.Repeat("实验报告的内容很长，", 2000)), Body, 300);
        Assert.True(long1.LineCount > 1000);
        long1.Draw(surface.Canvas, 0, 0, letters: 10);
    }
}
