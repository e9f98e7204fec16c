using Engine.Interface;
using Engine.Scenes;
using Player.Judging;

namespace Player.Missions;

/// <summary>The fixed texts of the step windows in the language that their mission shows.</summary>
public static class CommonUiLang
{
    private static readonly PhraseTable Phrases = new(
        ("关闭", "Close"),
        ("朗读提示", "Read aloud"),
        ("打开任务窗口", "Open the mission window"),
        ("确定", "OK"),
        ("继续", "Continue"),
        ("提示", "Hint"),
        ("撤销", "Undo"),
        ("自动完成", "Auto"),
        ("跳过", "Skip"),
        ("重录", "Re-record"),
        ("播放", "Play"),
        ("解析：", "Analysis:"),
        ("解析", "Explanation"),
        ("按住说话", "Hold to speak"),
        ("正在录音", "Recording"),
        ("听一听自己的录音，再确定", "Listen to yourself, then confirm"),
        ("可以再试一次，也可以跳过，不扣分。", "Try again, or skip: it costs nothing."),
        ("没有找到麦克风，不能录音", "There is no microphone to record with"),
        ("没有录制待用音频", "Nothing has been recorded"),
        ("音频时间太短无效", "That was too short"),
        ("音频数据太短，作为无效数据中断", "The recording is too short"),
        ("未成功录制音频提交", "The recording has failed"),
        ("语音没有识别出文本", "No words were recognised"),
        ("没有设置语音识别服务，不能评判", "There is no speech service to judge this"),
        ("语音识别服务现在不能使用", "The speech service cannot be used now"),
        ("当前模式不实际上传音频文件进行评判", "Recordings are not judged here"),
        ("这次没有得到评分，请重试", "There was no score this time. Try again"),
        ("语音判定不符合参考答案要求", "This is not what was to be said"),
        ("未录制音频，扣除本步骤的分数", "Nothing was recorded: no points for this step"),
        ("跳过评判，扣除本步骤的分数", "Skipped: no points for this step"),
        ("选错扣分；", "A wrong option was chosen. "),
        ("漏选扣分；", "A right option was missed. "),
        ("漏选扣一半分；", "A right option was missed: half the points. "),
        ("回答错误扣分；", "Wrong answer. "),
        ("自动完成步骤扣分；", "Nothing was chosen: no points. "),
        ("自动完成本步骤扣分；", "Nothing was chosen: no points. "),
        ("对话过程存在回答错误扣分(#；", "Wrong answers in the talk: −# points."),
        ("操作错误扣分", "A mistake"),
        ("操作错误。", "A mistake."),
        ("操作错误", "That was wrong"),
        ("位置错误", "Wrong place"),
        ("操作错误扣分，扣除#分;", "A mistake: −# points."),
        ("操作错误扣分：从本步骤总分（#分）中扣除#分；", "A mistake: of this step's # points, # are lost."),
        ("当前步骤不应该做此操作，扣除该步骤内#分，该步骤共#分", "Not at this step: −# of its # points"),
        ("当前步骤不应该做此操作", "Not at this step"),
        (Scoring.HintNote, Scoring.HintTipEn),
        (Scoring.DoneNote, Scoring.DoneTipEn),
        (Scoring.WrongChoiceNote, "That was wrong: half of the step's points are lost."),
        (Scoring.OffPathNote, "Too far from the path: a quarter of the step's points is lost."),
        (Scoring.OffEndNote, "That is not where it belongs: half of the step's points are lost."),
        ("【单选】", "[Single]"),
        ("【多选】", "[Multiple]"),
        ("请输入", "Enter text"),
        ("输入项:", "Item:"),
        ("评判中", "Judging"),
        ("请完成当前步骤操作", "Complete the current step"),
        ("点图片关闭预览", "Tap image to close preview"),
        ("场景人物", "Character"),
        ("人物对话", "Dialogue"),
        ("音频判别完成，点击确定完成本步骤", "Voice judged. Tap OK to finish."),
        ("关闭该窗口视为自动完成", "Closing this window counts as auto-complete"),
        ("点击确定即自动完成", "Tap OK to auto-complete"),
        ("会话跳转失败", "Failed to jump to the next dialogue"),
        ("并没有完整进行所有对话，确定退出的话会影响本步骤的得分。确定吗？", "Not all dialogues are finished. Exit anyway and affect the score?"),
        ("存在没有输入的项，确定的话会影响本步骤的得分。确定吗？", "Some fields are empty. Continue and affect the score?"),
        ("退出窗口意味着放弃本次输入，本步骤并未完成。确定吗？", "Leaving discards this input and the step stays unfinished. Continue?"),
        ("没有录制任何音频，确定的话会影响本步骤的得分。确定吗？", "No audio recorded. Continue and affect the score?"),
        ("确定重新录制么？", "Re-record?"),
        ("录音回放仅支持在客户端上使用", "Playback is only available in the client"),
        ("音频过短，被判别为无效音频", "Audio is too short to be valid"),
        ("当前没有录制任何有效的音频", "No valid audio recorded"),
        ("当前环境不支持语音转换文本，请发布后在Veltrano客户端进行尝试", "Speech-to-text is unavailable here. Try it in the Veltrano client."),
        ("没做任何选择，确定的话本步骤将不能得分。确定吗？", "Nothing selected. Continue with no score for this step?"));

    public static string Text(CommonMissionSrc? mission, string zh) =>
        mission != null && mission.displayLanguage == MissionLanguage.En ? Phrases.English(zh) : zh;

    public static string Text(Component? component, string zh) => component == null ? zh : Text(component.Owner.GetAbove<CommonMissionSrc>(), zh);

    /// <summary>Translates whatever a window shows that is no author's text, there and back.</summary>
    public static void ApplyChrome(Component root, CommonMissionSrc? mission, params Label?[] skip)
    {
        var english = mission != null && mission.displayLanguage == MissionLanguage.En;
        foreach (var label in root.Owner.GetAllBelow<Label>(inactiveToo: true))
            if (label.Text.Length > 0 && !skip.Contains(label)) label.Text = english ? Phrases.English(label.Text) : Phrases.Chinese(label.Text);
        foreach (var tooltip in root.Owner.GetAllBelow<Tooltip>(inactiveToo: true)) tooltip.Text = english ? Phrases.English(tooltip.Text) : Phrases.Chinese(tooltip.Text);
    }
}
