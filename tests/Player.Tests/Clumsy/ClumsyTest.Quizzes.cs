/*
 * Writes a small quiz of four questions, answers it right and checks that it brings full marks.
 * WorkQuiz opens the packed quiz as an entry of its own and expects the score at the server;
 * WriteQuiz and TakeQuiz also serve the older task flows. TakeQuiz works on the one QuizManager
 * instance and waits until its sheet is read before it clicks anything.
 */
using Engine.Files;
using Engine.Interface;
using Engine.Rendering;
using Player.Core;
using Player.Quizzes;

namespace Player.Tests.Clumsy;

public abstract partial class ClumsyTest
{
    /// <summary>
    /// Letters name options by their place, so AC means the first and the third. The picture names
    /// have to be those that WriteQuiz puts beside the sheet.
    /// </summary>
    private const string Questions = """
        <Quiz>
          <Page correctAnswer="B"> <question>一</question> <select>错</select> <select>对</select> </Page>
          <Page correctAnswer="AC"> <question>二</question> <select>对</select> <select>错</select> <select>也对</select> </Page>
          <Page correctAnswer="B"> <question>三</question> <select>甲.png</select> <select>乙.png</select> </Page>
          <Page correctAnswer="A"> <question>四</question> <select>以上都不是</select> <select>甲.png</select> </Page>
        </Quiz>
        """;

    private static QuizManager Quiz => QuizManager.Instance!;

    protected void WorkQuiz(int number)
    {
        manner = Manner.Of(number);
        var home = Around();
        WriteQuiz();
        var entry = Entry($"<src id='7-score' name='测验' url='[VLVR]/测验.qzlib'/>");
        Show(entry);
        TakeQuiz();
        // What was judged is handed in on the way out.
        GoBack();
        Assert.True(MsgWinManager.Instance!.isOpen, "nobody asks about the test");
        Answer("去提交");
        Until(() => entry.haveSubmitOpDataToVLVRServer);
        Assert.Equal("100", $"{Taken.Single()["score"]}");
        Seconds(2);
        if (Open.Length > 0) GoBack();
        ComeHome(home);
    }

    /// <returns>Where it lies.</returns>
    private static string WriteQuiz()
    {
        var place = Path.Combine(Folders.Persistent, "测验");
        Disk.Write(Path.Combine(place, "测验.qzx"), Questions);
        foreach (var picture in (string[])["甲.png", "乙.png"]) Disk.Write(Path.Combine(place, picture), new Picture(64, 64).EncodePng());
        // The archive lies beside the folder and not in it, so it does not pack itself.
        // CreateFromDirectory throws if the archive exists, so this works once for each persistent
        // folder.
        System.IO.Compression.ZipFile.CreateFromDirectory(place, place + ".qzlib");
        return place + ".qzlib";
    }

    /// <summary>Answers all questions right, in his manner, and hands the sheet in.</summary>
    private void TakeQuiz()
    {
        Until(() => Quiz.Sheet.IsRead);
        Click(Quiz.examinationBtn);
        Seconds(0.5);
        for (var page = 0; page < Quiz.QuizList.Count; page++)
        {
            if (manner.OpensBeside && page == 2) OpenBeside();
            // A picture counts as it was chosen first.
            if (manner.ErrsFirst && page < 2)
            {
                // The page number serves as a wrong option: on page 0 that is A where B is right,
                // on page 1 it is B where A and C are right. Page 1 takes several answers, so
                // there the wrong one is ticked off again.
                Tick(page);
                Seconds(0.6);
                if (page == 1) Tick(page);
            }
            foreach (var letter in Quiz.QuizList[page].correctAnswer) Tick(letter - 'A');
            if (page < Quiz.QuizList.Count - 1) Click(Quiz.nextPageOBJ);
            // Nobody reads a question faster.
            Seconds(1.1);
            // The second half of a double click has gone a page further.
            if (Quiz.CurrentPage != page + 1 && page < Quiz.QuizList.Count - 1) Quiz.JumpPage(page + 1);
            Frames(2);
        }
        Click(Quiz.submitBtn);
        Seconds(0.5);
        if (Quiz.tipManager.Owner.ActiveInHierarchy) Click(Quiz.tipManager.enterBtn);
        Assert.Equal(100, Quiz.GetScore());
    }

    private void Tick(int option)
    {
        Click(Quiz.answerManager.Owner.Child(option).Get<Toggle>());
        Frames(2);
    }
}
