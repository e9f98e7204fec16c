using System.Text;
using Engine.Files;

namespace Engine.Tests.Files;

public class TextBytesTests : EngineTest
{
    [Theory]
    [InlineData("utf-8", false)]
    [InlineData("utf-8", true)]
    [InlineData("GBK", false)]
    [InlineData("utf-16", true)]
    [InlineData("utf-16BE", true)]
    [InlineData("utf-32", true)]
    public void Texts_are_read_as_they_were_written(string name, bool marked)
    {
        var encoding = Encoding.GetEncoding(name);
        byte[] bytes = [.. marked ? encoding.GetPreamble() : [], .. encoding.GetBytes("滴定 a")];
        Assert.Equal("滴定 a", TextBytes.Decode(bytes));
    }
}
