using Engine.Files;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.CourseModel;
using Player.Hub;
using Player.Media;

namespace Player.Viewers;

/// <summary>The media that authors hang on parts of a resource: how their buttons look, and what a click opens.</summary>
internal static class PartMedia
{
    /// <summary>Those that hold something: the others would open nothing.</summary>
    public static List<ExtMediaContainer> Filled(List<ExtMediaContainer> all) => all.FindAll(static media => media switch
    {
        ExtAudioContainer audio => audio.audioClip is not null,
        ExtTextContainer text => text.textAsset is not null,
        ExtPictureContainer one => one.picture is not null,
        ExtPicturesContainer several => Array.Exists(several.pictures, static picture => picture is not null),
        ExtVideoContainer film => film.absoluteUrl.Length > 0,
        _ => false,
    });

    public static void ShowOn(Button button, ExtMediaContainer media) =>
        button.Owner.GetBelow<Icon>(inactiveToo: true)!.Glyph = ResourceKind.OfMedia(media).Icon;

    /// <param name="bundle">Where the resource came from; "" when it is part of the scene.</param>
    public static void Open(ExtMediaContainer media, string bundle, Component window)
    {
        var windows = GeneralSourceViewAPI.Instance;
        switch (media)
        {
            case ExtAudioContainer { audioClip: { } clip }: Show(() => windows.OpenAudio(clip), "Window_Audio"); break;
            case ExtTextContainer { textAsset: { } text }: Show(() => windows.OpenText(text), "Window_Text"); break;
            case ExtPictureContainer { picture: { } picture }: Show(() => windows.OpenImage(picture), "Window_Img"); break;
            case ExtPicturesContainer { pictures: var pictures }: Show(() => windows.OpenImages([.. pictures.OfType<Texture>()]), "Window_Img"); break;
            case ExtVideoContainer { absoluteUrl: var address } when bundle.Length == 0: Film(address); break;
            case ExtVideoContainer { absoluteUrl: var address }: window.StartRoutine(FilmBeside.Find(bundle, Address.Name(address), Film)); break;
        }

        void Film(string address) => Show(() => windows.OpenVideo(address), "Window_Video");

        // Its window is called like the media, not like the file.
        void Show(Action open, string name)
        {
            open();
            if (media.mediaName.Length == 0 || MultiMediaWindowController.instance is var panel && panel == null) return;
            if (panel.Owner.GetAllBelow<QVWindow>().Find(one => one.isOpen && one.Owner.Name == name) is { } opened) opened.setWindowTitle(media.mediaName);
        }
    }
}
