using System.Text.RegularExpressions;
using Engine.Base;
using Engine.Content;
using Engine.Scenes;
using Player.CourseModel;
using Player.Hub;
using Player.Missions;

namespace Player.Tests.Missions;

/// <summary>What authors are told: the guide in `content`, and what they hear of a lesson that cannot be finished or judged.</summary>
public sealed class GuideTests : MissionTest
{
    private static readonly string Guide = File.ReadAllText(Path.Combine(ContentFolder, "README.md"));
    private static readonly string[] Files = [.. Regex.Matches(Guide, "```xml\n(.*?)```", RegexOptions.Singleline).Select(block => block.Groups[1].Value)];

    [Fact]
    public void ThePrintedLessonWorksAndEveryStationIsListed()
    {
        var folder = Write(Files[1]);
        Assert.Equal(0, Packer.Check(folder));
        using var bundle = Bundle.OpenFolder(folder)!;
        var lesson = bundle.Load<SceneObject>(bundle.AssetNames[0])!.Copy();
        ResourceHost.Show(lesson);
        Seconds(0.5);
        var mission = lesson.GetBelow<CommonMissionSrc>()!;
        Assert.Equal([40, 15, 15, 15, 15], mission.stepsList.Select(step => step.fullScoreOfStep));
        Press(mission.myCommonStepViewer!.missionStartBtn);
        Seconds(0.5);
        ((CommonStep)mission.stepsList[0]).stepTrigger!.ExecuteTrigger(null);
        Seconds(1);
        Assert.True(mission.stepsList[0].IsFinished && mission.stepsList[1].IsActiveStep);

        foreach (var station in Directory.GetFiles(Path.Combine(ContentFolder, "stations[cuss]/templates"), "*Station.xml", SearchOption.AllDirectories))
            Assert.Contains($"`{Path.GetFileNameWithoutExtension(station)}`", Guide);
    }

