using Engine.Scenes;
using Player.CourseModel;

namespace Player.Tests.CourseModel;

public sealed class VisitTests : PlayerTest
{
    [Fact]
    public void TheEntryTellsOfItsPresentOpening()
    {
        var entry = new QVStruct("x/Pump[struct]") { IsScoreSource = true };
        var first = entry.BeginVisit();
        first.BeginLoad();
        Assert.Equal((true, false, false), (entry.Loading, entry.Loaded, entry.LoadedFail));
        var body = new SceneObject("Pump");
        Assert.True(first.Show(body));
        Assert.Equal((false, true, false), (entry.Loading, entry.Loaded, entry.LoadedFail));
        (entry.IsPractice, entry.haveSubmitOpDataToVLVRServer) = (true, true);
        entry.haveSubmitOpDataToExtServerNames.Add("ilabx");
        Seconds(2.5);
        first.Close();
        Assert.True(body == null && entry.MyMainBody == null && entry.LoadedDuration == 2);

        // A second run is handed in again.
        var second = entry.BeginVisit();
        Assert.Equal((true, false, false, false), (entry.IsScoreSource, entry.IsPractice, entry.haveSubmitOpDataToVLVRServer, entry.Loaded));
        Assert.Empty(entry.haveSubmitOpDataToExtServerNames);
        second.BeginLoad();
        Assert.True(second.Fail("没有网络"));
        Assert.Equal((false, true, true, "没有网络"), (entry.Loading, entry.Loaded, entry.LoadedFail, second.Failure));
    }

    [Fact]
    public void WhatComesAfterTheLearnerHasLeftGoesAgain()
    {
        var entry = new QVStruct("x/Pump[struct]");
        var left = entry.BeginVisit();
        left.BeginLoad();
        left.Close();
        var body = new SceneObject("Pump");
        Assert.False(left.Show(body));
        Assert.True(body == null && entry.MyMainBody == null && !entry.Loading);
    }

    [Fact]
    public void ACourseThatWasReadIsReadWhenItOpensAgain()
    {
        var course = new QVCourse("x.course");
        course.LoadCourseXML("<course><content/></course>");
        course.BeginVisit();
        Assert.True(course.Loaded);
    }
}
