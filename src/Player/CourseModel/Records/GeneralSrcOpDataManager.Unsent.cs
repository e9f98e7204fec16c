using Engine.Base;
using Engine.Scenes;
using Player.Core;

namespace Player.CourseModel.Records;

// What was handed in and did not arrive. Its learner is asked about it when he has signed in again.
public sealed partial class GeneralSrcOpDataManager
{
    private enum Answer { None, Send, Discard, OneByOne, Later }

    /// <summary>The question must stay on the screen.</summary>
    private const int MostNamed = 10;

    /// <summary>Seconds that the question waits for what the platform has already.</summary>
    private const double PatienceToLook = 5;

    private string tokenSeen = "";

    /// <summary>The learner is not asked yet: the platform may have it all the same.</summary>
    public bool IsLooking { get; private set; }

    /// <summary>Whoever has just signed in at the platform.</summary>
    private void LookForUnsent()
    {
        if (WebRequestUtility.token == tokenSeen) return;
        tokenSeen = WebRequestUtility.token;
        if (tokenSeen.Length > 0) StartRoutine(SendUnsent(null));
    }

    protected override void OnQuit() => UnsentRuns.WriteHeld();

    /// <summary>The learner cannot hand it in any more; he is asked about it when he has signed in again.</summary>
    /// <param name="id">The resource's own, with its address as it was first given.</param>
    /// <returns>Whether it is kept, so that he can be told <see cref="KeptHere"/>.</returns>
    public bool KeepForLater(SrcOpData record, string id, string oriUrl) => Keep(record, id, oriUrl, UnsentRuns.Keep) is not null;

    /// <summary>Brings a run that was refused earlier up to what its learner has done since, for each platform that has refused it.</summary>
    /// <returns>Whether it waits here as it is now, or was at its best, also when the program ends, for the one to which runs usually go.</returns>
    public static bool KeepsAll(SrcOpDataContainer run)
    {
        UnsentRuns.WriteHeld();
        // Otherwise it is on its way.
        if (run.opData is not null) return false;
        var (receiver, isKept) = (Installation.Current.Receiver, false);
        foreach (var kept in UnsentRuns.Where(kept => kept.record.startTime == run.StartTimeStamp))
            isKept |= KeepsAll(kept, receiver.As(kept.receiver, run.GetDataSoFar)) && kept.receiver == receiver.UsualId;
        return isKept;
    }

    private static bool KeepsAll(UnsentRuns.Run kept, SrcOpData? now)
    {
        if (now is null || UnsentRuns.Compare(kept.record, now) >= 0) return UnsentRuns.IsOnDisk(kept.file);
        // It waits for whom it was kept: a national platform may have ended his access since.
        kept.record.CopyIdsTo(now);
        now.report = FrozenRun.NamedAs(now.report, kept.record.report);
        if (UnsentRuns.Keep(now, new(kept.receiver, kept.server, kept.resource, kept.account)) is not { } file) return false;
        if (kept.refused.Length > 0) UnsentRuns.Postpone(file, kept.refused);
        return true;
    }

    /// <summary>Something waits here for a national platform, from whomever.</summary>
    public static bool KeepsSomeFor(ExtServer platform) => UnsentRuns.Where(run => run.receiver == platform.ToString()).Count > 0;

    /// <summary>The learner who has access now will be asked about something when he has left the resource.</summary>
    public bool KeepsSomeForLearner => UnsentRuns.For(TargetOf(dataServerAdapter)).Exists(run => IsWanted(run, dataServerAdapter as OutsideAdapter));

    /// <summary>The server has not refused it for today.</summary>
    private static bool IsWanted(UnsentRuns.Run run, OutsideAdapter? outside) => run.refused.Length == 0 || outside == null || run.refused != outside.OriginNow(run.record);

    /// <summary>The learner works on; if the power fails, he is asked about what was judged so far.</summary>
    public void KeepMeanwhile(SrcOpDataContainer run, string id, string oriUrl)
    {
        if (run.Judged is { } judged && !judged.Equals(run.Copy.Judged) && Installation.Current.Receiver.AsUsual(State) is { } state) run.Copy.Write(state, judged);

        UnsentRuns.Run? State() => run.GetDataSoFar() is { } record ? Keep(record, id, oriUrl, UnsentRuns.Of) : null;
    }

    private T? Keep<T>(SrcOpData record, string id, string oriUrl, Func<SrcOpData, UnsentRuns.Target, T?> keep) where T : class
    {
        FillSystemInfoToSrcOpData(record, id, oriUrl);
        if (Keep(record, TargetOf(dataServerAdapter), keep) is { } kept) return kept;
        // A national platform may have it already, or not know the learner yet; then it is still owed to the school, which calls him and the resource something else.
        var (shown, own) = (SignedInUser.Current.Shown, SignedInUser.Current.Account);
        (record.username, record.appid, record.originId, record.report) = (own.Account, id, oriUrl, FrozenRun.Renamed(record.report, shown, own));
        return Keep(record, TargetOf(null), keep);
    }

