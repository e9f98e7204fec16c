using System.Text;
using Engine.Base;
using Engine.Files;
using Engine.Net;
using Engine.Scenes;

namespace Player.AI;

/// <summary>A question for an agent application. The fields are what is sent.</summary>
public sealed class KeyInAliAgent
{
    public AgentInput input = new();
    public Parameters parameters = new();

    public sealed class AgentInput
    {
        public string prompt = "", session_id = "", memory_id = "";
    }

    public sealed class Parameters
    {
        public bool incremental_output = true, has_thoughts;
    }
}

/// <summary>Asks an agent application, which remembers the conversation itself, and hands its answer on while it is written.</summary>
public sealed class FwvQStringToAStringStreamByAliAgent : StreamedChatConverter
{
    /// <summary>The number of the event that must come next. Behind a gap nothing is taken any more.</summary>
    private int focusPartID;
    private string session_id = "";

    protected override string ConfigName => "FwvQuestionToAnswerStreamByAliAgentCfg";

    protected override void OnLoadConfig()
    {
        if (HasAccess) Log.Info("url、apiKey、model均不为空，说明是自定义的AI，不用加载配置文件", this);
        else if (LoadConfig()) Log.Info("FwvQuestionToAnswerStreamByAli配置文件加载完毕.", this);
    }

    protected override void Configure(string name, string value)
    {
        if (name == nameof(url) && value != url) session_id = "";
        base.Configure(name, value);
    }

    protected override IEnumerator<IWait?> Ask(string question)
    {
        var body = Json.Write(new KeyInAliAgent { input = { prompt = Prompt(question), session_id = session_id } });
        Log.Info($"AI智能体地址 Uri:{WebAddress.WithoutQuery(url)}", this);
        Log.Info("提问JSON体:" + body, this);
        focusPartID = 1;
        return Stream(body);
    }

    protected override void Read(string text)
    {
        var lines = text.TrimStart('\n').Split('\n');
        if (!lines[0].StartsWith("id:", StringComparison.Ordinal))
        {
            Log.Info("非标准数据：" + text, this);
            return;
        }
        // The first one counts as 1, whatever it says. One that cannot be read had its turn all the same.
        var number = focusPartID;
        var isNumbered = focusPartID == 1 || int.TryParse(lines[0].AsSpan(3), out number);
        if (isNumbered && number != focusPartID) return;
        focusPartID++;
        if (!isNumbered || lines.Length < 4 || !lines[3].StartsWith("data:", StringComparison.Ordinal) || !Json.TryParse(lines[3][5..], out var reply))
        {
            Log.Info("解析出错，忽略该包数据", this);
            return;
        }
        NoteUsageOfModels(reply);
        var output = reply["output"];
        // An answer to what was asked before another agent came.
        if (output.Has("session_id") && pendingQuestion.Length > 0) session_id = output["session_id"].Text;
        Take(output["text"].Text);
        if (output["finish_reason"].Text == "stop") Finish();
    }

    private void NoteUsageOfModels(Json reply)
    {
        usage.NoteRequestId(reply["request_id"].Text);
        foreach (var used in reply["usage"]["models"].Items)
        {
            usage.RememberModel(used["model_id"].Text, model);
            usage.NoteTokenUsage(used["input_tokens"].Int, used["output_tokens"].Int);
        }
    }

    private string Prompt(string question)
    {
        var said = new StringBuilder();
        foreach (var (role, content) in Remembered()) said.Append(role == "assistant" ? "助手：" : "用户：").Append(content).Append('\n');
        return said.Length == 0 ? question : said.Append("用户：").Append(question).ToString();
    }
}
