using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Accounts;
using Player.Core;
using Player.CourseModel;
using Player.Hub;

namespace Player.Shell;

// What was used lately: the list of this machine, or the one that the server keeps.
public sealed partial class AccountManagerUI
{
    [Part] public Button showRecentSrcsListWinBtn = null!;
    [Part] public Rows recentItemsParent = null!;
    [Part] public SceneObject noRecent = null!, cloudLabel = null!;

    /// <summary>Off for the list of this machine, on for the server's.</summary>
    [Part] public Toggle localCloudRecentToggle = null!;
    [Part] public Button? submitRecentSrcsListBtn;

    /// <summary>The page has been shown.</summary>
    public bool recentSrcsInitialized { get; private set; }

    private Routine? lookingForFiles;

    /// <summary>One entry of the list; its place tells it from another visit to the same resource.</summary>
    private sealed record Recent(int Place, RecentSource Source);

    public void UpdateRecentSourcesListUI(bool showLocal)
    {
        var (hub, account) = (ActiveSrcListManager.Instance, AccountManager.Instance);
        if (submitRecentSrcsListBtn != null) submitRecentSrcsListBtn.Interactable = hub != null && hub.localListNotEqualNetList;
        var list = showLocal ? hub != null ? hub.localRecentSrcsList : null : account != null ? account.recentSrcListFromNet : null;
        var shown = (list ?? []).Select((source, place) => new Recent(place, source)).Where(recent => !string.IsNullOrEmpty(recent.Source.path) && AccountManager.IsOwn(recent.Source)).ToList();
        recentItemsParent.Show(shown, (Button row, Recent recent) => Show(row, recent));
        noRecent.Active = shown.Count == 0;
        StopRoutine(lookingForFiles);
        lookingForFiles = StartRoutine(LookForFiles(shown));
    }

    /// <summary>Locks the rows whose files are not to be had here. A share that does not answer takes half a minute: nobody waits for that.</summary>
    private IEnumerator<IWait?> LookForFiles(List<Recent> shown)
    {
        foreach (var recent in shown)
        {
            var path = recent.Source.path;
            // A path of another system may be one that this machine knows all the same.
            var looking = Task.Run(() => CourseSrcUtility.IsEffectiveSrcPath(path) || Disk.Exists(path));
            yield return Wait.For(looking);
            if (recentItemsParent.RowOf(recent) is var row && row != null) row.Get<Button>()!.Interactable = looking is { IsCompletedSuccessfully: true, Result: true };
        }
    }

    /// <summary>The learner comes home, from something that was not in the list yet. Nothing can be looked for before he sees the home screen.</summary>
    private void ShowRecentSources()
    {
        if (recentSrcsInitialized && Owner.ActiveInHierarchy) UpdateRecentSourcesListUI(!localCloudRecentToggle.IsOn);
    }

    protected override void OnEnable() => ShowRecentSources();

    private void Show(Button row, Recent recent)
    {
        var source = recent.Source;
        row.Owner.Name = $"{recent.Place}";
        row.Owner.Find("Icon")!.Get<Icon>()!.Glyph = CourseSrcUtility.GetIcon(source.path);
        Write(row, "SrcName", source.name);
        Write(row, "SrcTypeName", CourseSrcUtility.GetTypeName(source.path));
        Write(row, "DurationText", $"{source.duration / 60} 分 {source.duration % 60} 秒");
        Write(row, "DateTimeText", source.loadTime);
        row.Interactable = true;
        row.onClick.ClearAdded();
        row.onClick.Add(() =>
        {
            HideFunctionWindows();
            ActiveSrcListManager.Instance!.OpenRecent(source, row.Owner.Get<Rect>());
            if (Desktop.instance is var home && home != null) home.HideDesktop();
        });
    }

    private static void Write(Component row, string name, string? text) => row.Owner.Find(name)!.Get<Label>()!.Text = text ?? "";

    private void WireRecentSources()
    {
        showRecentSrcsListWinBtn.onClick.Add(ShowRecentSources);
        localCloudRecentToggle.onValueChanged.Add(ChooseList);
        if (submitRecentSrcsListBtn != null) submitRecentSrcsListBtn.onClick.Add(SubmitRecentSources);
    }

    private void InitializeRecentSources()
    {
        recentSrcsInitialized = true;
        localCloudRecentToggle.SetIsOnWithoutNotify(false);
        UpdateRecentSourcesListUI(true);
    }

    /// <summary>A guest has no list at the server.</summary>
    private void ShowServersList()
    {
        cloudLabel.Active = localCloudRecentToggle.Owner.Active = !isGuest;
        if (submitRecentSrcsListBtn != null) submitRecentSrcsListBtn.Owner.Parent!.Active = !isGuest;
    }

    private void ChooseList(bool fromServer)
    {
        var account = AccountManager.Instance;
        if (!fromServer)
        {
            UpdateRecentSourcesListUI(true);
            return;
        }
        if (account == null || account.isGettingRecentSrcsList)
        {
            localCloudRecentToggle.SetIsOnWithoutNotify(false);
            return;
        }
        localCloudRecentToggle.Interactable = false;
        account.GetRecentSrcsList(() =>
        {
            if (this == null) return;
            UpdateRecentSourcesListUI(false);
            localCloudRecentToggle.Interactable = true;
        }, _ =>
        {
            TipsWinManager.Tell("没有可以显示的云端学习路径。");
            if (this == null) return;
            // What is listed is still the list of this machine.
            localCloudRecentToggle.SetIsOnWithoutNotify(false);
            localCloudRecentToggle.Interactable = true;
        });
    }

    private void SubmitRecentSources()
    {
        const string failed = "提交最近学习路径数据出错。";
        var (account, hub) = (AccountManager.Instance, ActiveSrcListManager.Instance);
        if (account == null || hub == null || !hub.localListNotEqualNetList) return;
        submitRecentSrcsListBtn!.Waiting = true;
        account.SubmitRecentSourcesList(() =>
        {
            if (this == null) return;
            submitRecentSrcsListBtn.Waiting = false;
            // Both lists are the same now; the server's is shown as it has it.
            if (localCloudRecentToggle.IsOn) UpdateRecentSourcesListUI(false);
            else localCloudRecentToggle.IsOn = true;
        }, reason =>
        {
            // A refusal begins with these words already.
            TipsWinManager.Tell(failed + reason.Replace("提交资源出错.", "").Replace(failed, ""));
            if (this != null) submitRecentSrcsListBtn.Waiting = false;
        });
    }
}
