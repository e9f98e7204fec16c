using System.Xml;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Core;

/// <summary>
/// Brings the settings into force, and answers under the names by which scenes and servers' adapters ask for them. What it
/// found out belongs to <see cref="Installation"/>, <see cref="Launch"/> and <see cref="SignedInUser"/>. Stands in the start
/// scene and stays.
/// </summary>
[OneInProgram]
public sealed partial class SystemSetting : Component
{
    /// <summary>The settings that woke last.</summary>
    public static SystemSetting Instance => World.Latest<SystemSetting>()!;

    // The program.

    /// <summary>The version of the program: three numbers joined by ".".</summary>
    public string curVersionID = "";

    /// <summary>A resource that this build opens at its start, seen from the program's data.</summary>
    public string bindingSrcID = "", bindingSrcName = "", bindingSrcPath = "";
    [NotAuthored] public string bindingLocalSrcName = "", bindingLocalSrcPath = "";

    /// <summary>Leads into the main scene.</summary>
    public Action? enterMainSceneAction;

    // Colours that scene objects are shown in.

    public Color highlightColor = new(1, 1, 1, 1);
    public Color selectColor = new(0, 1, 1, 1);
    public Color tipsHighlightColor = new(1, 0, 0, 1);
    public Color highlightBackColor = new(1, 1, 1, 0.25f);
    public Color selectBackColor = new(0, 1, 1, 0.25f);
    public Color tipsHighlightBackColor = new(1, 0, 0, 0.25f);

    /// <summary>The screen's width as a share of 1920 pixels.</summary>
    [NotAuthored] public float scaleFactor = 1;

    // What the settings file and its network copy say.

    [NotAuthored] public XmlElement? rootNode;
    [NotAuthored] public bool loaded, helpLoading, platformNumSet;
    [NotAuthored] public string downloadPageUrl = "";

    /// <summary>Where the list of client updates lies, seen from the static server.</summary>
    [NotAuthored] public string remoteNewestVersionUrlPara = "";

    /// <summary>The static server of an installation whose settings name none.</summary>
    public const string DefaultStaticUrlRoot = "http://127.0.0.1:9800/";

    /// <summary>Where the list of other installations lies, until the settings name another place.</summary>
    public string remoteServerListsUrl = DefaultStaticUrlRoot + "ServerList.lib";
}
