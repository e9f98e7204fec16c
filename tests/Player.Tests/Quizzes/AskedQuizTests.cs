using Engine.Files;
using Engine.Interface;
using Player.CourseModel;
using Player.Quizzes;
using Player.Tests.Hub;

namespace Player.Tests.Quizzes;

/// <summary>A quiz that a task or a scene has opened, and that waits for its score.</summary>
public sealed class AskedQuizTests : HubTest
{
    private const string Two = """<Quiz> <Page correctAnswer="A"> <question>一</question> <select>对</select> <select>错</select> </Page> <Page correctAnswer="B"> <question>二</question> <select>错</select> <select>对</select> </Page> </Quiz>""";

    private static QuizManager Window => QuizManager.Instance!;

    /// <param name="told">What the one who asked hears; nothing if there is no result, so that it can ask again.</param>
    [Theory]
    [InlineData(Two, false, "")]
    [InlineData(Two, true, "50")]
    [InlineData("<Quiz>", true, "")]
    public void WhatWasAnsweredCountsWithoutBeingHandedIn(string questions, bool answers, string told)
    {
        var place = Path.Combine(Folders.Persistent, "gears.qzlib");
        QuizListTests.Write(place, ("gears.qzx", questions));
        var heard = "";
        GeneralSourceViewAPI.Instance.OpenQuiz(place, "", score => heard += score, null);
        Until(() => Window.Sheet.IsRead);
        if (Window.QuizList.Count > 0)
        {
            Window.examinationBtn.Submit();
            Frames(2);
            if (answers) Window.answerManager.Owner.Child(0).Get<Toggle>()!.Submit();
        }
        Window.closeBtn.Submit();
        Window.tipManager.enterBtn.Submit();
        Frames(2);
        Assert.Equal(told, heard);
    }
}
