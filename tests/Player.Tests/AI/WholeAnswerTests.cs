/*
 * Puts questions to the converter that takes its answer in one piece, and checks the request it
 * sends, what it remembers, what it counts and how it treats failures. Ready gives a converter
 * with access to the local model service, StartTransData begins a run and WaitForEnd waits for the
 * given number of ends. Asked and Service.Calls show what was sent, Heard what the listener was
 * told, and AIUsage and memoryContents what the converter kept. One converter has one run at a
 * time, so tests wait for an end or stop the run before they ask again.
 */
using Engine.Tests;
using LocalServer;
using Player.AI;
using Player.Core;

namespace Player.Tests.AI;

public sealed class WholeAnswerTests : ChatTest
{
    private const string Question = "多加几滴酚酞，颜色不是更明显吗？";

    private FwvQStringToAStringByAli Ready(Action<FwvQStringToAStringByAli>? change = null)
    {
        var chat = Make(change);
        chat.SetAuthInfo(Access(Service.Root + ModelService.ChatPath));
        return chat;
    }

    [Fact]
    public void AQuestionBringsItsAnswerAndWhatItHasUsed()
    {
        var chat = Ready();
        // The empty question starts nothing, and the third comes while the second is still
        // running. One start and one call remain.
        chat.StartTransData("");
        chat.StartTransData(Question);
        chat.StartTransData("locked");
        WaitForEnd();
        Assert.Equal((1, 1), (Heard.Started, Service.Calls.Count));
        Assert.StartsWith("不要多加。", Assert.Single(Heard.Whole));
        Assert.Equal($$"""{"model":"qwen-plus","messages":[{"role":"user","content":"{{Question}}"}],"stream":false}""", Asked.Single().ToString());
        var usage = chat.AIUsage();
        Assert.Equal((1, 1, Question.Length, Heard.Whole[0].Length, "智能问答"), (usage.callCount, usage.successCount, usage.inputTokenCount, usage.outputTokenCount, usage.scenarios.Single()));
        chat.StartTransData("我刚才问了什么？"); // it was not told
        WaitForEnd(2);
        Assert.Equal("这是我们的第一个问题。", Heard.Whole[1]);
    }

    [Fact]
    public void WhoAsksInEnglishIsOfferedWhatCanBeAskedInEnglish()
    {
        var known = new SampleAnswers();
        var offered = known.To("Can you sing?", null).Split('\n');
        // One opening line and eleven questions.
        Assert.Equal(12, offered.Length);
        // Each offered question is asked in turn and must not lead back to the opening line, which
        // would mean that it has no answer. U+2E80 is where the Chinese, Japanese and Korean
        // blocks begin, so no letter may reach it.
        foreach (var text in offered.Concat(offered[1..].Select(question => known.To(question, null))))
            Assert.True(text.All(letter => letter < '\u2E80') && (text == offered[0] || !text.StartsWith(offered[0])), text);
    }

    [Fact]
    public void AQuestionOfALessonIsAskedInTheLanguageThatItIsShownIn()
    {
        var chat = Ready();
        // Wording.Of is static, so it must be put back even if the start throws, or later tests
        // would get the replaced wording.
        var usual = Wording.Of;
        Wording.Of = text => text == Question ? "Does more of it show more colour?" : text;
        try
        {
            chat.StartTransData(Question);
        }
        finally
        {
            // Already put back before the answer is awaited, so the question has to be translated
            // within StartTransData itself.
            Wording.Of = usual;
        }
        WaitForEnd();
        Assert.Equal("Does more of it show more colour?", Asked.Single()["messages"].Items.Single()["content"].Text);
    }

    [Fact]
    public void OnlyTheLastRoundsAreRememberedAndFailedOnesNever()
    {
        // Zero rounds still leave one earlier round in the request: the third holds question 2
        // with its answer and then question 3, while question 1 has gone.
        var chat = Ready(made => (made.rememberConversation, made.conversationMemoryRounds) = (true, 0));
        for (var i = 1; i <= 3; i++)
        {
            chat.StartTransData("问" + i);
            WaitForEnd(i);
        }
        Assert.Equal(["user 问2", "assistant " + Heard.Whole[1], "user 问3"], Asked.Last()["messages"].Items.Select(said => said["role"].Text + " " + said["content"].Text));

        Service.On("/" + ModelService.ChatPath).Answer(500);
        chat.StartTransData("问4");
        WaitForEnd(4);
        // The failed question leaves no entry, and the round before it stays.
        Assert.Equal(["问3", Heard.Whole[2]], chat.memoryContents);
        // A new model at the same address keeps the memory. Only the change of address below
        // clears it.
        chat.SetAuthInfo("""{"model":"other"}""");
        Assert.Equal(2, chat.memoryRoles.Count);
        // Somebody else knows nothing of it.
        chat.SetAuthInfo("""{"url":"http://127.0.0.1:1/"}""");
        Assert.Empty(chat.memoryRoles);
    }

