using System.Diagnostics;
using System.Text;
using Engine.Files;

namespace Desktop.Tests;

public sealed class PackingTests
{
    private const string Course = """{ "id": "own", "name": "阀门", "cover": "c.png", "content": [] }""";

    /// <summary>A share that is away, or a misspelled folder: else the school's server would be left without courses.</summary>
    [Fact]
    public void CoursesStayAtTheTargetWhenTheirFolderIsNotThere()
    {
        var home = Directory.CreateTempSubdirectory("courses").FullName;
        try
        {
            var (courses, target) = (Path.Combine(home, "share"), Path.Combine(home, "served", "courses"));
            Directory.CreateDirectory(courses);
            File.WriteAllText(Path.Combine(courses, "c.png"), "");
            File.WriteAllText(Path.Combine(courses, "own.json"), Course);
            var text = Path.Combine(Directory.CreateDirectory(Path.Combine(courses, "texts")).FullName, "a.txt");
            File.WriteAllText(text, "old");
            Assert.Equal(0, Pack());
            Assert.Equal(1, Pack(Path.Combine(courses, "c.png", "courses")));
            // A stick or a share as a whole: nothing lies beside it.
            Assert.Equal(1, Pack(Path.GetPathRoot(home)));
            File.WriteAllText(text, "new");
            // The two folders in the wrong order.
            using (var program = VirtualDisplay.StartUnseen("--pack-courses", target, courses)) program.WaitForExit();
            Assert.Equal("new", File.ReadAllText(text));
            var lesson = Directory.CreateDirectory(Path.Combine(home, "A[iani]")).FullName;
            File.WriteAllText(Path.Combine(lesson, "bundle.xml"), "<Bundle />");
            using (var program = VirtualDisplay.StartUnseen("--pack", lesson, lesson)) program.WaitForExit();
            Assert.Single(Directory.GetFileSystemEntries(lesson));
            // With a separator behind their names, as shells write them, they are the same folders.
            File.WriteAllText(Path.Combine(courses, "own.json"), Course.Replace("[]", """[ { "type": "subject", "id": "s", "name": "课", "resources": [ { "id": "o-A", "kind": "interactive", "name": "课" } ] } ]"""));
            File.WriteAllText(text, "newer");
            courses += Path.DirectorySeparatorChar;
            Pack(target + Path.DirectorySeparatorChar);
            courses = Path.TrimEndingDirectorySeparator(courses);
            Assert.Equal(("newer", true), (File.ReadAllText(Path.Combine(target, "texts", "a.txt")), File.Exists(Path.Combine(target, "../A[iani]/Windows/A.iani"))));
            var packed = Packed();
            Assert.Contains("own.course", packed);
            if (OperatingSystem.IsLinux())
            {
                // It goes while the program reads the course, before it looks for the cover.
                File.Delete(Path.Combine(courses, "own.json"));
                using (var made = Process.Start("mkfifo", Path.Combine(courses, "own.json"))) made.WaitForExit();
                using var program = VirtualDisplay.StartUnseen("--pack-courses", courses, target);
                using (var pipe = new FileStream(Path.Combine(courses, "own.json"), FileMode.Open, FileAccess.Write, FileShare.ReadWrite))
                {
                    Directory.Move(courses, courses + " away");
                    pipe.Write(Encoding.UTF8.GetBytes(Course));
                }
                program.WaitForExit();
                Assert.Equal((1, packed), (program.ExitCode, Packed()));
            }
            else Directory.Move(courses, courses + " away");
            Assert.Equal((1, packed), (Pack(), Packed()));

            int Pack(string? elsewhere = null)
            {
                using var program = VirtualDisplay.StartUnseen("--pack-courses", courses, elsewhere ?? target);
                program.WaitForExit();
                return program.ExitCode;
            }

            string Packed() => string.Join(' ', Directory.GetFiles(target, "*", SearchOption.AllDirectories).Select(Path.GetFileName).Order(StringComparer.Ordinal));
        }
        finally { Directory.Delete(home, recursive: true); }
    }

    /// <summary>Each would take the other's half-written files away.</summary>
    [Fact]
    public void TwoThatPackIntoOnePlaceTakeTurns()
    {
        var home = Directory.CreateTempSubdirectory("turns").FullName;
        try
        {
            var courses = Directory.CreateDirectory(Path.Combine(home, "own", "courses")).FullName;
            File.WriteAllText(Path.Combine(courses, "c.png"), "");
            File.WriteAllText(Path.Combine(courses, "own.json"), Course);
            var held = HeldPlace.Take(Path.Combine(home, "served", "packing"))!;
            using var program = VirtualDisplay.StartUnseen("--pack-courses", courses, Path.Combine(home, "served", "courses"));
            Assert.StartsWith("Note: somebody else is packing into", program.StandardError.ReadLine());
            Assert.False(Directory.Exists(Path.Combine(home, "served", "courses")));
            held.Dispose();
            program.WaitForExit();
            Assert.Equal((0, "courses"), (program.ExitCode, string.Join(' ', Directory.GetFileSystemEntries(Path.Combine(home, "served")).Select(Path.GetFileName))));
        }
        finally { Directory.Delete(home, recursive: true); }
    }
}
