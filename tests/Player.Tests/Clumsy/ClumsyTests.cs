namespace Player.Tests.Clumsy;

public sealed class ClumsyTests : ClumsyTest
{
    private static readonly string[] Missions = ["titration[iani]", "gearbox-assembly[iani]", "pump-dismantling[iani]", "consultation-patient[iani]"], Flows = ["robot-power-up[gtf]", "boiler-start[gtf]"];

    private static IEnumerable<TheoryDataRow<string, int>> Each(string[] lessons, int count) => Enumerable.Range(0, count).Select(number => new TheoryDataRow<string, int>(lessons[number % lessons.Length], number));

    public static IEnumerable<TheoryDataRow<string, int>> AllMissions => Each(Missions, 10);
    public static IEnumerable<TheoryDataRow<string, int>> AllFlows => Each(Flows, 30);

    [Theory, MemberData(nameof(AllMissions))]
    public void AMission(string lesson, int manner) => WorkMission(lesson, manner);

    [Theory, MemberData(nameof(AllFlows))]
    public void ATaskFlow(string lesson, int manner) => WorkFlow(lesson, manner);

    [Theory, MemberData(nameof(AllQuizzes))]
    public void AQuiz(int manner) => WorkQuiz(manner);

    public static IEnumerable<TheoryDataRow<int>> AllQuizzes => Enumerable.Range(0, 9).Select(static number => new TheoryDataRow<int>(number));
}
