/*
 * Checks that the stored stereo settings reach two kinds of stereo rig, and that an eye behind a
 * glass gets a projection of its own for left and right. The first test stores its preferences,
 * builds a rig, swaps the eyes, and then does the same with a second rig. The second test needs no
 * rig: it puts a camera and four corners together by hand and sends points through the resulting
 * matrices.
 */
using System.Numerics;
using Engine.Files;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Tests.Controllers;

public sealed class EyesTests : RigTest
{
    [Fact]
    public void BothEyesKnowWhatIsStoredAndWhatIsSwapped()
    {
        Preferences.SetFloat("deltaForStereoSeparation", 0.01f);
        Preferences.SetFloat("stereoSeparation", 0.05f);
        Use(InteractiveType.SpaceMouseCtrllerAtScreen1SideBySide);
        var sides = Eye.GetBelow<SideBySideEyesConfig>()!;
        // A separation of 0.05 is shared out evenly, half of it to each side.
        Assert.Equal((-0.025f, 0.025f), (sides.leftEyeRootTran!.LocalPosition.X, sides.rightEyeRootTran!.LocalPosition.X));
        sides.SetLeftIsLeft(false);
        Assert.Equal((0.025f, -0.025f), (sides.leftEyeRootTran.LocalPosition.X, sides.rightEyeRootTran.LocalPosition.X));

        // The store keeps them apart for the next rig, which reads it.
        CtrllerManager.instance!.Owner.Destroy();
        Use(InteractiveType.SpaceMouseCtrllerAt1PassQuadBuffer);
        var camera = Rig.head!.myMainCam!;
        Assert.Equal((0.05f, 1.8f), (camera.StereoSeparation, camera.StereoConvergence));
        // With one camera for both eyes there are no two places to exchange, so the swap turns the
        // sign of the separation.
        camera.Owner.Get<StereoEyesConfig>()!.SetLeftIsLeft(false);
        Assert.Equal(-0.05f, camera.StereoSeparation);

        // This switch is static and would outlive the rig, so it is set back below, where 1.8 has
        // to return.
        StereoEyesConfig.useDynamicSeparationConvergence = true;
        Frames();
        Assert.Equal(MathF.Abs(Eye.LocalPosition.Z), camera.StereoConvergence, 1e-4f);
        StereoEyesConfig.useDynamicSeparationConvergence = false;
        Frames();
        Assert.Equal(1.8f, camera.StereoConvergence);
    }

    [Fact]
    public void AGlassIsAWindowForEachEye()
    {
        var eye = new SceneObject("Eye");
        var camera = eye.Add<Camera>(made => (made.Stereo, made.StereoSeparation) = (true, 0.06f));
        SceneObject Corner(float x, float y) => new("Corner") { Position = new(x, y, 1) };
        var glass = eye.Add<StereoEyes>(made => (made.corner_TL, made.corner_TR, made.corner_BL, made.corner_BR) = (Corner(-0.25f, 0.15f), Corner(0.25f, 0.15f), Corner(-0.25f, -0.15f), Corner(0.25f, -0.15f)));
        Frames();
        var whole = camera.OwnProjection!.Value;
        // The glass is 0.5 wide and 0.3 high at distance 1, so the scales are 2 / 0.5 = 4 and 2 /
        // 0.3 = 6.667. It is centred before the eye, hence no shift.
        Assert.Equal((4f, 6.667f, 0f, 0f), (MathF.Round(whole.M11, 3), MathF.Round(whole.M22, 3), whole.M31, whole.M32));
        // What lies on the glass is at one place for both, what stands before it is not.
        foreach (var (depth, apart) in ((float, float)[])[(1, 0), (0.5f, 0.24f)])
        {
            float See(Matrix4x4 projection, float aside)
            {
                // At depth 0.5 the left eye gets 4 * (0.03 / 0.5 - 0.03) = 0.12 and the right one
                // -0.12, which is 0.24 apart. At depth 1 both terms cancel.
                var clip = Vector4.Transform(new Vector4(-aside, 0, -depth, 1), projection);
                return clip.X / clip.W;
            }
            Assert.Equal(apart, See(camera.LeftProjection!.Value, -0.03f) - See(camera.RightProjection!.Value, 0.03f), 1e-3f);
        }
        // An eye in the plane of the glass sees nothing sensible: it keeps what it saw.
        foreach (var corner in (SceneObject[])[glass.corner_TL!, glass.corner_TR!, glass.corner_BL!, glass.corner_BR!]) corner.Position = corner.Position with { Z = 0 };
        Frames();
        Assert.Equal(whole, camera.OwnProjection);
    }
}
