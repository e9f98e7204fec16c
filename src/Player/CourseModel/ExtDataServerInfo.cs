namespace Player.CourseModel;

/// <summary>How a resource is known to an education platform outside.</summary>
public class ExtDataServerInfo
{
    public string id = "";
}

public sealed class SmartEduDataServerInfo : ExtDataServerInfo
{
    public string resourceCode = "", accessKey = "", partnerId = "", type = "", rsaKey = "";
}

public sealed class ILabxDataServerInfo : ExtDataServerInfo
{
    public string appid = "", secret = "";
}
