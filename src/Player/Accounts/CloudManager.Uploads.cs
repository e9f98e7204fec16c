using Engine.Files;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using RARadiz;

namespace Player.Accounts;

// Putting resources on the drive, and taking them away: single files, pages with their folder, bundles with their builds.
public sealed partial class CloudManager
{
    private const int Megabyte = 1 << 20, LargestFile = 150;
    private const string TooLarge = "服务器仅允许单个文件150M以内单个文件上传。", Refusal = "不能上传资源", NoConnection = "网络连接失败，请检查网络，或联系管理员。";

    /// <summary>Uploads a resource of this machine into a category, if the allowance permits it; asks before it replaces one.</summary>
    /// <param name="progressAction">Gets the fraction of the file that is on its way.</param>
    /// <param name="failedAction">Gets why it did not get there; then nothing stands in the list.</param>
    public void UploadSourceToCloud(MyCloudCategory mcc, string localSrcPath, string showName, Action<float>? progressAction, Action<MyCloudCategory>? doneAction, Action<string>? failedAction)
    {
        var account = AccountManager.Instance;
        if (account == null || !account.spaceAllocated) TipsWinManager.Tell("云盘未授权，" + Refusal);
        else if (!account.spaceExpDateValid) TipsWinManager.Tell("云盘已过期，" + Refusal);
        else if (!account.spaceSizeValid) TipsWinManager.Tell("云盘空间不足，" + Refusal);
        else if (!FileSizeValid(localSrcPath, out var reason)) TipsWinManager.Tell(reason + Refusal);
        else if (PathExistOnCloud(mcc, localSrcPath) is not { } known) Upload(null);
        else if (MsgWinManager.Instance is var box && box != null) box.ShowMsg("云端的该分类中存在同名文件，替换还是取消", "替换", () => Upload(known));

        void Upload(MyCloudSource? target) => UploadSourceToCloudBody(mcc, target, localSrcPath, showName, progressAction, doneAction, failedAction);
    }

    /// <summary>What an upload of this file would replace.</summary>
    public static MyCloudSource? PathExistOnCloud(MyCloudCategory mcc, string localSrcPath)
    {
        var name = NameOf(localSrcPath.Replace('\\', '/'));
        return mcc.srcs.Find(source => NameOf(source.path.Replace('\\', '/')) == name);

        // Nearly every page is called "index.html": its folder tells it from others.
        static string NameOf(string path) => IsPage(path) ? $"{Address.Name(Address.Parent(path))}/{Address.Name(path)}" : Address.Name(path);
    }

    /// <summary>Whether a resource may go to the drive as far as its size matters; megabytes are counted whole, file by file.</summary>
    public static bool FileSizeValid(string path, out string reason)
    {
        reason = "";
        long size;
        bool tooLarge;
        if (!File.Exists(path))
        {
            reason = "这台电脑上没有该文件，";
            return false;
        }
        if (CourseSrcUtility.IsBundleSrc(path))
        {
            var root = GeneralUtility.GetBundleSrcRootFolderPath(path);
            if (HTTPUtility.BuildsOf(root, Path.GetFileName(path)).Count == 0)
            {
                reason = "没有找到该资源任何平台的文件，";
                return false;
            }
            size = Sum(Directory.GetDirectories(root).Append(root).SelectMany(Directory.GetFiles), out tooLarge);
        }
        else size = IsPage(path) ? GetFoldersSize(Path.GetDirectoryName(path)!, out tooLarge) : Sum([path], out tooLarge);
        if (tooLarge) reason = TooLarge;
        else if (AccountManager.Instance is var account && account != null && size > account.spaceSize - account.usedSpaceSize) reason = "您的云平台可用空间不足。";
        return reason.Length == 0;
    }

    /// <summary>The megabytes of a folder, and whether one of its files is too large to be sent.</summary>
    public static long GetFoldersSize(string folderPath, out bool existBigFile) => Sum(Directory.EnumerateFiles(folderPath, "*", SearchOption.AllDirectories), out existBigFile);

    private static long Sum(IEnumerable<string> files, out bool tooLarge)
    {
        var sizes = files.Select(file => new FileInfo(file).Length / Megabyte).ToList();
        tooLarge = sizes.Exists(size => size > LargestFile);
        return sizes.Sum();
    }

    private static bool IsPage(string path) => path.EndsWith(".html", StringComparison.OrdinalIgnoreCase);

    /// <param name="mcc">Where it belongs, whichever category is shown when it has arrived.</param>
    /// <param name="targetSrc">Is replaced.</param>
    private void UploadSourceToCloudBody(MyCloudCategory mcc, MyCloudSource? targetSrc, string localSrcPath, string showName, Action<float>? progressAction, Action<MyCloudCategory>? doneAction, Action<string>? failedAction)
    {
        var (address, name) = (WebRequestUtility.CombineHostUrlAndRelativeUrl(WebRequestUtility.hostUrl, "/user/uploadFile"), Path.GetFileName(localSrcPath));
        StartRoutine(CourseSrcUtility.IsBundleSrc(localSrcPath) ? HTTPUtility.UploadBundleFile(address, GeneralUtility.GetBundleSrcRootFolderPath(localSrcPath), mcc.name, showName, name, progressAction, Take, Fail)
            : IsPage(localSrcPath) ? HTTPUtility.UploadFolder(address, Path.GetDirectoryName(localSrcPath)!, mcc.name, showName, name, progressAction, Take, Fail)
            : HTTPUtility.UploadFile(address, localSrcPath, mcc.name, showName, name, new FileInfo(localSrcPath).Length, progressAction, Take, Fail));

        void Take(Json reply)
        {
            if (reply["code"].Int != 1)
            {
                failedAction?.Invoke(reply["errMsg"].Text);
                return;
            }
            var result = reply["result"];
            UpdateSizeAndExpDate(result);
            // Only the last part of a resource brings the name back.
            if (result["name"].Text.Length == 0) return;
            if (targetSrc is null)
            {
                mcc.srcs.Add(targetSrc = new() { Added = true });
                mcc.Changed = true;
            }
            CloudManager.Take(targetSrc, showName, result);
            doneAction?.Invoke(mcc);
        }

        void Fail(string reason) => failedAction?.Invoke(reason.Length > 0 ? reason : NoConnection);
    }

    /// <summary>Deletes a resource, a page or bundle with all that belongs to it.</summary>
    public void DeleteSrc(MyCloudCategory mcc, MyCloudSource mcSrc, Action<MyCloudCategory>? doneAction, Action<string>? failedAction)
    {
        var folder = CourseSrcUtility.IsBundleSrc(mcSrc.path) ? Path.GetDirectoryName(Path.GetDirectoryName(mcSrc.path)) : IsPage(mcSrc.path) ? Path.GetDirectoryName(mcSrc.path) : "";
        var body = Json.Write(new DeleteCloudSrcInfo { categoryName = mcc.name, sourcePathPart = mcSrc.path, sourceFolder = folder ?? "" });
        WebRequestUtility.Request(this, "/user/deleteCloudSrcFromCategory", WebRequestUtility.MethodType.Post, body, text =>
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

    private sealed class DeleteCloudSrcInfo
    {
        public string categoryName = "", sourcePathPart = "", sourceFolder = "";
    }
}
