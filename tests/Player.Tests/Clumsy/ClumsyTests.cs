namespace Player.Tests.Clumsy;

public sealed class ClumsyTests : ClumsyTest
{
    public static IEnumerable<TheoryDataRow<string, int>> All => from manner in Enumerable.Range(0, 60) select new TheoryDataRow<string, int>(((string[])["titration[iani]", "gearbox-assembly[iani]", "pump-dismantling[iani]", "consultation-patient[iani]"])[manner % 4], manner);

    [Theory, MemberData(nameof(All))]
    public void WhoDoesAllRightHasAllPoints(string lesson, int manner) => WorkMission(lesson, manner);
}
