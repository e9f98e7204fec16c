/*
 * Compares the engine's drawing with bare OpenGL calls for the same 500 objects, then stereo with
 * mono, then a headset's two eyes with one picture of the same total size. Run builds the scene
 * once, and the later comparisons reuse its camera and objects. Each comparison takes 400 samples
 * a side through Time, in turns, and reports the ratio of the medians. DrawByHand is the yardstick
 * for the engine, and keeps its two targets in static fields between calls. The last figure is
 * bytes allocated, not time.
 */
using System.Diagnostics;
using System.Numerics;
using Engine.Content.Shapes;
using Engine.Devices.OpenXr;
using Engine.Hosting;
using Engine.Rendering;
using Engine.Scenes;
using Silk.NET.OpenGL;

namespace Bench;

/// <summary>500 lit objects of ten materials and five shapes, drawn small, so that calls count and pixels do not.</summary>
internal static class DrawingBench
{
    private const int Count = 500, Size = 64;

    public static void Run()
    {
        using var window = Window.Open("bench", Size, Size);
        Measure.InEngine(() =>
        {
            Graphics.Samples = 1;
            var camera = new SceneObject("Eye") { LocalPosition = new(0, 0, -30) }.Add<Camera>();
            new SceneObject("Sun") { LocalEuler = new(50, 30, 0) }.Add<Light>(light => light.ShadowStrength = 0);
            Mesh[] shapes = [Shape.Box(Vector3.One), Shape.Box(new(1, 2, 1)), Shape.Box(new(2, 1, 1)), Shape.Box(new(0.5f)), Shape.Box(new(1, 1, 2))];
            Material[] materials = [.. Enumerable.Range(0, 10).Select(i => new Material { Color = new(i / 10f, 0.5f, 0.5f) })];
            var objects = new SceneObject[Count];
            for (var i = 0; i < Count; i++)
            {
                // A grid of 25 columns and 20 rows: object 0 lies at (-12, -10) and object 499 at
                // (12, 9).
                objects[i] = new SceneObject("Thing") { LocalPosition = new(i % 25 - 12, i / 25 - 10, 0) };
                // As 5 divides 10, a material goes with one shape only: objects 7, 17 and 27 all
                // have shape 2 and material 7. That makes ten pairs of 50 objects each.
                objects[i].Add<MeshRenderer>(renderer => (renderer.Mesh, renderer.SharedMaterial) = (shapes[i % 5], materials[i % 10]));
            }
            Measure.Frame();

            // Turn about, so that whatever else the machine does hits both alike.
            var (engine, byHand) = (new double[400], new double[400]);
            for (var i = 0; i < engine.Length; i++)
            {
                // A picture in which nothing moves is kept, so without this small step there would
                // be nothing to draw.
                camera.Owner.LocalPosition += new Vector3(0.0001f, 0, 0);
                engine[i] = Time(() =>
                {
                    Graphics.Draw();
                    Graphics.CopyToWindow();
                });
                byHand[i] = Time(() => DrawByHand(camera, objects));
            }
            Array.Sort(engine);
            Array.Sort(byHand);
            // Once sorted, the element at 200 is the median, which a few slow samples, such as the
            // first with its setup, hardly touch.
            Measure.Report("drawing 500 lit objects, times the same calls by hand", engine[200] / byHand[200], 1.25, "");
            var stereo = new double[400];
            for (var i = 0; i < stereo.Length * 2; i++)
            {
                camera.Owner.LocalPosition += new Vector3(0.0001f, 0, 0);
                // For a while each, since the first picture of a kind makes new maps.
                camera.Stereo = i / 20 % 2 == 0;
                (camera.Stereo ? stereo : engine)[i / 40 * 20 + i % 20] = Time(() =>
                {
                    Graphics.Draw();
                    Graphics.CopyToWindow();
                });
            }
            Array.Sort(stereo);
            Array.Sort(engine);
            Measure.Report("a picture of them for two eyes, times one for one", stereo[200] / engine[200], 1.7, "");
            // It turns Stereo off and leaves it so, which the allocation count after it relies on.
            MeasureHeadset(camera);
            Measure.Report("the same for one, bytes allocated a frame", Measure.Allocated(() =>
            {
                camera.Owner.LocalPosition += new Vector3(0.0001f, 0, 0);
                Graphics.Draw();
            }, 100), 0, "bytes");
        }, window);
    }

