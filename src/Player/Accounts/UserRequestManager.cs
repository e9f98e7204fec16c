using Engine.Base;
using Engine.Scenes;
using Player.Core;

namespace Player.Accounts;

/// <summary>Asks the platform server in the name of the signed-in user.</summary>
public sealed partial class UserRequestManager : Component
{
    /// <summary>The manager that woke last.</summary>
    public static UserRequestManager Instance { get; private set; } = null!;

    protected override void OnWake()
    {
        Instance = this;
        SignedInUser.Current.SignOut();
    }

    protected override void OnUpdate()
    {
        if (SystemSetting.Instance == null || WebRequestUtility.hostUrl == SystemSetting.Instance.serverRequestUrlRoot) return;
        WebRequestUtility.hostUrl = SystemSetting.Instance.serverRequestUrlRoot;
        Log.Info("hostUrl:" + WebRequestUtility.hostUrl);
    }

    protected override void OnDestroy() => WebRequestUtility.token = "";
}
