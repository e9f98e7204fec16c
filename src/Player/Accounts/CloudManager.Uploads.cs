using Engine.Files;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using RARadiz;

namespace Player.Accounts;

// Putting resources on the drive: single files, pages with their folder, bundles with their builds.
public sealed partial class CloudManager : IUnsavedWork
{
    private const string Refusal = "不能上传资源", NoConnection = "网络连接失败，请检查网络，或联系管理员。", Repair = "已经传上去的部分还占着云盘空间，把同一个资源再上传一次就能补全。";

    /// <summary>Megabytes that broken uploads have left on the drive, by category and folder. The next attempt writes over them.</summary>
    private readonly Dictionary<string, int> halves = [];

    private int uploads;

    public bool IsUnsaved => uploads > 0;

    public void LeaveThen(Action next)
    {
        if (IsUnsaved) MsgWinManager.Instance!.ShowMsg("还在上传文件，离开会中断。", "离开", next);
        else next();
    }

    /// <summary>
    /// Uploads a resource of this machine into a category, if the allowance permits it; asks before it replaces one, and
    /// before it takes along what the learner may not think of.
    /// </summary>
    /// <param name="progressAction">Gets the fraction of the file that is on its way.</param>
    /// <param name="failedAction">Gets why it did not get there; then nothing stands in the list.</param>
    /// <param name="lookedAction">Runs once the files and the category have been looked at: it begins, or is refused, or the learner is asked.</param>
    public void UploadSourceToCloud(MyCloudCategory mcc, string localSrcPath, string showName, Action<float>? progressAction, Action<MyCloudCategory>? doneAction, Action<string>? failedAction, Action? lookedAction = null)
    {
        var account = AccountManager.Instance;
        if (account == null || !account.spaceAllocated) Refuse("云盘未授权，");
        else if (!account.spaceExpDateValid) Refuse("云盘已过期，");
        else if (!account.spaceSizeValid && HalfOf(mcc, localSrcPath) == 0) Refuse("云盘空间不足，");
        else StartRoutine(Look());

        IEnumerator<IWait?> Look()
        {
            var looking = Task.Run(() => new Luggage(localSrcPath));
            yield return Wait.For(looking);
            var luggage = looking.Result;
            if (luggage.ObjectionFor(account.spaceSize - account.usedSpaceSize + HalfOf(mcc, localSrcPath)) is { Length: > 0 } reason) Refuse(reason);
            else LoadRest(mcc, () =>
            {
                lookedAction?.Invoke();
                if (luggage.Surprise + Covered() is { Length: > 0 } surprise) Ask(surprise.Trim(), "上传", AskToReplace);
                else AskToReplace();
            }, lookedAction);
        }

        // Another site, whose folder has the same name, would lose pages and pictures to this one.
        string Covered() => Path.GetFileName(RootOf(localSrcPath)) is { } folder && PathExistOnCloud(mcc, localSrcPath) is var replaced
            && mcc.srcs.Find(source => source != replaced && Slashed(source.path).StartsWith($"{mcc.name}/{folder}/", StringComparison.OrdinalIgnoreCase)) is { } known ? $"\n云盘里“{known.name}”的文件夹也叫“{folder}”，其中同名的文件会被替换。" : "";

        void AskToReplace()
        {
            if (PathExistOnCloud(mcc, localSrcPath) is not { } known) Upload(null);
            // The list shows it under the name that it was given, and two files of one name may be different things.
            else Ask("云端的该分类中存在同名文件，替换还是取消" + (Path.GetFileName(localSrcPath).StartsWith(known.name, StringComparison.Ordinal) ? "" : $"\n替换后，云盘里的“{known.name}”就没有了。"), "替换", () => Upload(known));
        }

        void Upload(MyCloudSource? target) => UploadSourceToCloudBody(mcc, target, localSrcPath, showName, progressAction, doneAction, failedAction);

        void Refuse(string reason)
        {
            lookedAction?.Invoke();
            TipsWinManager.Tell(reason + Refusal);
        }

        static void Ask(string question, string yes, Action agreed)
        {
            if (MsgWinManager.Instance is var box && box != null) box.ShowMsg(question, yes, agreed);
        }
    }

