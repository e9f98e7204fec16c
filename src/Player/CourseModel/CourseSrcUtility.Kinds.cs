using System.Xml;
using Engine.Base;
using Engine.Files;

namespace Player.CourseModel;

public sealed partial class CourseSrcUtility
{
    private static readonly string[] ProgramSchemes = ["qvexe://", "vlvr://", "krvr://", "dnvr://"];

    /// <summary>The kind of whatever an address names.</summary>
    public static SrcType ParseType(string path)
    {
        if (path.EndsWith(']') && path.Contains('['))
            return ResourceKind.OfTag(path)?.Type ?? SrcType.Undefine;
        // A program's address may end like a file that it is given.
        if (Array.Exists(ProgramSchemes, scheme => path.StartsWith(scheme, StringComparison.Ordinal))) return SrcType.LocalApp;
        var name = path;
        if (Address.IsContent(path))
        {
            Log.Info("识别Android本地ASF地址：" + path);
            name = Address.Name(path);
            Log.Info($"{path}的文件名是：{name}，文件类型是：{Address.Ending(name).ToLowerInvariant()}");
        }
        if (ResourceKind.OfEnding(Address.Ending(name)) is { } kind) return kind.Type;
        return path.StartsWith("http://", StringComparison.Ordinal) || path.StartsWith("https://", StringComparison.Ordinal) ? SrcType.Url : SrcType.Undefine;
    }

    public static SrcType ParseType(XmlElement element) => ResourceKind.OfElement(element.Name)?.Type ?? SrcType.Undefine;

    /// <summary>The name of the line icon for an entry; a thumbnail stands for whose product it is.</summary>
    public static string GetIcon(SrcType type, string? thumbnail) => thumbnail?.ToLowerInvariant() switch
    {
        null or "" => ResourceKind.Of(type).Icon,
        "qv" => "shield",
        "vl" => "star",
        _ => ResourceKind.PlainIcon,
    };

    public static string GetIcon(string url) => GetIcon(ParseType(url), "");

    public static string GetTypeName(SrcType type, string? thumbnail) => thumbnail?.ToLowerInvariant() switch
    {
        null or "" => ResourceKind.Of(type).Name,
        "qv" => "Tolvaro",
        "vl" => "Veltrano",
        _ => "其它",
    };

    public static string GetTypeName(string url) => GetTypeName(ParseType(url), "");

    /// <summary>Whether it arrives as a bundle in a folder for each system.</summary>
    public static bool IsBundleSrc(string url) => ResourceKind.Of(ParseType(url)).IsBundle;

    /// <summary>Whether it opens in the program, not in the system.</summary>
    public static bool IsStackSrc(QVSrcCell cell) => ResourceKind.Of(cell.Type).Stacks;

    public static bool IsCoursesTypeSrc(string url) => ResourceKind.Of(ParseType(url)).IsCourse;

    /// <summary>Gives words in an address their signs back, which would otherwise part its parameters.</summary>
    internal static string ReplaceSpecialCharacter(string url) => url.Replace("#equal#", "=").Replace("#split#", "&");
}
