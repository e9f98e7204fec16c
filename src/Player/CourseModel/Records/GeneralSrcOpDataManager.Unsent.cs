using Engine.Scenes;
using Player.Core;

namespace Player.CourseModel.Records;

// What was handed in and did not arrive goes out when its learner has signed in again.
public sealed partial class GeneralSrcOpDataManager
{
    private string tokenSeen = "";

    /// <summary>Whoever has just signed in at the platform.</summary>
    private void LookForUnsent()
    {
        if (WebRequestUtility.token == tokenSeen) return;
        tokenSeen = WebRequestUtility.token;
        if (tokenSeen.Length > 0) StartRoutine(SendUnsent(null));
    }

    /// <summary>The learner is told of these himself, and hands them in again as long as he is here.</summary>
    private readonly HashSet<string> own = [];

    /// <summary>The learner cannot hand it in any more; it goes out when he has signed in again.</summary>
    public void KeepForLater(SrcOpData record) => Keep(record);

    private string Keep(SrcOpData record)
    {
        var file = dataServerAdapter is OutsideAdapter outside
            ? UnsentRuns.Keep(record, DataServerId!, outside.Address, outside.ResourceKey, outside.Learner?.Account ?? "")
            : UnsentRuns.Keep(record, "vlvr", Installation.Current.RequestRoot, "", SignedInUser.Current.Account.Account);
        own.Add(file);
        return file;
    }

    /// <param name="outside">The national platform at which the learner has access now; none for our own.</param>
    private IEnumerator<IWait?> SendUnsent(OutsideAdapter? outside)
    {
        var waiting = outside == null ? UnsentRuns.For("vlvr", Installation.Current.RequestRoot, "", SignedInUser.Current.Account.Account)
            : UnsentRuns.For(DataServerId!, outside.Address, outside.ResourceKey, outside.Learner?.Account ?? "");
        foreach (var run in waiting.Where(run => !own.Contains(run.file)))
        {
            while (IsSubmittingSrcOpData) yield return null;
            // Meanwhile he may have signed out, or have handed the same run in himself.
            if (!File.Exists(run.file) || (outside == null ? WebRequestUtility.token != tokenSeen : !outside.haveLogined)) continue;
            IsSubmittingSrcOpData = true;
            var (record, ended, refusal) = (run.Record(), false, (string?)null);
            if (outside != null) StartRoutine(SubmitOutside(outside, record, Ended));
            else Post(Owner.GetOrAdd<VLVRAdapter>().GetRequestUrl4SubmitOpData(""), SrcOpDataTransferForVLVR.TransformOpDataToJsonForVLVR(record), static _ => "未知错误", _ => Ended(null), Ended);
            while (!ended) yield return null;
            IsSubmittingSrcOpData = false;
            if (refusal is null) UnsentRuns.Taken(run.file);
            TipsWinManager.Tell(refusal is null ? $"上次未交成的“{record.title}”现已提交" : $"上次未交成的“{record.title}”仍未被接收：{refusal}", refusal is null ? TipsKind.Success : TipsKind.Warning);

            void Ended(string? reason) => (ended, refusal) = (true, reason);
        }
    }
}
