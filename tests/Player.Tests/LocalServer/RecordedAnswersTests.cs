using System.Text.Json.Nodes;
using Engine.Audio;
using LocalServer;

namespace Player.Tests.LocalServer;

public class RecordedAnswersTests
{
    public static TheoryData<string, string, double> Answers => [.. JsonNode.Parse(Read("answers.json"))!.AsArray()
        .Select(answer => ((string)answer!["question"]!, (string)answer["file"]!, (double)answer["sentences"]!.AsArray()[^1]!["to"]!))];

    [Theory, MemberData(nameof(Answers))]
    public async Task AnAnswerIsHeardAsItWasRead(string question, string file, double seconds)
    {
        var read = AudioClip.Decode(file, Read(file)).Data[..(int)(seconds * Voice.Rate)];
        Assert.Equal(Voice.Bytes(read), await Voice.Speak(new SampleAnswers().To(question, null)));
    }

    private static byte[] Read(string name)
    {
        using var file = typeof(Voice).Assembly.GetManifestResourceStream(name)!;
        using var bytes = new MemoryStream();
        file.CopyTo(bytes);
        return bytes.ToArray();
    }
}
