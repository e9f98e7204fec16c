using Engine.Base;
using Engine.Files;
using Engine.Scenes;
using Player.Bridge;
using Player.Core;

namespace Player.AI;

/// <summary>A question for the model service, with what was said before. The fields are what is sent.</summary>
public sealed class KeyInAli
{
    public string model = "";
    public Message[] messages = [];
    public bool stream;

    public sealed class Message
    {
        public string role = "user", content = "";
    }
}

/// <summary>Puts a text as a question to a language model and hands its answer on; remembers the conversation if it shall.</summary>
public abstract class ChatConverter : ServiceConverter
{
    /// <summary>Each finished question goes out with the next ones, and its answer.</summary>
    public bool rememberConversation;

    /// <summary>How many questions are remembered; one at least.</summary>
    public int conversationMemoryRounds = 3;

    /// <summary>Gets the whole answer, once.</summary>
    public SceneEvent drivingEventByLastDatum = new();

    /// <summary>Who said what: question and answer in turn, the oldest first.</summary>
    public readonly List<string> memoryRoles = [], memoryContents = [];

    [Authored] protected string model = "";

    /// <summary>Empty as soon as the turn is remembered, or shall not be.</summary>
    protected string pendingQuestion = "";

    /// <summary>The answer as far as it is known.</summary>
    protected string result = "";

    private Routine? asking;

    /// <summary>The count of the present request.</summary>
    protected FarweaveStatsInfoForAIUsage usage = null!;

    public override AIFunctionType GetAIFunctionType() => AIFunctionType.LLM;

    protected override bool HasAccess => url.Length > 0 && Key.Length > 0 && model.Length > 0;

    public void StartTransData(string? content)
    {
        Log.Info("通义千问提交问题", this);
        if (RefusesInput(content)) return;
        if (!FindsAccess())
        {
            StartTest("URL、apiKey、AI模型名称（model)");
            return;
        }
        if (!Reach.May(this, Outside.Server, url, () => StartTransData(content))) return;
        // A question that the lesson itself asks is answered in the language that the lesson is shown in.
        content = Wording.Of(content!);
        (isTestMode, result, pendingQuestion) = (false, "", content);
        usage = AIUsage();
        if (!usage.BeginSession("智能问答")) return;
        OnStartTransData();
        usage.RememberModel(model, "qwen-plus");
        usage.NoteInputText(content);
        LockIn();
        asking?.Stop();
        asking = StartRoutine(Ask(content));
    }

    public virtual void ClearConversationMemory()
    {
        memoryRoles.Clear();
        memoryContents.Clear();
    }

    /// <summary>Sends the question, hands the answer on and ends the run.</summary>
    protected abstract IEnumerator<IWait?> Ask(string question);

    protected override void Configure(string name, string value)
    {
        if (name == nameof(url) && value != url)
        {
            // Somebody else will answer, who was not told any of it.
            ClearConversationMemory();
            pendingQuestion = "";
        }
        if (name == nameof(model)) model = value;
        else base.Configure(name, value);
    }

    protected override void OnUpdate()
    {
        base.OnUpdate();
        if (IsTestDue && !drivenByLastDatum) DriveEventWithString(drivingEventByLastDatum, Wording.Of(TestText), ref drivenByLastDatum);
    }

    /// <summary>A request ends with its object, and the next question finds the way free. Behind another resource it only waits.</summary>
    protected override void OnDisable()
    {
        if (lockIn && !Owner.IsHeld) EndRun(null);
    }

    /// <summary>Also where it was closed while it waited, what it has used counts.</summary>
    protected override void OnDestroy()
    {
        if (lockIn) EndRun(null);
    }

    /// <summary>What is remembered of the conversation, in the order in which it was said.</summary>
    protected IEnumerable<(string Role, string Content)> Remembered()
    {
        if (!rememberConversation) return [];
        Limit();
        return memoryRoles.Zip(memoryContents);
    }

    /// <summary>The question behind all that is remembered, as the model service wants it.</summary>
    protected string Body(string question, bool stream) => Json.Write(new KeyInAli
    {
        model = model,
        messages = [.. Remembered().Append(("user", question)).Select(said => new KeyInAli.Message { role = said.Item1, content = said.Item2 })],
        stream = stream,
    });

    /// <summary>Notes what the service says that a request has used.</summary>
    protected void NoteUsage(Json reply)
    {
        usage.NoteRequestId(reply["request_id"].Text);
        if (reply["usage"] is { IsObject: true } tokens) usage.NoteTokenUsage(tokens["prompt_tokens"].Int, tokens["completion_tokens"].Int);
    }

    /// <param name="error">Why there is no whole answer; none also when the learner wants no more of it.</param>
    protected void EndRun(string? error)
    {
        if (error is null && rememberConversation && pendingQuestion.Length > 0 && result.Length > 0)
        {
            memoryRoles.AddRange(["user", "assistant"]);
            memoryContents.AddRange([pendingQuestion, result]);
            Limit();
        }
        pendingQuestion = "";
        EndRequest(error);
        asking?.Stop();
        (asking, result) = (null, "");
        Reset();
    }

    private void Limit()
    {
        var over = memoryContents.Count - 2 * Math.Max(conversationMemoryRounds, 1);
        if (over <= 0) return;
        memoryRoles.RemoveRange(0, over);
        memoryContents.RemoveRange(0, over);
    }
}
