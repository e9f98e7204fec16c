using RARadiz;

namespace Player.CourseModel;

/// <summary>The way to the assistant of an entry. The fields are what services read.</summary>
public sealed class AgentAccess
{
    public string url = "", apiKey = "", model = "";

    /// <summary>Reads what the platform server has enciphered for one entry; throws if that was another one.</summary>
    public static AgentAccess Decipher(string entryId, string url, string apiKey, string model)
    {
        var cipher = new AESUtility(AESUtility.GenerateAESKey(entryId.ToLowerInvariant()));
        return new() { url = cipher.AESDecrypt(url), apiKey = cipher.AESDecrypt(apiKey), model = model };
    }
}
