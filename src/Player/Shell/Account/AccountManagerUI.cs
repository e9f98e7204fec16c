using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Accounts;
using Player.Core;
using Player.Hub;

namespace Player.Shell;

/// <summary>
/// The learner's own page: who is signed in, and beside it the forms of the account, the cloud drive or what was used
/// lately. The classes cover all of it.
/// </summary>
[OneInProgram]
public sealed partial class AccountManagerUI : Component
{
    private const int AccountPage = 0, ClassesPage = 1, DrivePage = 2, RecentPage = 3;
    private const string Guest = "访客";

    public static AccountManagerUI? Instance => World.Latest<AccountManagerUI>();

    /// <summary>Of the tabs' texts and icons.</summary>
    [Authored] public Color normalColor = Theme.ColorOf("text1"), selectedColor = Theme.ColorOf("accent");

    /// <summary>The tabs, and the pages that they bring.</summary>
    public Button[] firstLevelSelectCardsBtns = [];
    public SceneObject[] secondLevelWindowsTrans = [];

    [Part] public Button? moreCoursesBtn;
    [Part("Tabs/Classes")] public Button courseClassSelectBtn = null!;

    /// <summary>Lists the classes; from their window.</summary>
    [NotAuthored] public Action? courseClassInitializingAction;

    [Part] public Label orgNameText = null!, titleAccountText = null!, titleAccountNameText = null!, initial = null!;
    [Part] public Button signInBtn = null!;

    /// <summary>The column at the left, which the classes cover.</summary>
    [Part] public Group person = null!;

    private int page;
    private bool isGuest;

    /// <summary>Shows one of the pages.</summary>
    public void UpdateSecondLevelWindows(int activeNum)
    {
        page = activeNum;
        for (var i = 0; i < firstLevelSelectCardsBtns.Length; i++)
        {
            var (tab, chosen) = (firstLevelSelectCardsBtns[i], i == activeNum);
            tab.On = chosen;
            if (tab.IsInteractable) tab.Label!.Color = chosen ? selectedColor : normalColor;
        }
        // Never switched off: the window of the classes has to have started before it can be asked for them.
        for (var i = 0; i < secondLevelWindowsTrans.Length; i++) DesktopFunctionManager.SetCanvasActive(secondLevelWindowsTrans[i].Get<Group>()!, i == activeNum);
        DesktopFunctionManager.SetCanvasActive(person, activeNum != ClassesPage);
        if (activeNum == RecentPage && !recentSrcsInitialized) InitializeRecentSources();
        if (activeNum == DrivePage && !cloudWinInitialized) InitializeMyCloudSpaceWin();
    }

    public void OpenWindow() => HideFunctionWindows();

    public void CloseWindow() => HideFunctionWindows();

    /// <summary>Asks, and leads back to signing in. Here 注销 is the end of the account: the question is titled like its button.</summary>
    public void SignOut()
    {
        if (TaskTurnOff.Instance is var ways && ways != null) ways.AskToGoBack(isGuest ? "去登录" : "退出登录");
    }

    /// <summary>Leaves at once, for an account that is there no more.</summary>
    public void LogoutNoRequest(Engine.Files.Json reply) => BuiltInScenes.StartAgain();

    protected override void OnStart()
    {
        for (var i = 0; i < firstLevelSelectCardsBtns.Length; i++)
        {
            var number = i;
            firstLevelSelectCardsBtns[i].onClick.Add(() => UpdateSecondLevelWindows(number));
        }
        if (moreCoursesBtn != null) moreCoursesBtn.onClick.Add(ShowCourses);
        courseClassSelectBtn.onClick.Add(() => courseClassInitializingAction?.Invoke());
        WireRecentSources();
        WireChanges();
        SignedInUser.Current.Changed += ShowUser;
        if (ActiveSrcListManager.Instance is var hub && hub != null) hub.RecentListWritten += ShowRecentSources;
        isGuest = !IsGuest;
        ShowUser();
    }

    protected override void OnDestroy()
    {
        SignedInUser.Current.Changed -= ShowUser;
        if (ActiveSrcListManager.Instance is var hub && hub != null) hub.RecentListWritten -= ShowRecentSources;
    }

    private static bool IsGuest => SignedInUser.Current.Account.Account.Length == 0;

    internal void ShowUser()
    {
        // When the program ends, the user goes while the page is being taken apart.
        if (orgNameText == null) return;
        var user = SignedInUser.Current.Shown;
        var name = user.Name.Length > 0 ? user.Name : user.Account.Length > 0 ? user.Account : Guest;
        (titleAccountNameText.Text, initial.Text) = (name, name[..1]);
        titleAccountText.Text = name == Guest ? "未登录，学习记录只保存在这台电脑上" : user.Account;
        var account = AccountManager.Instance;
        var org = account != null ? account.org : null;
        orgNameText.Text = org is null ? "" : org.simName.Length > 0 ? org.simName : org.name;
        orgNameText.Owner.Active = org is not null;
        ShowValue(NameForm, user.Name);
        ShowValue(NumberForm, account != null ? account.number : "");
        ShowValue(PhoneForm, account != null ? Hidden(account.phoneNum) : "");
        if (isGuest == IsGuest) return;
        isGuest = IsGuest;
        signInBtn.Owner.Active = isGuest;
        for (var i = 0; i < firstLevelSelectCardsBtns.Length; i++)
        {
            var locked = isGuest && i != RecentPage;
            firstLevelSelectCardsBtns[i].Interactable = !locked;
            firstLevelSelectCardsBtns[i].Owner.Get<Tooltip>()!.Text = locked ? "登录后可用" : "";
        }
        ShowServersList();
        UpdateSecondLevelWindows(isGuest ? RecentPage : AccountPage);
    }

    private void ShowValue(int form, string value) => accountManagerToggles[form].Owner.Find("Value")!.Get<Label>()!.Text = value;

    /// <summary>Enough to recognise it by, though others look on.</summary>
    private static string Hidden(string phone) => phone.Length > 7 ? $"{phone[..3]}****{phone[^4..]}" : phone;

    private static void ShowCourses()
    {
        if (DesktopFunctionManager.instance is var bar && bar != null) bar.ChangeSourceIndexType((int)DesktopFunctionManager.SourceIndexType.Course);
    }

    private static void HideFunctionWindows()
    {
        if (DesktopFunctionManager.instance is var bar && bar != null) bar.UpdateShowOrHideBehaviour(DesktopFunctionType.None);
    }
}
