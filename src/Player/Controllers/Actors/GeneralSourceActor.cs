using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.Controllers;

/// <summary>Opens another resource of the platform when it is clicked; the view gets there first.</summary>
public sealed class GeneralSourceActor : StepActor
{
    /// <summary>The folder that a relative address starts from.</summary>
    public string urlPrefix = "";
    public string srcName = "", srcUrl = "", srcID = "";
    public SceneEvent closeSourceEvent = new();

    public override void ExecuteClickEvent() => Load();

    public void Load()
    {
        if (!MayAct()) return;
        AlignView(() =>
        {
            Open(null);
            DriveStep();
        }, fadeTriggerCam, lockTriggerCam);
    }

    /// <summary>Opens the resource from a place on the screen, whatever step it belongs to.</summary>
    public void Load(Rect? rt) => AlignView(() => Open(rt), fade: false, locked: false);

    private void Open(Rect? startRect)
    {
        clickEvent.Invoke();
        GeneralSrcLoader.Open(ResolveSrcUrl(), srcName, srcID, startRect, closeSourceEvent, this);
    }

    private string ResolveSrcUrl() =>
        srcUrl.Length == 0 || srcUrl.Contains(':') || srcUrl.StartsWith("[VLVR]", StringComparison.Ordinal) || urlPrefix.Length == 0 ? srcUrl : Address.Join(urlPrefix, srcUrl);
}

/// <summary>Opens a resource when a scene event or a button asks for it.</summary>
public sealed class GeneralSrcLoader : Component
{
    public string srcID = "", srcUrl = "", srcName = "";
    public SceneEvent closeEvent = new();

    public void LoadSrc() => Open(srcUrl, srcName, srcID, null, closeEvent, this);

    internal static void Open(string url, string name, string id, Rect? startRect, SceneEvent closed, Component source)
    {
        var manager = CtrllerManager.instance;
        if (manager != null && manager.LoadSourceActionByUrlName is { } open) Outgoing.For(source.Owner.Origin, () => open(url, name, id, startRect, closed.Invoke));
        else Log.Info($"平台加载资源:{url}", source);
    }
}
