/*
 * Puts questions to the two streamed chat converters, one for a chat path and one for an agent
 * path, and checks what reaches the listener while an answer grows, ends or breaks off. A test
 * gets a wired converter from Ready, shapes the reply through Service.Pause or a handler given to
 * Service.On, starts with StartTransData and waits with Until or WaitForEnd. What was told is read
 * from the shared Heard, which holds the growing texts, the pieces and the whole answers, and what
 * was counted from AIUsage. The access must name the path that fits the type of the converter,
 * which PathOf decides.
 */
using Engine.Files;
using Engine.Tests;
using LocalServer;
using Microsoft.AspNetCore.Http;
using Player.AI;

namespace Player.Tests.AI;

public sealed class StreamedAnswerTests : ChatTest
{
    private const string Question = "什么是滴定终点？";
    /// <summary>
    /// Has to equal the service's reply to Question letter for letter, since tests compare the
    /// whole text and slices of 4 and 16 characters.
    /// </summary>
    private const string Answer = "滴定时指示剂变色、你停止加液的那一点，叫滴定终点。用氢氧化钠滴定盐酸，以酚酞作指示剂，终点是溶液由无色变为浅红色，并且半分钟不褪。";

    /// <summary>
    /// The listener's methods are wired by name as strings, so renaming TakeGrowing or TakePiece
    /// breaks this only at run time. The change comes after the wiring and can still alter it.
    /// </summary>
    private T Ready<T>(Action<T>? change = null) where T : StreamedChatConverter, new()
    {
        var chat = Make<T>(made =>
        {
            made.drivingEventAllways.Wire(new(Heard, "TakeGrowing"));
            made.drivingEventAllwaysByStreamStringPart.Wire(new(Heard, "TakePiece"));
            change?.Invoke(made);
        });
        // The path depends on the type of the converter, so access can only be given once it has
        // been made.
        chat.SetAuthInfo(Access(Service.Root + PathOf(chat)));
        return chat;
    }

    private static string PathOf(ChatConverter chat) => chat is FwvQStringToAStringStreamByAli ? ModelService.ChatPath : ModelService.AgentPath;

    public static TheoryData<Type> Both => [typeof(FwvQStringToAStringStreamByAli), typeof(FwvQStringToAStringStreamByAliAgent)];

    /// <summary>
    /// Theory data brings the type as a value, while Ready&lt;T&gt; needs it at compile time.
    /// Whatever is not the chat type becomes the agent.
    /// </summary>
    private StreamedChatConverter Ready(Type kind) => kind == typeof(FwvQStringToAStringStreamByAli) ? Ready<FwvQStringToAStringStreamByAli>() : Ready<FwvQStringToAStringStreamByAliAgent>();

    [Theory, MemberData(nameof(Both))]
    public void TheAnswerIsHandedOnWhileItIsWritten(Type kind)
    {
        // Starts without permits, so the service stands still at each pause until the test
        // releases one.
        var more = new SemaphoreSlim(0);
        Service.Pause = () => more.WaitAsync();
        var chat = Ready(kind);
        chat.StartTransData(Question);
        // The first four characters come before any pause, and each permit lets four more through:
        // 4 + 3 * 4 = 16.
        more.Release(3);
        Until(() => Heard.Growing.LastOrDefault() == Answer[..16]);
        // The growing event carries all the text so far and the piece event only what is new, so
        // the joined pieces equal the last growing text. No whole answer may be told yet.
        Assert.Equal((0, Answer[..16]), (Heard.Whole.Count, string.Concat(Heard.Pieces)));
        more.Release(1000);
        WaitForEnd();
        Assert.Equal((1, Answer, Answer), (Heard.Started, Assert.Single(Heard.Whole), string.Concat(Heard.Pieces)));
        Assert.Equal((1, Question.Length, Answer.Length), (chat.AIUsage().successCount, chat.AIUsage().inputTokenCount, chat.AIUsage().outputTokenCount));
        Assert.Equal(["qwen"], chat.AIUsage().modelsUsed.Select(used => used.model));
    }

