/*
 * Handles a click on extra media by hooking OpenMedia into CtrllerManager from OnStart until
 * OnDestroy. Media with an address goes to Open by its type; a picture, text or sound that is
 * already there is shown through Make in a window kept by the media object.
 */
using Engine.Audio;
using Engine.Files;
using Engine.Interface;
using Player.Controllers;
using Player.Core;
using Player.CourseModel;

namespace Player.Media;

// What things in a scene open when they are clicked: media that their resource brings along, and other resources.
public sealed partial class PlainWindows
{
    protected override void OnStart()
    {
        var manager = CtrllerManager.instance;
        if (manager == null) return;
        manager.LoadExtSourceAction = OpenMedia;
    }

    protected override void OnDestroy()
    {
        var manager = CtrllerManager.instance;
        if (manager == null) return;
        // Takes away only its own handler; one that somebody else has set since then stays.
        if (manager.LoadExtSourceAction == OpenMedia) manager.LoadExtSourceAction = null;
    }

    private void OpenMedia(ExtMedia media, Action? exited)
    {
        if (media is ExtUrlMedia { absoluteUrl: var url })
        {
            Open(CourseSrcUtility.ParseType(url), url, media.mediaName, exited);
            return;
        }
        opening = (media.mediaName, exited);
        switch (media)
        {
            // The patterns ask for content as well: an ExtPicture whose picture is null falls
            // through to the tip in default.
            case ExtPicture { picture: { } picture }:
                if (Make("PictureWin", media) is { } frame) Show(frame, picture);
                break;
            case ExtText { textAsset: { } text }:
                if (Make("TextWin", media) is { } sheet) Show(sheet, text.Text);
                break;
            case ExtAudio { audio: { } clip }:
                if (Make("SoundWin", media) is { } player) StartRoutine(Play(player, clip));
                break;
            default:
                TipsWinManager.Tell("不支持该类附加媒体");
                break;
        }
        opening = ("", null);
    }
}
