using System.Xml;
using Engine.Scenes;

namespace Player.CourseModel.Records;

/// <summary>Speaks to an education platform outside; stands beside the settings.</summary>
public abstract class DataServerAdapterBase : Component
{
    /// <summary>Takes the element with the platform's own id, and keeps what it says on the resource.</summary>
    public virtual void GetSrcInfoForExtDataServer(SceneObject resource, IReadOnlyList<XmlElement> infos) { }
}
