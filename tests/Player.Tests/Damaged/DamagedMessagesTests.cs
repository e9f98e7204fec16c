using Engine.Files;
using Engine.Scenes;
using Player.Bridge;
using Player.Tests.Bridge;

namespace Player.Tests.Damaged;

/// <summary>What devices and services send may be rubbish: each converter and display takes it or leaves it, and the next good message arrives.</summary>
public sealed class DamagedMessagesTests : DeviceTest
{
    private const string Reading = """{ "device": { "id": "b1", "values": [ { "name": "t", "value": 21.5 }, { "name": "p", "value": 7 } ] }, "x": 1, "y": 2, "z": 3, "ok": true }""";
    private const string Line = "B:101|I:12,7|F:0.85|S:run,stop";
    private const string Cards = """<cards> <card name="a"> <title>泵</title> <value>5</value> </card> <card name="b"> <title>阀</title> </card> </cards>""";

    [Fact]
    public void TheNextGoodOneArrives()
    {
        foreach (var number in Games.Numbers(100))
        {
            var damage = new Damage(new(number));
            var device = new SceneObject("Device");
            var values = device.Add<FwvDataStringToDataEvents>();
            (values.drivingEventByInts, values.drivingEventByFloats, values.drivingEventByStrings) = ([null, Wired("Any")], [new()], [Wired("Text")]);
            var json = device.Add<FwvDataStringToJsonValueEvent>();
            json.jsonElementEvents = [.. ((string[])["x", "device/id", "device/values/[1]/value", "device/values/[name=t]", "device/values/[name=t]/value"]).Select(path => new JsonElementEvent { targetJsonPath = path, drivingEventByTargetJsonValue = Wired("Text") })];
            var xml = device.Add<FwvXmlContentToXmlNode>();
            xml.xmlNodeEvents = [new() { targetXmlNodePath = "card[@name='b']/title", drivingEventByXMLNodeString = Wired("Text") }];
            var place = device.Add<DispJsonVec3ToLocalPos>();
            Frames();
            try
            {
                foreach (var isDamaged in (bool[])[true, false])
                {
                    Taken.Clear();
                    values.StartTransData(Sent(Line));
                    json.StartTransData(Sent(Reading));
                    xml.StartTransData(Sent(Cards));
                    place.Show(Sent(Reading));
                    Frames(2);

                    string Sent(string message) => isDamaged ? TextBytes.Decode(damage.Change(System.Text.Encoding.UTF8.GetBytes(message))) : message;
                }
                Assert.Equal("7 run 1 b1 7 {\"name\":\"t\",\"value\":21.5} 21.5 <title>阀</title>", string.Join(' ', Taken));
                Assert.Equal(new(1, 2, 3), device.LocalPosition);
                Assert.DoesNotContain(LogLines, static line => line.Exception is not null);
            }
            catch (Exception e) { Assert.Fail($"{number}: {string.Join("; ", damage.Done)}\n{e}"); }
            device.Destroy();
        }
    }
}
