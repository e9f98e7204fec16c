using Engine.Base;
using Engine.Files;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel.Records;

namespace Player.Accounts;

/// <summary>
/// Asks the platform server in the name of the signed-in user: one operation for each of its addresses. What is checked
/// before sending ends in a tip and calls nobody; which refusals and failures reach the caller differs by operation.
/// </summary>
[OneInProgram]
public sealed partial class UserRequestManager : Component, IKnownRuns
{
    /// <summary>The manager that woke last.</summary>
    public static UserRequestManager Instance => World.Latest<UserRequestManager>()!;

    protected override void OnWake()
    {
        SignedInUser.Current.SignOut();
    }

    protected override void OnUpdate()
    {
        if (SystemSetting.Instance != null && WebRequestUtility.hostUrl != SystemSetting.Instance.serverRequestUrlRoot)
        {
            WebRequestUtility.hostUrl = SystemSetting.Instance.serverRequestUrlRoot;
            Log.Info("hostUrl:" + WebRequestUtility.hostUrl);
        }
        CountDown();
    }

    protected override void OnDestroy() => WebRequestUtility.token = "";

    /// <summary>A text as it stands between the quotes of a JSON text.</summary>
    public static string JsonEscape(string? text) => Json.Write(text ?? "")[1..^1];

    /// <summary>A JSON object of such members, in this order.</summary>
    private static string Body(params (string Name, object? Value)[] members) =>
        $"{{{string.Join(',', members.Select(member => $"\"{member.Name}\":{Json.Write(member.Value ?? "")}"))}}}";

    /// <summary>Sends a body; exactly one of the three is called, in a later frame.</summary>
    /// <param name="done">Gets the whole reply, whose code is 1.</param>
    /// <param name="refused">Gets the whole reply; an empty one when the server answered no JSON object.</param>
    /// <param name="failed">Gets what kept the reply away.</param>
    private void Post(string path, string body, Action<Json> done, Action<Json> refused, Action<string> failed, double seconds = 0) =>
        WebRequestUtility.Request(this, path, WebRequestUtility.MethodType.Post, body, Sort(done, refused), HTTPUtility.HandleType.kHttpTEXT, failed, seconds);

    private void Get(string path, Action<Json> done, Action<Json> refused, Action<string> failed) =>
        WebRequestUtility.Request(this, path, WebRequestUtility.MethodType.GET, "", Sort(done, refused), HTTPUtility.HandleType.kHttpTEXT, failed);

    private static Action<object> Sort(Action<Json> done, Action<Json> refused) => text =>
    {
        if (!Json.TryParse((string)text, out var reply) || !reply.IsObject) refused(default);
        else if (IsDone(reply)) done(reply);
        else refused(reply);
    };

    private static bool IsDone(Json reply) => reply["code"].Number == 1;

    private static string MessageOf(Json reply) => reply["errMsg"].Text;

    /// <summary>Whether a value is there; says what is missing if not.</summary>
    private static bool Given(string? value, string tip)
    {
        if (!string.IsNullOrEmpty(value)) return true;
        TipsWinManager.Tell(tip, TipsKind.Warning);
        return false;
    }
}
