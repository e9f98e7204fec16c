using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Net;
using Engine.Scenes;
using Player.Controllers;
using Player.CourseModel;
using RARadiz;

namespace Player.Viewers;

// The media that belong to parts, and what the side file says of parts.
public sealed partial class StructViewer
{
    private const int MediaInALine = 2;

    protected override string SideFileRoot => "structSrc";

    protected override void Override(XmlElement block)
    {
        var layers = block.All("viewLayerName/layer").ToList();
        for (var i = 0; i < Math.Min(layers.Count, myStructSrc!.viewLayerName.Count); i++) myStructSrc.viewLayerName[i] = layers[i].GetAttribute("name");
        if (block["part"] is { } root) OverridePartInfo(root, myStructSrc!.Owner);
    }

    private void OverridePartInfo(XmlElement element, SceneObject target)
    {
        if (target.Get<PartBody>() is { } part && element.HasAttribute("name")) part.actorName = element.GetAttribute("name");
        var videos = target.GetAll<ExtVideoContainer>();
        var addresses = element.All("extVideo").ToList();
        // Without a place to say which is meant, only a whole list can be told.
        if (videos.Count == addresses.Count)
            for (var i = 0; i < videos.Count; i++) videos[i].absoluteUrl = addresses[i].GetAttribute("url");
        foreach (var inner in element.All("part"))
        {
            var path = inner.GetAttribute("tranPath");
            var found = (path.Contains('/') ? myStructSrc!.Owner : target).Find(path);
            if (found != null) OverridePartInfo(inner, found);
        }
    }

    private void ShowExtMedia(PartBody part)
    {
        cell = part;
        var media = part.Owner.GetAll<ExtMediaContainer>();
        extMediaBtnsParent.Active = media.Count > 0;
        mediaTitle.Text = part.Title;
        mediaLines.Show(media.Chunk(MediaInALine), (Rows line, ExtMediaContainer[] few) => line.Show(few, (Button button, ExtMediaContainer one) =>
        {
            button.Label!.Text = one.mediaName;
            button.Owner.GetBelow<Icon>(inactiveToo: true)!.Glyph = CourseSrcUtility.GetIcon(KindOf(one), "");
        }));
    }

    private static SrcType KindOf(ExtMediaContainer media) => media switch
    {
        ExtAudioContainer => SrcType.Audio,
        ExtTextContainer => SrcType.Text,
        ExtPictureContainer => SrcType.Picture,
        ExtPicturesContainer => SrcType.Pics,
        ExtVideoContainer => SrcType.Video,
        _ => SrcType.Undefine,
    };

    /// <summary>A click on one of a part's media.</summary>
    public void OpenMedia(ExtMediaContainer media)
    {
        var windows = GeneralSourceViewAPI.Instance;
        switch (media)
        {
            case ExtAudioContainer { audioClip: { } clip }: windows.OpenAudio(clip); break;
            case ExtTextContainer { textAsset: { } text }: windows.OpenText(text); break;
            case ExtPictureContainer { picture: { } picture }: windows.OpenImage(picture); break;
            case ExtPicturesContainer { pictures: var pictures }: windows.OpenImages([.. pictures.OfType<Engine.Rendering.Texture>()]); break;
            case ExtVideoContainer { absoluteUrl: var address } when Entry is null: windows.OpenVideo(address); break;
            case ExtVideoContainer { absoluteUrl: var address }: StartRoutine(OpenVideo(Entry.Url, Address.Name(address))); break;
        }
    }

    /// <summary>Films lie beside the bundle. Of a bundle's whole folder that means in the folder, or else beside it.</summary>
    private static IEnumerator<IWait?> OpenVideo(string bundle, string film)
    {
        var beside = GeneralUtility.GetBundleSrcExtMediaUrlFromTagPlatformUrl(bundle, film);
        if (GeneralUtility.IsBundleSrcTagUrl(bundle))
        {
            var inside = Address.Join(bundle, film);
            using var look = Request.Head(inside).Send();
            yield return look;
            if (look.Succeeded) beside = inside;
        }
        GeneralSourceViewAPI.Instance.OpenVideo(beside);
    }
}
