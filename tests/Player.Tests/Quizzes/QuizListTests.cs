using System.IO.Compression;
using Engine.Files;
using Player.Quizzes;

namespace Player.Tests.Quizzes;

/// <summary>How questions are stored and what their answers are worth.</summary>
public sealed class QuizListTests : PlayerTest
{
    /// <summary>Each would be a row on the page; a library of ten kilobytes can hold any number.</summary>
    [Fact]
    public void AQuestionHasNoEndlessOptions() =>
        Assert.Equal(100, QuizUtils.ParseQuizListInLibFromXml($"<Any> <Page> {string.Concat(Enumerable.Repeat("<select>a</select>", 60_000))} </Page> </Any>")[0].answer.Count);

    [Fact]
    public void LettersFollowFromThePlacesAmongAllNodes()
    {
        var pages = QuizUtils.ParseQuizListInLibFromXml("""
            <Any>
              <Page correctAnswer="D|B|D" tip="why"> <question> 一 </question> <select>a</select> <select>b</select> <select>c</select> <select>d</select> <select>e</select> <select>f</select> <select>g</select> </Page>
              <page /> <Page correctAnswer="c, a、"> <select>a</select> <question>二</question> <!-- a note --> <select>b</select> </Page>
            </Any>
            """);
        Assert.Equal(("一", "BD", "why", "A B C D E F "), (pages[0].question, pages[0].correctAnswer, pages[0].tip, string.Join(' ', pages[0].answer.Select(option => option.number))));
        Assert.Equal((2, "AC", "", "C"), (pages.Count, pages[1].correctAnswer, pages[1].answer[0].number, pages[1].answer[1].number));
        Assert.Equal("b；d；", pages[0].GetAnswersContent("BxD"));
        // Without a letter it is never right, though every text contains the empty one.
        Assert.False(pages[0].IsRight(""));
    }

    [Theory]
    [InlineData("ABD", "ABD", "", 1)]
    [InlineData("ABD", "BD", "", 0.5)]
    [InlineData("ABD", "AD", "", 0.5)]
    [InlineData("ABD", "ABCD", "", 0)]
    [InlineData("ABD", "", "", 0)]
    [InlineData("C", "", "C", 1)]
    [InlineData("C", "", "B", 0)]
    [InlineData("AC", "", "A", 0)] // one pick is no half answer
    [InlineData("", "", "", 0)]
    public void AnAnswerIsWorth(string right, string ticked, string picked, float worth)
    {
        var quiz = new Quiz { correctAnswer = right, Picked = picked, curSelectAnswers = new bool[6] };
        foreach (var letter in ticked) quiz.ChooseAnswer(letter - 'A', true);
        quiz.ChooseAnswer(6, true);
        Assert.Equal(worth, quiz.Judge());
    }

    [Theory]
    [InlineData("图.PNG&&这是什么？", "Picture 图.PNG 这是什么？")]
    [InlineData("a.wav", "Sound a.wav ")]
    [InlineData("a.quizbundle&&看", "Model a.quizbundle 看")]
    [InlineData("a.quizbundle", "Model a.quizbundle  beside")]
    [InlineData("一加一？", "Text  一加一？")]
    public void AQuestionSaysWhatItShows(string text, string shown)
    {
        var medium = QuizMedium.OfQuestion(text);
        Assert.Equal(shown, $"{medium.Kind} {medium.Path} {medium.Words}{(medium.InLibrary ? "" : " beside")}");
    }

    [Fact]
    public void ALibraryUnpacksInItsOwnFolderOnly()
    {
        var place = Path.Combine(Folders.Persistent, "一.qzlib");
        Write(place, ("一.qzx", "<a/>"), ("../out.txt", "x"), ("b/c.png", "x"));
        Assert.True(QuizUtils.ExtractQuizLib(place));
        var folder = Path.Combine(Folders.Resources, "QuizTemp");
        Assert.Equal(["一.qzx"], Disk.Names(Path.Combine(folder, "一")));
        Assert.False(Disk.Exists(Path.Combine(folder, "out.txt")));
        Disk.Write(Path.Combine(folder, "二", "a.qzx"), "<a/>");

        foreach (var name in (string[])["...qzlib", "..qzlib", ".qzlib", "缺.qzlib"])
        {
            if (name != "缺.qzlib") Write(Path.Combine(Folders.Persistent, name), ("a.qzx", "<a/>"));
            Assert.False(QuizUtils.ExtractQuizLib(Path.Combine(Folders.Persistent, name)), name);
        }
        foreach (var name in (string[])["", ".", "..", "一"]) QuizUtils.DeleteQuizLib(name);
        Assert.Empty(Disk.Names(Path.Combine(folder, "一")));
        Assert.True(Disk.Exists(Path.Combine(folder, "二", "a.qzx")));
        Assert.Equal(5, Errors.Count());
    }

    /// <summary>Two courses may each have a "test.qzlib", and a learner two windows.</summary>
    [Fact]
    public void TwoPlayersHaveQuizzesOfOneNameOpen()
    {
        var place = Path.Combine(Folders.Persistent, "一.qzlib");
        Write(place, ("一.qzx", "<mine/>"));
        var others = Disk.PlaceToWrite(Path.Combine(Folders.Resources, "QuizTemp", "一"));
        using (HeldPlace.Take(others))
        {
            Disk.Write(Path.Combine(others, "一.qzx"), "<others/>");
            Assert.True(QuizUtils.ExtractQuizLib(place));
            Assert.Equal(("<others/>", "<mine/>"), (Disk.ReadText(Path.Combine(others, "一.qzx")), Disk.ReadText(new QuizMedium(QuizMediumKind.Text, "一.qzx", "").PlaceIn("一"))));
            QuizUtils.LetGo();
            Assert.Equal(["一"], Disk.Names(Path.GetDirectoryName(others)!, folders: true));
        }
    }

    internal static void Write(string place, params (string Name, string Text)[] files)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(place)!);
        using var zip = new ZipArchive(File.Create(place), ZipArchiveMode.Create);
        foreach (var (name, text) in files)
        {
            using var writer = new StreamWriter(zip.CreateEntry(name).Open());
            writer.Write(text);
        }
    }
}