    [Theory]
    [InlineData(" stepTrigger=\"/Lesson/Pump/CouplingGuard\"", "", "<CommonStep ", "the step 检查护罩 has no stepTrigger, so it can never be done")]
    [InlineData("actorName=\"护罩\" responseBehaviourWhenTrigger=\".\"", "actorName=\"护罩\"", "护罩\"", "CouplingGuard has no responseBehaviourWhenTrigger")]
    [InlineData("<MeshColliders />", "", "CommonClickableStepTrigger", "CouplingGuard has no collider")]
    [InlineData("<CommonClickableStepTrigger", "<GeneralEventActor /> <CommonClickableStepTrigger", "CommonClickableStepTrigger", "CouplingGuard has a GeneralEventActor before this one, and hands reach only the first")]
    [InlineData(" isAnswer=\"true\"", "", "<Common2DChoosingStep", "the question 离心泵启动前为什么要灌水？ has no right answer")]
    [InlineData("fullScoreOfStep=\"40\"", "fullScoreOfStep=\"140\"", "<CommonMissionSrc", "the points of the steps come to 140, not to 100")]
    [InlineData("fieldPath=\"stepName\"", "fieldPath=\"stepNam\"", "stepNam\"", "CommonStep has no text stepNam to translate")]
    [InlineData("name=\"Notebook\"", "name=\"Card\"", "/Lesson/Card\"", "/Lesson/Card fits several objects called Card")]
    [InlineData("name=\"Read\"", "name=\"Read\" id=\"a\"><Object id=\"a\" /></Object><Object name=\"Other\"", "id=\"a\"", "another one has the id a already")]
    [InlineData("<MeshColliders />", "<MeshColliders /><ExtVideoContainer absoluteUrl=\"none.mp4\" />", "none.mp4", "there is no film none.mp4 in the folder side")]
    [InlineData(" actorForShowingTrigger=\"/Lesson/Card\"", "", "<Common2DChoosingStep", "nothing opens the step 回答思考题; write the path of the thing to click: actorForShowingTrigger=")]
    [InlineData(" myCommonVoicePickup=\"/Lesson/Microphone\"", "", "<CommonVoiceJudgeStep", "nothing opens the step 说：水泵启动，请离开; write the path of the thing to click: myCommonVoicePickup=")]
    [InlineData(" responseBehaviourWhenTrigger=\"/Lesson/GoOn\">\n        <chat", ">\n        <chat", "<CommonChatStep", "the step 报告值班室 never ends")]
    [InlineData("standardAnswers=\"0.25; 0.250\"", "standardAnswers=\"0,25\"", "standardAnswers=\"0,25\"", "压力（MPa） asks for a number, and 0,25 is none")]
    [InlineData("standardAnswers=\"0.25; 0.250\"", "standardAnswers=\"0.24-0.26\"", "standardAnswers=\"0.24-0.26\"", "压力（MPa） asks for a number, and 0.24-0.26 is none")]
    [InlineData("standardAnswers=\"0.25; 0.250\"", "standardAnswers=\"0.25±0.01\"", "standardAnswers=\"0.25±0.01\"", "压力（MPa） asks for a number, and 0.25±0.01 is none")]
    [InlineData("standardAnswers=\"0.25; 0.250\"", "standardAnswers=\"250.0 kPa\"", "standardAnswers=\"250.0 kPa\"", "压力（MPa） asks for a number, and 250.0 kPa is none")]
    [InlineData("standardAnswers=\"0.25; 0.250\"", "standardAnswers=\"0.25；0.250\"", "0.25；0.250", "\"0.25；0.250\" is one answer; between several stands a plain ;")]
    [InlineData("<MeshRenderer mesh=\"box 1.8", "<MeshRenderer texture=\"a.png\" mesh=\"box 1.8", "a.png", "MeshRenderer has no texture; a picture lies on a material")]
    [InlineData("<MeshRenderer mesh=\"box 1.8 0.9 0.9 r0.01\"", "<MeshRenderer mesh=\"?\"", "mesh=\"?\"", "? cannot be loaded: there is no shape \"?\". There are: box, capsule, ")]
    [InlineData("standardAnswers=\"0.25; 0.250\"", "standardAnswers=\"\"", "standardAnswers=\"\"", "压力（MPa） has no right answer")]
    [InlineData("<CommonMissionSrc nameOfMission=\"启动水泵\" missionDescription=\"启动前检查一台离心泵。\" groupSortSeriously=\"true\" defaultIsLockView=\"false\" />", "", "<InterAniSrcBody", "nothing judges the steps, such as 检查护罩")]
    [InlineData("<Object name=\"GoOn\">", "<Object name=\"Alone\"><CommonActorStep stepName=\"散步\" /></Object> <Object name=\"GoOn\">", "散步", "the step 散步 stands in no CommonStepGroup")]
    [InlineData("from=\"pump.glb\" at", "from=\"pmp.glb\" at", "pmp.glb", "pmp.glb cannot be used: there is no pmp.glb here; did you mean pump.glb?; a model of another folder is borrowed in bundle.xml")]
    [InlineData("<InterAniSrcBody initialCam=\"View\" />", "", "<Object name=\"Lesson\">", "the outermost object has no InterAniSrcBody")]
    [InlineData("<CommonStep ", "<CommonStep preCommonSteps=\"../Choose\" ", "<CommonStep ", "the step 检查护罩 waits for a step that comes after it")]
    [InlineData("CommonClickableStepTrigger actorName", "CommonHoldableTriggerForTarget actorName", "actorName=\"护罩\"", "CouplingGuard has no targetPlaces, so there is nowhere to put it")]
    [InlineData("<CommonStep ", "<CommonActorStep stepName=\"一\" /> <CommonStep ", "<CommonStep ", "检查护罩 stands on the same object as 一")]
    [InlineData("<MeshColliders />", "<MeshColliders /> <GeneralExtUrlMediaActor> <extUrlMedia absoluteUrl=\"a.mp4\" /> </GeneralExtUrlMediaActor>", "a.mp4", "a.mp4 is no address; a film in the folder side is opened by")]
    [InlineData("target=\".\" fieldPath=\"stepName\"", "target=\"/Lesson\" fieldPath=\"nameOfMission\"", "fieldPath=\"nameOfMission\"", "InterAniSrcBody has no text nameOfMission to translate, but CommonMissionSrc has")]
    [InlineData("<CommonLangPack>", "<CommonLangPack> <words>护罩=Guard</words>", "<words>", "\"护罩=Guard\" translates nothing")]
    [InlineData("at=\"0 0.9 0.1\"", "at=\"0,9 0\"", "at=\"0,9 0\"", "at wants three numbers, not \"0,9 0\"")]
    [InlineData("=\"/Lesson/Card\"", "=\"\\Card\"", "=\"\\Card\"", "there is no object \\Card from Choose; did you mean /Lesson/Card?")]
    [InlineData("<Set path=\"CouplingGuard\">", "<Set path=\"Wheelbarrow\">", "<Set", "there is no Wheelbarrow in Pump. In Pump there are: ")]
    public void WhatCannotBeFinishedOrJudgedIsToldWithItsLine(string right, string wrong, string line, string expected)
    {
        var text = Files[1].Replace(right, wrong);
        var told = Told(text);
        var number = text.Split('\n').ToList().FindIndex(each => each.Contains(line)) + 1;
        Assert.Contains(told, each => each.StartsWith($"Lesson.xml({number}): {expected}"));
    }

