using Engine.Audio;
using LocalServer;
using Player.AI;

namespace Player.Tests.AI;

/// <summary>Ears, head and mouth as an author wires them.</summary>
public sealed class SpeechStationTests : StationTest
{
    private readonly ModelService service = new() { Pause = () => Task.CompletedTask, Speak = text => Task.FromResult(Voice.InTones(text)) };

    public override void Dispose()
    {
        base.Dispose();
        service.Dispose();
    }

    [Fact]
    public void ASpokenWordIsUnderstoodAndAnAnswerReadAloud()
    {
        Open("bridge/SpeechStation");
        foreach (var converter in Station.GetAllBelow<ServiceConverter>())
        {
            var address = converter is SpeechConverter ? service.Root.Replace("http:", "ws:") + ModelService.SpeechPath : service.Root + ModelService.ChatPath;
            converter.SetAuthInfo($$"""{"url":"{{address}}","apiKey":"{{ModelService.Key}}","workspace":"w","model":"m"}""");
            if (converter is SpeechConverter speech) speech.patience = 1000;
        }
        Microphone.Spoken = new("voice", Tones.Speak("什么是滴定终点？", 16000), 1, 16000);
        Click("First");
        Until(() => Station.Find("Left")!.Active);
        Click("Second");
        Until(() => Station.Find("Right")!.Active);
        Click("Third");
        Until(() => !Station.Find("Right")!.Active);
        Assert.Empty(Errors);
    }
}