    private T? Keep<T>(SrcOpData record, UnsentRuns.Target target, Func<SrcOpData, UnsentRuns.Target, T?> keep) where T : class => IsTaken(record, target.Receiver) ? null : keep(record, target);

    /// <summary>A server has the record. That must be on the disk before anything else happens: the program may end at any moment.</summary>
    private static void Settle(SrcOpData record, UnsentRuns.Target target, string? kept)
    {
        Forget(record, target, kept);
        UnsentRuns.RemoveOlder(record, target);
    }

    private static void Forget(SrcOpData record, UnsentRuns.Target target, string? kept)
    {
        if (kept is not null) UnsentRuns.Remove(kept);
        else UnsentRuns.LetGo(record, target);
    }

    private static UnsentRuns.Target TargetOf(DataServerAdapterBase? adapter) => adapter is OutsideAdapter outside
        ? new(outside.ServerId, outside.Address, outside.ResourceKey, outside.Learner?.Account ?? "")
        : new(UnsentRuns.OwnPlatform, Installation.Current.RequestRoot, "", SignedInUser.Current.Account.Account);

    /// <param name="outside">The national platform at which the learner has access now; none for our own.</param>
    private IEnumerator<IWait?> SendUnsent(OutsideAdapter? outside)
    {
        var (target, token, turn) = (TargetOf(outside), tokenSeen, outside == null ? 0 : outside.Turn);
        // He may have chosen it in a lesson, and be asked when that is closed.
        var platform = outside == null ? "" : Installation.Current.Receiver.Name;
        List<UnsentRuns.Run>? waiting = null;
        // Whoever signed in to hand something in does so at once, and that goes first.
        yield return null;
        yield return null;
        while (!Installation.Current.Start.MainSceneLoaded) yield return null;
        IOpenList? open = null;
        var oneByOne = false;
        while (true)
        {
            List<UnsentRuns.Run> offered = [];
            var answer = Answer.None;
            while (answer == Answer.None)
            {
                // Meanwhile he may have signed out.
                if (!IsHere()) yield break;
                if (!open.IsAlive()) open = World.First<IOpenList>(inactiveToo: true);
                var box = MsgWinManager.Instance;
                if (IsSubmittingSrcOpData || box == null || box.isOpen || open.IsAlive() && !open.IsAtRest)
                {
                    yield return null;
                    continue;
                }
                if (waiting is null)
                {
                    // What he signed in for may not have been taken, and at the next sign-in nobody asks for a national platform.
                    waiting = UnsentRuns.For(target);
                    if (outside == null)
                    {
                        yield return Wait.For(RemoveSurpassed([.. waiting]));
                        continue;
                    }
                }
                // He may have handed in newer ones. What is still open he hands in himself.
                waiting.RemoveAll(run => !UnsentRuns.IsKept(run.file) || IsOpen(run));
                offered = NextToOffer(BestOfEach(waiting).FindAll(run => IsWanted(run, outside)), oneByOne);
                var others = offered.Count > 1 ? Answer.OneByOne : Answer.Discard;
                if (offered.Count == 0) yield break;
                var (question, told) = ("", -1);
                do
                {
                    // A busy platform says only now what would be replaced.
                    if (offered.Count(static run => run.scoreThere is not null) is var known && known != told)
                    {
                        box.ShowMsg(QuestionAbout(offered, target, platform) + (outside == null ? "" : outside.WarningBefore), "提交", offered.Count > 1 ? "逐个选择" : "不提交", () => answer = Answer.Send, () => answer = others, () => answer = Answer.Later);
                        box.ComesUnasked();
                        (question, told) = (box.tipsText.Text, known);
                    }
                    yield return null;
                }
                while (answer == Answer.None && box != null && box.isOpen && box.tipsText.Text == question);
                // Another question, or another scene, may have taken its place; otherwise it was put away.
                if (answer == Answer.Later || answer == Answer.None && box != null && !box.isOpen) yield break;
            }
            if (answer == Answer.OneByOne)
            {
                oneByOne = true;
                continue;
            }
            // Behind one that was cut short, and that he does not want, a whole one may wait.
            var answered = waiting!.FindAll(run => offered.Exists(run.IsOfSame) && (answer == Answer.Send || !offered.TrueForAll(IsCutShort) || IsCutShort(run)));
            // What is still refused is asked about at the next sign-in.
            waiting.RemoveAll(answered.Contains);
            if (answer == Answer.Discard) answered.ForEach(run => UnsentRuns.Remove(run.file));
            else foreach (var run in offered)
            {
                while (IsSubmittingSrcOpData) yield return null;
                if (!IsHere()) yield break;
                if (!UnsentRuns.IsKept(run.file)) continue;
                IsSubmittingSrcOpData = true;
                // The question has gone, and a slow server takes its time.
                TipsWinManager.Tell($"正在提交“{run.Name}”，请稍候");
                var (record, ended) = (run.Record(), false);
                if (outside != null)
                {
                    record.originId = outside.OriginNow(record);
                    StartRoutine(SubmitOutside(outside, record, isLate: true, Ended));
                }
                else SubmitToPlatform(Owner.GetOrAdd<VLVRAdapter>(), record, Ended);
                while (!ended) yield return null;

                void Ended(string? refusal)
                {
                    if (refusal is null)
                    {
                        Settle(record, target, run.file);
                        answered.FindAll(run.IsOfSame).ForEach(other => UnsentRuns.Remove(other.file));
                    }
                    else if (refusal == ExperimentAdapter.HasOneToday) UnsentRuns.Postpone(run.file, record.originId);
                    // Behind one that was cut short, and that is never taken, a whole one may wait.
                    else if (refusal == ExperimentAdapter.TooFewSteps) waiting.AddRange(answered.FindAll(other => other != run && run.IsOfSame(other)));
                    (IsSubmittingSrcOpData, ended) = (false, true);
                    TipsWinManager.Tell(refusal is null ? $"上次未交成的“{run.Name}”现已提交" : $"上次未交成的“{run.Name}”仍未被接收：{refusal}", refusal is null ? TipsKind.Success : TipsKind.Warning);
                }
            }
        }

        bool IsHere() => outside == null ? WebRequestUtility.token == token : outside.haveLogined && outside.Turn == turn;
    }