    [Fact]
    public void ASideFileThatChangesNothingIsToldWithItsLine()
    {
        var told = Told(Files[1], """
            <interAniSrc>
              <commonMissionSrc>
                <stepGroup tranPath="StepGroupContent/Steps" groupName="检查">
                  <step tranPath="StepGroupContent/Steps/Look" fullScoreOfStep="60" />
                  <step tranPath="StepGroupContent/Steps/Lok" fullScoreOfStep="60" />
                  <step tranPath="StepGroupContent/Steps/Read" fullScoreOfStep="60" />
                </stepGroup>
                <stepGroup tranPath="Steps" groupName="检查" />
              </commonMissionSrc>
              <part> <extVideo url="none.mp4" /> <extVideo url="Pump-check.XML" /> </part>
            </interAniSrc>
            """);
        Assert.Collection(told,
            text => Assert.StartsWith("side/pump-check.xml(10): there is no film none.mp4", text),
            text => Assert.StartsWith("side/pump-check.xml(10): the film Pump-check.XML is called pump-check.xml, and some servers", text),
            text => Assert.StartsWith("side/pump-check.xml(5): there is no step StepGroupContent/Steps/Lok", text),
            text => Assert.StartsWith("side/pump-check.xml(8): there is no group Steps; they are called StepGroupContent/Steps", text),
            text => Assert.StartsWith("side/pump-check.xml(2): the points of the steps come to 120, not to 100", text));
    }

    [Fact]
    public void TheCourseThatIsHandedOnFindsWhatLiesBesideIt()
    {
        var folder = Path.Combine(Engine.Files.Folders.Persistent, "valves");
        var course = new QVCourse(Path.Combine(folder, "阀门.course"));
        course.LoadCourseXML(Files.Single(block => block.StartsWith("<course")));
        Assert.Equal([folder + "/讲义.txt", folder + "/pictures/valve.png"], course.SrcsList.Select(source => source.Url));
    }

