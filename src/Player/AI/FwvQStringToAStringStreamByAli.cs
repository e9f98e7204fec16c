using Engine.Base;
using Engine.Files;
using Engine.Net;
using Engine.Scenes;

namespace Player.AI;

/// <summary>Asks a language model and hands its answer on while it is written.</summary>
public sealed class FwvQStringToAStringStreamByAli : StreamedChatConverter
{
    private bool isFirst;

    protected override string ConfigName => "FwvQuestionToAnswerStreamByAliCfg";

    public override void SetAuthInfo(string configJson)
    {
        base.SetAuthInfo(configJson);
        Log.Info("FwvQuestionToAnswerStreamByAli配置文件加载完毕.", this);
    }

    protected override void OnLoadConfig()
    {
        if (HasAccess) Log.Info("url、apiKey、model均不为空，说明是自定义的AI，不用加载配置文件", this);
        else if (!LoadConfig()) Log.Info("无需外部配置文件", this);
    }

    protected override IEnumerator<IWait?> Ask(string question)
    {
        Log.Info("AI回答地址：" + WebAddress.WithoutQuery(url), this);
        isFirst = true;
        return Stream(Body(question, stream: true));
    }

    protected override void Read(string text)
    {
        // The first event only says who speaks.
        if (isFirst)
        {
            isFirst = false;
            return;
        }
        if (text.IndexOf("data:", StringComparison.Ordinal) is not (>= 0 and var data)) return;
        if (!Json.TryParse(text[(data + 5)..], out var reply))
        {
            Log.Info("解析出错，忽略该包数据", this);
            return;
        }
        NoteUsage(reply);
        foreach (var choice in reply["choices"].Items)
        {
            if (choice["delta"].Has("content")) Take(choice["delta"]["content"].Text);
            if (choice["finish_reason"].Text == "stop") Finish();
        }
    }
}