    /// <summary>The platform may have a run all the same, when only its answer was lost, or a newer one from another machine, whose place this one would take.</summary>
    private IEnumerator<IWait?> RemoveSurpassed(List<UnsentRuns.Run> waiting)
    {
        if (waiting.Count == 0 || World.First<IKnownRuns>() is not { } platform) yield break;
        // After a term without a server there may be a hundred, and each question is several for the platform.
        var resources = waiting.GroupBy(static run => (run.record.originId, run.record.appid)).ToList();
        var (left, end) = (resources.Count, Time.Now + PatienceToLook);
        platform.FindLastRuns([.. resources.Select(static runs => runs.Key)], (place, last) =>
        {
            left--;
            if (last is null) return;
            foreach (var run in resources[place])
                if (Time.Now < end && last.appid == run.record.appid && last.startTime >= run.record.startTime && UnsentRuns.Worth(last).CompareTo(UnsentRuns.Worth(run.record)) >= 0) UnsentRuns.Remove(run.file);
                else run.scoreThere = last.score;
        });
        for (IsLooking = true; left > 0 && Time.Now < end;) yield return null;
        IsLooking = false;
    }

    /// <summary>All that were finished, unless he wants to choose; then the others one by one: whoever has a better result of one of them keeps that, and still hands in the rest.</summary>
    private static List<UnsentRuns.Run> NextToOffer(List<UnsentRuns.Run> runs, bool oneByOne)
    {
        var whole = runs.FindAll(static run => !IsCutShort(run));
        return whole.Count > 0 && !oneByOne ? whole : [.. whole.Concat(runs).Take(1)];
    }

    /// <summary>A server shows the run that came last, or takes only the first of a day: a test that was cut short must not take the place of a better one.</summary>
    private static List<UnsentRuns.Run> BestOfEach(List<UnsentRuns.Run> runs) => runs.FindAll(run => runs.FindAll(run.IsOfSame).MaxBy(same => UnsentRuns.Worth(same.record)) == run);

    private static bool IsCutShort(UnsentRuns.Run run) => run.record.status == UnsentRuns.Unfinished;

    private static string QuestionAbout(List<UnsentRuns.Run> runs, UnsentRuns.Target target, string platform)
    {
        var lines = runs.Take(MostNamed).Select(run =>
        {
            var day = DateTimeOffset.FromUnixTimeMilliseconds(run.record.endTime).ToLocalTime();
            return $"{day.Year}年{day.Month}月{day.Day}日的“{run.Name}”（{run.record.score} 分{(IsCutShort(run) ? "，未完成" : "")}）{(run.scoreThere is { } there ? $"，已有 {there} 分" : "")}{(run.IsFor(target.Server) ? "" : $"（原定提交到 {run.server}）")}";
        });
        var more = runs.Count > MostNamed ? $"\n还有 {runs.Count - MostNamed} 次" : "";
        return $"以下成绩还没有提交成功，现在提交{(platform.Length > 0 ? "到" + platform : "")}吗？\n{string.Join('\n', lines)}{more}\n若已有成绩，这次提交会覆盖之前的成绩。{(runs.Count > 1 ? "选择“逐个选择”，可以分别决定。" : "选择“不提交”，这里保存的成绩会被删除。")}";
    }

    /// <summary>The learner still has the run before him.</summary>
    private static bool IsOpen(UnsentRuns.Run run) => World.All<SrcOpDataContainer>(inactiveToo: true).Exists(container => container.StartTimeStamp == run.record.startTime);
}
