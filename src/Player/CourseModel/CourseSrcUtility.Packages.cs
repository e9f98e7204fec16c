using System.Text;
using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Net;
using Engine.Scenes;
using Player.Core;
using RARadiz;

namespace Player.CourseModel;

// Courses, subjects and course lines that somebody hands over as one file: an archive of a main file and what it names.
public sealed partial class CourseSrcUtility
{
    /// <summary>What a package is about, if it holds several.</summary>
    private static readonly SrcType[] MainFiles = [SrcType.Course, SrcType.CourseLine, SrcType.Subject];

    /// <summary>Begins the preferences that say from which package an import came; its address follows.</summary>
    private const string Origin = "packageOf:";

    /// <summary>What became of a package; none once something else has taken that place, be it a newer one that its author has taken back.</summary>
    /// <param name="sum">Tells the package from all others.</param>
    public static string? TakenFrom(string sum) => Preferences.KeysOf(Origin)
        .Where(key => Preferences.GetText(key).Split(' ')[0] == sum).Select(static key => key[Origin.Length..]).FirstOrDefault(static address => Disk.Exists(Address.Join(Folders.Persistent, address)));

    /// <param name="sum">Empty if nobody knows it.</param>
    public static void NoteOrigin(string address, string sum) =>
        // With the time it is new also to a player that has not heard of what others took in since.
        Preferences.SetText(Origin + address, $"{sum} {DateTime.UtcNow.Ticks}");

    /// <summary>Takes in a package; asks before it goes over one of the same name.</summary>
    /// <param name="done">Gets the main file's address below <see cref="Folders.Persistent"/>.</param>
    /// <param name="fail">Also called when the older one is to stay.</param>
    /// <param name="arrived">Gets the address as soon as it is there, beside the frames, also when nobody waits for it any more.</param>
    public void ImportCustomPackage(string customPackagePath, Action<string>? done, Action? fail, Action<string>? arrived = null) =>
        AskBeforeReplacing(Address.NameWithoutEnding(customPackagePath), "同名课程已经存在,是否替换？", () =>
        {
            ShowWaiting("正在导入课程");
            StartRoutine(UnzipCoursePackage(customPackagePath, done, fail, arrived));
        }, fail);

    public IEnumerator<IWait?> UnzipCoursePackage(string fullUrl, Action<string>? done, Action? fail, Action<string>? arrived = null)
    {
        ShowWaiting("导入中，请耐心等候……");
        return Import("导入解压失败。", folder => Unpack(fullUrl, folder), Reported, fail, address =>
        {
            NoteOrigin(address, "");
            arrived?.Invoke(address);
        });

        void Reported(string address)
        {
            if (address.Length > 0)
            {
                done?.Invoke(address);
                return;
            }
            TipsWinManager.Tell("资源包主文件不存在。");
            fail?.Invoke();
        }
    }

    /// <summary>Points what a course, subject or course line names at its copy; what lies elsewhere by its own account stays.</summary>
    /// <param name="prefix">The folder of the copy.</param>
    public static void UpdateMainFileUrlInfo(string mainFilePath, string prefix)
    {
        var document = Disk.Patiently(mainFilePath, () => Xml.Load(mainFilePath), Disk.LongPatience);
        foreach (var element in document.All("//subject | //src | //courseLine | //kMap"))
            if (element.GetAttribute("url") is { Length: > 0 } url) element.SetAttribute("url", InCopy(url));
        if (document.First("course/thumbnailUrl") is { InnerText.Length: > 0 } cover) cover.InnerText = InCopy(cover.InnerText);
        SaveXmlFile(document, mainFilePath);

        string InCopy(string url) => Address.Resolve(prefix, RegOriUrl(url)).Replace('\\', '/');
    }

    /// <summary>Where a package keeps what the platform has under an address: without the platform's two folders.</summary>
    public static string RegOriUrl(string oriUrl) => !oriUrl.StartsWith(GeneralUtility.StaticRootMark, StringComparison.Ordinal) ? oriUrl :
        string.Join('/', oriUrl[GeneralUtility.StaticRootMark.Length..].TrimStart('/', '\\').Split('/', '\\').Skip(2));

    public static void SaveXmlFile(XmlDocument doc, string xmlPath, Action? actionAfterSaving = null)
    {
        Disk.Write(xmlPath, Encoding.UTF8.GetBytes(Xml.ToText(doc)), seconds: Disk.LongPatience);
        Log.Info("文件已保存到：" + xmlPath);
        actionAfterSaving?.Invoke();
    }

