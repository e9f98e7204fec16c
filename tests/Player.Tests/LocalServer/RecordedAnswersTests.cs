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

    [Theory]
    [InlineData("请问，什么是 滴定终点 呢?", "滴定时指示剂变色")]
    [InlineData("老师：最后的半滴怎么加", "1. 把活塞转开一点点")]
    [InlineData("黑便和头晕时，护士先做什么", "先请病人躺下")]
    public void SmallWordsAndSignsMakeNoOtherQuestion(string question, string answer) => Assert.StartsWith(answer, new SampleAnswers().To(question, null));

    [Fact]
    public void OnlyQuestionsAboutWhatIsOpenAreOffered()
    {
        var offered = new SampleAnswers().To("今天天气怎么样？", null);
        Assert.Contains("什么是滴定终点？", offered);
        Assert.DoesNotContain("黑便", offered);
    }

    private static byte[] Read(string name)
    {
        using var file = typeof(Voice).Assembly.GetManifestResourceStream(name)!;
        using var bytes = new MemoryStream();
        file.CopyTo(bytes);
        return bytes.ToArray();
    }
}
