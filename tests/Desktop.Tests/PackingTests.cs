namespace Desktop.Tests;

public sealed class PackingTests
{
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
            File.WriteAllText(Path.Combine(courses, "own.json"), """{ "id": "own", "name": "阀门", "cover": "c.png", "content": [] }""");
            Assert.Equal(0, Pack());
            var packed = Packed();
            Assert.Contains("own.course", packed);
            Directory.Move(courses, courses + " away");
            Assert.Equal((1, packed), (Pack(), Packed()));

            int Pack()
            {
                using var program = VirtualDisplay.StartUnseen("--pack-courses", courses, target);
                program.WaitForExit();
                return program.ExitCode;
            }

            string Packed() => string.Join(' ', Directory.GetFiles(target, "*", SearchOption.AllDirectories).Select(Path.GetFileName).Order(StringComparer.Ordinal));
        }
        finally { Directory.Delete(home, recursive: true); }
    }
}
