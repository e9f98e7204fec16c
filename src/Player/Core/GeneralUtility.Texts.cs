using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Engine.Base;
using Engine.Files;
using Engine.Input;

namespace RARadiz;

// Texts: digests and hexadecimal forms for signed requests, times, what JSON bears, files and the clipboard.
public static partial class GeneralUtility
{
    private const string RandomLetters = "ABCDEFGHJKLMNPQRSTUVWXYZabcdefghijkmnpqrstuvwxyz", RandomDigits = "23456789";

    // A line break of two signs is one blank, so it comes before its parts.
    private static readonly (string Found, string Friendly)[] FriendlySigns =
        [("\"", "“"), ("'", "‘"), ("\\", "＼"), ("\r\n", " "), ("\n", " "), ("\r", " "), ("\t", "    "), ("<", "＜"), (">", "＞")];

    /// <summary>MD5 in lower-case digits.</summary>
    public static string GenerateMD5Hash(string text) => Digest.Md5(text);

    /// <summary>MD5 in upper-case digits.</summary>
    public static string ComputeMd5(string text) => Digest.Md5(text).ToUpperInvariant();

    public static string ComputeMd5ToUpper(string text) => ComputeMd5(text);

    /// <summary>MD5 in upper-case digits.</summary>
    public static string CalculateMD5(byte[] bytes) => Digest.Md5(bytes).ToUpperInvariant();

    /// <summary>SHA-256 in lower-case digits.</summary>
    public static string Sha256Encrypt(string text) => Digest.Sha256(text);

    public static string ComputeSHA256ToUpper(string text) => Digest.Sha256(text).ToUpperInvariant();

    /// <summary>Every byte of the text as "%" and two digits, letters included.</summary>
    public static string UrlEncode(string text) => string.Concat(Encoding.UTF8.GetBytes(text).Select(one => $"%{one:x2}"));

    /// <summary>Every byte of the text as two digits; <see cref="UrlDecode"/> turns it back.</summary>
    public static string UrlEncode2(string text) => Convert.ToHexStringLower(Encoding.UTF8.GetBytes(text));

    /// <summary>The text of bytes that are written as two digits each. A last single digit does not count; anything else is refused.</summary>
    public static string UrlDecode(string text) => Encoding.UTF8.GetString(Convert.FromHexString(text.AsSpan(0, text.Length & ~1)));

    /// <summary>Seconds since 1970, rounded.</summary>
    public static long GetTimeStamp() => (long)Math.Round((DateTime.UtcNow - DateTime.UnixEpoch).TotalSeconds);

    /// <summary>Milliseconds since 1970.</summary>
    public static long GetLongTimeStamp() => GetLongTimeStamp(DateTime.UtcNow);

    /// <summary>Milliseconds from 1970 to a time as its clock shows it, whatever its time zone.</summary>
    public static long GetLongTimeStamp(DateTime time) => (time - DateTime.UnixEpoch).Ticks / TimeSpan.TicksPerMillisecond;

    /// <summary>The time of day in UTC, as "HH:mm:ss".</summary>
    public static string ConvertLongTimeStampToTime(long milliseconds) =>
        DateTime.UnixEpoch.AddMilliseconds(milliseconds).ToString("HH:mm:ss", CultureInfo.InvariantCulture);

    /// <summary>A duration as hours, minutes and seconds, as in "01:02:05".</summary>
    public static string ParseDurationToHMS(float seconds) => $"{(long)seconds / 3600:00}:{(long)seconds / 60 % 60:00}:{(long)seconds % 60:00}";

    /// <summary>A text of random letters, without those that are mistaken for one another.</summary>
    public static string GenerateRandomString(int length, bool digits) =>
        RandomNumberGenerator.GetString(digits ? RandomLetters + RandomDigits : RandomLetters, length);

    /// <summary>The numbers from 1 to n in random order; none for no number.</summary>
    public static int[]? ShuffleNumbers(int n)
    {
        if (n <= 0) return null;
        var numbers = Enumerable.Range(1, n).ToArray();
        Random.Shared.Shuffle(numbers);
        return numbers;
    }

    /// <summary>A text that can stand in JSON as it is: look-alikes in the place of signs that mean something there.</summary>
    public static string? GetFriendlyJsonString(string? text) =>
        text is null ? null : FriendlySigns.Aggregate(text, (result, sign) => result.Replace(sign.Found, sign.Friendly));

    /// <summary>Bytes in a folder, at most as many as the number holds.</summary>
    /// <param name="extension">Files directly in the folder that end so do not count; deeper ones do not if they have no ending.</param>
    public static int GetFolderSize(string path, string extension)
    {
        return (int)Math.Min(SizeOf(new(Disk.Find(path) ?? path), extension), int.MaxValue);

        static long SizeOf(DirectoryInfo folder, string extension) =>
            folder.EnumerateFiles().Where(file => file.Extension != extension).Sum(file => file.Length)
            + folder.EnumerateDirectories().Sum(inner => SizeOf(inner, ""));
    }

    /// <summary>A text as the system's editors and spreadsheets want it: on Windows older ones show one line of odd signs without both.</summary>
    public static string ForEditors(string text) => Platform.IsWindows ? "\uFEFF" + text.ReplaceLineEndings("\r\n") : text;

    /// <returns>Whether the text is in the file.</returns>
    public static bool SaveTextFile(string path, string text)
    {
        try
        {
            Disk.Write(path, text);
            return true;
        }
        catch (Exception e)
        {
            Log.Error("保存文件失败: " + e.Message);
            return false;
        }
    }

    /// <returns>Whether the text is on the clipboard.</returns>
    public static bool CopyToClipboard(string? text)
    {
        if (string.IsNullOrEmpty(text)) return false;
        try
        {
            Clipboard.Text = text;
            return true;
        }
        catch (Exception e)
        {
            Log.Error("复制到剪贴板失败: " + e.Message);
            return false;
        }
    }
}
