using System.IO.Compression;
using Engine.Files;
using LocalServer;
using Player.CourseModel;

namespace Player.Tests.LocalServer;

public class SampleCoursesTests : PlayerTest
{
    [Fact]
    public void CoursesOpenAndWhatTheyListIsThere()
    {
        var root = Path.Combine(Folders.Persistent, "served");
        SampleCourses.Pack(Path.Combine(AppContext.BaseDirectory, "courses"), Path.Combine(root, "courses"));
        QVSrcCell.netUrlPrefix = root;
        var kinds = new HashSet<SrcType>();
        foreach (var name in (string[])["laboratory-safety", "analytical-chemistry", "machine-design"])
        {
            var course = new QVCourse($"[VLVR]/courses/{name}.course");
            course.LoadCourseXML(Disk.ReadText(course.Url));
            Assert.True(course.SubjectsList is [.., QVChapter or QVSubject] && course.SubjectsList.OfType<QVSubject>().Any() && course.SubjectsList.OfType<QVChapter>().Any());
            foreach (var source in course.SrcsList.Concat(course.CourseLinesList.SelectMany(line => line.SourcesList)))
            {
                kinds.Add(source.Type);
                if (source.Type is SrcType.EXE or SrcType.LocalApp || CourseSrcUtility.IsBundleSrc(source.Url)) continue;
                // Quizzes are the only ones that do not come from the server.
                Assert.True(File.Exists(Path.Combine(root, "courses", source.Url)), source.Url);
            }
            var line = course.CourseLinesList.Single(line => !line.haveLoaded);
            line.LoadContent(Xml.Load(line.Url), updateInfo: false);
            Assert.True(line.SourcesList.Count > 2 && line.SourcesList.All(source => course.SrcsList.Any(known => known.Url == source.Url)));
        }
        Assert.True(kinds.Count >= 15 && !kinds.Contains(SrcType.Undefine));

        using var deck = ZipFile.OpenRead(Path.Combine(root, "courses/slides/lab-safety.qvppt"));
        Assert.Equal(("01.png", 12), (deck.Entries[0].Name, deck.Entries.Count));
        using var quiz = new Zip(File.OpenRead(Path.Combine(root, "courses/quizzes/safety.qzlib")));
        var page = Xml.Parse(System.Text.Encoding.UTF8.GetString(quiz.Read("safety.qzx")!)).All("Quiz/Page").ElementAt(2);
        Assert.Equal(("question", "pictures/sign-corrosive.png&&试剂瓶上有图中的标志。取用时必须怎样做？"), (page.FirstChild!.Name, page.FirstChild.InnerText));
        Assert.True(quiz.Has("pictures/sign-corrosive.png") && page.All("select").Count() == 3);
    }
}
