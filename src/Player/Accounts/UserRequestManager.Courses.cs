/*
 * Exchanges with the server what belongs to the user's learning: course lists, recent resources,
 * classes with their results, cloud categories, agents and the records of their use. Questions
 * about one class go through AskOfClass, changes of cloud categories through ChangeCategory and
 * agents through LoadAgent; each sorts the outcome into success, refusal and lost answer. End
 * closes the caller's waiting before it shows a warning. FindLastRuns is the one that combines
 * several requests: it fetches the classes, then asks each class about each resource and gathers
 * the answers.
 */
using Engine.Files;
using Player.Bridge;
using Player.Core;
using Player.CourseModel;
using Player.CourseModel.Records;

namespace Player.Accounts;

// What the server keeps for the signed-in user: course lists, what was used lately, classes, the cloud drive, services
// of artificial intelligence.
public sealed partial class UserRequestManager
{
    /// <param name="recentSources">Slots that are not set go as empty records.</param>
    public void SubmitRecentSrcList(string account, RecentSource[] recentSources, Action? doneAction, Action<string>? failedAction)
    {
        // Without an account nothing is sent and neither callback runs.
        if (!Given(account, "登录名不能为空")) return;
        Post("/user/submitRecentSourcesList", Body(("account", account), ("recentSources", recentSources)), _ => doneAction?.Invoke(),
            reply => failedAction?.Invoke("提交最近学习路径数据出错。" + MessageOf(reply)), reason => failedAction?.Invoke(reason));
    }

    /// <param name="doneAction">Gets the whole reply.</param>
    public void GetRecentSrcList(Action<Json>? doneAction, Action<string>? failedAction) =>
        Get("/user/getRecentSourcesList", reply => doneAction?.Invoke(reply), reply =>
        {
            // Only a refusal is told here. A lost answer goes to failedAction alone, which decides
            // whether the user hears of it.
            TipsWinManager.Tell("获取最近学习路径数据出错。" + MessageOf(reply));
            failedAction?.Invoke(MessageOf(reply));
        }, reason => failedAction?.Invoke(reason));

    public void GetCoursesListWithIDs(IReadOnlyList<string>? courseIDs, int curPageNum, Action<Json>? doneAction, Action<string>? failedAction)
    {
        // An empty catalogue is settled without a request: the tip appears, and neither callback
        // runs.
        if (courseIDs is null || courseIDs.Count == 0)
        {
            TipsWinManager.Tell("该目录下没有课程");
            return;
        }
        Post("/user/getCoursesListWithIDs", Body(("courseIDs", courseIDs.ToArray()), ("curPageNum", curPageNum)), reply => doneAction?.Invoke(reply["result"]),
            reply => failedAction?.Invoke("获取课程列表出错" + MessageOf(reply)), reason => failedAction?.Invoke("获取课程列表出错。" + reason));
    }

    /// <summary>
    /// The page goes as text under the key "page", whereas GetCoursesListWithIDs sends a number as
    /// "curPageNum".
    /// </summary>
    public void GetFreeCoursesList(int curPageNum, Action<Json>? doneAction, Action<string>? failedAction) =>
        Post("/user/getFreeCoursesList", Body(("page", $"{curPageNum}")), reply => doneAction?.Invoke(reply["result"]),
            reply => failedAction?.Invoke("获取课程列表出错。" + MessageOf(reply)), reason => failedAction?.Invoke("获取课程列表出错" + reason));

    /// <param name="endedAction">Runs when there will be no result, before the reason is told.</param>
    public void GetMyCloudSrc(string categoryName, int curPageNum, Action<Json>? successAction, Action? endedAction = null)
    {
        // A missing name counts as an ending too, so whoever waits is released although nothing
        // was sent.
        if (!Given(categoryName, "未提供目录名称")) endedAction?.Invoke();
        else Post("/user/getSrcsInCloudCategory", Body(("categoryName", categoryName), ("page", $"{curPageNum}")), reply => successAction?.Invoke(reply["result"]),
            reply => End("获取云盘资源出错。" + MessageOf(reply), endedAction), reason => End("获取资源出错。" + reason, endedAction));
    }

