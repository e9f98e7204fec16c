using System.Numerics;
using Engine.Content;
using Engine.Input;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Missions;
using Player.Tests.Controllers;

namespace Player.Tests.Missions;

/// <summary>A tool of a mission in the hand, before any hardware.</summary>
public sealed class ToolTests : RigTest
{
    private static SceneObject? Held => World.Find("Held");

    /// <param name="parent">What it lies on, and that is scaled.</param>
    private static CommonTool Tool(SceneObject? parent = null)
    {
        var thing = new SceneObject("Wrench", parent) { Active = false, Position = new(0, 0, 3) };
        thing.Add<MeshRenderer>(look => look.Mesh = Engine.Content.Shapes.Shape.Box(new(0.3f, 0.02f, 0.02f)));
        thing.Add<BoxCollider>();
        thing.Add<GeneralStartBehaviourGroup>(group => group.eventTrigger.Add(() => begun++));
        var tool = thing.Add<CommonTool>();
        thing.Active = true;
        Frames(2);
        return tool;
    }

    private static int begun;

    /// <param name="inHand">It lies in the learner's own hand, where 10 cm are enough; otherwise it hangs small beside the pointer.</param>
    [Theory]
    [InlineData(InteractiveType.MouseCtrller3rdPSAtNormalPC, false)]
    [InlineData(InteractiveType.SpaceMouseCtrllerAtScreen1SideBySide, false)]
    [InlineData(InteractiveType.SpaceTrackCtrllerAtScreen1SideBySide, true)]
    [InlineData(InteractiveType.PicoVR, true)]
    [InlineData(InteractiveType.VoxelCtrller, true)]
    public void AToolIsAlwaysSeenAndNeverInTheWay(InteractiveType rig, bool inHand)
    {
        Use(rig);
        var tool = Tool(new SceneObject("Bench") { LocalScale = new(2) });
        foreach (var firstPerson in new[] { false, true })
        {
            Rig.SwitchPersonType(firstPerson);
            Seconds(0.5);
            tool.AttachHand(Rig.mainHand!);
            Seconds(0.5);
            var size = CtrllerUtility.GetBounds(Held).Size;
            if (inHand) Assert.Equal(0.1f, MathF.Max(size.X, MathF.Max(size.Y, size.Z)), 0.03f);
            // As large as 3 cm at arm's length.
            else Assert.Equal(0.15f, size.Length() / Vector3.Distance(Eye.Position, Held!.Position), 0.05f);
            tool.UngrabTool();
        }
        Assert.Empty(Errors);
    }

    /// <summary>Whoever has neither mouse nor controller has to be told, or he keeps the wrong tool.</summary>
    [Theory]
    [InlineData(InteractiveType.TouchCtrller3rdPSAtPad)]
    [InlineData(InteractiveType.MouseCtrller3rdPSAtNormalPC)]
    public void AFingerPutsAToolBack(InteractiveType rig)
    {
        Use(rig);
        Store.Create("SceneWindows");
        var (tool, other) = (Tool(), Tool());
        (tool.isExclusive, other.isExclusive) = (true, true);
        (tool.Owner.Position, other.Owner.Position) = (Eye.PointToWorld(new(-1, 0, 4)), Eye.PointToWorld(new(1, 0, 4)));
        Frames(2);
        Tap(tool);
        Tap(other);
        Assert.Equal((Rig.mainHand, null), (tool.curHand, other.curHand));
        Assert.Equal("请先放下手中既有的工具再抓取该工具。两指同时轻点屏幕可释放.", TipsWinManager.Instance!.tipsString);
        Tap(other, 2);
        Assert.Null(tool.curHand);
        Tap(other);
        Assert.Equal(Rig.mainHand, other.curHand);
    }

    private void Tap(CommonTool tool, int fingers = 1)
    {
        var at = Eye.Get<Camera>()!.WorldToScreen(tool.Owner.Position);
        foreach (var phase in new[] { TouchPhase.Began, TouchPhase.Ended })
        {
            // Two never meet the glass, nor leave it, at once.
            for (var i = 0; i < fingers; i++)
            {
                ScriptedInput.Touch(phase, i, new(at.X + i * 80, at.Y));
                Frames(2);
            }
        }
        Seconds(0.5);
    }

    [Fact]
    public void TakingAToolBeginsNothingOnItAgain()
    {
        Use(InteractiveType.MouseCtrller3rdPSAtNormalPC);
        begun = 0;
        Tool().AttachHand(Rig.mainHand!);
        Seconds(0.5);
        Assert.Equal(1, begun);
    }

    [Fact]
    public void ALessonThatIsLeftTakesItsToolsAlong()
    {
        Use(InteractiveType.MouseCtrller3rdPSAtNormalPC);
        var lesson = new SceneObject("Lesson");
        var tool = Tool(lesson);
        tool.AttachHand(Rig.mainHand!);
        lesson.Aside = true;
        Frames(2);
        Assert.Equal((null, null, null), (Held, tool.curHand, Rig.mainHand!.curGrabActor));
        lesson.Aside = false;
        tool.AttachHand(Rig.mainHand!);
        lesson.Destroy();
        Frames(2);
        Assert.Null(Held);
    }
}
