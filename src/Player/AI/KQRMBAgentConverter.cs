using Engine.Base;
using Engine.Files;
using Engine.Net;
using Engine.Scenes;
using Player.Bridge;

namespace Player.AI;

/// <summary>A question for a customer's own agent. The fields are what is sent.</summary>
public sealed class KeyInKQRMBAgent
{
    public AgentInput inputs = new();
    public string query = "", response_mode = "", conversation_id = "", user = "";
    public FileInKQRMBAgent[] files = [];

    public sealed class AgentInput;
}

public sealed class FileInKQRMBAgent
{
    public string type = "image", transfer_method = "remote_url", url = "";
}

/// <summary>Asks the agent of a customer, who pays for it himself: nothing is counted here. Each question begins a new conversation.</summary>
public abstract class KQRMBAgentConverter : AccessConverter
{
    private const string TestText = "当前为测试模式，当你看到这个文本，说明你当前配置没问题，正确填入Farweave的URL、apiKey便可正常输出，或者发布到Kestrio中进行运行";

    /// <summary>Gets the whole answer, once.</summary>
    public SceneEvent drivingEventByLastDatum = new();

    /// <summary>A picture that goes out with every question, such as the customer's logo.</summary>
    [Authored] protected string pictureUrl = "";

    protected Routine? asking;

    protected override string ConfigName => GetType().Name + "Cfg";

    protected override bool HasAccess => url.Length > 0 && Key.Length > 0;

    public override AIFunctionType GetAIFunctionType() => AIFunctionType.LLM;

    public override void SetAuthInfo(string configJson)
    {
        base.SetAuthInfo(configJson);
        Log.Info(GetType().Name + "配置文件加载完毕.", this);
    }

    public void StartTransData(string? question)
    {
        if (RefusesInput(question)) return;
        if (!FindsAccess())
        {
            StartTest("URL、apiKey");
            return;
        }
        if (!Reach.May(this, Outside.Server, url, () => StartTransData(question))) return;
        isTestMode = false;
        OnStartTransData();
        asking?.Stop();
        LockIn();
        asking = StartRoutine(Ask(question!));
    }

    /// <summary>Sends the question, hands the answer on and ends the run.</summary>
    protected abstract IEnumerator<IWait?> Ask(string question);

    protected Request Send(string question, string mode, string user)
    {
        var body = Json.Write(new KeyInKQRMBAgent
        {
            query = question,
            response_mode = mode,
            user = user,
            files = pictureUrl.Length > 0 ? [new() { url = pictureUrl }] : [],
        });
        Log.Info("jsonContent:" + body, this);
        return Request.Post(url.Trim(), body).Header("Authorization", "Bearer " + Key).Header("Content-Type", "application/json").Silence(AnswerStream.Thinking).Send();
    }

    protected override void Configure(string name, string value)
    {
        if (name == nameof(pictureUrl)) pictureUrl = value;
        else base.Configure(name, value);
    }

    protected override void OnUpdate()
    {
        base.OnUpdate();
        if (IsTestDue && !drivenByLastDatum) DriveEventWithString(drivingEventByLastDatum, TestText, ref drivenByLastDatum);
    }

    /// <summary>A request ends with its object, and the next question finds the way free. Behind another resource it only waits.</summary>
    protected override void OnDisable()
    {
        if (lockIn && !Owner.IsHeld) Finish();
    }

    protected void Finish()
    {
        EndRun();
        asking?.Stop();
        asking = null;
        Reset();
    }
}
