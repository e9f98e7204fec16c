/*
 * Runs the settings window of the home screen: tabs that each show one panel, switches bound to
 * static settings, and rows for the installation's details and its help pages. OnStart wires the
 * tabs and switches and fills the rows once, and OnUpdate afterwards only refreshes the frame
 * rate. Switches write straight into SystemSetting and SoundManager, so no separate step applies
 * them. Opening and closing go through DesktopFunctionManager, and the two course editors are
 * reached through Edit, which clears the home screen away first.
 */
using System.Globalization;
using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.Courses;

namespace Player.Shell;

/// <summary>The settings of the home screen: modes and sounds, what this machine keeps, whose program it is, and the pages of help.</summary>
public sealed class SettingWin : Component
{
    /// <summary>A tab for each panel, in the same order.</summary>
    public Toggle?[] firstLevelSelectCardsBtns = [];
    /// <summary>
    /// Index i here belongs to tab i. Both arrays need the same length and no null entries, because
    /// each is looped over somewhere and the loops dereference without a test.
    /// </summary>
    public SceneObject?[] secondLevelWindowsTrans = [];

    [Part("EdittingMode/Switch")] public Toggle edittingModeToggle = null!;
    [Part("Editors")] public SceneObject editorsRow = null!;
    [Part("InterSound/Switch")] public Toggle interSoundToggle = null!;
    [Part("TipsSound/Switch")] public Toggle tipsSoundToggle = null!;
    [Part("StepSound/Switch")] public Toggle stepSoundToggle = null!;
    [Part] public Label fpsText = null!;
    [Part("Update/CheckBtn")] public Button checkUpdateBtn = null!;

    [Part("PlatformName/Value")] public Label about_platformNameText = null!;
    [Part("Version/Value")] public Label about_versionText = null!;
    [Part("AuthorizeName/Value")] public Label about_authorizeNameText = null!;
    [Part("Copyright/Value")] public Label about_copyrightText = null!;
    [Part("Website/Button")] public Button about_websiteUrlText = null!;
    [Part("WeChat/Image")] public Image about_weChatImage = null!;

    [Part] public Rows helpItemsParent = null!;

    /// <summary>
    /// No rate rounds to -1 at the start, so the first OnUpdate writes the label even when the rate
    /// is 0.
    /// </summary>
    private float shownRate = -1;

    public void UpdateSecondLevelWindows(int tab)
    {
        for (var i = 0; i < secondLevelWindowsTrans.Length; i++)
        {
            // Set without notification, since the handlers added in OnStart call this method again
            // whenever a tab goes on.
            firstLevelSelectCardsBtns[i]!.SetIsOnWithoutNotify(i == tab);
            secondLevelWindowsTrans[i]!.Active = i == tab;
        }
    }

    public void OpenWindow() => DesktopFunctionManager.instance!.UpdateShowOrHideBehaviour(DesktopFunctionType.SettingWin);

    public void CloseWindow() => DesktopFunctionManager.instance!.UpdateShowOrHideBehaviour(DesktopFunctionType.None);

    public void EditCourse() => Edit(() =>
    {
        // The other editor is sent away before this one opens; EditCourseFiles does the same the
        // other way round.
        CourseEditorMenuCtrl.Instance!.StayAway();
        CourseEdittingWindow.Instance!.OpenWindow();
    });

    public void EditCourseFiles() => Edit(() =>
    {
        CourseEdittingWindow.Instance!.StayAway();
        CourseEditorMenuCtrl.Instance!.OpenWindow();
    });

    public void ClearCache() => Housekeeping.ClearCache();

    public void ClearSetting() => Housekeeping.ClearSetting();

    public void Reset() => Housekeeping.Reset();

    /// <summary>A version that was ignored is offered again.</summary>
    public void CheckUpdate()
    {
        checkUpdateBtn.Interactable = false;
        if (UpdateManager.Instance is var updates && updates != null) updates.CheckNewestVersion(false, () => checkUpdateBtn.Interactable = true);
    }

    public void OpenWebsite() => Housekeeping.OpenPage(SystemSetting.about_websiteUrl);

