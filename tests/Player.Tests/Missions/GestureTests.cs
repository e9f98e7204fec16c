using System.Numerics;
using Engine.Content;
using Engine.Input;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Missions;

namespace Player.Tests.Missions;

/// <summary>
/// Small lessons as schools write them: a thing of each kind, and two others that are clicked. Whatever harmless gesture a learner
/// makes on it, before he does it or afterwards, all 100 points are still to be had.
/// </summary>
public sealed class GestureTests : StationTest
{
    private const string Body = """<MeshRenderer mesh="box 0.2 0.2 0.1" /> <MeshCollider />""";
    private const string Plane = """<Object name="Plane" />""";
    private const string Hole = """<BoxCollider size="0.12 0.12 0.02" isTrigger="true" /> <CommonHoldableTriggerForTargetTargetPlace />""";
    private const string Path = """
        <Object name="A" at="-0.25 0 0.1"> <BoxCollider size="0.3 0.1 0.02" /> </Object> <Object name="B" at="0.05 0 0.1"> <BoxCollider size="0.3 0.1 0.02" /> </Object>
        <Object name="C" at="0.3 0 0.1"> <BoxCollider size="0.2 0.1 0.02" /> </Object> <Object name="Rest" at="0.3 0 0" />
        """;

    /// <summary>What it is, its fields, what else is there, and how it is done: degrees to turn to, seconds to hold, or the way in centimetres.</summary>
    private static readonly Dictionary<string, (string Component, string Around, string Way)> Things = new()
    {
        ["button"] = ("CommonClickableStepTrigger", "", ""),
        ["setting"] = ("""CommonSetParaStepTrigger at="0 -0.5 0" options="../Low;../High" triggerDatum="../Value" """, $"""
            <Object name="Low" at="0.3 0 0"> {Body} <CommonSetParaStepTriggerOption /> </Object> <Object name="High"> {Body} <CommonSetParaStepTriggerOption /> </Object> {Value("Int", "1 1")}
            """, ""),
        ["knob"] = ("""CommonHoldableTriggerForAngle constraintQuadTransform="../Plane" limitAngleMinMaxAroundNormal="0 180" limitDatumMinMax="0 100" triggerDatum="../Value" """, Plane + Value("Float", "45 55"), "turn 90"),
        ["valve that turns back"] = ("""CommonHoldableTriggerForAngle autoFinishWhenDatumGetRight="true" constraintQuadTransform="../Plane" limitAngleMinMaxAroundNormal="0 -90" limitDatumMinMax="0 1" triggerDatum="../Value" """, Plane + Value("Float", "1 1"), "turn -90"),
        ["slider"] = ("""CommonHoldableTriggerForPosition constraintQuadTransform="../Plane" limitXMinMaxOnConstraintPlane="0 0.2" xDatumMinMax="0 4" snapingValue="0.05" triggerDatumX="../Value" """, Plane + Value("Int", "4 4"), "way 20,0"),
        ["held button"] = ("""CommonHoldableTriggerForDuration autoFinishWhenDatumGetRight="true" targetHoldingDuration="1.2" datumMinMax="0 60" triggerDatum="../Value" """, Value("Int", "60 60"), "hold 1.3"),
        ["ring on its wire"] = ("""CommonHoldableTriggerForPath at="-0.4 0 0" overSeriously="true" releaseAtEndSeriously="true" targetPoseRefTran="../Rest" pathColliders="../A;../B;../C" """, Path, "way 30,0"),
        ["ring beside its wire"] = ("""CommonHoldableTriggerForPath at="-0.4 -0.3 0" overSeriously="true" releaseAtEndSeriously="true" targetPoseRefTran="../Rest" pathColliders="../A;../B;../C" """, Path, "way -40,-25 -38,-10 -35,0 30,0"),
        ["cloth that wipes to and fro"] = ("""CommonHoldableTriggerForPath at="-0.4 0 0" overSeriously="true" releaseAtEndSeriously="true" targetPoseRefTran="../Rest" pathColliders="../A;../B;../C;../B;../A" """, Path, "way 30,0 -25,0"),
        ["washer below a nut's place"] = ("""CommonHoldableTriggerForTarget at="-0.4 0 0" targetPlaces="../Hole" """, $"""<Object name="Hole" at="0.3 0 0.1"> {Hole} </Object> <Object name="Nut" at="0.3 0 0.06"> {Hole} </Object>""", "way 30,0"),
        ["pin"] = ("""CommonHoldableTriggerForTarget at="-0.4 0 0" targetPlaces="../Plate/Hole;../Plate/Other" wrongPlaces="../Plate" """, $"""
            <Object name="Plate" at="0.3 0 0.12"> <BoxCollider size="0.4 0.7 0.02" /> <CommonHoldableTriggerForTargetWrongPlace />
              <Object name="Hole" at="0 0 -0.02"> {Hole} </Object> <Object name="Other" at="0 -0.25 -0.02"> {Hole} </Object> </Object>
            """, "way 30,0"),
    };

