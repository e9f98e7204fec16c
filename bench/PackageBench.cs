/*
 * Measures importing course packages while frames go on: bytes allocated, the longest frame and
 * the time in all. Import writes a package, hands it to the utility and runs frames until one of
 * the two callbacks has set main. Packages and the learner's folder lie in one temporary folder,
 * which is deleted when the engine has stopped.
 */
using System.Diagnostics;
using System.IO.Compression;
using Engine.Files;
using Engine.Scenes;
using Player.CourseModel;

namespace Bench;

internal static class PackageBench
{
    /// <summary>Course packages come in while frames go on.</summary>
    public static void Run()
    {
        var place = Directory.CreateTempSubdirectory("bench");
        Measure.InEngine(() =>
        {
            Folders.Persistent = Path.Combine(place.FullName, "learner");
            var utility = new SceneObject("Courses").Add<CourseSrcUtility>();
            // What happens only on a first import falls on this small one, so that it does not
            // count in the measures below.
            Import("first", 1, 1);
            var large = Import("films", 16, 16 << 20);
            Measure.Report("memory taken by importing a package of 256 MB", large.Bytes / 1e6, 1, "MB");
            Measure.Report("longest frame while importing it", large.LongestFrame, 16, "ms");
            // Ten times the files may take up to 15 times as long: 3,000 ms against 250 ms are 12.
            Measure.Report("importing 5,000 files, of importing 500", Import("many", 5000, 100).Time / Import("few", 500, 100).Time, 15, "times");

            (double Bytes, double Time, double LongestFrame) Import(string name, int files, int size)
            {
                var package = Path.Combine(place.FullName, name + ".cpk");
                Write(package, files, size);
                var (main, longest) = ("", 0.0);
                // Taken after the package is written, and over all threads; it counts what was
                // allocated, whether or not it was collected since.
                var (bytes, begun) = (GC.GetTotalAllocatedBytes(precise: true), Stopwatch.GetTimestamp());
                utility.ImportCustomPackage(package, address => main = address, () => main = "failed");
                while (main.Length == 0)
                {
                    var frame = Stopwatch.GetTimestamp();
                    Measure.Frame();
                    longest = Math.Max(longest, Stopwatch.GetElapsedTime(frame).TotalMilliseconds);
                    Thread.Sleep(1);
                }
                if (main != $"Custom/{name}/main.course") throw new InvalidDataException("The package did not come in");
                return (GC.GetTotalAllocatedBytes(precise: true) - bytes, Stopwatch.GetElapsedTime(begun).TotalMilliseconds, longest);
            }
        });
        place.Delete(true);
    }

    /// <summary>
    /// The noise hardly compresses, so 16 files of 16 MB make a package of about 256 MB. Entries
    /// are closed one after another, as Create mode demands.
    /// </summary>
    private static void Write(string package, int files, int size)
    {
        using var zip = new ZipArchive(File.Create(package), ZipArchiveMode.Create);
        using (var course = new StreamWriter(zip.CreateEntry("main.course").Open())) course.Write("<course/>");
        var film = new byte[size];
        new Random(1).NextBytes(film);
        for (var i = 0; i < files; i++)
        {
            using var stream = zip.CreateEntry($"{i}.mp4", CompressionLevel.Fastest).Open();
            stream.Write(film);
        }
    }
}
