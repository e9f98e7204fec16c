using Engine.Scenes;

namespace Player.CourseModel.Records;

/// <summary>How the national smart-education platform knows a resource. Stands on the resource's root.</summary>
public sealed class SrcCompForSmartEduAdapter : Component
{
    public int type = 2;

    /// <summary>The key signs the requests, and is never sent.</summary>
    public string resourceCode = "", accessKey = "", partnerId = "";

    /// <summary>Opens what the platform says of a learner whom it sends here.</summary>
    public string rsaKey = "";
}
