using Engine.Interface;
using Engine.Scenes;
using Player.AI;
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
        ("没有允许使用麦克风，不能录音", "The microphone was not allowed: nothing can be recorded"),
        ("现在可以按住说话了", "Now hold it and speak"),
        ("没有录制待用音频", "Nothing has been recorded"),
        ("音频时间太短无效", "That was too short"),
        ("音频数据太短，作为无效数据中断", "The recording is too short"),
        ("未成功录制音频提交", "The recording has failed"),
        ("语音没有识别出文本", "No words were recognised"),
        ("麦克风没有声音", "The microphone is silent"),
        ("没有评判：*。", "Not judged: *."),
        ("语音识别文本失败.*", "What was said could not be written down. *"),
        ("上传录音到云临时文件待识别出错。*", "The recording could not be sent. *"),
        ("语音识别结果：*；\n根据与参考答案之间存在的最小编辑距离评价得分：#%.", "Understood: *\nThis agrees with the right answer by #%."),
        ("没有设置语音识别服务，不能评判", "There is no speech service to judge this"),
        ("语音识别服务现在不能使用", "The speech service cannot be used now"),
        ("当前模式不实际上传音频文件进行评判", "Recordings are not judged here"),
        ("上传录音到云临时文件待识别出错。当前模式不实际上传音频文件进行评判", "Recordings are not judged here"),
        (ServiceConverter.TestText, "This is a test: everything is set up right. For real answers fill in Farweave's URL, apiKey and Model, or publish this to Kestrio."),
        ("这次没有得到评分，请重试", "There was no score this time. Try again"),
        ("语音判定不符合参考答案要求", "This is not what was to be said"),
        ("未录制音频，扣除本步骤的分数", "Nothing was recorded: no points for this step"),
        ("跳过评判，扣除本步骤的分数", "Skipped: no points for this step"),
        ("选错扣分；", "A wrong option was chosen. "),
        ("漏选扣分；", "A right option was missed. "),
        (Scoring.MissedNote, Scoring.MissedNoteEn),
        (QuestionJudge.Empty, "Not answered. "),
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
        ("请先点“开始任务”", "First click \"Start\""),
        (Scoring.HintNote, Scoring.HintTipEn),
        (Scoring.DoneNote, Scoring.DoneTipEn),
        (Scoring.WrongChoiceNote, Scoring.WrongChoiceNoteEn),
        (Scoring.WrongPlaceNote, Scoring.WrongPlaceNoteEn),
        (Scoring.OffPathNote, Scoring.OffPathNoteEn),
        (Scoring.OffEndNote, Scoring.OffEndNoteEn),
        ("操作错误扣分：从本步骤总分(#分)中扣除#分；", "A mistake: of this step's # points, # are lost."),
        ("操作错误扣分，从本步骤总分(#分)中扣除#分；", "A mistake: of this step's # points, # are lost."),
        ("请不要随意乱拖，尽量朝目标拖动并放置。", "Drag it towards its place and let go there."),
        ("此位置已经被占用", "Something is there already"),
        ("已抓取。鼠标右键或手柄抓握键（中、无名指附近的键）可释放.", "You have picked it up. The right mouse button, or the grip button of a controller, puts it back."),
        ("请先放下手中既有的工具再抓取该工具。鼠标右键或手柄抓握键（中、无名指附近的键）可释放.", "First put back the tool in your hand: with the right mouse button, or the grip button of a controller."),
        ("工具已在手上，不必重复拾取。", "You already have this tool in your hand."),
        ("操作该触发器，需要先拾取工具(*)，扣除该步骤内#分，该步骤共#分", "First pick up the tool: *. −# of the step's # points"),
        ("操作该触发器，需要先拾取工具【*】", "First pick up the tool: *"),
        ("超出要求的路径范围,触发器回到了原位", "Too far from the path: it went back to where it was"),
        ("该位置不是该物体的目标终点位置，物体回到原位", "That is not where it belongs: it went back to where it was"),
        ("正确取值应该为： *，已自动更正以确保后续步骤正常执行", "The right value is *. It has been set for you, so that you can go on."),
        ("正确取值应该为： *，已自动帮你重新设置为：*", "The right value is *. It has been set to * for you."),
        ("该步骤的值已自动设置为", "The value has been set for you"),
        ("*" + Scoring.HintMark, $"* ({Scoring.HintTipEn})"),
        ("该步骤的值以自动设置为*", "The value has been set for you: *"),
        ("该步骤的值已自动设置为*", "The value has been set for you: *"),
        ("该步骤的值已自动设置*", "The value has been set for you"),
        ("本步骤需要验证操作的结果数据，确定的话将完成当前步骤并锁定此操作数据，取消的话还可以重新调节。*", "Does this value count? OK ends the step and keeps the value; with Cancel you can go on adjusting.*"),
        ("还没有执行到这一步，不能操作位自动执行", "It is not this step's turn yet"),
        ("该步骤不需要抓取该部件", "This part is not needed in this step"),
        ("该步骤不需要拖动该部件", "This part is not to be moved in this step"),
        ("头显的连接断了。重新启动它的程序，课程就从这里继续", "The headset is disconnected. Restart its program, and the lesson goes on from here."),
        ("头显里看不到课程。戴上头显，或在头显里回到本程序", "The headset does not show the lesson. Put it on, or return to this program in it."),
        ("头显里开着别的窗口。关上它，就能继续操作", "Another window is open in the headset. Close it to go on."),
        ("光笔在物体后面，抬高或拿近一点", "The pen is behind something. Raise it or hold it nearer."),
        ("这台电脑上没有找到摄像头", "No camera was found on this machine."),
        ("看不到手柄。打开它们，拿到头显前面", "The controllers are out of sight. Switch them on and hold them before the headset."),
        ("看不到左手柄。打开它，拿到头显前面", "The left controller is out of sight. Switch it on and hold it before the headset."),
        ("看不到右手柄。打开它，拿到头显前面", "The right controller is out of sight. Switch it on and hold it before the headset."),
        ("取消", "Cancel"),
        ("允许", "Allow"),
        ("不允许", "Do not allow"),
        ("打开", "Open"),
        ("不打开", "Do not open"),
        ("“*”要*。资源来自：\n*\n\n它不是随本软件安装的，也不在设置的服务器上。只有信任提供者时才允许。", "“*” wants to *. It comes from:\n*\n\nIt was not installed with this program, nor is it on the servers of its settings. Allow it only if you trust whoever provides it."),
        ("“*”带有自己的程序（*），来自：\n*\n\n它不是随本软件安装的，也不在设置的服务器上。只有信任提供者时才运行。", "“*” brings a program of its own (*). It comes from:\n*\n\nIt was not installed with this program, nor is it on the servers of the settings. Run it only if you trust whoever gave it to you."),
        ("运行程序", "Run it"),
        ("不运行", "Do not run it"),
        ("“*”是一个外部程序，将在本程序之外运行。\n文件：*\n来自：*", "“*” is a program of its own, and will run outside of this one.\nFile: *\nFrom: *"),
        ("“*”将由其他程序打开。\n文件：*\n来自：*", "“*” will be opened by another program.\nFile: *\nFrom: *"),
        ("使用摄像头", "use the camera"),
        ("使用麦克风", "use the microphone"),
        ("使用串口设备", "use a serial device"),
        ("使用串口设备（*）", "use a serial device (*)"),
        ("使用蓝牙设备", "use a Bluetooth device"),
        ("使用蓝牙设备（*）", "use a Bluetooth device (*)"),
        ("使用Modbus设备", "use a Modbus device"),
        ("使用Modbus设备（*）", "use a Modbus device (*)"),
        ("使用消息服务器", "use a message server"),
        ("使用消息服务器（*）", "use a message server (*)"),
        ("把数据发送到服务器（*）", "send data to the server *"),
        ("打开网页（*）", "open a web page of *"),
        ("打开本机的程序：\n*", "start a program of this computer:\n*"),
        ("保存", "Save"),
        ("*图片知识点", "* – pictures"),
        ("*视频知识点", "* – films"),
        ("*PPT知识点", "* – slides"),
        ("*文本知识点", "* – text"),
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
        ("没做任何选择，确定的话会影响本步骤的得分。确定吗？", "Nothing selected. Continue and affect the score?"),
        ("没做任何选择，确定的话本步骤将不能得分。确定吗？", "Nothing selected. Continue with no score for this step?"));

    /// <param name="component">Anything of the lesson.</param>
    public static string Text(Component? component, string zh) => !IsEnglish(component) ? zh : Translation.Word(zh) is var word && word != zh ? word : English(zh);

    public static bool IsEnglish(Component? component) =>
        component != null && component.Owner.GetAbove<IBilingual>() is { } lesson && lesson.IsAlive() && lesson.displayLanguage == MissionLanguage.En;

    /// <summary>Translates whatever a window shows that is no author's text, there and back.</summary>
    public static void ApplyChrome(Component root, Component? mission, params Label?[] skip)
    {
        var english = IsEnglish(mission);
        foreach (var label in root.Owner.GetAllBelow<Label>(inactiveToo: true))
            if (label.Text.Length > 0 && !skip.Contains(label)) label.Text = english ? English(label.Text) : Chinese(label.Text);
        foreach (var field in root.Owner.GetAllBelow<InputField>(inactiveToo: true)) field.Placeholder = english ? English(field.Placeholder) : Chinese(field.Placeholder);
        foreach (var tooltip in root.Owner.GetAllBelow<Tooltip>(inactiveToo: true)) tooltip.Text = english ? English(tooltip.Text) : Chinese(tooltip.Text);
    }

    /// <summary>One of the program's own texts, from a step's window, a tip or the mission's window.</summary>
    internal static string English(string chinese, Func<string, string>? word = null) =>
        Phrases.English(chinese, word) is var english && english != chinese ? english : CommonStepsViewer.Phrases.English(chinese, word);

    internal static string Chinese(string english) => Phrases.Chinese(english) is var chinese && chinese != english ? chinese : CommonStepsViewer.Phrases.Chinese(english);
}
