using System.Text.Json.Nodes;
using Engine.Files;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using LocalServer;
using Player.CourseModel;
using Player.Courses;

namespace Player.Tests.Courses;

public sealed class CourseCellTests : CourseTest
{
    private const string ExtInfo = "/user/getSrcsExtInfoBySrcIdsList";

    private static QVCourseUICell Cell => World.First<QVCourseUICell>()!;

    private static string Found => Cell.showOrHideBehaviorAtSearchWin.Owner.Get<Window>()!.IsOpen ? Rows(Cell.searchResultUIParent) : "closed";

    private static void Type(string text)
    {
        Cell.searchInputField.Text = text;
        Seconds(0.6);
    }

    [Fact]
    public void ACourseUnfoldsAndSubjectsOpen()
    {
        Disk.Write(Served("a.course"), """
            <course><content>
              <subject name="导学"/>
              <chapter name="第一章"><subject name="一"><src id="s1" name="文" url="x.txt"/></subject><subject name="二"/></chapter>
              <chapter name="第二章"><subject name="三"/></chapter>
            </content><kMaps><kMap name="图" url="m.kmap"/></kMaps></course>
            """);
        Platform.Open("POST", ExtInfo, ask => Reply.Done(JsonNode.Parse($$"""
            {"srcsExtInfoList": [{"id": "other"}, {"id": "{{ask.Body!["srcIdsList"]![0]}}", "extDataServerInfos": "[{\"id\":\"ilabx\",\"appid\":\"5\",\"secret\":\"geheim\"}]"}]}
            """)));
        var course = OpenCourse("a");
        Assert.Equal("导学, 第一章, 第二章", Rows(Cell.catelogWin));
        Assert.Equal((false, true), (Cell.courseLineBtn.IsInteractable, Cell.kMapBtn.IsInteractable));
        Press(Cell.catelogWin, "第一章");
        Assert.Equal("导学, 第一章, 一, 二, 第二章", Rows(Cell.catelogWin));
        Click(Cell.kMapBtn.Owner);
        Assert.Equal(("图", false), (Rows(Cell.kMapWin), Cell.catelogWin.Active));
        Click(Cell.catelogBtn.Owner);

        Press(Cell.catelogWin, "一");
        Seconds(0.6);
        Assert.Equal(["a", "一"], Open);
        GoBack();
        Assert.Equal("导学, 第一章, 一, 二, 第二章", Rows(Cell.catelogWin));
        Until(() => course.SrcsList[0].ExtDataServerInfosList is [ILabxDataServerInfo { secret: "geheim" }]);
        // The keys of other servers belong in no log.
        Assert.DoesNotContain(LogLines, line => line.Text.Contains("geheim"));

        GoBack();
        Hub.OpenSrcCell(course);
        Seconds(0.6);
        Assert.Equal("导学, 第一章, 第二章", Rows(Cell.catelogWin));
        Assert.Equal((1, 1), (Asked("/a.course"), Asked(ExtInfo)));
        Assert.Empty(Errors);
    }

    /// <summary>Course lines, maps and what was opened lately have entries of their own for a resource.</summary>
    [Fact]
    public void WhatACourseLearnsOfPlatformsOutsideHoldsForAllEntriesOfAResource()
    {
        Disk.Write(Served("a.course"), "<course><content><subject name='一'><src id='s1' name='文' url='x.txt'/></subject></content></course>");
        Platform.Open("POST", ExtInfo, _ => Reply.Done(JsonNode.Parse("""{"srcsExtInfoList": [{"id": "s1", "extDataServerInfos": [{"id": "ilabx", "appid": "5"}]}]}""")));
        QVSrcCell Another(string name) => Entry($"<src id='s1' name='{name}' url='{Text(name).Url}'/>");
        var (before, after) = (Another("先"), Another("后"));
        Hub.OpenSrcCell(before);
        OpenCourse("a");
        Until(() => before.ExtDataServerInfosList is [ILabxDataServerInfo { appid: "5" }]);
        Hub.OpenSrcCell(after);
        Assert.True(after.ExtDataServerInfosList is [ILabxDataServerInfo { appid: "5" }]);
    }

    [Fact]
    public void ACourseThatCannotBeReadIsReadAgain()
    {
        Disk.Write(Served("a.course"), "<course><content>");
        var course = OpenCourse("a");
        Assert.Equal((true, "课程文件打不开，请检查网络后重试"), (course.LoadedFail, Cell.nothing.Text));
        GoBack();
        Disk.Write(Served("a.course"), "<course><courseLines><courseLine name='线'><src name='文' url='x.txt'/></courseLine></courseLines></course>");
        Hub.OpenSrcCell(course);
        Until(() => !course.LoadedFail && course.Loaded);
        Seconds(0.6);
        // One that is nothing but course lines begins with them.
        Assert.Equal(("线", false), (Rows(Cell.courseLineWin), Cell.nothing.Owner.Active));
    }

    [Fact]
    public void TheSearchWaitsForTheLastLetterAndNarrows()
    {
        Disk.Write(Served("甲.txt"), "正文");
        Disk.Write(Served("a.course"), """
            <course><content><subject name="一">
              <src name="滴定管" url="[VLVR]/甲.txt"/><src name="滴定曲线" url="[VLVR]/甲.txt"/><src name="DX 表" url="[VLVR]/甲.txt"/><src name="天平" url="[VLVR]/甲.txt"/>
            </subject></content></course>
            """);
        var course = OpenCourse("a");
        int Logged(string text) => LogLines.Count(line => line.Text == text);

        Click(Cell.searchInputField.Owner);
        foreach (var letter in "dd")
        {
            ScriptedInput.Type($"{letter}");
            Seconds(0.3);
        }
        Assert.Equal(("closed", 0), (Found, Logged("从库中进行搜索")));
        Seconds(0.3);
        Assert.Equal(("滴定管, 滴定曲线", 1), (Found, Logged("从库中进行搜索")));
        Type("ddq");
        Assert.Equal(("滴定曲线", 1, 1), (Found, Logged("从库中进行搜索"), Logged("从老列表中进行搜索")));
        Type("天秤");
        Assert.Equal(("", true), (Found, Cell.noResultGO.Active));
        Cell.searchInputField.Text = "";
        Assert.Equal("closed", Found);

        Type("D");
        Assert.Equal("滴定管, 滴定曲线, DX 表", Found);
        Press(Cell.searchResultUIParent, "滴定管");
        Seconds(1);
        Assert.Equal(["a", "滴定管"], Open);
        GoBack();
        Seconds(1);
        // The next one can be tried without typing again.
        Assert.Equal("滴定管, 滴定曲线, DX 表", Found);
        // What was typed before does not narrow the search of the next visit.
        GoBack();
        Hub.OpenSrcCell(course);
        Seconds(0.6);
        Type("DQ");
        Assert.Equal("滴定曲线", Found);
        Assert.Empty(Errors);
    }
}
