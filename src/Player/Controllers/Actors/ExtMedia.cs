using Engine.Audio;
using Engine.Content;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>A piece of media that a resource brings along. Whoever opens it tells the kinds apart by their names.</summary>
public abstract class ExtMedia
{
    public string mediaName = "";
}

/// <summary>A media file by its address; its ending says how it is shown.</summary>
public class ExtUrlMedia : ExtMedia
{
    public string absoluteUrl = "";
}

public sealed class ExtPicture : ExtMedia { public Texture? picture; }

public sealed class ExtPictures : ExtMedia { public Texture?[] pictures = []; }

public sealed class ExtVideo : ExtMedia { public string absoluteUrl = ""; }

public sealed class ExtAudio : ExtMedia { public AudioClip? audio; }

public sealed class ExtText : ExtMedia { public TextAsset? textAsset; }

/// <summary>Holds a piece of media in the scene for whoever collects them.</summary>
public abstract class ExtMediaContainer : Component
{
    public string mediaName = "";
}

public sealed class ExtAudioContainer : ExtMediaContainer { public AudioClip? audioClip; }

public sealed class ExtPictureContainer : ExtMediaContainer { public Texture? picture; }

public sealed class ExtPicturesContainer : ExtMediaContainer { public Texture?[] pictures = []; }

public sealed class ExtTextContainer : ExtMediaContainer { public TextAsset? textAsset; }

public sealed class ExtVideoContainer : ExtMediaContainer { public string absoluteUrl = ""; }
