using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.TaskFlow;

namespace Player.Tests.TaskFlow;

public sealed class ValueTests : TaskStationTest
{
    private static T Datum<T>(Action<T> change) where T : TaskDatum, new() => new SceneObject("Value").Add(change);

    [Fact]
    public void RightValuesAreSingleOnesOrLieBetweenTwoEnds()
    {
        var turns = Datum<TaskIntDatum>(made => (made.unit, made.rightValues) = ("圈", [3, 5]));
        Assert.Equal("3圈 或 5圈", turns.GetRightValueString());
        var volume = Datum<TaskFloatDatum>(made => made.rightInterval = new(2.5f, 1.5f));
        var answer = Datum<TaskStringDatum>(made => made.rightValues = ["A"]);
        var open = Datum<TaskStringDatum>(_ => { });
        var on = Datum<TaskBoolDatum>(_ => { });
        Assert.Equal("""
            圈 4=False 5=True
            mL 1.5=True 2.5=True 2.51=False x=False
            text a=False A=True
            none =False
            bool TRUE=True 1=True yes=False
            """, string.Join("\n", Judge("圈", turns, "4", "5"), Judge("mL", volume, "1.5", "2.5", "2.51", "x"), Judge("text", answer, "a", "A"), Judge("none", open, ""), Judge("bool", on, "TRUE", "1", "yes")));
        foreach (var datum in (TaskDatum[])[turns, volume, answer, on])
        {
            datum.SetRightValue();
            Assert.True(datum.IsRight() && datum.ValueBeSet);
        }
        open.SetRightValue();
        Assert.Equal("被操作为： ；", open.OperationRecord);

        static string Judge(string name, TaskDatum datum, params string[] texts) => $"{name} " + string.Join(' ', texts.Select(text =>
        {
            datum.SetValue(text);
            return $"{text}={datum.IsRight()}";
        }));
    }

    [Fact]
    public void ValuesShowInTheScene()
    {
        OpenTask("DriveStation");
        Click("Button");
        Frames(2);
        SceneObject At(string path) => Station.Find(path)!;
        Assert.Equal(-144, Maths.AngleDifference(0, At("Needle").LocalEuler.Z), 1e-2f);
        Assert.Equal((1.18f, 0.82f, 0.24f), (MathF.Round(At("Ball").LocalPosition.Y, 2), MathF.Round(At("Column").LocalScale.Y, 2), MathF.Round(At("Moving/Ball").LocalPosition.Y, 2)));
        Assert.Equal((0.82f, 0.8f, "8 mL"), (MathF.Round(At("Glass").Get<Renderer>()!.Material.Color.A, 2), MathF.Round(At("Shine").Get<Light>()!.Intensity, 2), At("Reading").Get<SceneText>()!.Text));
        Assert.Equal((true, false, true), (At("Stand/Lamp").Active, At("Off").Get<Renderer>()!.Enabled, At("Gear").Active));
        Assert.Empty(Errors);
    }
}
