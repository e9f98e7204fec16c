using System.Numerics;
using Engine.Content;
using Engine.Physics;
using Engine.Scenes;
using Engine.Tests.Content;

namespace Engine.Tests.Physics;

public class AuthoredColliderTests : EngineTest
{
    [Fact]
    public void ASceneFileSaysWhatCanBeHitAndCopiesAreHitToo()
    {
        using var folder = new ContentFolder();
        var load = SceneLoad.Start(folder.Source(("a.xml", """
            <Scene>
              <Object name="Row">
                <Object name="box" at="0 0 0"> <BoxCollider center="0 1 0" size="0.5 2 0.5" /> </Object>
                <Object name="ball" at="2 0 0"> <SphereCollider radius="0.25" isTrigger="true" /> </Object>
                <Object name="bar" at="4 0 0"> <CapsuleCollider axis="Z" height="3" radius="0.1" /> </Object>
                <Object name="shown" at="6 0 0"> <MeshRenderer mesh="cylinder 1 2" /> <MeshCollider /> </Object>
                <Object name="hull" at="8 0 0"> <MeshCollider mesh="box 1 0.5 1" convex="true" /> </Object>
                <Object name="nothing" at="10 0 0"> <MeshCollider /> </Object>
                <Object name="off" at="12 0 0"> <BoxCollider enabled="false" /> </Object>
                <Object name="learner" at="14 0 0"> <WalkingBody height="1.5" /> <FirstPersonDriver /> <MovingBody /> </Object>
              </Object>
            </Scene>
            """)), "a.xml");
        Until(() => load.IsDone);
        Assert.Empty(Errors);
        World.Find("Row")!.Copy().LocalPosition = new(0, 0, 20);
        string Heights(float z) => string.Join(' ', Enumerable.Range(0, 8).Select(i =>
            Colliders.Raycast(new(new(i * 2 + 0.01f, 9, z), -Vector3.UnitY), out var hit) ? $"{hit.Object.Name}:{hit.Point.Y:0.##}" : "-"));
        const string expected = "box:2 ball:0.25 bar:0.1 shown:1 hull:0.25 - - learner:1.65";
        Assert.Equal(expected, Heights(0));
        Assert.Equal(expected, Heights(20));
    }
}