    [Theory, MemberData(nameof(Both))]
    public void AStoppedAnswerEndsItsRequestAndCountsAsFarAsItCame(Type kind)
    {
        // Completed by the abort of the request on the server's side, which shows that the
        // connection was really closed and not merely ignored.
        var gone = new TaskCompletionSource();
        var chat = Ready(kind);
        chat.rememberConversation = true;
        Service.On("/" + PathOf(chat)).Answer(async context =>
        {
            context.RequestAborted.Register(gone.SetResult);
            // The chat stream opens with an event without text, as the converter takes none from
            // its first event. The agent's text counts from its first event on.
            var begin = kind == typeof(FwvQStringToAStringStreamByAli) ? "data: {}\n\n" + Event("一") : Numbered(1, "一");
            await context.Response.WriteAsync(begin);
            // Keeps the reply open, so that only the converter can end it.
            await gone.Task;
        });
        chat.StartTransData(Question);
        Until(() => Heard.Growing.Count > 0);
        chat.EndTransData();
        // Stopping does not tell the end at once. Until the next frames the run still counts as
        // busy, and the question put in between is dropped: one end, one piece, and no trace in
        // the memory.
        Assert.Equal(0, Heard.Ended);
        chat.StartTransData("too early");
        Frames(2);
        // A stopped answer is a success, and the part that came is handed on as the whole.
        Assert.Equal((1, 1, "一", "一"), (Heard.Ended, chat.AIUsage().successCount, Assert.Single(Heard.Pieces), Assert.Single(Heard.Whole)));
        Assert.Equal([Question, "一"], chat.memoryContents);
        Until(() => gone.Task.IsCompleted);
    }

    [Fact]
    public void AnAnswerWaitsWhileItsResourceWaitsBehindAnother()
    {
        var more = new SemaphoreSlim(0);
        Service.Pause = () => more.WaitAsync();
        var chat = Ready<FwvQStringToAStringStreamByAli>();
        chat.StartTransData(Question);
        Until(() => Heard.Growing.Count > 0);
        Host.Owner.Aside = true;
        more.Release(1000);
        // The service may finish meanwhile, but neither the end nor the answer is told while the
        // owner is aside.
        Seconds(100);
        Assert.Equal((0, 0), (Heard.Ended, Heard.Whole.Count));
        Host.Owner.Aside = false;
        WaitForEnd();
        Assert.Equal(Answer, Heard.Whole.Single());

        // One that is closed there has been used as well.
        chat.StartTransData(Question);
        Host.Owner.Aside = true;
        chat.Owner.Destroy();
        Frames();
        Assert.Equal(2, chat.AIUsage().callCount);
    }

    /// <summary>
    /// The text is put into the JSON unescaped, so it must hold no quote or backslash. The default
    /// end is the string "null", not a JSON null. The blank line closes the event.
    /// </summary>
    private static string Event(string text, string end = "null") => $$"""data: {"choices":[{"delta":{"content":"{{text}}"},"finish_reason":"{{end}}"}]}""" + "\n\n";

    /// <summary>
    /// Three dollar signs make three braces the mark of an insertion, so the double braces that
    /// close the JSON stay plain text. The id matters, as the converter follows the numbering.
    /// </summary>
    private static string Numbered(int id, string text, string end = "null") =>
        $"id:{id}\nevent:result\n:HTTP_STATUS/200\ndata:" + $$$"""{"output":{"text":"{{{text}}}","session_id":"s","finish_reason":"{{{end}}}"}}""" + "\n\n";

