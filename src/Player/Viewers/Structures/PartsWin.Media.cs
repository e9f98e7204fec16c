using Engine.Files;
using Engine.Interface;
using Engine.Net;
using Engine.Scenes;
using Player.Controllers;
using Player.CourseModel;
using RARadiz;

namespace Player.Viewers;

// The media that belong to parts.
public sealed partial class PartsWin
{
    private const int MediaInALine = 2;

    /// <summary>The part whose media are listed.</summary>
    private PartBody? cell;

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
        StartRoutine(Reveal(part));
    }

    /// <summary>Brings the part's row into sight: it may have been picked in the scene, and its media take room from the list.</summary>
    private IEnumerator<IWait?> Reveal(PartBody part)
    {
        yield return null;
        if (shown.IndexOf(part) is var index and >= 0) uiContentParent.Reveal(index);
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
            case ExtVideoContainer { absoluteUrl: var address } when myStructSrc!.srcUrl.Length == 0: windows.OpenVideo(address); break;
            case ExtVideoContainer { absoluteUrl: var address }: StartRoutine(OpenVideo(myStructSrc.srcUrl, Address.Name(address))); break;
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