    /// <summary>By its id: a page that could not be loaded has left its number to the next one.</summary>
    public void OpenHelp(HelpPageData page)
    {
        // Rows may outlive the list they were built from, so the page must still be in the current
        // installation before the help window is opened.
        if (!Installation.Current.HelpPages.Contains(page))
        {
            HelpWin.TellMissing();
            return;
        }
        DesktopFunctionManager.instance!.UpdateShowOrHideBehaviour(DesktopFunctionType.HelpingWin);
        if (HelpWin.Instance != null) HelpWin.Instance.OpenPage(page.id);
    }

    protected override void OnStart()
    {
        for (var i = 0; i < firstLevelSelectCardsBtns.Length; i++)
        {
            // A for loop has one variable for all its rounds. Without this copy every handler
            // would see the final i, which is past the last panel.
            var tab = i;
            firstLevelSelectCardsBtns[i]!.onValueChanged.Add(on =>
            {
                if (on) UpdateSecondLevelWindows(tab);
            });
        }
        UpdateSecondLevelWindows(0);

        Follow(edittingModeToggle, SystemSetting.isEdittingMode, on =>
        {
            // One assignment keeps the stored mode and the visibility of the editors' row equal.
            SystemSetting.isEdittingMode = editorsRow.Active = on;
            Log.Info((on ? "进入" : "退出") + "编辑模式。");
        });
        // Follow sets the switch silently, so its handler has not run yet and the row needs its
        // first state here.
        editorsRow.Active = SystemSetting.isEdittingMode;
        Follow(interSoundToggle, SoundManager.interSoundIsOn, on => SoundManager.interSoundIsOn = on);
        Follow(tipsSoundToggle, SoundManager.tipSoundIsOn, on => SoundManager.tipSoundIsOn = on);
        Follow(stepSoundToggle, SoundManager.stepSoundIsOn, on =>
        {
            SoundManager.stepSoundIsOn = on;
            // The flag alone does not touch an audio source that already exists, so that source is
            // switched here too, if there is one.
            if (SoundManager.Instance is var sounds && sounds != null && sounds.stepSoundAudioSource is var voice && voice != null) voice.Enabled = on;
        });
        // The parent is the whole row, so caption and button vanish together on other platforms
        // than Windows.
        checkUpdateBtn.Owner.Parent!.Active = Platform.IsWindows;
        ShowAbout();
        helpItemsParent.Show(Installation.Current.HelpPages, (SceneObject row, HelpPageData page) =>
        {
            // The number shown is the place in the list plus one: the page at index 0 reads 1.
            row.Find("NumBG/Num")!.Get<Label>()!.Text = $"{Installation.Current.HelpPages.IndexOf(page) + 1}";
            row.Find("Title")!.Get<Label>()!.Text = page.name;
        });
    }

    protected override void OnUpdate()
    {
        // Rounded to one decimal, so that tiny changes do not rewrite the label: 59.96 becomes
        // 599.6, then 600, and shows as 60.
        var rate = MathF.Round(DontDestroyed.m_FPS * 10) / 10;
        if (rate == shownRate) return;
        fpsText.Text = (shownRate = rate).ToString(CultureInfo.InvariantCulture);
    }

    /// <summary>The home screen gives way to an editor.</summary>
    private void Edit(Action open)
    {
        CloseWindow();
        if (Desktop.instance is var home && home != null) home.HideDesktop();
        open();
    }

    /// <summary>
    /// Shows the present value first and adds the handler after it, so binding a switch never
    /// counts as a change by the user.
    /// </summary>
    private static void Follow(Toggle toggle, bool now, Action<bool> changed)
    {
        toggle.SetIsOnWithoutNotify(now);
        toggle.onValueChanged.Add(changed);
    }

    private void ShowAbout()
    {
        Fill(about_platformNameText, SystemSetting.about_platformName);
        Fill(about_versionText, SystemSetting.about_version);
        Fill(about_authorizeNameText, SystemSetting.about_authorizeObjectName);
        Fill(about_copyrightText, SystemSetting.about_copyright);
        about_websiteUrlText.Label!.Text = SystemSetting.about_websiteUrl;
        about_websiteUrlText.Owner.Parent!.Active = SystemSetting.about_websiteUrl.Length > 0;
        about_weChatImage.Sprite = SystemSetting.about_weChatSprite;
        about_weChatImage.Owner.Parent!.Active = SystemSetting.about_weChatSprite is not null;

        // What nobody has said has no row.
        static void Fill(Label value, string text)
        {
            value.Text = text;
            value.Owner.Parent!.Active = text.Length > 0;
        }
    }
}