    /// <summary>
    /// Each row gives a reply, the text expected of it and the input tokens, where 0 means that the
    /// reply names none. In the first chat row "lost" is dropped as the first event, a comment,
    /// broken JSON and empty choices are skipped, and the last event counts without its blank line.
    /// In the second, usage is still read after "stop" but text is not. The third has Windows line
    /// ends.
    /// </summary>
    public static TheoryData<Type, string, string, int> Replies => new()
    {
        { typeof(FwvQStringToAStringStreamByAli), Event("lost") + ": keep\n\ndata: {broken\n\n" + Event("一") + "data: {\"choices\":[]}\n\n" + Event("二").TrimEnd(), "一二", 0 },
        { typeof(FwvQStringToAStringStreamByAli), Event("") + Event("一", "stop") + "data: {\"choices\":[],\"usage\":{\"prompt_tokens\":5}}\n\n" + Event("behind"), "一", 5 },
        { typeof(FwvQStringToAStringStreamByAli), (Event("") + Event("一") + Event("二", "stop")).Replace("\n", "\r\n"), "一二", 0 },
        { typeof(FwvQStringToAStringStreamByAliAgent), Numbered(7, "一") + ": keep\n\n" + Numbered(2, "二") + "id:3\nevent:result\n\nid:4\nevent:result\n:\ndata:{}\n\n" + Numbered(5, "五"), "一二五", 0 },
        { typeof(FwvQStringToAStringStreamByAliAgent), Numbered(1, "一") + Numbered(3, "三") + Numbered(4, "四"), "一", 0 },
    };

    /// <summary>
    /// For the agent the numbering decides. The first id is not compared, so 7 followed by 2 is
    /// accepted, and events 3 and 4 bring no text but keep the count, so 5 is taken. With 1, 3, 4
    /// the gap after 1 shuts out all that follows.
    /// </summary>
    [Theory, MemberData(nameof(Replies))]
    public void EventsThatCannotBeReadArePassedOver(Type kind, string reply, string expected, int tokens)
    {
        var chat = Ready(kind);
        Service.On("/" + PathOf(chat)).Answer(200, reply);
        chat.StartTransData("?");
        WaitForEnd();
        Assert.Equal(expected, Assert.Single(Heard.Whole));
        // Without usage in the reply the letters of the question are counted, and "?" is one.
        Assert.Equal(tokens == 0 ? 1 : tokens, chat.AIUsage().inputTokenCount);
    }

    /// <summary>A model may think for minutes, but whoever falls silent in the middle of a sentence is gone.</summary>
    [Fact]
    public void AnAnswerMayBeginLateButNotStopOnTheWay()
    {
        var chat = Ready<FwvQStringToAStringStreamByAli>(made => made.patience = 0.2f);
        Service.On("/" + ModelService.ChatPath).Answer(async context =>
        {
            await context.Response.WriteAsync(Event(""));
            // Longer than the patience of 0.2, yet the run goes on, because no text has come so
            // far.
            await Task.Delay(500);
            await context.Response.WriteAsync(Event("一"));
            // Silence after the first text. The server would wait for ever, so the end must come
            // from the converter.
            await Task.Delay(Timeout.Infinite, context.RequestAborted);
        });
        chat.StartTransData(Question);
        WaitForEnd();
        Assert.Equal(("一", 1), (Heard.Whole.Single(), chat.AIUsage().errorCount));
    }

    [Fact]
    public void WhatHadComeBeforeAFailureIsHandedOnButNotRemembered()
    {
        var chat = Ready<FwvQStringToAStringStreamByAli>(made => made.rememberConversation = true);
        // Holds the abort back until the piece has been heard, since otherwise the broken
        // connection could overtake the text.
        var read = new TaskCompletionSource();
        Service.On("/" + ModelService.ChatPath).Answer(async context =>
        {
            await context.Response.WriteAsync(Event("") + Event("一"));
            await read.Task;
            context.Abort();
        });
        chat.StartTransData(Question);
        Until(() => Heard.Pieces.Count > 0);
        read.SetResult();
        WaitForEnd();
        Assert.Equal(["一"], Heard.Whole);
        Assert.Equal((1, 0, false), (chat.AIUsage().errorCount, chat.memoryContents.Count, chat.AIUsage().remark == ""));
        // This failure comes before any text, so the number of whole answers stays at one and the
        // status line becomes the remark.
        Service.On("/" + ModelService.ChatPath).Answer(503);
        chat.StartTransData(Question);
        WaitForEnd(2);
        Assert.Equal((1, "HTTP/1.1 503 Service Unavailable"), (Heard.Whole.Count, chat.AIUsage().remark));
    }