    /// <param name="refusedAction">Runs before a refusal is told.</param>
    public void GetCourseClassesList(Action<Json>? successAction, Action<string>? failedAction, Action? refusedAction = null) =>
        Get("/user/getCourseClassesList", reply => successAction?.Invoke(reply["result"]),
            reply => End("获取课程班列表出错。" + MessageOf(reply), refusedAction), reason => failedAction?.Invoke(reason));

    /// <param name="refusedAction">Runs before a refusal is told.</param>
    public void GetCourseClassInfo(string courseClassID, Action<Json>? successAction, Action<string>? failedAction, Action? refusedAction = null)
    {
        // A missing ID is treated like a refusal, so that the caller's waiting ends without a
        // request.
        if (!Given(courseClassID, "未提供课程班ID号")) refusedAction?.Invoke();
        else AskOfClass("/user/getCourseClassSimpleInfo", Body(("courseClassID", courseClassID)), $"获取课程班“{courseClassID}”信息出错。", null, successAction, failedAction, refusedAction);
    }

    /// <param name="refusedAction">Runs before a refusal is told.</param>
    public void GetCourseClassSrcInfo(string courseClassID, string srcPath, Action<Json>? successAction, Action<string>? failedAction, string? appid = null, Action? refusedAction = null) =>
        AskOfClass("/user/getCourseClassSrcInfo", Body(("courseClassID", courseClassID), ("srcPath", srcPath), ("appid", appid)), "获取课程班课程资源信息出错。", null, successAction, failedAction, refusedAction);

    /// <param name="refusedAction">Runs before a refusal is told.</param>
    public void GetCourseClassSrcReport(string courseClassID, string srcPath, Action<Json>? successAction, Action<string>? failedAction, Action? refusedAction = null) =>
        AskOfClass("/user/getCourseClassSrcReport", Body(("courseClassID", courseClassID), ("srcPath", srcPath)), "获取报告出错。", "获取课程班指定资源的学习报告出错。", successAction, failedAction, refusedAction);

    /// <summary>Each class shows its learner the own run, and no other address does.</summary>
    public void FindLastRuns(IReadOnlyList<(string Path, string Id)> resources, Action<int, SrcOpData?> found)
    {
        // Read before the first request, so that the runs are matched to the user who asked, even
        // if another signs in before the answers come.
        var account = SignedInUser.Current.Account.Account;
        Get("/user/getCourseClassesList", reply =>
        {
            // Having no classes must be handled apart: Find would send nothing, its count would
            // never reach zero and found would not run.
            var classes = reply["result"]["courseClasses"].Items.Select(static one => one["id"].Text).ToList();
            if (classes.Count == 0) FindNone();
            else for (var i = 0; i < resources.Count; i++) Find(i, classes);
        }, _ => FindNone(), _ => FindNone());

        // Gives each resource its null, so that a caller who counts the answers reaches the full
        // number even when the list of classes cannot be had.
        void FindNone()
        {
            for (var i = 0; i < resources.Count; i++) found(i, null);
        }

        // Asks all classes about one resource without waiting in between, and calls found once,
        // after the last of them has ended. The place is the index in resources; by it the caller
        // tells apart results that may arrive in any order.
        void Find(int place, List<string> classes)
        {
            var (path, id) = resources[place];
            // A run counts if its username is the account, whatever the case of the letters, and
            // its originId is empty or equals the path. The first such run is kept whatever its
            // appid; after that, only one with the wanted appid replaces it. With the id "b" and
            // runs of "a", "b" and "c" in that order, "a" is taken, "b" replaces it and "c" is
            // passed over.
            SrcOpData? last = null;
            // Set to the full number before any request goes out, so that an early answer cannot
            // finish the count. With three classes, found runs at the third ending, be it a reply,
            // a refusal or a failure.
            var left = classes.Count;
            foreach (var one in classes)
                Post("/user/getCourseClassSrcInfo", Body(("courseClassID", one), ("srcPath", path), ("appid", id)), known =>
                {
                    // Who teaches gets the runs of everybody. Where a class counts one of another course, that is what is seen of him.
                    foreach (var run in known["result"]["srcDetail"].Items.Select(static learner => learner["processData"]))
                        if (run["username"].Text.Equals(account, StringComparison.OrdinalIgnoreCase) && (run["originId"].Text.Length == 0 || run["originId"].Text == path) && (last is null || run["appid"].Text == id)) last = new() { appid = run["appid"].Text, startTime = run["startTime"].Long, score = run["score"].Int, status = run["status"].Int };
                    // Must follow the loop: the final call of End hands over the run found so far,
                    // and this reply may hold a better one.
                    End();
                }, _ => End(), _ => End());

            void End()
            {
                if (--left == 0) found(place, last);
            }
        }
    }

