using Engine.Scenes;
using Player.Bridge;

namespace Player.Tests.Bridge;

/// <summary>Lines of values that devices send, and JSON texts.</summary>
public sealed class DataStringTests : DeviceTest
{
    [Fact]
    public void ALineOfValuesIsTakenApart()
    {
        var shown = "";
        var displays = Enumerable.Range(0, 3).Select(i =>
        {
            var display = new SceneObject().Add<DispBoolToEvent>();
            display.beTrueEvent.Add(() => shown += i);
            return display;
        }).ToArray();
        displays[2].Owner.Active = false;
        var texts = new SceneObject().Add<FwvDataStringToDataEvents>(made =>
        {
            made.drivingEventByBools = displays;
            (made.drivingEventByInts, made.drivingEventByFloats, made.drivingEventByStrings) = (Events(3), Events(2), Events(3));
        });
        texts.StartTransData("| b :1x11|I:12, 7 ,a|F:0.5|S:a, b|Q:1|I:1:2");
        Assert.Equal("0", shown);
        Assert.Equal(["12", "7", "0", "0.5", "a", " b"], Taken);
        Assert.Single(LogLines, line => line.Text == "第2个串口字符段的第2个数据解析为整数失败");
        texts.StartTransData("B:01");
        Assert.Equal("01", shown);
        Assert.Equal(12, Taken.Count); // the others stay, and are told again

        SceneEvent[] Events(int count) => [.. Enumerable.Range(0, count).Select(_ => Wired("Any"))];
    }

    [Theory]
    [InlineData("a/b", "1.50")]
    [InlineData("list/[1]/name", "二")]
    [InlineData("list/[name=二]", """{"name":"二","on":true}""")]
    [InlineData("list/[name=二]/on", "true")]
    [InlineData("list/[0]", "7")]
    [InlineData("a/none", "")]
    [InlineData("a/b/[0]", null)]
    [InlineData("list/[name=三]", null)]
    [InlineData("list/[9]/name", null)]
    [InlineData("none/b", null)]
    public void WhatStandsAtAPathOfAJsonTextIsHandedOn(string path, string? value)
    {
        var texts = new SceneObject().Add<FwvDataStringToJsonValueEvent>(made => made.jsonElementEvents = [null, new() { targetJsonPath = path, drivingEventByTargetJsonValue = Wired("Text") }]);
        texts.StartTransData("""{"a": {"b": 0}, "a": {"b": 2, "b": 1.50}, "list": [7, {"name": "二", "on": true}]}""");
        texts.StartTransData("{");
        Assert.Equal(value is null ? [] : [value], Taken);
        Assert.Empty(Errors);
    }
}
