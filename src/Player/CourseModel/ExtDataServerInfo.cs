using Engine.Files;

namespace Player.CourseModel;

/// <summary>How a resource is known to an education platform outside.</summary>
public class ExtDataServerInfo
{
    public string id = "";

    /// <summary>What a server says of a resource; platforms that nobody here knows are left out.</summary>
    public static IEnumerable<ExtDataServerInfo> ReadAll(Json list) => list.Items.Select(Read).OfType<ExtDataServerInfo>();

    private static ExtDataServerInfo? Read(Json item) => item["id"].Text switch
    {
        // Some servers send the type as a number.
        "smartedu" => new SmartEduDataServerInfo
        {
            id = "smartedu",
            resourceCode = item["resourceCode"].Text,
            accessKey = item["accessKey"].Text,
            partnerId = item["partnerId"].Text,
            rsaKey = item["rsaKey"].Text,
            type = item["type"].Text,
        },
        "ilabx" => new ILabxDataServerInfo { id = "ilabx", appid = item["appid"].Text, secret = item["secret"].Text },
        _ => null,
    };
}

public sealed class SmartEduDataServerInfo : ExtDataServerInfo
{
    public string resourceCode = "", accessKey = "", partnerId = "", type = "", rsaKey = "";
}

public sealed class ILabxDataServerInfo : ExtDataServerInfo
{
    public string appid = "", secret = "";
}
