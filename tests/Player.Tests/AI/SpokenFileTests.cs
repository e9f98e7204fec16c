using System.Security.Cryptography;
using Engine.Files;
using Engine.Scenes;
using LocalServer;
using Player.AI;
using Player.Core;

namespace Player.Tests.AI;

/// <summary>Texts read aloud as a whole or into a file, and files given to a knowledge base.</summary>
public sealed class SpokenFileTests : SpeechTest
{
    private const string Sentence = "什么是滴定终点？";

    private string Folder => Directory.CreateDirectory(Path.Combine(LearnerFolder, "out")).FullName;

    [Fact]
    public void AWholeTextIsHeardToItsEnd()
    {
        var mouth = MakeSpeech<FwvStringToSoundByAli>(made => (made.voice, made.voiceRecord) = (AliCosyVoice.longtong, true));
        mouth.SetAuthInfo(SpeechAccess);
        Service.SoundPieceLength = 1001; // samples are cut in two
        mouth.StartTransData(Sentence);
        WaitForEnd();
        var recorded = Directory.GetFiles(Path.Combine(Folders.Persistent, "QVFarweaveRealVoice")).Single();
        Assert.Equal(Voice.InTones(Sentence), File.ReadAllBytes(recorded)[44..]);
        Assert.Equal((1, 1), (mouth.AIUsage().callCount, mouth.AIUsage().successCount));
        mouth.StartTransData(Sentence); // the way is free
        WaitForEnd(2);
    }

    [Theory]
    [InlineData(".wav")]
    [InlineData(".pcm")]
    public void ASpokenTextBecomesAFileThatCanBePlayed(string ending)
    {
        var output = new SceneObject("file", Host.Owner).Add<WOutTextToSoundFileByAliCosy>(made => (made.outDirType, made.middlePath, made.extName) = (Player.Bridge.DirType.Absolute, Folder, ending));
        Frames();
        output.Out(Sentence); // nobody has said where to
        output.SetAuthInfo($$"""{"url":"{{Service.Root + ModelService.SynthesisPath}}","apiKey":"{{ModelService.Key}}","voice":"longanyang"}""");
        output.SetTargetFilePathInTargetDirectory("答案");
        output.Out(Sentence);
        output.Out("refused meanwhile");
        Until(() => !output.IsLockIn);
        var clip = SoundUtility.ToAudioClip(File.ReadAllBytes(Path.Combine(Folder, "答案" + ending)));
        Assert.Equal((Voice.Rate, Voice.InTones(Sentence).Length / 2), (clip.Rate, clip.Data.Length));
        Assert.Equal((1, Sentence.Length), (output.AIUsage().successCount, output.AIUsage().inputTokenCount));

        output.SetAuthInfo($$"""{"url":"{{Service.Root + ModelService.SynthesisPath}}","apiKey":"wrong"}""");
        output.Out("x");
        Until(() => !output.IsLockIn);
        Assert.Equal(1, output.AIUsage().successCount);

        // A key that comes alone goes to the school's own service, and nowhere else.
        foreach (var (school, spoken) in new[] { ("http://school.example/", 1), (Service.Root, 2) })
        {
            Installation.Current.ModelRoot = school;
            output.SetAuthInfo($$"""{"apiKey":"{{ModelService.Key}}"}""");
            output.Out("x");
            Until(() => !output.IsLockIn);
            Assert.Equal(spoken, output.AIUsage().successCount);
        }
    }

    [Fact]
    public void AFileGoesIntoTheKnowledgeBase()
    {
        var file = Path.Combine(Folder, "说明.txt");
        Disk.Write(file, "滴定");
        var output = new SceneObject("library", Host.Owner).Add<WOutFileToRAGLibrary>(made =>
            (made.apiUrl, made.apiKey, made.workspaceId, made.categoryId, made.accessKeyId, made.accessKeySecret) = (Service.Root + ModelService.KnowledgePath, ModelService.Key, "w", "c", ModelService.Key, ModelService.Key));
        output.endedEvent.Wire(new(Heard, "End"));
        output.Out(file);
        WaitForEnd();
        Assert.Equal(Convert.ToHexStringLower(MD5.HashData(File.ReadAllBytes(file))), Service.Files["说明.txt"]);
        Assert.Empty(Errors);

        output.accessKeySecret = "wrong";
        output.Out(file);
        WaitForEnd(2);
        Assert.Equal("添加文件失败: The signature does not match", Errors.Last());
    }
}
