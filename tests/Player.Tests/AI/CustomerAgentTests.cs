/*
 * Checks both converters for a customer's agent, one that hands on a whole answer and one that
 * also hands it on as it grows, against the local ModelService. Ready builds and wires one and
 * gives it its access; StartTransData asks, and the answer comes back through events to Heard. A
 * run has to end with endingEvent even when it fails, which is what WaitForEnd relies on.
 */
using Engine.Scenes;
using Engine.Tests;
using LocalServer;
using Player.AI;

namespace Player.Tests.AI;

/// <summary>The agent of a customer, asked for whole answers and for those that grow.</summary>
public sealed class CustomerAgentTests : ChatTest
{
    private const string Question = "什么是滴定终点？";

    /// <summary>
    /// Differs from Make in that it sets the access at the end and wires the two further events of
    /// the streaming kind.
    /// </summary>
    private T Ready<T>() where T : KQRMBAgentConverter, new()
    {
        var agent = new SceneObject("agent", Host.Owner).Add<T>(made =>
        {
            made.endingEvent.Wire(new(Heard, "End"));
            made.drivingEventByLastDatum.Wire(new(Heard, "TakeWhole"));
            if (made is FwvQStringToAStringStreamByKQRMBAgent stream)
            {
                stream.drivingEventAllways.Wire(new(Heard, "TakeGrowing"));
                stream.drivingEventAllwaysByStreamStringPart.Wire(new(Heard, "TakePiece"));
            }
        });
        Frames();
        agent.SetAuthInfo($$"""{"url":"{{Service.Root + ModelService.CustomerPath}}","apiKey":"{{ModelService.Key}}","pictureUrl":"http://school/logo.png"}""");
        return agent;
    }

    [Fact]
    public void AQuestionBringsItsWholeAnswer()
    {
        var agent = Ready<FwvQStringToAStringByKQRMBAgent>();
        agent.StartTransData(Question);
        // Asked while the first question is still running, so it is dropped: one answer and one
        // request are expected below.
        agent.StartTransData("locked");
        WaitForEnd();
        Assert.Equal(Service.Knowledge.To(Question, null), Assert.Single(Heard.Whole));
        // Compared as text, so the order of the fields counts as well.
        Assert.Equal($$"""{"inputs":{},"query":"{{Question}}","response_mode":"blocking","conversation_id":"","user":"Veltrano","files":[{"type":"image","transfer_method":"remote_url","url":"http://school/logo.png"}]}""", Asked.Single().ToString());
    }

    [Fact]
    public void AGrowingAnswerIsHandedOnWithoutGapOrRepetition()
    {
        var agent = Ready<FwvQStringToAStringStreamByKQRMBAgent>();
        agent.StartTransData(Question);
        WaitForEnd();
        var answer = Service.Knowledge.To(Question, null);
        Assert.Equal(answer, Assert.Single(Heard.Whole));
        // A lost or doubled piece would show in the joined text. Growing brings the text so far
        // each time, so just its last entry is the whole answer.
        Assert.Equal(answer, string.Concat(Heard.Pieces));
        Assert.Equal(answer, Heard.Growing[^1]);

        // One that cannot be read, and one that tells of an error, take nothing else along.
        Service.On("/" + ModelService.CustomerPath).Answer(200, "data: {}\n\ndata: {\"event\":\"agent_message\",\"answer\":\"甲\"}\n\ndata: {broken\n\ndata: {\"event\":\"error\",\"message\":\"x\"}\n\ndata: {\"event\":\"agent_message\",\"answer\":\"乙\"}");
        agent.StartTransData(Question);
        WaitForEnd(2);
        // The run reads on past both bad entries, so 乙, sent after them, still joins 甲.
        Assert.Equal("甲乙", Heard.Whole[1]);
    }

    [Theory]
    [InlineData("http://127.0.0.1:1/")]
    [InlineData("no address")]
    public void WhoeverCannotBeReachedEndsTheRun(string url)
    {
        var agents = new KQRMBAgentConverter[] { Ready<FwvQStringToAStringByKQRMBAgent>(), Ready<FwvQStringToAStringStreamByKQRMBAgent>() };
        foreach (var agent in agents)
        {
            // Replaces the access that Ready has set. Both agents report to the same Heard, hence
            // the two ends awaited below.
            agent.SetAuthInfo($$"""{"url":"{{url}}","apiKey":"x"}""");
            agent.StartTransData(Question);
        }
        WaitForEnd(2);
        Assert.Empty(Heard.Whole);
    }

    [Fact]
    public void WithoutAccessATextShowsThatTheWiringIsRight()
    {
        var agent = Ready<FwvQStringToAStringStreamByKQRMBAgent>();
        agent.SetAuthInfo("""{"apiKey":""}""");
        agent.StartTransData(Question);
        // The text for testing comes after a delay, for which 2.1 seconds are enough, and without
        // a request to the service.
        Seconds(2.1);
        Assert.StartsWith("当前为测试模式", Assert.Single(Heard.Whole));
        Assert.Empty(Service.Calls);
    }
}
