using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Scenes;
using Player.Core;

namespace Player.CourseModel;

/// <summary>A course of the library.</summary>
/// <param name="Imported">The address of its file among the learner's data; empty for a course of the installation.</param>
/// <param name="Problem">Why it cannot be read; empty if it was.</param>
public sealed record LibraryCourse(QVCourse Course, string Imported, string Problem);

/// <summary>
/// The courses that a learner can choose from: those that were taken in from packages, and those that the installation
/// names. Works on while nobody looks.
/// </summary>
public sealed class CourseLibrary
{
    private readonly List<LibraryCourse> courses = [];

    public IReadOnlyList<LibraryCourse> Courses => courses;

    public LibraryCourse? Find(QVCourse? course) => courses.Find(one => one.Course == course);

    /// <summary>Reads all courses, the imported ones first: these are there at once, while a server that does not answer takes its time.</summary>
    /// <param name="read">Told after the imported courses, and after each of the others.</param>
    public IEnumerator<IWait?> Read(IEnumerable<string> addresses, Action read)
    {
        foreach (var folder in Disk.Names(CourseSrcUtility.CustomFolder, folders: true)) yield return Wait.For(ReadImported(folder));
        read();
        foreach (var address in addresses)
        {
            yield return Wait.For(Read(address, ""));
            read();
        }
    }

    /// <summary>Takes in a package, in the place of an older one of the same name.</summary>
    /// <param name="done">Gets what the package is about.</param>
    public void Import(string package, Action<LibraryCourse> done) => Utility.ImportCustomPackage(package, address => Utility.StartRoutine(Take(address, done)), null);

    /// <summary>Deletes an imported course with its files, and nothing else.</summary>
    public void Remove(LibraryCourse course, Action done) => Utility.RemoveCustomSourceFromPersitentPath(course.Imported, _ =>
    {
        Forget(FolderOf(course.Imported));
        done();
    }, null);

    /// <summary>A long course line has a file of its own, which is read when somebody wants to see it.</summary>
    public static IEnumerator<IWait?> Read(QVCourseLine line) => ResManager.Instance.LoadOnceTxtFromStreamingAssetsPath(line.Url, text =>
    {
        try
        {
            if (!line.haveLoaded) line.LoadContent(Xml.Parse(text), updateInfo: false);
        }
        catch (XmlException e) { Log.Error($"{line.Url} cannot be read", e); }
    });

    private static CourseSrcUtility Utility => CourseSrcUtility.instance!;

    private static string FolderOf(string imported) => imported.Split('/')[1];

    private void Forget(string folder) => courses.RemoveAll(one => one.Imported.Length > 0 && FolderOf(one.Imported) == folder);

    private IEnumerator<IWait?> Take(string address, Action<LibraryCourse> done)
    {
        Forget(FolderOf(address));
        yield return Wait.For(ReadImported(FolderOf(address)));
        if (courses.Find(one => one.Imported == address) is { } taken) done(taken);
    }

    private IEnumerator<IWait?> ReadImported(string folder)
    {
        foreach (var file in CourseSrcUtility.MainFilesOf(Path.Combine(CourseSrcUtility.CustomFolder, folder)))
            yield return Wait.For(Read(Path.Combine(CourseSrcUtility.CustomFolder, folder, file), $"Custom/{folder}/{file}"));
    }

    private IEnumerator<IWait?> Read(string address, string imported) => ResManager.Instance.LoadOnceTxtFromStreamingAssetsPath(address, text =>
    {
        var element = new XmlDocument().CreateElement("course");
        element.SetAttribute("url", address);
        var (course, problem) = (new QVCourse(element), "");
        try { course.LoadCourseXML(AsCourse(text, CourseSrcUtility.ParseType(address))); }
        catch (XmlException e)
        {
            Log.Error($"{address} cannot be read", e);
            problem = $"课程文件第 {e.LineNumber} 行有错误，请联系提供课程的老师。";
        }
        if (course.Name.Length == 0) course.SetName(Address.NameWithoutEnding(address));
        courses.Add(new(course, imported, problem));
    });

    /// <summary>A package may hold only a subject or a course line, which is then listed as a course with nothing else in it.</summary>
    private static string AsCourse(string text, SrcType type)
    {
        if (type is not (SrcType.Subject or SrcType.CourseLine) || Xml.Parse(text).DocumentElement is not { } part) return text;
        var document = new XmlDocument();
        var (course, holder) = (document.CreateElement("course"), document.CreateElement(type == SrcType.Subject ? "content" : "courseLines"));
        document.AppendChild(course);
        course.SetAttribute("name", part.GetAttribute("name"));
        course.AppendChild(holder);
        holder.AppendChild(document.ImportNode(part, true));
        return Xml.ToText(document);
    }
}