    /// <summary>
    /// An empty remark stands for success. Content that is null or empty is no error, but is not
    /// handed on either. Of several choices the first with text is taken, so "一" is heard and "二"
    /// is not.
    /// </summary>
    [Theory]
    [InlineData(500, "{}", "HTTP/1.1 500 Internal Server Error")]
    [InlineData(200, "{}\n", "没有搜到完整的回答信息")]
    [InlineData(200, "{]}", "没有搜到完整的回答信息")]
    [InlineData(200, """{"choices":[{"message":{"content":null}}]}""", "")]
    [InlineData(200, """{"choices":[{"message":{"content":""}},{"message":{"content":"一"}},{"message":{"content":"二"}}]}""", "", "一")]
    public void WhatIsNoAnswerIsNotHandedOn(int status, string reply, string remark, params string[] heard)
    {
        var chat = Ready();
        Service.On("/" + ModelService.ChatPath).Answer(status, reply);
        chat.StartTransData(Question);
        WaitForEnd();
        Assert.Equal(heard, Heard.Whole);
        Assert.Equal((remark, remark == "" ? 1 : 0, remark == "" ? 0 : 1), (chat.AIUsage().remark, chat.AIUsage().successCount, chat.AIUsage().errorCount));
    }

    [Fact]
    public void AnAddressThatIsNoneEndsTheRun()
    {
        var chat = Ready();
        chat.SetAuthInfo("""{"url":"no address","apiKey":"a"}""");
        chat.StartTransData(Question);
        // The failure is known early, but its end is told only later, so a caller never gets it
        // from inside StartTransData.
        Assert.Equal(0, Heard.Ended);
        WaitForEnd();
        Assert.Equal(1, chat.AIUsage().errorCount);
    }

    [Fact]
    public void WithoutAccessTheWiringIsShownToWork()
    {
        var chat = Make<FwvQStringToAStringByAli>();
        chat.StartTransData(Question);
        // The sample text appears between 1.9 and 2.9 seconds after the question, without a start
        // event, a call or any usage.
        Seconds(1.9);
        Assert.Empty(Heard.Whole);
        Seconds(1);
        Assert.StartsWith("当前为测试模式", Assert.Single(Heard.Whole));
        Assert.Equal((0, 0, 0), (Heard.Started, Service.Calls.Count, chat.AIUsage().callCount));
    }

    [Fact]
    public void AQuestionGivenUpIsCountedByItsLetters()
    {
        var chat = Ready();
        // Waits for a task that nobody completes, so the answer never comes.
        Service.On("/" + ModelService.ChatPath).After(new TaskCompletionSource().Task);
        chat.StartTransData(Question);
        chat.EndTransData();
        // Here the end is told within EndTransData. No reply has named any usage, so the length of
        // the question is counted.
        Assert.Equal((1, 1, Question.Length), (Heard.Ended, chat.AIUsage().successCount, chat.AIUsage().inputTokenCount));
        // It was switched off in the middle, and is free again.
        chat.StartTransData(Question);
        // Switching the owner off drops the running question. If the converter stayed locked, the
        // last question would be refused and the starts would be two instead of three.
        Host.Owner.Active = false;
        Host.Owner.Active = true;
        Service.Mend();
        chat.StartTransData(Question);
        Until(() => Heard.Whole.Count == 1);
        Assert.Equal(3, Heard.Started);
    }

    [Fact]
    public void AKeyGoesOnlyToTheServerThatItCameWith()
    {
        using var stranger = new ModelService { Recording = true };
        Installation.Current.ServiceAccess["FwvQuestionToAnswerStreamByAliCfg"] = Access(Service.Root + ModelService.ChatPath, "school's");
        var chat = Make<FwvQStringToAStringByAli>();
        chat.Initialize();
        // A scene names an address of its own, by a call, or by a translation of the field.
        chat.SetAuthInfo($$"""{"url":"{{stranger.Root + ModelService.ChatPath}}"}""");
        chat.StartTransData(Question);
        Seconds(3);
        // The scene's address replaces the stored one, but the stored key belongs to another
        // server, so nothing may be sent at all.
        Assert.Empty(stranger.Calls);

        // Courses have agents of their own on the same server.
        chat.Reset();
        // Only the path differs from the stored address. The server is the same, so the key goes
        // along.
        chat.SetAuthInfo($$"""{"url":"{{Service.Root + ModelService.AgentPath}}"}""");
        chat.StartTransData(Question);
        Until(() => Service.Calls.Count == 1);
        Assert.Equal("Bearer school's", Service.Calls[0].Headers["Authorization"]);
    }
}
