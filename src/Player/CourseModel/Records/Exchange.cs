using System.Diagnostics;
using Engine.Files;
using Engine.Scenes;

namespace Player.CourseModel.Records;

/// <summary>One request to an outside platform, and what has become of it.</summary>
public sealed class Exchange
{
    /// <summary>A tip has room for so many characters.</summary>
    private const int LongestReason = 64;

    private long moved = Stopwatch.GetTimestamp();
    private float progress;
    private string? failure;

    /// <summary>Told how much has been sent, from 0 to 1.</summary>
    public Action<float>? Moved { get; init; }

    /// <summary>What the platform answered; missing if that was no JSON, or nothing.</summary>
    public Json Reply { get; private set; }

    /// <summary>The code of the reply. Without one all is well.</summary>
    public int Code => CodeText is { Length: > 0 } text ? int.TryParse(text, out var code) ? code : -1 : 0;

    private string CodeText => Reply["respCode"].Text is { Length: > 0 } and not "0" and var text ? text : Reply["code"].Text;

    /// <summary>Words of the platform's own.</summary>
    public string Message => new[] { "respMsg", "msg", "errMsg", "message" }.Select(key => Reply[key].Text).FirstOrDefault(text => text.Length > 0) ?? "";

    public void Take(object reply)
    {
        Reply = reply is Json json ? json : Json.TryParse(reply as string, out var read) ? read : default;
        if (!Reply.IsObject) failure = "服务器的答复无法识别";
    }

    /// <param name="reason">An error, or whatever the server sent with it.</param>
    public void Fail(string reason)
    {
        Json.TryParse(reason, out var reply);
        Reply = reply;
        failure = reply.IsObject && Message.Length > 0 ? Message
            : reason.Length is 0 or > LongestReason || reason.Contains('<') ? "网络连接失败，请检查网络，或联系管理员。" : reason;
    }

    /// <summary>Takes how much has been sent.</summary>
    public void Report(float share)
    {
        if (share != progress) moved = Stopwatch.GetTimestamp();
        progress = share;
        Moved?.Invoke(share);
    }

    /// <summary>Why the platform has not accepted what was sent; none if it has.</summary>
    /// <param name="explain">What a code means. One that it does not know says less than the platform itself.</param>
    public string? Refusal(Func<int, string> explain) => failure is not null ? failure
        : Code == 0 ? null
        : explain(Code) is var known && known == explain(int.MinValue) && Message.Length > 0 ? Message : known;

    /// <summary>Runs the request to its end. It also ends when nothing has moved for so many seconds: a server may never answer.</summary>
    public IEnumerator<IWait?> Run(Component owner, IEnumerator<IWait?> request, double patience)
    {
        moved = Stopwatch.GetTimestamp();
        var running = owner.StartRoutine(request);
        while (!running.IsDone)
        {
            if (Stopwatch.GetElapsedTime(moved).TotalSeconds > patience)
            {
                owner.StopRoutine(running);
                Moved?.Invoke(1);
                Fail("服务器没有响应");
            }
            yield return null;
        }
        if (failure is null && Reply.IsMissing) Fail("");
    }
}
