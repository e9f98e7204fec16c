namespace Player.CourseModel;

/// <summary>Asks a server for one resource.</summary>
public sealed class SrcID
{
    public string id = "";
}
