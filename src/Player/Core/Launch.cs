using Engine.Base;

namespace Player.Core;

/// <summary>What this run was started for, and on what kind of machine.</summary>
public sealed class Launch
{
    public static Launch Current => Owners.Of<Launch>();

    /// <summary>Pairs of a key, "=" and a value, joined by "&amp;".</summary>
    public string Arguments = "";

    /// <summary>The installation works without the platform server.</summary>
    public bool Standalone;

    /// <summary>This build opens one resource at its start, or one of this machine.</summary>
    public bool IsBound, IsBoundLocally;

    /// <summary>The folder of his own with which an author started the program; empty otherwise.</summary>
    public string AuthorsFolder = "";

    /// <summary>The resource that the arguments name.</summary>
    public string AskedResource = "";

    /// <summary>What to open as soon as the learner is signed in; the next start scene begins without.</summary>
    public ResourceToOpen ToOpen = new();

    /// <summary>What the learner reads on the next sign-in page.</summary>
    public (string Text, TipsKind Kind) WordAtStart = ("", TipsKind.Info);

    public PlatformNum Machine;

    /// <summary>The hardware to use, by its name, whatever the scenes are set up for.</summary>
    public string Rig = "";

    /// <summary>Known as soon as the first rig is there, which comes with the main scene.</summary>
    public IControls? Controls;

    /// <summary>The version of the program. Resources name the one that they were made for.</summary>
    public (int, int, int) Version = (3, 0, 250709);

    /// <summary>Whether this run has asked for newer versions by itself.</summary>
    public bool UpdateChecked;

    /// <summary>
    /// Told each server of the settings before anything is asked of it, on another thread: what it is for ("files",
    /// "requests", "models", or the id of an outside platform) and its address.
    /// </summary>
    public Action<string, string>? ProvideServers;

    public sealed class ResourceToOpen
    {
        public bool Wanted;
        public string Id = "", Name = "", Path = "";
    }
}
