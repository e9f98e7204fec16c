using Engine.Scenes;
using Player.Controllers;

namespace Player.Panorama;

/// <summary>Tells things in a tour's mission where their resource lies. The author says it.</summary>
public sealed class PanoTriggerSrc : Component, IQVSrcCellInfo
{
    public string srcUrl = "";
    [NotAuthored] public PanoSrc? panoSrc;

    public string GetSrcUrl() => srcUrl;
}
