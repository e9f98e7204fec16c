using System.Numerics;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Tests.Controllers;

public class ViewManagerTests : DesktopTest
{
    private static ViewManager Views => ViewManager.Instance!;

    private void Stand(float x, float yaw = 0)
    {
        (Pivot.Position, Pivot.Euler) = (new(x, 0, 0), new(0, yaw, 0));
        Eye.LocalPosition = new(0, 0, -2);
    }

    private (float X, float Yaw) Standing
    {
        get
        {
            Seconds(0.7);
            return (MathF.Round(Pivot.Position.X, 2), MathF.Round(Eye.Euler.Y));
        }
    }

    [Fact]
    public void ClosingResourcesLeadsBackTheWayTheyWereOpened()
    {
        Stand(1);
        Views.SetCur3DSourceEndView();
        Stand(5, 90);
        Views.SetCur3DSourceEndView();
        Stand(9);
        Views.BackPreSourceEndView();
        Assert.Equal((5, 90), Standing);
        Views.BackPreSourceEndView();
        Assert.Equal((1, 0), Standing);
        Views.BackPreSourceEndView();
        Assert.Equal((1, 0), Standing);
    }

    [Fact]
    public void AFlightThatIsReplacedLeavesNoKeyViewInTheAir()
    {
        CtrllerManager.TryGetHead(out var head);
        var (first, second) = (new SceneObject("first").Add<Camera>(), new SceneObject("second").Add<Camera>());
        (first.Owner.Position, second.Owner.Position) = (new(4, 1, 0), new(0, 1, 9));
        Views.ClearKeyView();
        head!.AlignHeadToPreCam(first, null, null, false, false);
        Seconds(0.2f);
        head.AlignHeadToPreCam(second, null, null, false, false);
        Assert.Empty(Views.keyViewList);
        Seconds(1);
        Assert.Equal(9, Assert.Single(Views.keyViewList).camPos.Z, 0.01f);
    }

    [Fact]
    public void AKeyViewIsNotedOnceAndLeadsBackOnce()
    {
        Views.ClearKeyView();
        Stand(1);
        Views.SetKeyView();
        Views.SetKeyView();
        Stand(2);
        Views.SetKeyView();
        Assert.Equal(2, Views.keyViewList.Count);
        Stand(3);
        Views.BackPreKeyViewAboutCurSource();
        Views.BackPreKeyViewAboutCurSource();
        Assert.Equal((1, 0), Standing);
        Assert.Empty(Views.keyViewList);

        // A view that the learner has already is no way back.
        Views.SetKeyView();
        Assert.Equal(0, Views.WaysBack);
        Stand(5);
        Views.SetKeyView();
        Stand(5.02f);
        Views.BackPreKeyViewAboutCurSource();
        Assert.Equal((1, 0), Standing);
    }

    [Fact]
    public void TheWayBackNeverLeadsIntoTheSceneBefore()
    {
        Stand(1);
        Views.SetKeyView();
        Stand(5);
        Views.AddSceneInitialView();
        Views.SetKeyView();
        Assert.Equal(0, Views.WaysBack);
        Assert.Equal(5, Views.FirstKeyView!.targetPos.X);
    }

    [Fact]
    public void WhereAModelIsSeenFirstIsNotedWhenTheViewIsThere()
    {
        Views.ClearKeyView();
        var model = new SceneObject("Model") { Position = new(0, 0, 4) };
        model.Add<MeshRenderer>(shown => shown.Mesh = Engine.Content.Shapes.Shape.Box(new(0.3f)));
        View.AlignGameObjectAheadOfView(model, 1, null, true);
        Assert.Null(Views.FirstKeyView);
        Seconds(1);
        Assert.Equal(Eye.Position, Views.FirstKeyView!.camPos, Near);
    }

    [Fact]
    public void TheViewWhereTheFirstSceneBeganIsNeverLost()
    {
        var first = Views.mainSceneView;
        Stand(4);
        Views.AddSceneInitialView();
        Views.RemoveCurMainInitialView();
        Assert.Same(first, Views.mainSceneView);
        Views.RemoveCurMainInitialView();
        Views.RemoveCurMainInitialView();
        Assert.Empty(Views.mainSceneViewList);
        Views.GoToTheSceneInitialView();
        Assert.Equal((first.targetPos.X, 0), Standing);
    }

    [Fact]
    public void AViewOfTheLearnersOwnTurnsAboutTheSamePlaceWhenHeComesBack()
    {
        Stand(1, 90);
        Views.AddCustomPresetView();
        Frames();
        Stand(7);
        Views.GotoView(Assert.Single(Views.customViewList));
        Assert.Equal((1, 90), Standing);
        Assert.Equal(new Vector3(0, 0, -2), Eye.LocalPosition, Near);

        // One that was taken standing in the scene can be looked at from outside.
        Rig.SwitchPersonType(true);
        Seconds(0.5);
        var eye = Eye.Position;
        Views.AddCustomPresetView();
        Frames();
        Rig.SwitchPersonType(false);
        Stand(7);
        Views.GotoView(Views.customViewList[1]);
        Seconds(0.7);
        Assert.Equal(eye, Eye.Position, Near);
        Assert.Equal(default, Eye.LocalPosition with { Z = 0 }, Near);
    }

    [Fact]
    public void APictureWaitsUntilTheSceneCanBeSeenAndNotBeyondItsResource()
    {
        var shown = new List<View>();
        Views.actionAddViewUI = shown.Add;
        var desktop = new SceneObject("Desktop", new("HomeScreen", new("CanvasesManager", new("[BaseManager]"))));
        Views.AddCustomPresetView();
        Frames(3);
        desktop.Active = false;
        var portal = new SceneObject("PortalTran", Eye);
        Frames(3);
        Assert.Empty(shown);
        portal.Destroy();
        Frames();
        Assert.Equal(Views.customViewList, shown);
        Assert.Single(shown);

        desktop.Active = true;
        Views.AddCustomPresetView();
        Frames();
        Views.ClearCustomView();
        desktop.Active = false;
        Frames(3);
        Assert.Empty(Views.customViewList);
    }

    private static bool Near(Vector3 a, Vector3 b) => Vector3.Distance(a, b) < 1e-3f;
}
