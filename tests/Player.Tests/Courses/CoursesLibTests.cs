/*
 * Drives the course library window against a scripted platform and checks which cards a learner
 * sees, what is asked of the servers, and which course opens in the end. EnterLibrary sets up the
 * platform's answers, the school's catalogues and the window. A rule that holds back or spoils an
 * answer is therefore set before it if it concerns the first question. The tests then click, wait
 * with Until for the visible cards, and compare the number of questions asked. Waiting on Cards
 * matters because answers arrive some frames after the click.
 */
using System.Text.Json.Nodes;
using Engine.Content;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tests;
using LocalServer;
using Player.Accounts;
using Player.Core;
using Player.CourseModel;
using Player.Courses;

namespace Player.Tests.Courses;

public sealed class CoursesLibTests : CourseTest
{
    private const string ByNumber = "/user/getCoursesListWithIDs", Free = "/user/getFreeCoursesList";

    /// <summary>
    /// Read anew for each question, so clearing it in the middle of a test changes what the
    /// platform knows from then on.
    /// </summary>
    private readonly List<string> unknown = ["9"];

    private static QVCoursesLibManager Library => World.First<QVCoursesLibManager>(inactiveToo: true)!;

    /// <summary>
    /// Only cards active in the hierarchy count. The lists of other catalogues stay below
    /// courseLists but hidden, so without the filter their cards would be mixed in.
    /// </summary>
    private static string[] Cards => [.. Library.courseLists.GetAllBelow<CourseItem>().Where(card => card.Owner.ActiveInHierarchy).Select(card => card.courseName.Text)];

    /// <summary>A school whose platform knows every course but those above.</summary>
    private void EnterLibrary(params (string Name, string[] Courses)[] catalogues)
    {
        // Numbers in unknown are dropped from the answer without an error: asked for 3 and 9 while
        // 9 is unknown, the platform sends course 3 alone.
        JsonArray Courses(IEnumerable<string> numbers) => new([.. numbers.Where(number => !unknown.Contains(number)).Select(number => new JsonObject { ["path"] = $"[VLVR]/{number}.course", ["courseNum"] = number, ["name"] = "课程" + number, ["intro"] = "简介" })]);
        Platform.Open("POST", ByNumber, ask => Reply.Done(Courses(ask.Body!["courseIDs"]!.AsArray().Select(number => (string)number!))));
        Platform.Open("POST", Free, _ => Reply.Done(Courses(["7"])));
        // Without catalogues the account's org is left as it is, which is how the guest's tests
        // enter.
        if (catalogues.Length > 0)
            AccountManager.Instance!.org = new() { courseCatalogs = [.. catalogues.Select(one => new CourseCatalog { catalogName = one.Name, courses = [.. one.Courses.Select(number => new CatalogCourseSimpleInfo { courseNum = number })] })] };
        new SceneObject("Courses").Add<CourseManager>();
        var screen = Store.Create("Element")!;
        screen.Add<Canvas>(canvas => canvas.Order = 40);
        var page = Store.Create("CoursesLibWin", screen)!;
        page.Get<Rect>()!.Dock = "fill";
        Frames(2);
    }

    private void Choose(string catalogue)
    {
        Click(Library.catalogueList.RowOf(catalogue)!);
        Frames(2);
    }

    [Fact]
    public void ACatalogueIsAskedForOnceUnlessCoursesWereMissing()
    {
        // The name 甲 comes twice and course 1 twice within it. One row remains for 甲, filled from
        // its first entry, and course 1 gets one card, so course 4 never shows.
        EnterLibrary(("甲", ["1", "2", "1"]), ("乙", ["3", "9"]), ("甲", ["4"]), ("限免", []));
        Until(() => Cards.Length > 0);
        Assert.Equal(["限免", "乙", "甲"], Library.catalogueList.Owner.GetAllBelow<CatalogueItem>().Select(item => item.text.Text));
        Assert.Equal(["课程1", "课程2"], Cards);

        Choose("乙");
        // Course 9 is missing from the answer, so this catalogue counts as incomplete and will be
        // asked for again when it is next chosen.
        Until(() => Cards is ["课程3"]);
        Assert.Equal("乙", Preferences.GetText("FocusCatalogueTag"));
        Choose("限免");
        Until(() => Cards is ["课程7"]);
        Choose("甲");
        // There is no Until here: the cards must be back within the two frames of Choose, because
        // they come from what was fetched before.
        Assert.Equal(["课程1", "课程2"], Cards);
        Choose("限免");
        Assert.Equal(["课程7"], Cards);
        // 甲 and 乙 cost one question each and the free list one, although 甲 and 限免 were each shown
        // twice.
        Assert.Equal((2, 1), (Asked(ByNumber), Asked(Free)));
        // The platform has the missing course by now.
        unknown.Clear();
        Choose("乙");
        Until(() => Cards is ["课程3", "课程9"]);
        // The third question is the repeated one for 乙; 甲 and 限免 had all their courses and added
        // none.
        Assert.Equal(3, Asked(ByNumber));
        Assert.Empty(Errors);
    }

