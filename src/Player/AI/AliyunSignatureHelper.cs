using System.Security.Cryptography;
using System.Text;

namespace Player.AI;

public static class AliyunSignatureHelper
{
    /// <summary>Signs a request, so that the service knows who asks and that nobody changed it.</summary>
    /// <param name="headers">Signed in their order.</param>
    public static string GenerateSignature(string httpMethod, string accept, string contentMd5, string contentType, string date,
        IEnumerable<KeyValuePair<string, string>> headers, string resource, string accessKeySecret)
    {
        var text = new StringBuilder().AppendJoin('\n', httpMethod, accept, contentMd5, contentType, date, "");
        foreach (var (name, value) in headers) text.Append(name.ToLowerInvariant()).Append(':').Append(value).Append('\n');
        return Convert.ToBase64String(HMACSHA1.HashData(Encoding.UTF8.GetBytes(accessKeySecret), Encoding.UTF8.GetBytes(text.Append(resource).ToString())));
    }
}
