using Engine.Animation.Tweens;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Accounts;
using Player.Controllers;
using Player.Core;
using Player.CourseModel;

namespace Player.Shell;

// The cloud drive: its allowance, its categories, and page by page what is in the chosen one.
public sealed partial class AccountManagerUI
{
    private static readonly Color Dark = new(0.25f, 0.25f, 0.25f), Grey = new(0.5f, 0.5f, 0.5f), Red = new(1, 0, 0);

    /// <summary>What is seen of the drive; nothing of it where the server offers none.</summary>
    public SceneObject[] objsBindingCloudServer = [];

    [Part("Verify/Label")] public Label cloudVerifyText = null!;
    [Part] public Label cloudExpDateText = null!, cloudVolumeText = null!;
    [Part] public ScaleMarks cloudVolumeMarks = null!;
    [Part("DrivePage/Functions")] public Group functionCanvasGrp = null!;

    [Part] public Rows cloudfolderRTParent = null!, cloudSrcRTParent = null!;
    [Part] public ScrollView cloudSrcsScrollRect = null!;
    [Part] public Label noCloudSrc = null!;
    [Part] public Label loadingIndicatorText = null!;
    [Part("LoadingIndicator")] public Group loadingIndicator = null!;

    [Part] public Button showCreateCategoryWinBtn = null!, showCreateCategoryWinCloseBtn = null!, createCategoryBtn = null!, deleteCurFolderBtn = null!;
    [Part] public InputField newCategoryInputField = null!;
    [Part("NewCategoryWin")] public Group newCategoryCanvasGroup = null!;

    /// <summary>A page is being loaded.</summary>
    public bool isLoadingMoreCloudSrc { get; private set; }

    /// <summary>The page has been set up.</summary>
    public bool cloudWinInitialized { get; private set; }

    private Routine? curLoadCatelogCoroutine;

    /// <summary>Counts the loads: an answer that another category no longer waits for is kept, not shown.</summary>
    private int load;

    private static CloudManager Cloud => CloudManager.Instance!;

    /// <summary>Whether files can be put there from here: at a desk, with a mouse.</summary>
    private static bool CanEdit => CtrllerManager.instance is var manager && (manager == null || manager.Device.HasDesktopMouse);

    public void InitializeMyCloudSpaceWin()
    {
        var account = AccountManager.Instance;
        if (account == null || !account.isCloudServer)
        {
            foreach (var part in objsBindingCloudServer) part.Active = false;
            return;
        }
        cloudWinInitialized = true;
        cloudVerifyText.Text = account.spaceAllocated ? "已授权" : "未授权";
        cloudVerifyText.Color = account.spaceAllocated ? Dark : Grey;
        cloudExpDateText.Text = !account.spaceAllocated ? "----------" : account.spaceDayCount == 0 || account.spaceExpDate.Length == 0 ? "无限期" : account.spaceExpDate[..Math.Min(10, account.spaceExpDate.Length)];
        cloudExpDateText.Color = account.spaceExpDateValid ? Dark : Red;
        var share = account.spaceSize == 0 ? 1 : Math.Clamp((float)account.usedSpaceSize / account.spaceSize, 0, 1);
        cloudVolumeText.Color = new(share, 1 - share, 0);
        ShowVolume();
        functionCanvasGrp.Interactable = account.spaceAllocated;

        uploadSrcBtn.Interactable = false;
        showUploadSourceWinBtn.onClick.Add(SwitchUploadWinVisible);
        uploadSourceWinCloseBtn.onClick.Add(SwitchUploadWinVisible);
        showCreateCategoryWinBtn.onClick.Add(SwitchCreateCategoryWinVisible);
        showCreateCategoryWinCloseBtn.onClick.Add(SwitchCreateCategoryWinVisible);
        browseBtn.onClick.Add(Browse);
        curSrcNameIF.onValueChanged.Add(_ => ReadyToUpload());
        uploadSrcBtn.onClick.Add(Upload);
        createCategoryBtn.onClick.Add(CreateCategory);
        deleteCurFolderBtn.onClick.Add(DeleteCategory);
        cloudSrcsScrollRect.onPulledPastEnd.Add(() =>
        {
            if (!isLoadingMoreCloudSrc && Cloud.curFocusCategory is { } shown) curLoadCatelogCoroutine = StartRoutine(LoadMoreContent(shown));
        });
        if (Cloud.myCloudCategories.Count > 0) InitializeCloudCategoriesListUI();
    }

    public void InitializeCloudCategoriesListUI()
    {
        ShowCategories();
        if (Cloud.myCloudCategories.Count > 0) Choose(Cloud.myCloudCategories[0]);
    }

