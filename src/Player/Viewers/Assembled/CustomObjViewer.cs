using System.Xml;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Viewers;

/// <summary>Shows an object that its author has assembled, and lists what can be done with it.</summary>
public sealed class CustomObjViewer : AssembledViewer
{
    protected override string SideFileRoot => "customObjSrc";

    protected override bool KeepsRows => true;

    protected override Window? AtMissionsPlace => Owner.Find("ActorsWin")!.Get<Window>();

    protected override AssembledSrc? SourceOf(SceneObject root) => root.Get<CustomObjSrc>();

    protected override void Override(XmlElement block)
    {
        Rename<GeneralSourceActor>(block.All("sourceActor"), Redirect);
        Rename<GeneralEventActor>(block.All("eventActor"));
        base.Override(block);
    }
}

/// <summary>The cell of objects.</summary>
public sealed class QVCustomObjUICell : ViewerCell;
