using Engine.Files;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using LocalServer;
using Player.Accounts;
using Player.Core;
using Player.CourseModel;
using Player.Courses;
using Player.Tests.Hub;

namespace Player.Tests.Courses;

/// <summary>A learner in the main scene, a static server with small courses, and a platform that says whatever a test wants.</summary>
public abstract class CourseTest : HubTest
{
    protected readonly PlatformServer Platform = new() { Recording = true };
    protected readonly FileServer Files;

    protected CourseTest()
    {
        Directory.CreateDirectory(Served(""));
        Files = new(Served("")) { Recording = true };
        QVSrcCell.netUrlPrefix = Files.Root.TrimEnd('/');
        var managers = new SceneObject("Account");
        managers.Add<AccountManager>();
        managers.Add<UserRequestManager>();
        Frames();
        WebRequestUtility.hostUrl = Platform.Root;
    }

    public override void Dispose()
    {
        base.Dispose();
        Platform.Dispose();
        Files.Dispose();
    }

    /// <summary>A file that the static server hands out.</summary>
    protected static string Served(string name) => Path.Combine(Folders.Persistent, "served", name);

    protected int Asked(string path) => Platform.Calls.Count(call => call.Path == path) + Files.Calls.Count(call => call.Path == path);

    protected static void Click(SceneObject what)
    {
        var (low, _, high, _) = what.Get<Rect>()!.WorldCorners;
        ScriptedInput.Move((low.X + high.X) / 2, (low.Y + high.Y) / 2);
        ScriptedInput.Press();
        ScriptedInput.Release();
        Frames(2);
    }

    /// <summary>The texts of the rows that can be seen below an element.</summary>
    protected static string Rows(SceneObject list) => string.Join(", ", list.GetAllBelow<CourseRow>().Select(row => row.text.Text));

    protected static void Press(SceneObject list, string row) => Click(list.GetAllBelow<CourseRow>().Find(one => one.text.Text == row)!.Owner);

    /// <summary>Opens the course of the server through the hub, and waits until it is read.</summary>
    protected static QVCourse OpenCourse(string file)
    {
        var course = (QVCourse)Entry($"""<src name="{file}" url="[VLVR]/{file}.course"/>""");
        Hub.OpenSrcCell(course);
        Until(() => course.Loaded);
        Seconds(0.6);
        return course;
    }
}