    /// <summary>
    /// The texts differ by outcome: a refusal shows the refusal text with the server's message, a
    /// lost answer the failure text, or the refusal text again where failure is null. Only failed
    /// is given the reason; refused learns no more than that the request is over.
    /// </summary>
    private void AskOfClass(string path, string body, string refusal, string? failure, Action<Json>? done, Action<string>? failed, Action? refused) =>
        Post(path, body, reply => done?.Invoke(reply["result"]), reply => End(refusal + MessageOf(reply), refused), reason =>
        {
            failed?.Invoke(reason);
            TipsWinManager.Tell((failure ?? refusal) + reason);
        });

    /// <summary>The caller's waiting ends first: its tip would take the place of the reason.</summary>
    private static void End(string reason, Action? ended)
    {
        ended?.Invoke();
        TipsWinManager.Tell(reason, TipsKind.Warning);
    }

    /// <summary>
    /// The record is written as JSON first and then put into the body as a string, not as a nested
    /// object. Nothing is told here; a refusal and a lost answer both reach failedAction, the first
    /// with a prefix.
    /// </summary>
    public void SubmitSrcOpDataExternal(string courseClassID, string srcPath, SrcOpData srcOpData, Action<Json>? successAction, Action<string>? failedAction) =>
        Post("/user/submitSrcOpDataExternal", Body(("courseClassID", courseClassID), ("srcPath", srcPath), ("srcOpData", Json.Write(srcOpData))), reply => successAction?.Invoke(reply["result"]),
            reply => failedAction?.Invoke("提交课程班指定资源的操作数据出错。" + MessageOf(reply)), reason => failedAction?.Invoke(reason));

    /// <param name="endedAction">Runs when there will be no such category, before the reason is told.</param>
    public void CreateCloudCategory(string name, Action<MyCloudCategory>? doneAction, Action? endedAction = null) =>
        ChangeCategory("/user/createCloudCategory", name, "创建分类", _ => doneAction?.Invoke(new() { name = name }), endedAction);

    /// <summary>
    /// The space on the drive is brought up to date before doneAction, so that the callback already
    /// finds the new figures.
    /// </summary>
    public void DeleteCloudCategory(string name, Action? doneAction) => ChangeCategory("/user/deleteCloudCategory", name, "删除分类", result =>
    {
        // What was in it takes no space any more.
        CloudManager.UpdateSizeAndExpDate(result);
        doneAction?.Invoke();
    });

    /// <summary>
    /// The text in what begins each message: "创建分类" becomes "创建分类成功。" or "创建分类失败。" with the reason.
    /// On success done runs before the tip, so the list is already changed when the user reads it.
    /// </summary>
    private void ChangeCategory(string path, string name, string what, Action<Json> done, Action? ended = null)
    {
        if (!Given(name, "分类名不能为空")) ended?.Invoke();
        else Post(path, Body(("categoryName", name)), reply =>
        {
            done(reply["result"]);
            TipsWinManager.Tell(what + "成功。", TipsKind.Success);
        }, reply => End($"{what}失败。{MessageOf(reply)}", ended), reason => End($"{what}失败。{reason}", ended));
    }

