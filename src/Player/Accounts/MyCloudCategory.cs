using Engine.Scenes;

namespace Player.Accounts;

/// <summary>A part of the signed-in user's space on the cloud drive, with what is known of it so far.</summary>
public sealed class MyCloudCategory
{
    public string name = "";
    public List<MyCloudSource> srcs = [];

    /// <summary>The server has nothing more.</summary>
    public bool srcsLoaded;

    /// <summary>What the account window marks the chosen category with.</summary>
    public SceneObject? activeImageObj;

    /// <summary>Something was added or deleted here since the server's last page: the number of entries no longer tells whether that was a short one.</summary>
    internal bool Changed;

    /// <summary>Nothing of it is still to come: the server has said so, or its last page was a short one.</summary>
    internal bool IsWhole => srcsLoaded || !Changed && srcs.Count % CloudManager.PageSize != 0;
}