    /// <summary>
    /// Where a link of a lesson leads: lessons that came in one package find each other there, though they speak of the
    /// server. What a course of the platform has is the server's.
    /// </summary>
    /// <param name="lesson">The address of the lesson that has the link.</param>
    public static string LinkFrom(string lesson, string link)
    {
        if (!link.StartsWith(GeneralUtility.StaticRootMark, StringComparison.Ordinal) || lesson.Length == 0 || WebAddress.IsWeb(lesson) || ImportOf(lesson) is not { } package || SrcIndex.Current.Has(link)) return link;
        var inside = Address.Inside(link[GeneralUtility.StaticRootMark.Length..]);
        // What belongs to courses lies in a folder of theirs on a server, and in none in a package.
        string?[] ways = [inside, inside?[(inside.IndexOf('/') + 1)..], Address.Inside(RegOriUrl(link)), Address.Name(link)];
        return ways.Where(way => !string.IsNullOrEmpty(way)).Select(way => Address.Join(package.Replace('\\', '/'), way!)).FirstOrDefault(Disk.Exists) ?? link;
    }

    /// <summary>What a package folder is about: a course with whatever belongs to it, or else each of its parts.</summary>
    internal static string[] MainFilesOf(string folder)
    {
        var files = Disk.Names(folder).Where(IsCoursesTypeSrc).OrderBy(file => Array.IndexOf(MainFiles, ParseType(file))).ToArray();
        return files is [var first, ..] && ParseType(first) == SrcType.Course ? [.. files.Where(file => ParseType(file) == SrcType.Course)] : files;
    }

    /// <summary>A package takes the place of an older one of its name, but not that of something else, which goes by the same name.</summary>
    private static string FreePlace(string name, SrcType type) => PlaceFor(name, folder => MainFilesOf(folder) is [var main, ..] && ParseType(main) == type);

    /// <param name="isOlder">Whether a folder of that name holds an older one of the same.</param>
    private static string PlaceFor(string name, Func<string, bool> isOlder)
    {
        for (var (place, n) = (name, 2); ; place = $"{name} ({n++})")
            if (Path.Combine(CustomFolder, place) is var folder && (!Disk.Exists(folder) || isOlder(folder))) return place;
    }

    /// <returns>The address of the main file; empty if the package has none.</returns>
    private static string Unpack(string package, string folder)
    {
        // "...cpk" would otherwise unpack over everything that the learner has.
        var name = ItemOf($"{Custom}/{Address.NameWithoutEnding(package)}") ?? throw new IOException("资源包的文件名无效。");
        using var zip = Disk.Patiently(package, () => Zip.Open(package), Disk.LongPatience);
        foreach (var entry in zip.Refused) Log.Warn($"{package} holds a file that would lie outside of it, which is left out: {entry}");
        var names = zip.Names.Where(file => !IsOfMac(file)).ToList();
        // Who unpacks a package and packs it again often packs the folder that he got, and so does the next one.
        var outer = "";
        while (names.Select(file => file[outer.Length..].Split('/', 2)[0] + "/").Distinct(StringComparer.OrdinalIgnoreCase).ToList() is [var only] && names.TrueForAll(file => file.Length > outer.Length + only.Length)) outer += only;
        var courses = names.Where(IsCoursesTypeSrc).Select(file => file[outer.Length..]).ToList();
        var main = courses.Where(file => !file.Contains('/')).MinBy(file => Array.IndexOf(MainFiles, ParseType(file)));
        if (main is null) return "";
        name = FreePlace(name, ParseType(main));
        var unpacked = Path.Combine(folder, name);
        zip.Unpack(unpacked);
        foreach (var added in zip.Names.Where(IsOfMac)) Disk.Delete(Path.Combine(unpacked, added));
        if (outer.Length > 0)
        {
            // The two may be called the same.
            var around = folder + ".around";
            Disk.Move(unpacked, around, Disk.LongPatience);
            Disk.Move(Disk.Find(Path.Combine(around, outer))!, unpacked, Disk.LongPatience);
        }
        // A course may keep its lines and subjects in files of their own, which name resources as well.
        foreach (var file in courses) UpdateMainFileUrlInfo(Path.Combine(unpacked, file), Path.Combine(CustomFolder, name));
        return $"{Custom}/{name}/{main}";
    }

    /// <summary>What Macs add to an archive about the files in it.</summary>
    private static bool IsOfMac(string file) => file.Split('/') is var parts && (parts[0] == "__MACOSX" || parts[^1].StartsWith("._", StringComparison.Ordinal) || parts[^1] == ".DS_Store");
}