    /// <summary>Adds the row of a category at the end.</summary>
    public void ShowCategoryItem(MyCloudCategory mcc)
    {
        if (!Cloud.myCloudCategories.Contains(mcc)) Cloud.myCloudCategories.Add(mcc);
        ShowCategories();
    }

    public void UpdateFocusCloudCategoryUI(MyCloudCategory? curFocusCategory)
    {
        foreach (var category in Cloud.myCloudCategories)
            if (category.activeImageObj is var mark && mark != null) mark.Active = category == curFocusCategory;
        // The first one stays: there must be a place for files.
        deleteCurFolderBtn.Interactable = CanEdit && curFocusCategory is not null && curFocusCategory != Cloud.myCloudCategories[0];
    }

    /// <summary>Lists what is known of a category; if it is listed already, what is new.</summary>
    public void LoadMyCloudSrcUI(MyCloudCategory mcc)
    {
        var isNew = mcc != Cloud.curFocusCategory || mcc.srcs.Count > cloudSrcRTParent.Count;
        Cloud.curFocusCategory = mcc;
        ShowSources();
        if (!isNew && mcc.srcs.Count > 0) TipsWinManager.Tell("该分类下没有更多资源了");
    }

    /// <summary>Asks for the next page, unless one is on its way.</summary>
    public IEnumerator<IWait?> LoadMoreContent(MyCloudCategory mcc) => Load(mcc, isAsked: true);

    /// <summary>Asks for more as long as there is room to show it: a list that ends before the view does looks whole.</summary>
    private IEnumerator<IWait?> FillView(MyCloudCategory mcc)
    {
        // The rows have to have found their places.
        yield return null;
        yield return null;
        if (mcc == Cloud.curFocusCategory && !mcc.IsWhole && cloudSrcsScrollRect.content!.Size.Y <= cloudSrcsScrollRect.viewport!.Size.Y) yield return Wait.For(Load(mcc, isAsked: false));
    }

    /// <param name="isAsked">The learner wants to see more, and is told when there is nothing.</param>
    private IEnumerator<IWait?> Load(MyCloudCategory mcc, bool isAsked)
    {
        if (isLoadingMoreCloudSrc) yield break;
        isLoadingMoreCloudSrc = true;
        var (turn, known) = (++load, mcc.srcs.Count);
        loadingIndicatorText.Text = "加载中……";
        Tween.Alpha(loadingIndicator, 1, 0);
        Cloud.GetMyCloudSrc(mcc, _ =>
        {
            if (this == null || turn != load) return;
            EndLoading(mcc.srcs.Count == 0 ? "" : mcc.srcsLoaded ? "没有更多了" : "加载完毕");
            if (isAsked) LoadMyCloudSrcUI(mcc);
            else ShowSources();
            if (mcc.srcs.Count > known) curLoadCatelogCoroutine = StartRoutine(FillView(mcc));
        }, () =>
        {
            if (this == null || turn != load) return;
            EndLoading("");
            if (mcc.srcsLoaded) ShowSources();
            else ShowSources("这个分类打不开\n请检查网络，再点一次分类重试");
        });
        yield return null;
    }

    public void SwitchCreateCategoryWinVisible()
    {
        if (newCategoryCanvasGroup.Alpha == 0) newCategoryInputField.Text = $"云盘分类{Cloud.myCloudCategories.Count}";
        SwitchVisible(newCategoryCanvasGroup, showCreateCategoryWinBtn);
        if (newCategoryCanvasGroup.Interactable) newCategoryInputField.Activate();
    }

    private static void SwitchVisible(Group panel, Button opener)
    {
        var shown = !panel.Interactable;
        panel.Interactable = panel.BlocksPointers = opener.On = shown;
        Tween.Alpha(panel, shown ? 1 : 0, 0.3f);
    }

    private void ShowVolume()
    {
        var account = AccountManager.Instance!;
        cloudVolumeText.Text = account.spaceAllocated ? $"{account.usedSpaceSize}M / {account.spaceSize}M" : "----- / -----";
        cloudVolumeMarks.Value = account.spaceSize == 0 ? 0 : (float)account.usedSpaceSize / account.spaceSize;
        // A full drive can be used again when something has been deleted.
        showCreateCategoryWinBtn.Interactable = showUploadSourceWinBtn.Interactable = CanEdit && account is { spaceAllocated: true, spaceExpDateValid: true, spaceSizeValid: true };
    }

