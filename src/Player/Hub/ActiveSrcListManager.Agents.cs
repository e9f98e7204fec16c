using Engine.Base;
using Engine.Files;
using Engine.Scenes;
using Player.Accounts;
using Player.Core;
using Player.CourseModel;

namespace Player.Hub;

// The assistant that belongs to the resource in front. One without its own keeps that of its course.
public sealed partial class ActiveSrcListManager
{
    private sealed record AIConfigJson(string srcID, string aiConfigJson);

    private sealed class Agent
    {
        public string url = "", apiKey = "", model = "";
    }

    /// <summary>The assistants of what was opened so far, with the resource whose one the window shows.</summary>
    private readonly List<AIConfigJson> aiConfigJsonList = [];
    private string curAiAgentSourceID = "";

    /// <summary>None as long as the program has no window to talk in; nobody is asked for assistants then.</summary>
    private static IAIAgentWindow? AgentWindow => World.First<IAIAgentWindow>(inactiveToo: true);

    private void JudgeAndLoadAIAgent(QVSrcCell entry)
    {
        var window = AgentWindow;
        if (!window.IsAlive()) return;
        if (entry.ID.Length == 0 || entry.Url.Length == 0)
        {
            if (curAiAgentSourceID.Length == 0 && aiConfigJsonList.Count > 0) Show(window, aiConfigJsonList[^1]);
        }
        else if (curAiAgentSourceID == entry.ID) return;
        else if (aiConfigJsonList.Find(known => known.srcID == entry.ID) is { } known) Show(window, known);
        // A guest has none, and need not hear that nobody could be asked.
        else if (SignedInUser.Current.Account.Account.Length > 0 && UserRequestManager.Instance is var server && server != null)
        {
            if (entry is QVCourse course) server.LoadCourseAIAgentInfo(course, () => Take(window, entry), Fail);
            else server.LoadSrcAIAgentInfo(entry, () => Take(window, entry), Fail);
        }

        void Fail(string reason)
        {
            if (!activeSrcCellList.Contains(entry)) return;
            Log.Info("加载资源的AI智能体出错。" + reason);
            if (!IsLate(entry)) Forget(window, entry);
        }
    }

    private void Show(IAIAgentWindow window, AIConfigJson known)
    {
        if (!window.InitializeAIAgent(known.srcID, known.aiConfigJson)) return;
        window.OpenWindow();
        window.InitializeViewer();
        curAiAgentSourceID = known.srcID;
    }

    /// <summary>The learner has gone on meanwhile, and talks to the assistant of what is in front.</summary>
    private bool IsLate(QVSrcCell entry) => curActiveSrcCell is { } front && front != entry && front.ID.Length > 0 && front.ID == curAiAgentSourceID;

    private void Take(IAIAgentWindow window, QVSrcCell entry)
    {
        if (!activeSrcCellList.Contains(entry)) return;
        // The resource may have been there before the answer.
        if (entry.MyMainBody is var body && body != null) SideFile.GiveAccess(body, entry);
        if (IsLate(entry)) return;
        if (string.IsNullOrEmpty(entry.AIAgentUrl) || string.IsNullOrEmpty(entry.AIAgentAPIKey))
        {
            Log.Info("本课程未设置智能体");
            if (entry is QVCourse || !window.IsOpen) Forget(window, entry);
        }
        else if (window.InitializeAIAgent(entry))
        {
            window.OpenWindow();
            window.InitializeViewer();
            curAiAgentSourceID = entry.ID;
            if (!aiConfigJsonList.Exists(known => known.srcID == entry.ID))
                aiConfigJsonList.Add(new(entry.ID, Json.Write(new Agent { url = entry.AIAgentUrl, apiKey = entry.AIAgentAPIKey, model = entry.AIAgentModel ?? "" })));
        }
    }

    private void Forget(IAIAgentWindow window, QVSrcCell entry)
    {
        if (window.IsAlive()) window.CloseWindow();
        curAiAgentSourceID = "";
        aiConfigJsonList.RemoveAll(known => known.srcID == entry.ID);
    }

    private void RemoveCURAIAgentInfo(QVSrcCell closed)
    {
        var window = AgentWindow;
        if (curAiAgentSourceID.Length > 0 && curAiAgentSourceID == closed.ID && window.IsAlive()) Forget(window, closed);
    }

    private void UnloadAIAgentUI()
    {
        var window = AgentWindow;
        if (window.IsAlive()) window.CloseWindow();
        aiConfigJsonList.Clear();
        curAiAgentSourceID = "";
    }
}