    private static string Value(string kind, string right) => $"""<Object name="Value"> <Common{kind}Datum showName="读数" rightInterval="{right}" /> </Object>""";

    public static TheoryData<string, string> Cases => [.. from thing in Things.Keys from setting in (string[])["", "tool", "twice"] where setting != "twice" || !Things[thing].Component.Contains("path") && !thing.Contains("washer") select (thing, setting)];

    private SceneObject lesson = null!, thing = null!;
    private Vector3 grip;

    /// <param name="setting">A tool is needed, or one thing serves two steps.</param>
    [Theory]
    [MemberData(nameof(Cases))]
    public void HarmlessGesturesCostNothing(string name, string setting)
    {
        Store.Create("SceneWindows");
        var lost = new List<string>();
        foreach (var gesture in (string[])["click", "double click", "click that slips", "there and back", "past the end", "both buttons", "other program", "click afterwards", "taken back"])
        {
            var (component, around, way) = Things[name];
            Open(component, around, setting);
            var mission = lesson.Get<CommonMissionSrc>()!;
            Work("Before");
            if (gesture is not ("click afterwards" or "taken back")) Try(gesture, way);
            if (gesture == "taken back") TakeBack("Do");
            DoStep("Do", way);
            if (gesture == "click afterwards")
            {
                Seconds(1);
                Try("click", way);
            }
            Work("After");
            if (gesture == "taken back" && setting == "twice") TakeBack("Again");
            // Its value stands, but he has not done it again.
            if (gesture == "click afterwards" && setting == "twice" && way.Length > 0)
            {
                Try("click", way);
                if (mission.FinishedAll) lost.Add("a mere click does the second step");
            }
            // What was opened is closed again, and the next hole takes the pin.
            if (setting == "twice") DoStep("Again", name == "pin" ? "way 30,-25" : name == "slider" ? "way 0,0" : way.StartsWith("turn") ? "turn 0" : way);
            if (!mission.FinishedAll || mission.Score < 99.9f) lost.Add($"{gesture}: {string.Join(' ', mission.stepsList.Select(step => step.IsFinished ? $"{step.GetScore}" : "open"))} {TipsWinManager.Instance!.tipsString}");
            if (Hand.curGrabActor is CommonTool tool) tool.UngrabTool();
            lesson.Destroy();
            (Pivot.Position, Pivot.Rotation, Eye.LocalPosition, Eye.LocalRotation) = (default, Quaternion.Identity, new(0, 0, -2), Quaternion.Identity);
        }
        Assert.Equal([], lost);

        // Somebody sees how it is done, and then does it himself.
        void TakeBack(string name)
        {
            var step = lesson.Find("Steps/" + name)!.Get<CommonStep>()!;
            step.AutoExecuteStep();
            Seconds(1.5);
            step.Undo();
            Seconds(0.5);
        }

        void DoStep(string step, string way)
        {
            if (lesson.Find("Steps/" + step)!.Get<CommonStep>()!.IsFinished) return;
            TakeTool(setting);
            Take();
            foreach (var place in Way(way, 1)) Lead(place);
            LetGo("确定");
        }

        void Try(string gesture, string way)
        {
            TakeTool(setting);
            Take();
            if (gesture == "click that slips") ScriptedInput.Move(Mouse.Position.X + 3, Mouse.Position.Y - 2);
            else if (gesture == "double click")
            {
                LetGo("取消", 0);
                ScriptedInput.Press();
                Frames(2);
            }
            else if (!gesture.Contains("click"))
            {
                var half = Way(way, 0.5f).ToList();
                foreach (var place in half) Lead(place);
                if (gesture == "other program") ScriptedInput.LoseFocus();
                if (gesture == "both buttons") Press(button: 1);
                if (gesture is "past the end" or "both buttons") foreach (var place in Way(way, 1)) Lead(place);
                if (gesture == "past the end" && way.StartsWith("way") && name != "pin") Lead(new(way.Split(' ')[^1][0] == '-' ? -0.9f : 0.9f, 0, 0));
                if (gesture == "there and back") foreach (var place in Enumerable.Reverse(half).Append(grip)) Lead(place);
            }
            LetGo("取消");
        }
    }

