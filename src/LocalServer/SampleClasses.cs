using System.Text.Json.Nodes;

namespace LocalServer;

/// <summary>The classes of the first school. A class that learns in several courses is a course class for each.</summary>
public sealed class SampleClasses
{
    private sealed record CourseClass(string Id, string Name, string Course, string From, string To, string[] Teachers, string[] Learners);

    /// <summary>The two that are easy to remember, and where they belong.</summary>
    private const string Student = "student", ClassOfStudent = "chem-2602", Teacher = "teacher", SameTeacher = "T2011";

    private readonly SampleAccounts accounts;
    private readonly SampleCatalogue catalogue;
    private readonly CourseClass[] first;

    public SampleClasses(SampleAccounts accounts, SampleCatalogue catalogue)
    {
        (this.accounts, this.catalogue) = (accounts, catalogue);
        first = [.. from one in Sample.Read("classes.json")["classes"]!.AsArray()
                      let id = (string)one["id"]!
                      let learners = one["learners"]!.AsArray().Select(learner => (string)learner!)
                      from course in one["courses"]!.AsArray()
                      select new CourseClass($"{id}/{course["course"]}", (string)one["name"]!, (string)course["course"]!, (string)course["from"]!, (string)course["to"]!,
                          [.. course["teachers"]!.AsArray().Select(teacher => (string)teacher!)], [.. id == ClassOfStudent ? learners.Append(Student) : learners])];
    }

    /// <summary>What an author has added is learnt by a class, too: there its results are seen.</summary>
    private CourseClass[] Classes()
    {
        var own = Array.Find(first, static one => one.Id.StartsWith(ClassOfStudent, StringComparison.Ordinal) && one.Teachers.Contains(SameTeacher))!;
        return [.. first, .. catalogue.Ids().Where(course => !Array.Exists(first, one => one.Course == course)).Select(course => own with { Id = $"{ClassOfStudent}/{course}", Course = course, Teachers = [SameTeacher] })];
    }

    /// <summary>Answers what learners and teachers ask about their classes.</summary>
    public void Serve(PlatformServer server)
    {
        server.Protect("GET", "/user/getCourseClassesList", ask => Reply.Done(new JsonObject { ["courseClasses"] = new JsonArray([.. Classes().Where(one => Teaches(one, ask) || Learns(one, ask)).Select(one => Short(one, ask))]) }));
        server.Protect("POST", "/user/getCourseClassSimpleInfo", ask => Of(ask, one => new JsonObject { ["courseClassDetail"] = Detail(one) }));
        server.Protect("POST", "/user/getCourseClassSrcInfo", ask => Of(ask, one => new JsonObject { ["srcDetail"] = Scores(one, ask) }));
        server.Protect("POST", "/user/getCourseClassSrcReport", ask => Of(ask, _ => new JsonObject { ["report"] = Report(ask) }));
    }

    private static bool Teaches(CourseClass one, Ask ask) => one.Teachers.Contains(ask.Account == Teacher ? SameTeacher : ask.Account);

    private static bool Learns(CourseClass one, Ask ask) => one.Learners.Contains(ask.Account);

    /// <summary>Only who belongs to a class hears of it.</summary>
    private Reply Of(Ask ask, Func<CourseClass, JsonObject> answer) =>
        Array.Find(Classes(), one => one.Id == ask["courseClassID"]) is { } found && (Teaches(found, ask) || Learns(found, ask)) ? Reply.Done(answer(found)) : Reply.Refuse("没有这个课程班");

    private JsonObject Short(CourseClass one, Ask ask) => new()
    {
        ["id"] = one.Id,
        ["name"] = one.Name,
        ["startDate"] = one.From,
        ["endDate"] = one.To,
        ["rightDesc"] = $"{Members(one).Count()} 人",
        ["courseID"] = one.Course,
        ["courseName"] = catalogue.NameOf(one.Course),
        ["coursePath"] = SampleCatalogue.AddressOf(one.Course),
        ["teachers"] = new JsonArray([.. one.Teachers.Select(accounts.Find).OfType<SampleAccount>().Select(person => new JsonObject
        {
            ["account"] = person.Account == SameTeacher && ask.Account == Teacher ? Teacher : person.Account, ["userName"] = person.Name,
        })]),
        ["studentsCount"] = Members(one).Count(),
    };

    private JsonObject Detail(CourseClass one) => new()
    {
        ["students"] = new JsonArray([.. Members(one).Select(person => new JsonObject { ["account"] = person.Account, ["username"] = person.Name })]),
        ["studentsCount"] = Members(one).Count(),
    };

    /// <summary>The last attempt of everybody, whom a teacher sees; a learner sees the own one.</summary>
    private JsonArray Scores(CourseClass one, Ask ask)
    {
        // Who took the entrance test in one course has not to take it again in the next.
        string[] ids = [ask["appid"], .. catalogue.IdsOf(ask["srcPath"])];
        return new([.. Members(one).Where(person => Teaches(one, ask) || person.Account == ask.Account).Select(person => new JsonObject
        {
            ["userName"] = person.Name, ["processData"] = SampleScores.LastOf(person, ids)?.DeepClone(),
        })]);
    }

    private string Report(Ask ask)
    {
        var person = accounts.Find(ask.Account)!;
        if (person.Reports.LastOrDefault(report => SampleCourses.NameInResults((string?)report["srcPath"] ?? "") == SampleCourses.NameInResults(ask["srcPath"])) is { } sent) return (string)sent["report"]!;
        // Here one is asked for by the address alone.
        if (SampleScores.LastOf(person, catalogue.IdsOf(ask["srcPath"])) is not { } run) return "";
        return (string?)run["report"] is { Length: > 0 } own ? own : SampleScores.ReportOn(run, person.Name);
    }

    /// <summary>Who has left the platform has left the class.</summary>
    private IEnumerable<SampleAccount> Members(CourseClass one) => one.Learners.Select(accounts.Find).OfType<SampleAccount>();
}
