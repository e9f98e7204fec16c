using System.Text;
using Engine.Base;
using Engine.Files;
using Engine.Scenes;
using Player.AI;
using Player.Core;
using Player.Hub;
using Player.Missions;
using RARadiz;

namespace Player.Chat;

// What leaves the window: the use of artificial intelligence in a learner's record, and the conversation as a text.
public sealed partial class VeltranoAIAgentWin
{
    /// <summary>What each converter had used when its last answer was recorded.</summary>
    private readonly Dictionary<StreamedChatConverter, (int Calls, int Input, int Output)> recorded = [];

    /// <summary>Saves the conversation as a text where the learner likes.</summary>
    public void ExportChat(string title)
    {
        if (aIQuestionAnswerPairsList.Count == 0)
        {
            TipsWinManager.Tell("不存在可以导出的AI问答记录");
            return;
        }
        FileDialog.Ask(new(FileChoice.Save, "导出智能体对话", "保存") { StartFolder = Folders.Desktop, FileName = title + ".txt", Filters = [new("文本", ".txt")] }, path =>
        {
            if (path is null) return;
            var text = new StringBuilder(title);
            foreach (var pair in aIQuestionAnswerPairsList)
                text.Append($"\n【{pair.questionTime:t}】【问】\n{pair.question}\n【{pair.answerTime:t}】【答】\n{pair.answer}\n{(pair.note.Length > 0 ? $"（{pair.note}）\n" : "")}{new string('-', 24)}\n");
            var saved = GeneralUtility.SaveTextFile(path, GeneralUtility.ForEditors(text.ToString()));
            TipsWinManager.Tell(saved ? "成功导出文本" : "导出文本失败", saved ? TipsKind.Success : TipsKind.Error);
        });
    }

    /// <summary>Asks for a document for a knowledge base.</summary>
    public void OpenUploadDocWindow() =>
        FileDialog.Ask(new(FileChoice.Open, "选择要上传知识库的文件", "上传") { StartFolder = Folders.Desktop, Filters = [new("知识库非结构化文件", ".doc", ".docx", ".pdf", ".xls", ".xlsx")] }, path =>
        {
            if (path is not null) Log.Info("上传文件：" + path, this);
        });

    /// <summary>Notes an answer in the record of the resource that it was about.</summary>
    private void RecordCurrentAICallToActiveSrc(string scenario)
    {
        if (asked == null) return;
        var usage = asked.AIUsage();
        var before = recorded.GetValueOrDefault(asked);
        // A question that was refused has used nothing.
        if (usage.callCount == before.Calls) return;
        recorded[asked] = (usage.callCount, usage.inputTokenCount, usage.outputTokenCount);
        if (CommonAIDataRecorder.FindOrCreateForSrcRoot(askedAbout) is not { } recorder) return;
        var used = usage.modelsUsed.FirstOrDefault();
        recorder.RecordCall(
            Or(used?.model, Or(aiAgentsModel, "通义千问")), Or(used?.version, "1.0"), used is null ? CommonAIDataRecorder.DeploymentPublicCloud : CommonAIDataRecorder.DeploymentFromEnum(used.deployment),
            scenario, Math.Max(0, usage.inputTokenCount - before.Input), Math.Max(0, usage.outputTokenCount - before.Output),
            Or(used?.provider, "阿里云"), asked == fwvQStringToAStringStreamByAliAgent ? "智能体问答" : "大模型问答");

        static string Or(string? text, string otherwise) => string.IsNullOrEmpty(text) ? otherwise : text;
    }

    private SceneObject? ResourceInFront()
    {
        if (curQVSrcCell?.MyMainBody is var own && own != null) return own;
        return ActiveSrcListManager.Instance is var hub && hub != null ? hub.curActiveSrcCell?.MyMainBody : null;
    }
}
