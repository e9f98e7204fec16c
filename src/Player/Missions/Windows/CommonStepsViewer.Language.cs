/*
 * Translates the mission window in place. Two kinds of text are kept apart: what authors wrote is
 * looked up by member name through CommonLang, while the window's own phrases go through Phrases,
 * with the Chinese wording as their key. The switch hands the choice to the mission, and the
 * window, registered there as a language view, rewrites itself in RefreshLanguage. AuthoredLabels
 * tells the general translation which labels to pass over.
 */
using Engine.Interface;

namespace Player.Missions;

// The window speaks the language that its mission shows.
public sealed partial class CommonStepsViewer
{
    /// <summary>
    /// False without a mission, so L then returns the Chinese it was given.
    /// </summary>
    private bool ShowsEnglish => Mission() is { displayLanguage: MissionLanguage.En };

    /// <summary>One of the window's own texts.</summary>
    public string L(string chinese) => ShowsEnglish ? Phrases.English(chinese) : chinese;

    public string MissionName() => MyCommonMissionSrc == null ? "" : CommonLang.Text(MyCommonMissionSrc, "nameOfMission", MyCommonMissionSrc.nameOfMission);

    public string MissionDescription() => MyCommonMissionSrc == null ? "" : CommonLang.Text(MyCommonMissionSrc, "missionDescription", MyCommonMissionSrc.missionDescription);

    public void OnLanguageToggle(bool english)
    {
        // A mission locked to English, or none at all, ignores the switch.
        if (Mission() is { defaultIsLockingEnglish: false } mission) mission.SetDisplayLanguage(english ? MissionLanguage.En : MissionLanguage.Zh);
    }

    public void RefreshLanguage()
    {
        if (MyCommonMissionSrc == null) return;
        missionNameTitleText.Text = MissionName();
        descText.Text = MissionDescription();
        RefreshStepNames();
        // A report that was not written yet needs no translation; it is written in the current
        // language when it is shown.
        if (reportBuilt) UpdateReportUI();
        // Has to run before the start button is named, since it would overwrite that label.
        ApplyViewerChrome();
        // Other buttons that start something have the same English name.
        missionStartBtn.Label!.Text = L(Mission() is { Started: true } ? "继续" : "开始任务");
        ShowLanguage();
    }

    /// <summary>Translates what the template says, there and back.</summary>
    public void ApplyViewerChrome()
    {
        TranslateTooltips();
        var own = AuthoredLabels();
        foreach (var label in Owner.GetAllBelow<Label>(inactiveToo: true))
        {
            var text = label.Text;
            // Passed over are empty labels, authored ones, those on a frozen sheet, which keeps
            // the language it was frozen in, and those that share a parent with the language
            // switch.
            if (text.Length == 0 || own.Contains(label) || sheet.IsFrozen && label.Owner.GetAbove<ReportSheet>() == sheet || label.Owner.Parent == languageToggle.Owner.Parent) continue;
            // The label's present text is the key in both directions. The exam note is recognised
            // by its beginning and exchanged whole, and on the way back by being equal to
            // ExamNoteEn.
            label.Text = ShowsEnglish
                ? text.StartsWith("※测试模式：", StringComparison.Ordinal) ? ExamNoteEn : Phrases.English(text)
                : text == ExamNoteEn ? ExamNoteZh : Phrases.Chinese(text);
        }
    }

    private void TranslateTooltips()
    {
        foreach (var tooltip in Owner.GetAllBelow<Tooltip>(inactiveToo: true)) tooltip.Text = ShowsEnglish ? Phrases.English(tooltip.Text) : Phrases.Chinese(tooltip.Text);
    }

    private void SetupLanguageToggle()
    {
        ShowLanguage();
        // Without this, a second set-up would leave two handlers on the switch.
        languageToggle.onValueChanged.ClearAdded();
        languageToggle.onValueChanged.Add(OnLanguageToggle);
    }

    private void ShowLanguage()
    {
        if (MyCommonMissionSrc == null) return;
        // Without notice, or showing the state would call OnLanguageToggle again.
        languageToggle.SetIsOnWithoutNotify(MyCommonMissionSrc.defaultIsLockingEnglish || ShowsEnglish);
        // A mission with both languages that is locked to English shows the switch on but closed,
        // and the tooltip gives the reason.
        languageToggle.Interactable = MyCommonMissionSrc.HasBilingual && !MyCommonMissionSrc.defaultIsLockingEnglish;
        languageToggle.Owner.GetOrAdd<Tooltip>().Text = languageToggle.Interactable ? "" : MyCommonMissionSrc.defaultIsLockingEnglish ? "This task is in English only" : "本任务只有中文";
    }
}
