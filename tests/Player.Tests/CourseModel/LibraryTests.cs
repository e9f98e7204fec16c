using System.Text;
using Engine.Files;
using Engine.Scenes;
using LocalServer;
using Player.Core;
using Player.CourseModel;

namespace Player.Tests.CourseModel;

public sealed class LibraryTests : PlayerTest
{
    private readonly CourseLibrary library = new();

    public LibraryTests()
    {
        new SceneObject("Settings").Add<SystemSetting>();
        new SceneObject("Courses").Add<CourseSrcUtility>();
    }

    [Fact]
    public void EveryImportIsListedByWhatItHolds()
    {
        Put("a/a.course", "<course name='课'><content><subject name='一'><src url='x.txt'/></subject></content></course>");
        Put("a/part.subject", "<subject name='属于课'/>");
        Put("b/b.courseline", "<courseLine name='线'><courseNode><src name='甲' url='x.txt'/></courseNode></courseLine>");
        Put("b/b.subject", "<subject name='专题'><src name='乙' url='x.txt'/></subject>");
        Put("c/坏.course", "<course>\n<content>");
        Put("notes/notes.txt", "");
        Read();

        Assert.Equal(["课", "线", "专题", "坏"], library.Courses.Select(one => one.Course.Name));
        Assert.Equal("甲", library.Courses[1].Course.CourseLinesList.Single().SourcesList.Single().Name);
        Assert.Equal("乙", library.Courses[2].Course.SrcsList.Single().Name);
        Assert.Equal(["", "", "", "课程文件第 2 行有错误，请联系提供课程的老师。"], library.Courses.Select(one => one.Problem));

        var removed = false;
        library.Remove(library.Courses[3], () => removed = true);
        Until(() => removed);
        library.Remove(library.Courses[1], () => removed = false);
        Until(() => !removed);
        Assert.Equal(["课"], library.Courses.Select(one => one.Course.Name));
        Assert.Equal(["a", "notes"], Disk.Names(Path.Combine(Folders.Persistent, "Custom"), folders: true));
    }

    [Fact]
    public void ACourseOfAnOlderEditorIsReadWhereverItLies()
    {
        const string Text = "<?xml version='1.0' encoding='gb2312'?><course name='滴定'/>";
        Disk.Write(Path.Combine(Folders.Persistent, "served/old.course"), Encoding.GetEncoding("GB2312").GetBytes(Text));
        using var server = new FileServer(Path.Combine(Folders.Persistent, "served"));
        Read(server.Root + "old.course", server.Root + "none.course");
        Assert.Equal(["滴定"], library.Courses.Select(one => one.Course.Name));
    }

    private void Read(params string[] addresses)
    {
        var reading = CourseSrcUtility.instance!.StartRoutine(library.Read(addresses, () => { }));
        Until(() => reading.IsDone);
    }

    private static void Put(string name, string text) => Disk.Write(Path.Combine(Folders.Persistent, "Custom", name), text);
}
