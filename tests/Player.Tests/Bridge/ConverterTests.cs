using Engine.Files;
using Engine.Scenes;
using Player.Bridge;
using Player.Core;

namespace Player.Tests.Bridge;

/// <summary>What converters make of values, and what they take no notice of.</summary>
public sealed class ConverterTests : PlayerTest
{
    private sealed class Reader : Component
    {
        public readonly List<object?> Read = [];

        public void Number(float value) => Read.Add(value);
        public void Whole(int value) => Read.Add(value);
        public void Text(string value) => Read.Add(value);
        public void Wrong() => Read.Add("wrong");
    }

    private readonly Reader reader = new SceneObject("reader").Add<Reader>();

    private T Converter<T>(Func<T, SceneEvent> driven, string method, Action<T>? setUp = null) where T : Component, new()
    {
        var made = new SceneObject("converter").Add<T>(made => setUp?.Invoke(made));
        driven(made).Wire(new(reader, method));
        return made;
    }

    [Theory]
    [InlineData(DistributionType.Linear, 0, 10, 100, 200)]
    [InlineData(DistributionType.Power, 1, 4, 2, 32)]
    [InlineData(DistributionType.Exp10, 0, 2, 1, 100)]
    [InlineData(DistributionType.Exp2, 1, 5, 3, 48)]
    [InlineData(DistributionType.ExpE, -1, 1, 0.5f, 4)]
    [InlineData(DistributionType.Log10, 1, 100, 0, 2)]
    [InlineData(DistributionType.Log2, 2, 32, 5, 9)]
    [InlineData(DistributionType.Ln, 0.5f, 8, -3, 3)]
    public void EveryCurveMeetsBothEnds(DistributionType type, float x0, float x1, float y0, float y1)
    {
        var range = Converter<FwvFloatToFloat>(made => made.drivingEventByFloatOut, "Number",
            made => (made.distributionType, made.startEndOfInputArea, made.startEndOfOutputArea) = (type, new(x0, x1), new(y0, y1)));
        range.drivingEventWhenWrongFloatIn.Wire(new(reader, "Wrong"));
        foreach (var value in new[] { x0, x1, x1 + 1 }) range.StartTransData(value);
        Assert.Equal(y0, (float)reader.Read[0]!, 0.001f);
        Assert.Equal(y1, (float)reader.Read[1]!, 0.001f);
        Assert.Equal("wrong", reader.Read[2]);
    }

    [Theory]
    [InlineData("2.5", 2.5f)]
    [InlineData("1,234.5", 1234.5f)]
    [InlineData("-12,345,678", -12345678f)]
    [InlineData("2,5", null)] // a decimal comma: 25 would be ten times too much
    [InlineData("1,2345", null)]
    [InlineData("1,23,456", null)]
    [InlineData("12,", null)]
    public void ACommaSeparatesThousandsAndNothingElse(string text, float? number)
    {
        Converter<FwvStringToFloat>(made => made.drivingEventByOut, "Number").StartTransData(text);
        Assert.Equal(number, (float?)reader.Read.SingleOrDefault());
        Assert.Equal(number is null, LogLines.Exists(line => line.Text.Contains("字符串转换成小数失败")));
    }

    [Fact]
    public void NumbersThatNoIntHoldsAreHeldToItsEndsAndExchangedBoundsArePutRight()
    {
        var whole = Converter<FwvFloatToInt>(made => made.drivingEventByIntOut, "Whole");
        foreach (var value in new[] { 1e20f, -1e20f, float.NaN, -2.9f }) whole.StartTransData(value);
        Assert.Equal([int.MaxValue, int.MinValue, 0, -2], reader.Read);
        reader.Read.Clear();
        var random = Converter<FwvRandomInt>(made => made.drivingEventByFirst, "Whole", made => (made.minValueInclusive, made.maxValueExclusive) = (3, 1));
        for (var i = 0; i < 100; i++) random.StartTransData();
        Assert.Equal([1, 2], reader.Read.Cast<int>().Distinct().Order());
    }

    /// <summary>As everything else in a scene that waits behind another one.</summary>
    [Fact]
    public void AStopwatchStandsStillWhileItsSceneIsPutAside()
    {
        var watch = Converter<FwvTimeToTotalTime>(made => made.drivingEventByTotalIntSeconds, "Whole");
        watch.StartTransData();
        Seconds(1.5);
        watch.Owner.Aside = true;
        Seconds(5);
        watch.Owner.Aside = false;
        Seconds(1);
        Assert.Equal(2, reader.Read[^1]);
    }

    [Fact]
    public void OnlyTheFirstNodeOfAPathIsHandedOnAndAWrongTextLeavesTheDocument()
    {
        var nodes = Converter<FwvXmlContentToXmlNode>(made => made.xmlNodeEvents[0]!.drivingEventByXMLNodeString, "Text", made => made.xmlNodeEvents = [new() { targetXmlNodePath = "b/c" }]);
        nodes.SetXMLContent("<a><b><c>1</c><c>2</c></b></a>");
        nodes.SetXMLContent("<a><b>");
        nodes.SetXMLContent("<!DOCTYPE a [<!ENTITY x SYSTEM \"file:///etc/hostname\">]><a><b><c>&x;</c></b></a>");
        nodes.StartTransData();
        nodes.StartTransData("<a><b><c>3</c></b></a>");
        Assert.Equal(["<c>1</c>", "<c>3</c>"], reader.Read);
        Assert.Equal(2, LogLines.Count(line => line.Text.Contains("XML节点解析失败")));
    }

    [Fact]
    public void ANameFindsContentsButNothingOfTheProgram()
    {
        var order = new SceneObject().Add<FwvXmlNodeToGameObjectOrder>(made => made.gameObjectOrderWithXMLNodes = [new() { gameObjectName = "wanted", orderName = "Text" }]);
        var program = new SceneObject("[Managers]");
        program.KeepAcrossScenes();
        var settings = new SceneObject("wanted", program).Add<Reader>();
        order.StartTransData("<a/>");
        Assert.Empty(settings.Read);
        Assert.Contains(LogLines, line => line.Text.Contains("gameObjectOrderWithXMLNodes[0].gameObjectName物体没有被找到"));
        // What was loaded hangs from the loader, which survives too.
        var loader = new SceneObject("loader", program);
        loader.Add<ResManager>();
        var content = new SceneObject("wanted", loader).Add<Reader>();
        order.StartTransData("<a/>");
        Assert.Equal(["<a/>"], content.Read);
        Assert.Empty(settings.Read);
    }

    [Theory]
    [InlineData("text.txt", "inside")]
    [InlineData("TEXT.TXT", "inside")]
    [InlineData("../secret.txt", "")]
    [InlineData("folder/../../secret.txt", "")]
    [InlineData(@"..\secret.txt", "")]
    public void APathStaysBelowItsFolder(string path, string read)
    {
        Disk.Write(Path.Combine(Folders.Persistent, "text.txt"), "inside");
        Disk.Write(Path.Combine(Folders.Persistent, "../secret.txt"), "outside");
        var file = Converter<FwvTxtFileToString>(made => made.drivingEventByString, "Text", made => made.directoryType = DirType.AppPersistantPath);
        file.PathInDir = path;
        file.StartTransData();
        if (read.Length > 0) Until(() => reader.Read.Count > 0);
        Assert.Equal(read.Length == 0, LogLines.Exists(line => line.Text.Contains("路径超出了根目录")));
        for (var i = 0; i < 10; i++, Thread.Sleep(5)) Frames();
        Assert.Equal(read, string.Concat(reader.Read));
    }
}
