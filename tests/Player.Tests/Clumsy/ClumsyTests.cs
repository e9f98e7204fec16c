
/*
 * Feeds numbered learners to the exercises of the base class, with one theory for each kind of
 * lesson and one for working in haste. The public properties build the rows, and the theories hand
 * them on to the matching method of ClumsyTest. Where a row names a lesson, its number decides
 * both that lesson and the manner of the learner.
 */
namespace Player.Tests.Clumsy;

/// <summary>Some learners for each kind of exercise; `scripts/clumsy N` plays N more.</summary>
public sealed class ClumsyTests : ClumsyTest
{
    private static readonly string[] Missions = ["titration[iani]", "gearbox-assembly[iani]", "pump-dismantling[iani]", "consultation-patient[iani]"], Flows = ["robot-power-up[gtf]", "boiler-start[gtf]"];
    private static readonly string[] Tours = ["courses/panorama/Campus.pano"], OlderFlows = ["gearbox-check[qvw]"], Free = ["microscope-use[cuso]"];

    /// <summary>
    /// With four lessons, number 6 takes index 6 % 4 = 2, the pump; with one lesson the index stays
    /// 0. Changing the order or length of a list therefore gives the same numbers other lessons.
    /// </summary>
    private static IEnumerable<TheoryDataRow<string, int>> Each(string[] lessons, int usual) => Games.Numbers(usual).Select(number => new TheoryDataRow<string, int>(lessons[number % lessons.Length], number));

    public static IEnumerable<TheoryDataRow<string, int>> AllMissions => Each(Missions, 13);
    public static IEnumerable<TheoryDataRow<string, int>> AllFlows => Each(Flows, 13);
    public static IEnumerable<TheoryDataRow<string, int>> AllTours => Each(Tours, 13);

    /// <summary>They keep no record: however one leaves them is the same.</summary>
    public static IEnumerable<TheoryDataRow<string, int>> AllOlderFlows => Each(OlderFlows, 9);
    public static IEnumerable<TheoryDataRow<string, int>> AllFree => Each(Free, 13);
    public static IEnumerable<TheoryDataRow<int>> AllQuizzes => Games.Rows(7);

    [Theory, MemberData(nameof(AllMissions))]
    public void AMission(string lesson, int manner) => WorkMission(lesson, manner);

    [Theory, MemberData(nameof(AllFlows))]
    public void ATaskFlow(string lesson, int manner) => WorkFlow(lesson, manner);

    /// <summary>
    /// A tour is worked as a mission: OpenSample tells it by the ending .pano and packs it first,
    /// and WorkMission walks to the place of a step while a tour is open.
    /// </summary>
    [Theory, MemberData(nameof(AllTours))]
    public void ATour(string lesson, int manner) => WorkMission(lesson, manner);

    [Theory, MemberData(nameof(AllOlderFlows))]
    public void AnOlderFlow(string lesson, int manner) => WorkOlderFlow(lesson, manner);

    [Theory, MemberData(nameof(AllFree))]
    public void ALessonWithoutSteps(string lesson, int manner) => WorkFreely(lesson, manner);

    [Theory, MemberData(nameof(AllQuizzes))]
    public void AQuiz(int manner) => WorkQuiz(manner);

    /// <summary>Of each kind the first few are enough: the last of them clicks on and on.</summary>
    public static IEnumerable<TheoryDataRow<string, int>> Hasty => [.. Each(Missions, 12), .. Each(Flows, 8), .. Each(Tours, 2), .. Each(OlderFlows, 2), .. Each(Free, 2), .. Each(["quiz"], 2)];

    [Theory, MemberData(nameof(Hasty))]
    public void AnythingInHaste(string lesson, int manner) => Hurry(lesson, manner);
}
