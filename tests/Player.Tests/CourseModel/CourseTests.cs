using Engine.Files;
using Engine.Net;
using Player.CourseModel;

namespace Player.Tests.CourseModel;

public sealed class CourseTests : PlayerTest
{
    private const string Course = """
        <course id="c1" name="化工" prefix="True">
          <intro>导论</intro>
          <content>
            <chapter id="1" name="第一章"><subject name="滴定"><intro>留下</intro>
              <src id="a" name="酸碱" url="a/b.mp4" thumbnail="t.png"><intro>片</intro></src>
              <src id="b" name="本地" url="/media/b.mp4"/>
            </subject></chapter>
            <subject name="安全"><src id="a" name="中国标准" url="s.txt"/><src url="other.course"/></subject>
            <chapter id="2" name="第二章"/>
          </content>
          <courseLines>
            <courseLine name="一"><courseNode><src name="1" url="1.mp4"/></courseNode><courseNode><src name="2" url="2.mp4"/></courseNode><src name="3" url="3.mp4"/></courseLine>
            <courseLine name="二" url="二.courseline"/>
          </courseLines>
          <kMaps><kMap name="图" url="Map[kmap]"/></kMaps>
        </course>
        """;

    [Fact]
    public void ACourseKeepsItsOrderAndFindsItsFiles()
    {
        var course = Read();

        Assert.Equal(["第一章", "安全", "第二章"], course.SubjectsList.Select(part => part is QVChapter chapter ? chapter.Name : ((QVSubject)part).Name));
        // A course that was opened by its address is called after its file.
        Assert.Equal(("Bio", "c1", "导论"), (course.Name, course.ID, course.Intro));
        Assert.Equal(["Courses/Bio/a/b.mp4", "/media/b.mp4", "Courses/Bio/s.txt"], course.SrcsList.Select(source => source.Url));
        Assert.Same(course.SrcsList[0], course.CacheSrcDic[FileCache.NameOf("Courses/Bio/a/b.mp4")]);
        Assert.Same(course.SrcsList[0], course.DicFromSrcIDToQVSource["a"]);
        Assert.Equal(["1", "2"], course.CourseLinesList[0].SourcesList.Select(source => source.Name));
        Assert.False(course.CourseLinesList[1].haveLoaded);
        Assert.Equal("Courses/Bio/Map[kmap]", course.KMapsList[0].Url);
    }

    [Fact]
    public void SearchingShowsAndNarrows()
    {
        var course = Read();
        List<string> shown = [];
        Run(course.SearcFromCourseSrcsListByText("b", source => shown.Add(source.Name)));
        Assert.Equal(["本地", "中国标准"], shown);
        Run(course.SearcFromResultListByText("bz", source => shown.Remove(source.Name)));
        Assert.Equal(["中国标准"], shown);
        Assert.True(course.CurSearchTaskFinished);
    }

    [Fact]
    public void SavingASubjectKeepsWhatItsAuthorWrote()
    {
        var file = Address.Join(Folders.Resources, "Courses/Bio/Bio.course");
        Disk.Write(file, Course);
        var course = Read();
        var subject = ((QVChapter)course.SubjectsList[0]).SubjectsList[0];
        subject.MoveUpSrc(0);
        subject.MoveDownSrc(0);
        subject.SourcesList.Add(new QVPicture("new.png"));
        subject.SaveSubjectToXML();

        var saved = Xml.Load(file).First("course/content/chapter/subject")!;
        Assert.Equal("留下", saved.First("intro")!.InnerText);
        Assert.Equal(["/media/b.mp4", "a/b.mp4", "new.png"], saved.All("src").Select(source => source.GetAttribute("url")));
        Assert.Equal(("t.png", "片"), (saved.All("src").ElementAt(1).GetAttribute("thumbnail"), saved.All("src").ElementAt(1).First("intro")!.InnerText));
    }

    [Fact]
    public void WhatStandsInAFileOfItsOwnStartsFromTheCoursesFolder()
    {
        var course = new QVCourse("https://school.example/Bio/Bio.course");
        course.LoadCourseXML("<course prefix='true'><content><subject url='own/a.subject'/></content><courseLines><courseLine url='own/a.courseline'/></courseLines></course>");
        var (subject, line) = (course.AllSubjects.Single(), course.CourseLinesList.Single());
        subject.LoadContent(Xml.Parse("<subject><src url='media/a.txt'/></subject>"), updateInfo: false);
        line.LoadContent(Xml.Parse("<courseLine><src url='media/a.txt'/></courseLine>"), updateInfo: false);
        Assert.All([subject.SourcesList[0], line.SourcesList[0]], source => Assert.Equal("https://school.example/Bio/media/a.txt", source.Url));
    }

    [Fact]
    public void AFileThatIsNoCourseLeavesTheEntryAsItWas()
    {
        var course = new QVCourse("x.course");
        course.Visit.BeginLoad();
        Assert.ThrowsAny<System.Xml.XmlException>(() => course.LoadCourseXML("<course><content>"));
        Assert.Equal((true, false), (course.Loading, course.Loaded));
    }

    private static QVCourse Read()
    {
        var course = new QVCourse("Courses/Bio/Bio.course");
        course.LoadCourseXML(Course);
        return course;
    }

    private static void Run(IEnumerator<Engine.Scenes.IWait?> routine)
    {
        while (routine.MoveNext()) { }
    }
}