    [Fact]
    public void AnAnswerThatComesLateStaysOutOfSight()
    {
        var answer = new TaskCompletionSource();
        // Set before the library is entered, so that it catches the very first question. Times(1)
        // holds back that answer alone, and the one for 乙 comes at once.
        Platform.On(ByNumber).Times(1).After(answer.Task);
        EnterLibrary(("甲", ["1"]), ("乙", ["2"]));
        // The second question may not overtake the first.
        Until(() => Asked(ByNumber) == 1);
        Choose("乙");
        Until(() => Cards is ["课程2"]);
        answer.SetResult();
        // Hidden cards are counted too. Two of them prove that the late answer has been worked in;
        // without this wait the next check could pass merely because nothing had arrived yet.
        Until(() => Library.courseLists.GetAllBelow<CourseItem>(inactiveToo: true).Count == 2);
        Assert.Equal(["课程2"], Cards);
        Assert.Equal("乙", Library.catalogueName.Text);
    }

    [Theory]
    [InlineData(0, 1)]
    [InlineData(0, 1, 0)]
    public void OfTwoCoursesThatAreOnTheirWayTheOneChosenLastOpens(params int[] clicks)
    {
        var answers = new[] { new TaskCompletionSource(), new TaskCompletionSource() };
        for (var i = 0; i < 2; i++)
        {
            Disk.Write(Served($"{i + 1}.course"), "<course><content><subject name='专题'/></content></course>");
            // Each course file waits for a task of its own, so the test decides which of the two
            // arrives first.
            Files.On($"/{i + 1}.course").After(answers[i].Task);
        }
        EnterLibrary(("甲", ["1", "2"]));
        Until(() => Cards.Length == 2);
        var buttons = Library.courseLists.GetAllBelow<CourseItem>().ConvertAll(static card => card.enterBtn);
        foreach (var card in clicks) Click(buttons[card].Owner);
        // For the clicks 0, 1, 0 last is 0 and other is 1; for 0, 1 it is the other way round.
        var (last, other) = (clicks[^1], 1 - clicks[^1]);
        answers[other].SetResult();
        // Waits until the course that was not chosen last has its document, then gives it two
        // frames in which it could wrongly open. Only after that does an empty Open mean anything.
        Until(() => CourseSrcUtility.instance!.MakeSrcCell("", $"{other + 1}", "", "") is QVCourse { xDoc: not null });
        Frames(2);
        Assert.Empty(Open);
        answers[last].SetResult();
        Until(() => Open is [var opened] && opened == $"课程{last + 1}");
    }

    [Fact]
    public void AGuestFindsTheFreeCoursesAndEntersOne()
    {
        Disk.Write(Served("7.course"), "<course><content><subject name='专题'/></content></course>");
        // The first answer has a code but no list, which makes the window show its message. Used
        // once, it gives way to the list of EnterLibrary when the free button asks again.
        Platform.On(Free).Times(1).Answer(200, """{"code":0}""");
        EnterLibrary();
        // With no catalogues the left column is hidden and the courses begin at the window's own
        // left edge.
        Assert.Equal((false, Library.Owner.Get<Rect>()!.WorldCorners.LowerLeft.X), (Library.catalogues.Active, Library.courses.WorldCorners.LowerLeft.X));
        Assert.Equal(0, Asked(ByNumber));
        Until(() => Library.nothing.Active);
        Assert.Equal("课程列表打不开", Library.nothingText.Text);
        Frames(2);
        Click(Library.freeBtn);
        Until(() => Cards is ["课程7"]);

        Files.On("/7.course").Times(1).Refuse();
        var card = Library.courseLists.GetBelow<CourseItem>()!;
        Click(card.enterBtn.Owner);
        // The button must stop waiting after a refusal too, otherwise the learner could not try
        // again.
        Until(() => !card.enterBtn.Waiting);
        Assert.Equal(("加载课程文件失败", 0), (Tip, Open.Length));

        // Whoever has left the library is not called back by a slow server.
        var answer = new TaskCompletionSource();
        Files.On("/7.course").Times(1).After(answer.Task);
        Click(card.enterBtn.Owner);
        var page = Library.Owner.GetOrAdd<Group>();
        // A page that takes no input stands for a learner who has gone elsewhere. The course still
        // arrives, but it must not open over what he does now.
        page.Interactable = false;
        answer.SetResult();
        Until(() => !card.enterBtn.Waiting);
        Assert.Empty(Open);
        page.Interactable = true;
        Click(card.enterBtn.Owner);
        Until(() => Open is ["课程7"]);
        Frames(2);
        Assert.Equal(2, Asked("/7.course"));
    }

    /// <summary>He was told to check the network, by a button that said so again.</summary>
    [Fact]
    public void WhereTheSchoolHasNoPlatformTheLearnerReadsWhereItsCoursesAre()
    {
        (Launch.Current.Standalone, Installation.Current.RequestRoot) = (true, "");
        EnterLibrary();
        Assert.Equal((true, "课程在“桌面”里", false), (Library.nothing.Active, Library.nothingText.Text, Library.freeBtn.Active));
        // EnterLibrary did provide an answer for the free list, so zero means that the window
        // never asked, not that asking failed.
        Assert.Equal(0, Asked(Free));
    }
}
