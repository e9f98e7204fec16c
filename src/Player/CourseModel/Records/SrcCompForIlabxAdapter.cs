using Engine.Scenes;

namespace Player.CourseModel.Records;

/// <summary>How the national platform for virtual experiments knows a resource. Stands on the resource's root.</summary>
public sealed class SrcCompForIlabxAdapter : Component
{
    public string appid = "", secret = "";
}
