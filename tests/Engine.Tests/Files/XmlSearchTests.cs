using System.Text;
using System.Xml;
using System.Xml.XPath;
using Engine.Files;

namespace Engine.Tests.Files;

/// <summary>Paths of authors find what they always found; one that would take hours is given up.</summary>
public sealed class XmlSearchTests
{
    private static readonly XmlElement Root = Xml.Parse(Many()).DocumentElement!;

    private static string Many()
    {
        var text = new StringBuilder("<a><b n='1'>one</b><b n='2'>two<c/></b><!--note-->");
        for (var i = 0; i < 2000; i++) text.Append("<d>").Append(i).Append("</d>");
        return text.Append("</a>").ToString();
    }

    [Theory]
    [InlineData("b")]
    [InlineData("b[@n='2']")]
    [InlineData("b[@n='2']/@n")]
    [InlineData("b/text()")]
    [InlineData("b[last()]/c/..")]
    [InlineData("//c | //d[. = 7]")]
    [InlineData("/a/comment()")]
    [InlineData("d[position() > 5 and contains(., '9')]/preceding-sibling::b")]
    [InlineData("c/ancestor::a")]
    [InlineData("..")]
    public void APathLeadsWhereItAlwaysLed(string path) => Assert.Same(Root.SelectSingleNode(path), Root.FirstAlong(path));

    [Theory]
    [InlineData("//*[count(//*[count(//*) < 0]) > 0]")]
    [InlineData("//*[contains(string(/), concat(string(/), 'x'))][//*[contains(string(/), 'x')]]")]
    [InlineData("b[")]
    public void WhatTakesTooLongOrIsNoPathIsTold(string path) => Assert.ThrowsAny<XPathException>(() => Root.FirstAlong(path));
}
