using System.Xml;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>What a resource without steps says of itself, on the resource's outermost object.</summary>
public interface IGeneralSrcInfo
{
    /// <summary>Applies the block of the resource's side file.</summary>
    void OverrideSrcInfo(XmlElement element);

    void AddSrcOpDataContainer();

    /// <summary>Makes the information window below a rectangle.</summary>
    SceneObject? InitializeUI(Rect parentRect, bool canSubmitReport);

    void Destroy();
}