    /// <summary>What an upload of this file would replace, as far as the category is known.</summary>
    public static MyCloudSource? PathExistOnCloud(MyCloudCategory mcc, string localSrcPath)
    {
        var name = NameOf(Slashed(localSrcPath));
        // Servers on Windows take "Pump.txt" and "pump.txt" for one.
        return mcc.srcs.Find(source => NameOf(Slashed(source.path)).Equals(name, StringComparison.OrdinalIgnoreCase));

        // Nearly every page is called "index.html": its folder tells it from others.
        static string NameOf(string path) => Belongings.IsPage(path) ? $"{Address.Name(Address.Parent(path))}/{Address.Name(path)}" : Address.Name(path);
    }

    /// <summary>Whether a resource may go to the drive as far as its files matter; megabytes are counted whole, file by file.</summary>
    public static bool FileSizeValid(string path, out string reason)
    {
        var account = AccountManager.Instance;
        reason = new Luggage(path).ObjectionFor(account != null ? account.spaceSize - account.usedSpaceSize : long.MaxValue);
        return reason.Length == 0;
    }

    /// <summary>The megabytes of a folder, and whether one of its files is too large to be sent.</summary>
    public static long GetFoldersSize(string folderPath, out bool existBigFile)
    {
        var luggage = Luggage.OfFolder(folderPath);
        existBigFile = luggage.HasLargeFile;
        return luggage.Megabytes;
    }

    /// <summary>The folder that goes to the drive as a whole; none for a single file.</summary>
    private static string? RootOf(string file) =>
        CourseSrcUtility.IsBundleSrc(file) ? GeneralUtility.GetBundleSrcRootFolderPath(file) : Belongings.IsPage(file) ? Path.GetDirectoryName(file) : null;

    private static string KeyOf(MyCloudCategory category, string file) => $"{category.name}/{Path.GetFileName(RootOf(file))}";

    private int HalfOf(MyCloudCategory category, string file) => halves.GetValueOrDefault(KeyOf(category, file));

    /// <param name="mcc">Where it belongs, whichever category is shown when it has arrived.</param>
    /// <param name="targetSrc">Is replaced.</param>
    private void UploadSourceToCloudBody(MyCloudCategory mcc, MyCloudSource? targetSrc, string localSrcPath, string showName, Action<float>? progressAction, Action<MyCloudCategory>? doneAction, Action<string>? failedAction)
    {
        var (address, name) = (WebRequestUtility.CombineHostUrlAndRelativeUrl(WebRequestUtility.hostUrl, "/user/uploadFile"), Path.GetFileName(localSrcPath));
        var (half, used, hasBegun) = (KeyOf(mcc, localSrcPath), AccountManager.Instance!.usedSpaceSize, false);
        StartRoutine(Counted(RootOf(localSrcPath) is not { } root ? HTTPUtility.UploadFile(address, localSrcPath, mcc.name, showName, name, new FileInfo(localSrcPath).Length, progressAction, Take, Fail)
            : Belongings.IsPage(localSrcPath) ? HTTPUtility.UploadFolder(address, root, mcc.name, showName, name, progressAction, Take, Fail)
            : HTTPUtility.UploadBundleFile(address, root, mcc.name, showName, name, progressAction, Take, Fail)));

        void Take(Json reply)
        {
            if (reply["code"].Int != 1)
            {
                Fail(reply["errMsg"].Text);
                return;
            }
            var result = reply["result"];
            UpdateSizeAndExpDate(result);
            // Only the last part of a resource brings the name back.
            if (result["name"].Text.Length == 0)
            {
                hasBegun = true;
                return;
            }
            halves.Remove(half);
            if (targetSrc is null)
            {
                mcc.srcs.Add(targetSrc = new() { Added = true });
                mcc.Changed = true;
            }
            CloudManager.Take(targetSrc, showName, result);
            doneAction?.Invoke(mcc);
        }

        void Fail(string reason)
        {
            if (reason.Length == 0) reason = NoConnection;
            if (hasBegun)
            {
                halves[half] = halves.GetValueOrDefault(half) + AccountManager.Instance!.usedSpaceSize - used;
                reason = $"{reason.TrimEnd('。')}。{Repair}";
            }
            failedAction?.Invoke(reason);
        }
    }

    private IEnumerator<IWait?> Counted(IEnumerator<IWait?> upload)
    {
        uploads++;
        try { yield return Wait.For(upload); }
        finally { uploads--; }
    }
}