    public void LoadCourseAIAgentInfo(QVCourse course, Action? doneAction, Action<string>? failAction) =>
        LoadAgent("/user/getCourseAIAgentInfo", Body(("courseId", course.ID)), course, "拉取课程AI智能体信息失败。", doneAction, failAction);

    public void LoadSrcAIAgentInfo(QVSrcCell src, Action? doneAction, Action<string>? failAction) =>
        LoadAgent("/user/getSrcAIAgentInfo", Body(("srcId", src.ID)), src, "拉取资源AI智能体信息失败。", doneAction, failAction);

    /// <summary>An entry without an agent is refused, which is no error. Address and key stay enciphered in the entry.</summary>
    private void LoadAgent(string path, string body, QVSrcCell entry, string failure, Action? done, Action<string>? failed)
    {
        // Taken now, because the check after a failure concerns the visit in which the question
        // was put, not one begun since.
        var visit = entry.Visit;
        Post(path, body, reply =>
        {
            var agent = reply["result"];
            entry.SetAIAgentInfo(agent["aiAgentUrl"].Text, agent["aiAgentAPIKey"].Text, agent["aiAgentModel"].Text);
            done?.Invoke();
        }, _ => done?.Invoke(), reason =>
        {
            // Whoever has left need not hear of it.
            if (!visit.IsOver) TipsWinManager.Tell(failure + reason);
            // Runs also when the visit is over, so that the caller's waiting ends; only the tip is
            // held back.
            failed?.Invoke(failure + reason);
        });
    }

    /// <summary>Charges an account, also when the learner has left it in the meantime.</summary>
    public void UploadUserAIRequestRecordList(string account, string server, string token, IReadOnlyList<AIRequestRecord> aiRequestRecordsList, Action? doneAction, Action<string>? failedAction)
    {
        // Each record becomes a finished JSON object, with the function type as its number and the
        // time to the second, without fraction or zone.
        var records = aiRequestRecordsList.Select(record => Body(("AIFunctionType", (int)record.AIFunctionType), ("PromptTokens", record.PromptTokens),
            ("CompletionTokens", record.CompletionTokens), ("TotalTokens", record.TotalTokens), ("ModelId", record.ModelId), ("RequestId", record.RequestId), ("Timestamp", $"{record.Timestamp:s}")));
        // The records are JSON text already, and Body would write them as quoted strings, so the
        // outer object is put together by hand. Two records give [{...},{...}], an empty list
        // gives []. Server and token come from the caller, since the current session may be
        // another user's by now.
        HTTPUtility.PostOutliving(WebRequestUtility.CombineHostUrlAndRelativeUrl(server, "/user/uploadAIRequestStatusList"), $"{{\"account\":{Json.Write(account)},\"aiRequestRecordsList\":[{string.Join(',', records)}]}}", token,
            Sort(_ => doneAction?.Invoke(), reply => Fail(MessageOf(reply))), Fail);

        void Fail(string reason) => failedAction?.Invoke("上传AI请求状态列表失败。" + reason);
    }

    /// <summary>
    /// Nothing is told here: failedAction gets a refusal with a prefix and a lost answer as the
    /// bare reason, and showing either is up to the caller.
    /// </summary>
    public void GetSrcsExtInfoBySrcIdsList(IReadOnlyList<string> srcIdsList, Action<Json>? successAction, Action<string>? failedAction) =>
        Post("/user/getSrcsExtInfoBySrcIdsList", Body(("srcIdsList", srcIdsList.ToArray())), reply => successAction?.Invoke(reply["result"]),
            reply => failedAction?.Invoke("获取资源信息出错。" + MessageOf(reply)), reason => failedAction?.Invoke(reason));
}
