using System.Xml;
using Engine.Scenes;
using Player.Core;

namespace Player.Courses;

/// <summary>Stands on the root of a knowledge map that opens like any other resource of a course.</summary>
public sealed class KMapSrc : Component
{
    public string mapName = "";

    /// <summary>The course that lists the map; none for one opened by its address.</summary>
    public XmlDocument? courseXDoc;

    /// <summary>What the course's relative addresses are joined to.</summary>
    public string coursePrefix = "";

    /// <summary>The folder that the map came from.</summary>
    public string srcFolderUrl = "";

    protected override void OnWake() => Owner.GetOrAdd<UIShowHideViaAlpha>().Show();
}
