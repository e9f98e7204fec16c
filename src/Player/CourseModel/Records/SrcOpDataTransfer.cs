using Engine.Scenes;

namespace Player.CourseModel.Records;

/// <summary>Puts a record into the form fields that a data server takes instead of JSON.</summary>
public abstract class SrcOpDataTransfer : Component
{
    /// <summary>The fields as they are, to be encoded by whoever sends them.</summary>
    /// <param name="data">The record of a run.</param>
    /// <param name="type">1 for the steps alone, else the whole run.</param>
    public abstract (string Name, string Value)[] TransformDataToHTTPPostPara(object data, int type);
}
