using Engine.Base;
using Engine.Scenes;

namespace Player.CourseModel;

/// <summary>Sends records of operations to the data server that the run was started for.</summary>
[OneInProgram]
public sealed partial class GeneralSrcOpDataManager : Component
{
    /// <summary>The data server chosen last; none before the settings have told.</summary>
    public string? DataServerId { get; private set; }

    /// <summary>Sent by name from the settings on the same object.</summary>
    private void InitializeDataServerAdapter(string id)
    {
        Log.Info("初始化外接服务器适配器:" + id);
        DataServerId = id.ToLowerInvariant();
    }
}
