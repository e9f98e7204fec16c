using System.Text;
using System.Xml;
using Engine.Files;

namespace Engine.Tests.Files;

public class XmlTests : EngineTest
{
    private const string Course = """
        <?xml version="1.0" encoding="utf-8"?>
        <!-- by hand -->
        <course z="1" a="2" m="&lt;3&gt;">
          <chapter name="一">
            <src url="a" />
            <!-- kept -->
            <unknown x="1">text <b>bold</b> text</unknown>
          </chapter>
          <src url="b" />
        </course>
        """;

    [Fact]
    public void A_document_keeps_all_that_the_program_does_not_know()
    {
        var path = Path.Combine(Folders.Persistent, "泵.course");
        var document = Xml.Parse(Course);
        var chapter = document.First("course/chapter")!;
        Assert.Equal(["src", "#comment", "unknown"], chapter.ChildNodes.Cast<XmlNode>().Select(node => node.Name));
        Assert.Equal((4, 5, 9), (chapter.Line(), document.First("//src")!.Line(), document.All("//src").Last().Line()));
        Assert.Null(document.First("course/none"));

        document.All("//src").Last().SetAttribute("url", "c\nd");
        Xml.Save(document, path);

        Assert.Equal(Course.Replace("\"b\"", "\"c&#xA;d\""), File.ReadAllText(path));
        Assert.Equal((byte)'<', File.ReadAllBytes(path)[0]);
        Assert.Equal("c\nd", Xml.Load(path).All("//src").Last().GetAttribute("url"));
    }

    [Fact]
    public void A_file_is_read_in_the_character_set_that_it_names_and_written_in_one()
    {
        var path = Path.Combine(Folders.Persistent, "old.xml");
        Disk.Write(path, Encoding.GetEncoding("gb2312").GetBytes("<?xml version=\"1.0\" encoding=\"gb2312\"?><泵 名=\"水\" />"));
        var document = Xml.Load(path);
        Assert.Equal("水", document.DocumentElement!.GetAttribute("名"));
        Assert.Equal("<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<泵 名=\"水\" />", Xml.ToText(document));
        Assert.Equal("<a />", Xml.ToText(Xml.Parse("\uFEFF<a/>")));
    }

    [Fact]
    public void Signs_that_no_document_may_hold_are_left_out()
    {
        var document = Xml.Parse("<a><b /></a>");
        document.DocumentElement!.SetAttribute("name", "离心泵\v拆装\ud83d \ud83d\ude00");
        document.First("a/b")!.InnerText = "\f1\n2";
        Assert.Equal("离心泵拆装 \ud83d\ude00", Xml.Parse(Xml.ToText(document)).DocumentElement!.GetAttribute("name"));
        Assert.Equal("1\n2", document.First("a/b")!.InnerText);
    }

    [Theory]
    [InlineData("<!DOCTYPE a [<!ENTITY x SYSTEM \"file:///etc/passwd\">]><a>&x;</a>")]
    [InlineData("<a>\n<b></a>")]
    [InlineData("")]
    public void What_is_no_plain_document_is_refused(string text) => Assert.Throws<XmlException>(() => Xml.Parse(text));
}