    private void Open(string component, string around, string setting)
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        var at = component.Contains("at=") ? component.Split('"')[1] : "0 0 0";
        string Clicked(string name, string place) => $"""<Object name="{name}" at="{place}"> {Body} <CommonClickableStepTrigger responseBehaviourWhenTrigger="." /> <CommonResponseBehaviour /> </Object>""";
        string Step(string name, string thing) => $"""<Object name="{name}"> <CommonStep stepName="{name}" resetScoreAfterUndo="true" stepTrigger="/Lesson/{thing}" /> </Object>""";
        File.WriteAllText(folder + "/bundle.xml", """<Bundle> <Asset path="Lesson.xml" /> </Bundle>""");
        File.WriteAllText(folder + "/Lesson.xml", $"""
            <Object name="Lesson">
              <CommonMissionSrc groupSortSeriously="true" defaultIsLockView="false" />
              <Object name="Tool" at="-0.7 0.7 0"> {Body} <CommonTool /> </Object> {Clicked("Before", "0.7 0.7 0")} {Clicked("After", "0.4 0.7 0")}
              <Object name="Thing" at="{at}"> {Body} <{component.Replace($"at=\"{at}\"", "")} responseBehaviourWhenTrigger="." {(setting == "tool" ? "conditionTools=\"../Tool\"" : "")} /> <CommonResponseBehaviour /> </Object> {around}
              <Object name="Steps"> <CommonStepGroup stepSortSeriously="true" /> {Step("First", "Before")} {Step("Do", "Thing")} {Step("Next", "After")} {(setting == "twice" ? Step("Again", "Thing") : "")} </Object>
            </Object>
            """);
        using var bundle = Bundle.OpenFolder(folder)!;
        lesson = bundle.Load<SceneObject>("Lesson.xml")!.Copy();
        thing = lesson.Find(around.Contains("High") ? "High" : "Thing")!;
        Frames(2);
        Directory.Delete(folder, recursive: true);
    }

    private void Work(string name)
    {
        Press(lesson.Find(name)!.Get<Actor>()!);
        Seconds(1.1);
    }

    private void TakeTool(string setting)
    {
        if (setting != "tool" || Hand.curGrabActor != null) return;
        Press(lesson.Find("Tool")!.Get<Actor>()!);
        Seconds(0.5);
    }

    private void Take()
    {
        grip = thing.Position + new Vector3(0, thing.Get<CommonHoldableTriggerForAngle>() != null ? 0.08f : 0, -0.05f);
        Point(grip);
        ScriptedInput.Press();
        Frames(2);
    }

    private void Lead(Vector3 place)
    {
        Point(place);
        Frames();
    }

    private static void LetGo(string answer, double seconds = 1)
    {
        Frames(2);
        ScriptedInput.Release();
        Frames(2);
        Seconds(seconds);
        if (!MsgWinManager.Instance!.isOpen) return;
        Answer(answer);
        Seconds(1);
    }

    /// <summary>By which places it is led, up to a share of the way.</summary>
    private IEnumerable<Vector3> Way(string way, float share)
    {
        var (how, ends) = (way.Split(' ')[0], way.Split(' ').Skip(1).ToArray());
        if (how == "hold")
            for (var i = 0; i < float.Parse(ends[0]) * 60 * share; i++) yield return grip;
        else if (how == "turn")
        {
            var turn = (float.Parse(ends[0]) * 1.03f - thing.Get<CommonHoldableTriggerForAngle>()!.totalOffsetAngle) * share;
            for (var i = 1; i <= 20; i++) yield return thing.Position + Vector3.Transform(new(0, 0.08f, -0.05f), Quaternion.CreateFromAxisAngle(-Vector3.UnitZ, float.DegreesToRadians(turn * i / 20)));
        }
        else if (how == "way")
        {
            var (from, last) = (grip, ends.Length);
            foreach (var (number, end) in ends.Index())
            {
                var to = new Vector3(float.Parse(end.Split(',')[0]) / 100, float.Parse(end.Split(',')[1]) / 100, grip.Z);
                for (var i = 1; i <= 20 && (number + i / 20f) / last <= share; i++) yield return Vector3.Lerp(from, to, i / 20f);
                from = to;
            }
        }
    }
}
