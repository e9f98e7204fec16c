using Engine.Base;
using Engine.Content;
using Engine.Files;
using Engine.Scenes;
using Player.Core;

namespace Player.Controllers;

/// <summary>Opens a piece of media that the resource brings along when it is clicked.</summary>
public abstract class GeneralExtMediaActor : StepActor
{
    public SceneEvent closeExtMediaEvent = new();

    /// <summary>Hands the media over; set when the actor starts.</summary>
    protected Action? clickAction;

    protected override void OnStart()
    {
        base.OnStart();
        SetClickAction();
    }

    protected abstract void SetClickAction();

    public override void ExecuteClickEvent() => Load();

    public void Load()
    {
        if (!MayAct()) return;
        clickEvent.Invoke();
        clickAction?.Invoke();
        AlignView(null, fadeTriggerCam, lockTriggerCam);
        DriveStep();
    }

    /// <summary>Gives the media to whoever opens such things in this program.</summary>
    protected void Open(ExtMedia? media, string? note = null)
    {
        var manager = CtrllerManager.instance;
        if (manager == null || manager.LoadExtSourceAction is not { } open) Log.Info(note ?? $"平台加载资源：{media?.mediaName}", this);
        else if (media is not null) Outgoing.For(Owner.Origin, () => open(media, closeExtMediaEvent.Invoke));
    }
}

public sealed class GeneralExtAudioActor : GeneralExtMediaActor
{
    public ExtAudio? extAudio;

    protected override void SetClickAction() => clickAction = () => Open(extAudio);
}

public sealed class GeneralExtPictureActor : GeneralExtMediaActor
{
    public ExtPicture? extPicture;

    protected override void SetClickAction() => clickAction = () => Open(extPicture);
}

public sealed class GeneralExtPicturesActor : GeneralExtMediaActor
{
    public ExtPictures? extPictures;

    protected override void SetClickAction() => clickAction = () => Open(extPictures, $"平台一组图片：{extPictures?.pictures.Length}");
}

public sealed class GeneralExtTextActor : GeneralExtMediaActor
{
    public ExtText? extText;

    protected override void SetClickAction() => clickAction = () => Open(extText);
}

public sealed class GeneralExtUrlMediaActor : GeneralExtMediaActor
{
    public ExtUrlMedia? extUrlMedia;

    protected override void SetClickAction() => clickAction = () => Open(extUrlMedia);
}

/// <summary>Its video lies beside the resource that the actor belongs to.</summary>
public sealed class GeneralExtVideoActor : GeneralExtMediaActor
{
    private static readonly string[] SystemFolders = ["windows", "webgl", "android"];

    public ExtVideo? extVideo;

    protected override void SetClickAction() => clickAction = () =>
    {
        var manager = CtrllerManager.instance;
        if (manager == null || manager.LoadExtSourceAction is null)
        {
            Open(extVideo);
            return;
        }
        var folder = ResourceFolder();
        if (extVideo is null || folder.Length == 0 || extVideo.absoluteUrl.Length == 0)
        {
            if (HoverTips.Instance is var tips && tips != null) tips.ShowTips("媒体地址未指定", false);
            return;
        }
        var name = Address.Name(extVideo.absoluteUrl);
        Open(new ExtVideo { mediaName = extVideo.mediaName, absoluteUrl = Bundle.FindBeside(folder, name, Provenance.IsAuthors(folder)) ?? Address.Join(folder, name) });
    };

    /// <summary>The folder of the outermost resource around the actor, above the folders for single systems.</summary>
    private string ResourceFolder()
    {
        var resources = Owner.GetAllAbove<IQVSrcCellInfo>();
        var address = resources.Count > 0 ? resources[^1].GetSrcUrl() : "";
        if (address.Length == 0 || address.EndsWith(']')) return address;
        address = Address.Parent(address);
        return SystemFolders.Contains(Address.Name(address).ToLowerInvariant()) ? Address.Parent(address) : address;
    }
}
