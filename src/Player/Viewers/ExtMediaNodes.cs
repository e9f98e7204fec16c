using System.Xml;
using Engine.Files;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Viewers;

/// <summary>What a side file says of the media that things in a resource open: their names, and which video it is.</summary>
internal static class ExtMediaNodes
{
    public static void Override(XmlElement block, SceneObject root)
    {
        Apply<GeneralExtAudioActor>("extAudioActor", actor => actor.extAudio);
        Apply<GeneralExtPictureActor>("extPictureActor", actor => actor.extPicture);
        Apply<GeneralExtPicturesActor>("extPicturesActor", actor => actor.extPictures);
        Apply<GeneralExtTextActor>("extTextActor", actor => actor.extText);
        Apply<GeneralExtVideoActor>("extVideoActor", actor => actor.extVideo);

        void Apply<T>(string name, Func<T, ExtMedia?> mediaOf) where T : GeneralExtMediaActor
        {
            foreach (var element in block.All(name))
            {
                var path = element.GetAttribute("tranPath");
                if (path.Length == 0 || root.Find(path) is not { } found || found.Get<T>() is not { } actor) continue;
                if (element.HasAttribute("actorName")) actor.actorName = element.GetAttribute("actorName");
                if (mediaOf(actor) is not { } media) continue;
                if (element.HasAttribute("mediaName")) media.mediaName = element.GetAttribute("mediaName");
                // It lies beside the resource, wherever the author had it.
                if (media is ExtVideo video && element.GetAttribute("fileName") is { Length: > 0 } file) video.absoluteUrl = Address.Name(file);
            }
        }
    }
}
