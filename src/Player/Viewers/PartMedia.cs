using Engine.Files;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.CourseModel;
using Player.Hub;

namespace Player.Viewers;

/// <summary>The media that authors hang on parts of a resource: how their buttons look, and what a click opens.</summary>
internal static class PartMedia
{
    public static void ShowOn(Button button, ExtMediaContainer media) =>
        button.Owner.GetBelow<Icon>(inactiveToo: true)!.Glyph = ResourceKind.OfMedia(media).Icon;

    /// <param name="bundle">Where the resource came from; "" when it is part of the scene.</param>
    public static void Open(ExtMediaContainer media, string bundle, Component window)
    {
        var windows = GeneralSourceViewAPI.Instance;
        switch (media)
        {
            case ExtAudioContainer { audioClip: { } clip }: windows.OpenAudio(clip); break;
            case ExtTextContainer { textAsset: { } text }: windows.OpenText(text); break;
            case ExtPictureContainer { picture: { } picture }: windows.OpenImage(picture); break;
            case ExtPicturesContainer { pictures: var pictures }: windows.OpenImages([.. pictures.OfType<Texture>()]); break;
            case ExtVideoContainer { absoluteUrl: var address } when bundle.Length == 0: windows.OpenVideo(address); break;
            case ExtVideoContainer { absoluteUrl: var address }: window.StartRoutine(FilmBeside.Find(bundle, Address.Name(address), windows.OpenVideo)); break;
        }
    }
}