    [Fact]
    public void ATaskFlowTellsWhatNobodyCanDoOrGetRight()
    {
        var folder = Directory.CreateDirectory(Path.Combine(Engine.Files.Folders.Persistent, "content", "valve[gtf]")).FullName;
        File.WriteAllText(Path.Combine(folder, "bundle.xml"), "<Bundle> <Scene path=\"Valve.xml\" /> </Bundle>");
        File.WriteAllText(Path.Combine(folder, "Valve.xml"), """
            <Scene> <Object name="Valve"> <TaskFlowSrc />
              <Object name="Button" at="-60 93 0"> <ClickableTrigger /> </Object>
              <Object name="Opening"> <TaskFloatDatum rightValues="0.3" /> </Object>
              <Object name="Wheel"> <BoxCollider /> <DraggableTriggerForAngle triggerDatum="../Opening" limitAngleMinMaxAroundNormal="0 90" limitDatumMinMax="0 1" snapingAngleValue="15" /> </Object>
              <Object name="Switch"> <BoxCollider /> <GeneralStatusSwitcher curStatusNum="0" /> <SwitchStatusTrigger statusSwitcher="." /> </Object>
              <Object name="Press"> <QVOperableTriggerStep stepName="按" myStepTrigger="../Button" /> </Object>
              <Object name="Turn"> <QVOperableTriggerStep stepName="转" myStepTrigger="../Wheel" /> </Object>
              <Object name="On"> <QVOperableTriggerStep stepName="开" myStepTrigger="../Switch" /> </Object>
              <Object name="Rest"> <QVTask /> <Object name="One"> <QVUIStep fullScoreOfStep="33" /> </Object> <Object name="Other"> <QVUIStep fullScoreOfStep="66" /> </Object> </Object>
            </Object> </Scene>
            """);
        Assert.Collection(Told(() => Packer.Check(folder)),
            text => Assert.StartsWith("Valve.xml(9): the points of the steps come to 99, not to 100", text),
            text => Assert.StartsWith("Valve.xml(2): Button has no collider, so nobody can point at it for the step 按", text),
            text => Assert.StartsWith("Valve.xml(3): Wheel sets Opening to 0, 0.17, 0.33 … 1, and none of that is right (0.3)", text),
            text => Assert.StartsWith("Valve.xml(5): Switch does not say in which state it can be operated, so nobody can do the step 开", text),
            text => Assert.StartsWith("Valve.xml(2): -60 93 0 is 111 m away; places are in metres", text));
    }

    /// <summary>Two classes have this name, and only one opens here.</summary>
    [Fact]
    public void AnOlderTaskFlowSaysWhichMissionItNeeds()
    {
        var folder = Path.Combine(Engine.Files.Folders.Persistent, "content", "valve[qvw]");
        Directory.CreateDirectory(folder);
        File.WriteAllText(Path.Combine(folder, "bundle.xml"), "<Bundle> <Asset path=\"Valve.xml\" /> </Bundle>");
        File.WriteAllText(Path.Combine(folder, "Valve.xml"), "<Object> <Course.TaskFlowSrc /> </Object>");
        Assert.Equal(0, Packer.Check(folder));
        File.WriteAllText(Path.Combine(folder, "Valve.xml"), "<Object> <TaskFlowSrc /> </Object>");
        Assert.Equal(1, Packer.Check(folder));
        Assert.Contains(Errors, text => text.Contains("write <Course.TaskFlowSrc /> in it"));
    }

    /// <summary>Nothing happens at a click, and only the author can find out why.</summary>
    [Theory]
    [InlineData("conditionStatusNumCanOperate=\"0\" conditionTools=\"../Wrench\"", null)]
    [InlineData("conditionTools=\"../Wrench\"", "Switch does not say in which state it can be operated, so nobody can do the step 检查护罩; write conditionStatusNumCanOperate=\"0\"")]
    [InlineData("conditionStatusNumCanOperate=\"0\" conditionTools=\"../Wrench; ../Hammer\"", "Wrench is exclusive, and nobody can hold it together with another tool for the step 检查护罩")]
    [InlineData("conditionStatusNumCanOperate=\"0\" conditionTools=\"../Saw\"", "Saw has no collider, so nobody can take it for the step 检查护罩")]
    public void AStepThatNobodyCanDoIsTold(string fields, string? expected)
    {
        var told = Told(Files[1].Replace("name=\"GoOn\">", "name=\"GoOn\">" + $"""
            <Object name="Wrench"> <BoxCollider /> <CommonTool isExclusive="true" /> </Object> <Object name="Hammer"> <BoxCollider /> <CommonTool /> </Object> <Object name="Saw"> <CommonTool /> </Object>
            <Object name="Switch"> <BoxCollider /> <CommonResponseBehaviour />
              <CommonSwitchStatusStepTrigger responseBehaviourWhenTrigger="." statusSwitcher="." curTargetStatusNum="1" {fields} />
              <GeneralStatusSwitcher curStatusNum="0"> <eventStatuses> <EventStatus /> <EventStatus /> </eventStatuses> </GeneralStatusSwitcher> </Object>
            """).Replace("stepTrigger=\"/Lesson/Pump/CouplingGuard\"", "stepTrigger=\"/Lesson/GoOn/Switch\""));
        if (expected is null) Assert.Empty(told);
        else Assert.Contains(expected, Assert.Single(told));
    }

