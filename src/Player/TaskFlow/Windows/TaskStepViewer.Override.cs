using System.Xml;
using Engine.Scenes;
using Player.Controllers;

namespace Player.TaskFlow;

// What the side file changes: the texts of mission, groups, tasks and steps, and the media of the scene.
public sealed partial class TaskStepViewer
{
    private static void Override(XmlElement about, SceneObject root)
    {
        if (about.GetAttribute("tranPath") is not { Length: > 0 } path || root.Find(path) is not { } found) return;
        (GeneralExtMediaActor? actor, ExtMedia? media) = about.Name switch
        {
            "extAudioActor" => Of<GeneralExtAudioActor>(actor => actor.extAudio),
            "extPictureActor" => Of<GeneralExtPictureActor>(actor => actor.extPicture),
            "extPicturesActor" => Of<GeneralExtPicturesActor>(actor => actor.extPictures),
            "extTextActor" => Of<GeneralExtTextActor>(actor => actor.extText),
            "extVideoActor" => Of<GeneralExtVideoActor>(actor => actor.extVideo),
            _ => default,
        };
        if (actor == null) return;
        if (about.GetAttribute("actorName") is { Length: > 0 } name) actor.actorName = name;
        if (media is null) return;
        if (about.GetAttribute("mediaName") is { Length: > 0 } title) media.mediaName = title;
        if (media is ExtVideo video) video.absoluteUrl = about.GetAttribute("fileName");

        (GeneralExtMediaActor?, ExtMedia?) Of<T>(Func<T, ExtMedia?> mediaOf) where T : GeneralExtMediaActor =>
            found.Get<T>() is { } actor ? (actor, mediaOf(actor)) : default;
    }
}
