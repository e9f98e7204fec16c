using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Tests.Missions;

/// <summary>What shows a value in the scene, at its station: the learner sets the value with two buttons.</summary>
public sealed class DisplayTests : StationTest
{
    private static readonly Dictionary<string, Func<SceneObject, object>> Seen = new()
    {
        ["angle"] = station => MathF.Round(station.Find("Shown")!.LocalEuler.Z),
        ["height"] = station => MathF.Round(station.Find("Shown")!.LocalPosition.Y, 3),
        ["size"] = station => MathF.Round(station.Find("Shown")!.LocalScale.Y, 2),
        ["alpha"] = station => MathF.Round(station.Find("Shown")!.Get<Renderer>()!.Material.Color.A, 2),
        ["light"] = station => MathF.Round(station.Find("Shown")!.Get<Light>()!.Intensity, 2),
        ["move"] = station => MathF.Round(station.Find("Shown/Ball")!.LocalPosition.Y, 2),
        ["text"] = station => station.Find("Text")!.Get<SceneText>()!.Text,
        ["ball"] = station => station.Find("Ball")!.Active,
        ["picture"] = station => station.Find("Shown")!.Get<Renderer>()!.Enabled,
        ["lamp"] = station => station.Find("Glow")!.Active,
    };

    [Theory]
    [InlineData("AngleStation", "angle", "18 72")]
    [InlineData("PositionStation", "height", "1.036 1.234")]
    [InlineData("ScaleStation", "size", "0.56 1.64")]
    [InlineData("AlphaStation", "alpha", "0.2 0.8")]
    [InlineData("LightStation", "light", "0.4 1.6")]
    [InlineData("AnimatorStation", "move", "0.08 0.32")]
    [InlineData("TextStation", "text", "2 8")]
    [InlineData("LabelStation", "text", "2 8")]
    [InlineData("StringStation", "text", "HCl NaOH")]
    [InlineData("ActiveStation", "ball", "False True")]
    [InlineData("VisibleStation", "picture", "False True")]
    [InlineData("StatusStation", "ball", "True False")]
    [InlineData("StatusStation", "lamp", "False True")]
    [InlineData("ActionStation", "ball", "False True", "Do")]
    public void ValuesAreSeen(string station, string what, string seen, string? then = null)
    {
        Open("missions/" + station);
        var told = new[] { "Low", "High" }.Select(button =>
        {
            Click(button);
            if (then is not null) Click(then);
            Frames(3);
            return Seen[what](Station);
        });
        Assert.Equal(seen, string.Join(' ', told));
    }

    [Fact]
    public void TheSceneRespondsBeforeTheStepIsDone()
    {
        var mission = Open("missions/AnswerStation");
        Click("Start");
        Seconds(1.5);
        Assert.Equal((true, false, false), (Shown("Glow"), Shown("Ball"), mission.FinishedAll));
        Seconds(1);
        Assert.Equal((false, true), (Shown("Glow"), mission.FinishedAll));
    }

    [Fact]
    public void TwoThingsShareAResponse()
    {
        var mission = Open("missions/ShareStation");
        foreach (var thing in new[] { "Left", "Right" })
        {
            Click(thing);
            Assert.True(Shown("Glow"));
            Seconds(0.7);
            Assert.False(Shown("Glow"));
        }
        Assert.Equal(100, mission.Score);
    }

    private bool Shown(string name) => Station.Find(name)!.Active;
}