    private void ShowCategories() => cloudfolderRTParent.Show(Cloud.myCloudCategories, (Button row, MyCloudCategory category) =>
    {
        row.Label!.Text = category.name;
        category.activeImageObj = row.Owner.Find("Image");
        category.activeImageObj!.Active = category == Cloud.curFocusCategory;
        row.onClick.ClearAdded();
        row.onClick.Add(() => Choose(category));
    });

    /// <summary>Shows a category, and fetches its first page if nothing of it is known.</summary>
    private void Choose(MyCloudCategory category)
    {
        StopRoutine(curLoadCatelogCoroutine);
        load++;
        EndLoading("");
        Cloud.curFocusCategory = category;
        UpdateFocusCloudCategoryUI(category);
        curLoadCatelogCoroutine = StartRoutine(category.srcs.Count == 0 ? LoadMoreContent(category) : FillView(category));
        ShowSources();
        cloudSrcsScrollRect.VerticalPosition = 1;
    }

    private void EndLoading(string result)
    {
        isLoadingMoreCloudSrc = false;
        loadingIndicatorText.Text = result;
        Tween.Alpha(loadingIndicator, 0, 0.5f).After(result.Length > 0 ? 1.5f : 0);
    }

    private void ShowSources(string nothing = "这个分类里还没有资源\n用右上角的“上传资源”放入文件")
    {
        var category = Cloud.curFocusCategory!;
        (noCloudSrc.Text, noCloudSrc.Owner.Active) = (nothing, category.srcs.Count == 0 && !isLoadingMoreCloudSrc);
        cloudSrcRTParent.Show(category.srcs, (Button row, MyCloudSource source) => Show(row, source));
    }

    private void Show(Button row, MyCloudSource source)
    {
        row.Owner.Find("Icon")!.Get<Icon>()!.Glyph = CourseSrcUtility.GetIcon(source.path);
        Write(row, "Text", source.name);
        Write(row, "TypeText", CourseSrcUtility.GetTypeName(source.path));
        Write(row, "UploadDateText", source.uploadTime);
        row.onClick.ClearAdded();
        row.onClick.Add(() =>
        {
            HideFunctionWindows();
            CourseSrcUtility.GeneralLoad(source.totalPath, name: source.name);
            // Whoever reads that nothing here opens it looks for another one.
            if (ResourceKind.OfAddress(source.path).Class is not null && Desktop.instance is var home && home != null) home.HideDesktop();
        });
        var delete = row.Owner.Find("DeleteBtn")!.Get<Button>()!;
        delete.Interactable = CanEdit;
        delete.onClick.ClearAdded();
        delete.onClick.Add(() => Delete(source));
    }

    private void Delete(MyCloudSource source)
    {
        var category = Cloud.curFocusCategory!;
        // The next file comes under the pointer, and a second click of a hasty hand would hit that one.
        MsgWinManager.Instance!.ShowMsg($"确定删除“{source.name}”么【不可撤销】？", "删除", () => Cloud.DeleteSrc(category, source, ShowChange, null), destroys: true);
    }

    /// <summary>A category that is not shown any more only knows of its change.</summary>
    private void ShowChange(MyCloudCategory category)
    {
        if (this == null) return;
        ShowVolume();
        if (category != Cloud.curFocusCategory) return;
        ShowSources();
        // A file that was replaced keeps its row.
        foreach (var source in category.srcs) cloudSrcRTParent.Refresh(source);
        if (!isLoadingMoreCloudSrc) curLoadCatelogCoroutine = StartRoutine(FillView(category));
    }

    private void CreateCategory()
    {
        if (newCategoryInputField.Text.Length == 0)
        {
            TipsWinManager.Tell("分类名不能为空。");
            return;
        }
        createCategoryBtn.Waiting = true;
        Cloud.CreateCloudCategory(newCategoryInputField.Text, category =>
        {
            if (this == null) return;
            createCategoryBtn.Waiting = false;
            ShowCategoryItem(category);
            Choose(category);
            if (newCategoryCanvasGroup.Interactable) SwitchCreateCategoryWinVisible();
        }, () =>
        {
            if (this != null) createCategoryBtn.Waiting = false;
        });
    }

    private void DeleteCategory()
    {
        if (Cloud.curFocusCategory is not { } category) TipsWinManager.Tell("没有可以删除的分类？");
        else MsgWinManager.Instance!.ShowMsg($"确定删除{category.name}分类及其中的所有文件么【不可撤销】？", "删除", () => Cloud.DeleteCloudCategory(category.name, () =>
        {
            Cloud.myCloudCategories.Remove(category);
            if (this == null) return;
            ShowVolume();
            InitializeCloudCategoriesListUI();
        }), destroys: true);
    }
}