    [Fact]
    public void AnAgentKeepsItsSessionUntilAnotherOneIsAsked()
    {
        var chat = Ready<FwvQStringToAStringStreamByAliAgent>();
        foreach (var question in (string[])[Question, "我刚才问了什么？"])
        {
            chat.StartTransData(question);
            WaitForEnd(Heard.Ended + 1);
        }
        Assert.Equal($"您刚才问的是：“{Question}”", Heard.Whole[1]);
        // The first request has an empty session. The second answer could only name the earlier
        // question because the session of the first reply was sent along.
        Assert.Equal($$$"""{"input":{"prompt":"{{{Question}}}","session_id":"","memory_id":""},"parameters":{"incremental_output":true,"has_thoughts":false}}""", Asked.First().ToString());
        // Another agent's address drops the session, so the service takes the next question for
        // the first.
        chat.SetAuthInfo(Access(Service.Root + "api/v1/apps/other/completion"));
        chat.StartTransData("我刚才问了什么？");
        WaitForEnd(3);
        Assert.Equal("这是我们的第一个问题。", Heard.Whole[2]);
    }

    [Fact]
    public void AnAgentIsToldWhatIsRememberedInItsPrompt()
    {
        var chat = Ready<FwvQStringToAStringStreamByAliAgent>(made => made.rememberConversation = true);
        for (var i = 1; i <= 3; i++)
        {
            chat.StartTransData("问" + i);
            WaitForEnd(i);
        }
        // The agent's request has one prompt and no list of messages, so earlier rounds are
        // written into it as lines with the speaker in front.
        Assert.Equal($"用户：问1\n助手：{Heard.Whole[0]}\n用户：问2\n助手：{Heard.Whole[1]}\n用户：问3", Asked.Last()["input"]["prompt"].Text);
    }

    [Fact]
    public void HandOversCanBeSpacedOut()
    {
        // Stays shut until the end of the test, so the text stands at its first four characters.
        var gate = new TaskCompletionSource();
        Service.Pause = () => gate.Task;
        Ready<FwvQStringToAStringStreamByAli>(made => made.intervalOfDrivingEventAllways = 1).StartTransData(Question);
        Until(() => Heard.Growing.Count == 1);
        Seconds(0.9);
        Assert.Single(Heard.Growing);
        Seconds(0.2);
        // After 0.9 nothing new is told, after 1.1 the second hand-over comes, with the same text,
        // because the interval and not growth sets it off.
        Assert.Equal([Answer[..4], Answer[..4]], Heard.Growing);
        gate.SetResult();
    }

    [Fact]
    public void AccessOfTheStoreIsTakenWhereTheSceneGivesNone()
    {
        Player.Core.Installation.Current.ServiceAccess["FwvQuestionToAnswerStreamByAliCfg"] = """{"url":"","apiKey":"sample","model":"m"}""";
        // A key without an address belongs to the school's own model service.
        Player.Core.Installation.Current.ModelRoot = Service.Root;
        // Made without Ready, which would give the converter a complete access of its own.
        var chat = Make<FwvQStringToAStringStreamByAli>();
        // The scene names an address but no key, so the key has to come from the stored access.
        chat.SetAuthInfo(Json.Write(new Address { url = Service.Root + ModelService.ChatPath }));
        chat.StartTransData(Question);
        WaitForEnd();
        Assert.Equal([Answer], Heard.Whole);
    }

    private sealed class Address
    {
        public string url = "";
    }
}