    /// <summary>The eyes of a headset, each with a picture of its own, and one picture as large as both.</summary>
    private static void MeasureHeadset(Camera camera)
    {
        camera.Stereo = false;
        using var eyes = new EyeDrawer();
        var (whole, target, plain) = (new Shot(), new Target(Size * 2, Size, Graphics.SamplesOf(fine: true)), new Target(Size * 2, Size, deep: false));
        var (both, one) = (new double[400], new double[400]);
        for (var i = 0; i < both.Length; i++)
        {
            camera.Owner.LocalPosition += new Vector3(0.0001f, 0, 0);
            both[i] = Time(() =>
            {
                // The eyes stand 0.03 to either side and fill the left and right halves of one
                // target, 64 pixels each, while the single picture is 128 wide.
                eyes.Prepare(camera, See(-0.03f, 0, Size), See(0.03f, Size, Size));
                eyes.Draw(Size * 2, Size);
            });
            one[i] = Time(() =>
            {
                whole.Prepare(camera, See(0, 0, Size * 2), null, 1, null);
                Graphics.Clear(target);
                whole.Draw(target, fine: true);
                target.CopyTo(plain.Framebuffer, plain.Width, plain.Height);
            });
        }
        Array.Sort(both);
        Array.Sort(one);
        Measure.Report("the same for both eyes of a headset, times one picture as large as both", both[200] / one[200], 1.7, "");

        // Makes a view shifted sideways along the camera's right, for the part of the target that
        // begins at the given column. It reads the camera anew at each call, since the camera
        // moves between samples.
        CameraView See(float aside, int from, int width)
        {
            var view = camera.MakeView();
            return new(view.Eye + view.Right * aside, camera.Owner.Rotation, view.ViewToClip, from, 0, width, Size);
        }
    }

    /// <summary>
    /// Finish blocks until the card has done all the work. Without it, only the time to queue the
    /// calls would be measured.
    /// </summary>
    private static double Time(Action draw)
    {
        var begun = Stopwatch.GetTimestamp();
        draw();
        Card.Gl.Finish();
        return Stopwatch.GetElapsedTime(begun).TotalMilliseconds;
    }

    /// <summary>
    /// Made by the first call of DrawByHand and reused, so that their making falls into one sample
    /// only.
    /// </summary>
    private static Target? scene, frame;

    /// <summary>
    /// Draws the objects with as few state changes as the scene allows: one program, material
    /// values once per material, then a matrix and a draw call per object. It sets the viewport,
    /// depth, culling and blending itself, because the engine's drawing runs between its calls.
    /// </summary>
    private static unsafe void DrawByHand(Camera camera, SceneObject[] objects)
    {
        var gl = Card.Gl;
        scene ??= new(Size, Size);
        frame ??= new(Size, Size);
        scene.Use();
        gl.Viewport(0, 0, Size, Size);
        gl.Clear(ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit);
        gl.Enable(EnableCap.DepthTest);
        gl.Enable(EnableCap.CullFace);
        gl.Disable(EnableCap.Blend);
        new FrameData { WorldToClip = camera.MakeView().WorldToClip, SunDirection = new(0, 0, -1, 0), SunColor = Vector4.One, GroundColor = Vector4.One, HeightPlace = new(0.01f, 0.01f, 0.5f, 0.5f) }.Use();
        var program = ShaderProgram.Surface(ShaderFeatures.Grounded, way: 0);
        program.Use();
        for (var material = 0; material < 10; material++)
        {
            for (var i = material; i < Count; i += 10)
            {
                var renderer = objects[i].Get<MeshRenderer>()!;
                // The first object of each material uploads the values, and the other 49 reuse
                // them: for material 3 that is object 3, then 13, 23 and on to 493.
                if (i == material)
                    fixed (MaterialState.Uniforms* values = &renderer.SharedMaterial.State.Values) gl.Uniform4(program.Material, MaterialState.UniformCount, (float*)values);
                var mesh = CardMesh.Of(renderer.Mesh!);
                // System.Numerics keeps the translation in the fourth row. Transposed, the last
                // row is 0, 0, 0, 1, so three vectors of four floats are enough.
                var m = Matrix4x4.Transpose(objects[i].LocalToWorld);
                gl.Uniform4(program.Model, 3, (float*)&m);
                gl.BindVertexArray(mesh.Array);
                // The null pointer is an offset of zero into the index buffer bound with the
                // vertex array.
                gl.DrawElements(PrimitiveType.Triangles, (uint)renderer.Mesh!.Indices.Length, mesh.IndexType, null);
            }
        }
        // Goes by way of the second target to framebuffer 0, the window's.
        scene.CopyTo(frame.Framebuffer, Size, Size);
        frame.CopyTo(0, Size, Size);
    }
}
