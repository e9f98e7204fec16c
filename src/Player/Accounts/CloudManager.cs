using Engine.Files;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;

namespace Player.Accounts;

/// <summary>The signed-in user's space on the cloud drive: categories, and page by page what is in them.</summary>
[OneInProgram]
public sealed partial class CloudManager : Component
{
    /// <summary>So many entries the server hands out at a time.</summary>
    public const int PageSize = 12;

    /// <summary>The manager that woke last.</summary>
    public static CloudManager? Instance => World.Latest<CloudManager>();

    [NotAuthored] public List<MyCloudCategory> myCloudCategories = [];

    /// <summary>The one that is shown.</summary>
    [NotAuthored] public MyCloudCategory? curFocusCategory;

    /// <summary>Takes the names of the categories that a sign-in brings.</summary>
    public void Initialize(Json jSONNode)
    {
        foreach (var category in jSONNode.Items)
        {
            var name = category.Text.Replace("\"", "");
            myCloudCategories.Add(new() { name = name == "" ? "默认" : name });
        }
    }

    /// <summary>Fetches the next page of a category.</summary>
    /// <param name="endedAction">Runs when there is no such page to be had, before the reason is told.</param>
    public void GetMyCloudSrc(MyCloudCategory mcc, Action<MyCloudCategory>? successAction, Action? endedAction = null)
    {
        if (!mcc.Changed && mcc.srcs.Count % PageSize != 0)
        {
            mcc.srcsLoaded = true;
            TipsWinManager.Tell("已加载了所有文件。");
            successAction?.Invoke(mcc);
            return;
        }
        UserRequestManager.Instance.GetMyCloudSrc(mcc.name, NextPage(mcc), result =>
        {
            if (!result.Has("srcs"))
            {
                mcc.srcsLoaded = true;
                endedAction?.Invoke();
                TipsWinManager.Tell("该分类不存在云盘资源");
                return;
            }
            TakePage(mcc, result["srcs"]);
            successAction?.Invoke(mcc);
        }, endedAction);
    }

    /// <summary>What was put there from here stands at the server's end, behind pages that are still to come.</summary>
    private static int NextPage(MyCloudCategory mcc) => mcc.srcs.Count(source => !source.Added) / PageSize;

    /// <summary>Fetches all that is still unknown of a category, also what another window or machine has put there since: the server cannot be asked for a name.</summary>
    /// <param name="endedAction">Runs instead when the list cannot be had, before the reason is told.</param>
    private static void LoadRest(MyCloudCategory mcc, Action done, Action? endedAction)
    {
        Load(NextPage(mcc));

        void Load(int page) => UserRequestManager.Instance.GetMyCloudSrc(mcc.name, page, result =>
        {
            TakePage(mcc, result["srcs"]);
            if (result["srcs"].Count < PageSize) done();
            else Load(page + 1);
        }, endedAction);
    }

    /// <summary>Adds what is new on a page of the server.</summary>
    internal static void TakePage(MyCloudCategory mcc, Json page)
    {
        foreach (var item in page.Items)
            if (mcc.srcs.Find(source => source.path == item["path"].Text) is { } known) known.Added = false;
            else mcc.srcs.Add(Take(new(), item["name"].Text, item));
        if (page.Count == 0) mcc.srcsLoaded = true;
        if (page.Count < PageSize) mcc.Changed = false;
    }

    private static MyCloudSource Take(MyCloudSource source, string name, Json item)
    {
        (source.name, source.path, source.uploadTime) = (name, item["path"].Text, item["uploadTime"].Text);
        source.totalPath = $"[VLVR]VLSpace/{SystemSetting.userAcount}/{Named(source.path)}";
        return source;
    }

    /// <summary>A file that was saved from a page may be called "a%20b.png", which an address would take for "a b.png". A server that writes escapes itself has nothing else beside them.</summary>
    private static string Named(string path) => path.All(static letter => letter is > ' ' and < '\x7F') ? path : path.Replace("%", "%25");