    /// <summary>Each wrong value costs the whole step, and the author may have tried only the step itself.</summary>
    [Theory]
    [InlineData("rightValues=\"0.4\"", null)]
    [InlineData("rightValues=\"0.3\"", "Guard sets 压力 to 0, 0.2, 0.4 … 1, and none of that is right (0.3 MPa), which costs the step 检查护罩")]
    [InlineData("rightInterval=\"2 3\"", "Guard sets 压力 to 0, 0.2, 0.4 … 1, and none of that is right (2 MPa - 3 MPa)")]
    [InlineData("", "nothing says which 压力 is right, so whatever is not 0 costs the step 检查护罩")]
    public void AValueThatNobodyGetsRightIsTold(string right, string? expected)
    {
        var told = Told(Files[1].Replace("name=\"GoOn\">", "name=\"GoOn\">" + $"""
            <Object name="Pressure"> <CommonFloatDatum showName="压力" unit=" MPa" {right} /> </Object>
            <Object name="Guard"> <BoxCollider /> <CommonResponseBehaviour />
              <CommonHoldableTriggerForPosition responseBehaviourWhenTrigger="." triggerDatumX="../Pressure" snapingValue="0.04" limitXMinMaxOnConstraintPlane="-0.1 0.1" xDatumMinMax="0 1" /> </Object>
            """).Replace("stepTrigger=\"/Lesson/Pump/CouplingGuard\"", "stepTrigger=\"/Lesson/GoOn/Guard\""));
        if (expected is null) Assert.Empty(told);
        else Assert.Contains(expected, Assert.Single(told));
    }

    [Theory]
    [InlineData("好的；再见", 1)]
    [InlineData("好的；我看看。; 再见", 0)]
    public void AnswersStandBehindPlainSemicolons(string answers, int mistakes) =>
        Assert.Equal(mistakes, Told(Files[1].Replace("护罩装好了，泵里灌满了水; 应该可以", answers)).Count);

    private static List<string> Told(string lesson, string? side = null)
    {
        var folder = Write(lesson);
        if (side is not null) File.WriteAllText(Path.Combine(Directory.CreateDirectory(Path.Combine(folder, "side")).FullName, "pump-check.xml"), side);
        return Told(() => Packer.Check(folder));
    }

    private static List<string> Told(Action check)
    {
        var told = new List<string>();
        void Take(LogEntry entry) => told.Add(entry.Text);
        Log.Written += Take;
        try { check(); }
        finally { Log.Written -= Take; }
        return told;
    }

    private static string Write(string lesson)
    {
        var folder = Path.Combine(Engine.Files.Folders.Persistent, "content", "pump-check[iani]");
        Directory.CreateDirectory(folder);
        var models = Directory.CreateDirectory(Path.Combine(folder, "../models")).FullName;
        File.Copy(Path.Combine(ContentFolder, "models/pump.glb"), Path.Combine(models, "pump.glb"), overwrite: true);
        File.WriteAllText(Path.Combine(folder, "bundle.xml"), Files[0]);
        File.WriteAllText(Path.Combine(folder, "Lesson.xml"), lesson);
        return folder;
    }
}
