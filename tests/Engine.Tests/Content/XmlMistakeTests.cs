/*
 * Checks how XmlMistake.Explain turns a failed XML read into a line number and advice for the
 * author. Each case goes through Check as raw bytes, because the encoding of a file can itself be
 * the mistake. Check first lets the real XML reader fail on them, then passes the bytes and the
 * exception on to Explain.
 */
using System.Numerics;
using System.Text;
using System.Xml;
using System.Xml.Linq;
using Engine.Content;

namespace Engine.Tests.Content;

/// <summary>What an author hears of a file that is no XML: the line and what to write, not what the reader stumbled over.</summary>
public sealed class XmlMistakeTests
{
    [Theory]
    [InlineData("  \n", 1, "the file is empty")]
    [InlineData("<A>\n<B a=“1” />\n</A>", 2, "the quotes “ ” of a word processor")]
    [InlineData("<A>\n<B a=\"“是”\" b=\"1” c=\"2\" />\n</A>", 2, "the quotes “ ” of a word processor")]
    [InlineData("<A>\n<B a=1 />\n</A>", 2, "a wants its value in quotes: a=\"1\"")]
    [InlineData("<A>\n<B a=\"1 b=\"2\" />\n</A>", 2, "a quote \" is missing or too many")]
    [InlineData("<A>\n<B a=\"1 />\n<C />\n</A>", 3, "a value before this < is not closed")]
    [InlineData("<A a=\"盐&糖\" />", 1, "& is written &amp;")]
    [InlineData("<A>\n＜B />\n<C>\n</A>", 2, "＜ is a Chinese character")]
    [InlineData("<A>\n<B　a=\"1\" />\n</A>", 2, "between the words stands a Chinese blank")]
    [InlineData("<A>\n<B>\n</A>", 2, "B is opened here and not closed")]
    [InlineData("<A />\n<B />", 2, "only one outermost element")]
    [InlineData("\n<?xml version=\"1.0\"?><A />", 2, "nothing may stand before <?xml")]
    [InlineData("<?xml version=\"1.0\" encoding=\"utf-16\"?><A />", 1, "the file says encoding=\"utf-16\", but is saved as UTF-8")]
    [InlineData("<A>\n<B a=\"1\" a=\"2\" />\n</A>", 2, "'a' is a duplicate attribute name.")]
    public void TheLineAndWhatToWriteAreTold(string text, int line, string expected) => Check(Encoding.UTF8.GetBytes(text), line, expected);

    /// <summary>Files come from strangers, too: what helps an author may not take a day.</summary>
    [Fact]
    public void ALongLineOrNumberHoldsNobody()
    {
        // Two million characters on one line. The short a=1 above earns advice about quotes; here
        // the reader's own message is enough, provided it comes soon.
        Check(Encoding.UTF8.GetBytes($"<A b=\"\" {string.Concat(Enumerable.Repeat("c=d ", 500_000))}/>"), 1, "'d' is an unexpected token");
        // A million numbers where a vector takes three must be refused, not thrown over.
        Assert.False(AuthoredText.TryParse(string.Concat(Enumerable.Repeat("1,1,", 500_000)), typeof(Vector3), out _));
    }

    [Fact]
    public void AnotherEncodingIsTold()
    {
        // .NET knows gb18030 only after this registration, so it has to come before GetEncoding.
        Encoding.RegisterProvider(CodePagesEncodingProvider.Instance);
        Check(Encoding.GetEncoding("gb18030").GetBytes("<A>\n<B a=\"水泵\" />\n</A>"), 2, "the file is not saved as UTF-8");
    }

    private static void Check(byte[] file, int line, string expected)
    {
        // ThrowsAny also accepts types derived from XmlException, and fails the test if the text
        // turns out to be valid XML.
        var (found, problem) = XmlMistake.Explain(file, Assert.ThrowsAny<XmlException>(() => XElement.Load(new MemoryStream(file))));
        Assert.StartsWith(expected, problem);
        Assert.Equal(line, found);
    }
}