    /// <summary>Deletes a resource, a page or bundle with all that belongs to it.</summary>
    public void DeleteSrc(MyCloudCategory mcc, MyCloudSource mcSrc, Action<MyCloudCategory>? doneAction, Action<string>? failedAction)
    {
        var path = Slashed(mcSrc.path);
        var folder = CourseSrcUtility.IsBundleSrc(path) ? Path.GetDirectoryName(Path.GetDirectoryName(path)) : Belongings.IsPage(path) ? Path.GetDirectoryName(path) : "";
        if (string.IsNullOrEmpty(folder)) Delete("");
        // Pages out of one folder share it: it goes with the last of them. Servers on Windows take "Web" and "web" for one.
        else LoadRest(mcc, () => Delete(mcc.srcs.Exists(other => other != mcSrc && Slashed(other.path).StartsWith(Slashed(folder) + "/", StringComparison.OrdinalIgnoreCase)) ? "" : folder), () => failedAction?.Invoke(""));

        void Delete(string folder) => WebRequestUtility.Request(this, "/user/deleteCloudSrcFromCategory", WebRequestUtility.MethodType.Post,
            Json.Write(new DeleteCloudSrcInfo { categoryName = mcc.name, sourcePathPart = mcSrc.path, sourceFolder = folder }), text =>
        {
            if (!Json.TryParse((string)text, out var reply) || reply["code"].Int != 1)
            {
                TipsWinManager.Tell("删除失败。" + (reply.Has("errMsg") ? reply["errMsg"].Text : reply.ToString()));
                return;
            }
            UpdateSizeAndExpDate(reply["result"]);
            TipsWinManager.Tell("删除成功", TipsKind.Success);
            mcc.srcs.Remove(mcSrc);
            mcc.Changed = true;
            doneAction?.Invoke(mcc);
        }, HTTPUtility.HandleType.kHttpTEXT, reason =>
        {
            failedAction?.Invoke(reason);
            TipsWinManager.Tell("删除失败。" + reason);
        });
    }

    /// <summary>Servers write their paths in either way.</summary>
    private static string Slashed(string path) => path.Replace('\\', '/');

    private sealed class DeleteCloudSrcInfo
    {
        public string categoryName = "", sourcePathPart = "", sourceFolder = "";
    }

    /// <param name="endedAction">Runs when there will be no such category, before the reason is told.</param>
    public void CreateCloudCategory(string name, Action<MyCloudCategory>? doneAction, Action? endedAction = null)
    {
        if (myCloudCategories.Exists(category => category.name == name))
        {
            endedAction?.Invoke();
            TipsWinManager.Tell("同名分类已存在");
        }
        else UserRequestManager.Instance.CreateCloudCategory(name, category =>
        {
            myCloudCategories.Add(category);
            doneAction?.Invoke(category);
        }, endedAction);
    }

    /// <summary>Deletes a category with all that is in it. Whoever shows the list takes it out there.</summary>
    public void DeleteCloudCategory(string name, Action? doneAction)
    {
        if (!myCloudCategories.Exists(category => category.name == name)) TipsWinManager.Tell("要删除的分类不存在");
        else UserRequestManager.Instance.DeleteCloudCategory(name, doneAction);
    }

    /// <summary>Takes what a reply says of the allowance. What it does not say stays as it was: nobody's space ends because a reply was short.</summary>
    public static void UpdateSizeAndExpDate(Json jn)
    {
        var account = AccountManager.Instance;
        if (account == null) return;
        account.UpdateSizeAndExpDate(Says("spaceExpDate") ? jn["spaceExpDate"].Text : account.spaceExpDate, Says("usedSpaceSize") ? jn["usedSpaceSize"].Int : account.usedSpaceSize);

        bool Says(string member) => jn.Has(member) && !jn[member].IsNull;
    }
}
