using Engine.Base;
using Engine.Files;
using Engine.Net;
using Engine.Scenes;

namespace Player.AI;

/// <summary>Asks a language model and waits for its whole answer.</summary>
public sealed class FwvQStringToAStringByAli : ChatConverter
{
    private const string NoAnswer = "没有搜到完整的回答信息";

    protected override string ConfigName => "FwvQuestionToAnswerStreamByAliCfg";

    public override void SetAuthInfo(string configJson)
    {
        base.SetAuthInfo(configJson);
        Log.Info("FwvQuestionToAnswerByAli配置文件加载完毕.", this);
    }

    public override void EndTransData() => EndRun(null);

    protected override IEnumerator<IWait?> Ask(string question)
    {
        var body = Body(question, stream: false);
        Log.Info("jsonContent:" + body, this);
        using var request = Request.Post(url, body).Header("Authorization", "Bearer " + Key).Header("Accept", "application/json").Header("Content-Type", "application/json").Silence(AnswerStream.Thinking).Send();
        yield return request;
        var error = request.Succeeded ? Take(request.Text) : request.Error;
        if (error is not null) Log.Error(error, this);
        EndRun(error);
    }

    /// <returns>Why it is no answer, if it is none.</returns>
    private string? Take(string reply)
    {
        if (!reply.StartsWith('{') || !reply.EndsWith('}') || !Json.TryParse(reply, out var json)) return NoAnswer;
        NoteUsage(json);
        foreach (var choice in json["choices"].Items)
        {
            if (!choice["message"].Has("content")) continue;
            result = choice["message"]["content"].Text;
            haveResultData |= result.Length > 0;
            if (haveResultData && !drivenByLastDatum) DriveEventWithString(drivingEventByLastDatum, result, ref drivenByLastDatum);
        }
        return null;
    }
}
