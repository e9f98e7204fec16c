using System.Numerics;
using Engine.Input;
using Engine.Rendering;
using Player.Controllers;
using Player.Panorama;

namespace Player.Tests.Panorama;

/// <summary>A learner goes through tours, with a mouse.</summary>
public sealed class WalkTests : TourTest
{
    private const string TwoPlaces = """
        { 'name': '校园', 'panoGroups': [ { 'name': '校园', 'panoNodes': [
          { 'id': 'a', 'name': '广场', 'url': 'a.png', 'thumbnail': 'a.png', 'viewRotOffsetY': -20, 'viewrotOffsetX': 5,
            'extActors': [ { 'actorName': '牌子', 'rotOffsetY': 40, 'rotOffsetX': -3, 'targetEvents': [ { 'eventType': 0, 'eventPara': '写着字' } ] } ],
            'extPanoNodes': [ { 'rotOffsetY': 10, 'rotOffsetX': 8, 'targetNodeID': 'b' }, { 'rotOffsetY': -30, 'targetNodeID': 'gone' } ] },
          { 'id': 'b', 'name': '大楼', 'url': 'b.png', 'extPanoNodes': [ { 'targetNodeID': 'a' } ] } ] } ] }
        """;

    private static Camera Eye => Head.myMainCam!;

    private static List<PanoMark> Marks => ExtActorsManager.Instance!.prefabsParent.GetAllBelow<PanoMark>(inactiveToo: true);

    /// <summary>Where something at the angles of a picture is seen by who stands in its middle, from the way the eye is turned.</summary>
    private static Vector2 PlaceOf(float right, float up)
    {
        var way = Eye.Owner.DirectionToLocal(Player.panoScreen.DirectionToWorld(ExtActorsManager.CalculateLocalPosition(right, up, 1)));
        var half = MathF.Tan(float.DegreesToRadians(Eye.FieldOfView) / 2) * way.Z;
        return new(960 + way.X / half * 540, 540 + way.Y / half * 540);
    }

    private static Vector2 PlaceOf(PanoMark mark)
    {
        var seen = Eye.WorldToScreen(mark.Owner.Position);
        return new(seen.X, seen.Y);
    }

    private static void ClickOn(PanoMark mark)
    {
        var place = PlaceOf(mark);
        ScriptedInput.Move(place.X, place.Y);
        Frames(2);
        ScriptedInput.Press();
        Frames();
        ScriptedInput.Release();
        Frames(2);
    }

    [Fact]
    public void ALearnerLooksRoundGoesOnByAWayAndStandsWhereHeWas()
    {
        var rig = Head.Owner.Parent!;
        (rig.Position, rig.Euler, Head.Owner.LocalPosition) = (new(3, 1.2f, -2), new(10, 70, 0), new(0, 0, -1.7f));
        var before = (rig.Position, Eye.Owner.Position, Eye.Owner.Forward, Eye.FieldOfView);

        Enter(Tour("校园", TwoPlaces, "a.png", "b.png"));
        Assert.Equal(("广场", 3), (Player.curPanoNode!.name, Marks.Count));
        Assert.Equal(["牌子", "大楼", ""], Marks.Select(mark => mark.actorName));
        Assert.True(Vector3.Distance(Eye.Owner.Position, Player.panoScreen.Position) < 0.3f);
        Assert.True(Vector3.Distance(Eye.Owner.Forward, ExtActorsManager.CalculateLocalPosition(20, 5, 1)) < 1e-3);

        // Marks stay on what they mark, however the learner looks and the picture turns.
        for (var i = 0; i < 4; i++)
        {
            Assert.True(Vector2.Distance(PlaceOf(40, -3), PlaceOf(Marks[0])) < 6, $"{PlaceOf(40, -3)} {PlaceOf(Marks[0])}");
            Player.SwitchAutoRotBtnClick();
            Seconds(0.7);
        }
        var forward = Eye.Owner.Forward;
        ScriptedInput.Move(960, 300);
        Frames();
        ScriptedInput.Press();
        Frames();
        ScriptedInput.Move(1000, 300);
        Frames();
        ScriptedInput.Release();
        Frames(2);
        // What was in the middle is as far to the right of it now as the pointer has gone.
        var (seen, half) = (Eye.Owner.DirectionToLocal(forward), MathF.Tan(float.DegreesToRadians(Eye.FieldOfView) / 2));
        Assert.InRange(seen.X / seen.Z / half * 540, 38, 42);
        ScriptedInput.Wheel(-100);
        Seconds(0.2);
        Assert.True(Vector3.Distance(Eye.Owner.Position, Player.panoScreen.Position) < 10);
        ScriptedInput.Wheel(100);
        Seconds(0.2);

        // There is no scene to step into, and no view from elsewhere that leads out of the sphere.
        CtrllerManager.instance!.Switch1stOr3rdPerson();
        ViewManager.Instance!.GoToTheSceneInitialView();
        Seconds(0.6);
        Assert.True(!CtrllerManager.instance.myCtrller!.IsFirstPerson && Vector3.Distance(Eye.Owner.Position, Player.panoScreen.Position) < 10);
        Eye.FieldOfView = 30;
        Assert.True(Player.ShowFirstView());
        Frames(2);
        Assert.True(Vector3.Distance(Eye.Owner.Forward, ExtActorsManager.CalculateLocalPosition(20, 5, 1)) < 1e-3);
        Assert.True(Vector3.Distance(Eye.Owner.Position, Player.panoScreen.Position) < 0.3f);
        Assert.Equal(Player.fixedViewFov, Eye.FieldOfView);
        (rig.Euler, Head.Owner.LocalPosition) = (new(0, 0, 0), new(0, 0, -0.2f));

        ClickOn(Marks[1]);
        Until(() => IsSeen && Player.curPanoNode!.id == "b");
        Assert.Equal(["广场"], Marks.Select(mark => mark.actorName));

        GoBack();
        Assert.Equal(before, (rig.Position, Eye.Owner.Position, Eye.Owner.Forward, Eye.FieldOfView));
        Assert.False(Player.panoScreen.Active || Head.LockTranslating || Marks.Count > 0);
        Assert.Empty(Errors);
    }

    [Fact]
    public void WhoMakesTheWindowWideInATourSeesAsMuchOfTheSceneAsBefore()
    {
        Engine.Base.Screen.Resize(1080, 1080);
        var before = Aside();
        Enter(Tour("校园", TwoPlaces, "a.png", "b.png"));
        Engine.Base.Screen.Resize(1920, 1080);
        GoBack();
        Assert.Equal(before, Aside(), 3);

        // How far aside things are seen.
        float Aside()
        {
            var edge = Eye.Owner.DirectionToLocal(Eye.ScreenToRay(new(Engine.Base.Screen.Width, Engine.Base.Screen.Height / 2)).Direction);
            return edge.X / edge.Z;
        }
    }
}
