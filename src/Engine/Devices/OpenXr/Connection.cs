using System.Numerics;
using Engine.Rendering;
using static Engine.Devices.OpenXr.Functions;

namespace Engine.Devices.OpenXr;

/// <summary>A headset as long as its runtime lives: the poses that it tells at the start of a frame, and the pictures that it gets at the end.</summary>
internal sealed unsafe class Connection : IDisposable
{
    /// <summary>How high the eyes are where no floor has been set up.</summary>
    private const float UsualHeight = 1.6f;
    private const int Head = 1, Start = 2, Floor = 3;
    private static readonly Side[] Sides = [Side.Left, Side.Right];

    private readonly Instance instance;
    private readonly Session session;
    private readonly Frames frames;
    private readonly Controllers controllers;
    private readonly EyeImages[] images;
    private readonly EyeDrawer drawer = new();
    private readonly ShownView[] shown = [new(), new()];
    private readonly ulong head, start, floor;
    private float height = UsualHeight;
    private bool hasShown, isToBeShown;

    public string Name => instance.Name;
    public SessionState State => session.State;

    /// <summary>The headset says when the next frame comes.</summary>
    public bool SetsPace => session.IsRunning && !IsSilent;

    /// <summary>Its runtime hangs.</summary>
    public bool IsSilent => frames.IsSilent;

    public bool HasRecentred => !IsSilent && session.HasRecentred;

    public Connection(Instance instance, IGraphicsContext window)
    {
        this.instance = instance;
        try
        {
            session = new(instance, window);
            frames = new(instance, session.Handle, Blend());
            controllers = new(instance, session.Handle);
            (head, start, floor) = (Space(Head), Space(Start), Space(Floor));
            images = Images(window);
        }
        catch
        {
            session?.Dispose();
            instance.Dispose();
            throw;
        }
    }

    /// <summary>Where a thing that the runtime knows has its origin; 0 if it does not know this one.</summary>
    private ulong Space(int type)
    {
        const int unknown = -31;
        var info = new SpaceInfo(type);
        ulong space;
        var result = instance.Xr.CreateReferenceSpace(session.Handle, &info, &space);
        return result == unknown && type == Floor ? 0 : Check(result, "xrCreateReferenceSpace") >= 0 ? space : 0;
    }

    /// <summary>How the headset mixes our picture with the room, as it likes best: glasses that one sees through know no other way.</summary>
    private int Blend()
    {
        const int twoEyes = 2;
        uint count;
        Check(instance.Xr.EnumerateEnvironmentBlendModes(instance.Handle, instance.System, twoEyes, 0, &count, null), "xrEnumerateEnvironmentBlendModes");
        var modes = new int[count];
        fixed (int* first = modes) Check(instance.Xr.EnumerateEnvironmentBlendModes(instance.Handle, instance.System, twoEyes, count, &count, first), "xrEnumerateEnvironmentBlendModes");
        return modes[0];
    }

    private EyeImages[] Images(IGraphicsContext window)
    {
        var sizes = stackalloc ViewSize[2] { new(), new() };
        uint count;
        Check(instance.Xr.EnumerateViewConfigurationViews(instance.Handle, instance.System, 2, 2, &count, sizes), "xrEnumerateViewConfigurationViews");
        // One size for both, so that they can be drawn in the same place.
        var (width, height) = (Math.Max(sizes[0].Width, sizes[1].Width), Math.Max(sizes[0].Height, sizes[1].Height));
        return [new(instance, session.Handle, window, width, height), new(instance, session.Handle, window, width, height)];
    }

    /// <summary>Waits until the headset wants a frame, and reads where everything will be when it is seen.</summary>
    public void BeginFrame(HeadsetPart eyes, HeadsetPart[] hands)
    {
        if (!IsSilent) session.Update();
        if (session.IsRunning) frames.Wait();
        if (IsSilent)
        {
            eyes.Lose();
            foreach (var hand in hands) hand.Lose();
            return;
        }
        if (session.IsRunning) MeasureHeight();
        if (session.IsRunning && Locate(head) is { IsKnown: true } place) eyes.Find(OnFloor(place.Pose), place.Pose.Turn);
        else eyes.Lose();
        // While another program has the headset's attention, its keys are not meant for us.
        var isHeard = session is { IsRunning: true, State: SessionState.Focused };
        if (isHeard) controllers.Sync();
        Span<float> keys = stackalloc float[Controllers.KeyCount];
        foreach (var side in Sides)
        {
            var hand = hands[(int)side];
            if (!isHeard || Locate(controllers.Aims[(int)side]) is not { IsKnown: true } found)
            {
                hand.Lose();
                continue;
            }
            var stick = controllers.Read(side, keys);
            hand.Find(OnFloor(found.Pose), found.Pose.Turn, keys, stick);
            if (Locate(controllers.Grips[(int)side]) is { IsKnown: true } grip) hand.Hold(OnFloor(grip.Pose), grip.Pose.Turn);
        }
    }

    /// <summary>
    /// Places are told from where the learner began, at the height of his eyes; how high that is, only the floor tells.
    /// Recentring moves both.
    /// </summary>
    private void MeasureHeight()
    {
        if (floor != 0 && Locate(floor) is { IsKnown: true } ground) height = -ground.Pose.Position.Y;
    }

    private Vector3 OnFloor(in Pose pose) => pose.Place + new Vector3(0, height, 0);

    private SpaceLocation Locate(ulong space)
    {
        var place = new SpaceLocation();
        Check(instance.Xr.LocateSpace(space, start, frames.Time, &place), "xrLocateSpace");
        return place;
    }

    /// <summary>Draws for both eyes, and hands back what of it the window shows; nothing if nobody looks.</summary>
    public (Target, Area)? Draw(Camera camera)
    {
        if (!session.IsRunning || IsSilent || !frames.IsSeen) return null;
        var views = stackalloc View[2] { new(), new() };
        bool isTracked;
        using (HangWatch.Ask())
        {
            frames.Begin();
            isTracked = Look(views);
        }
        var space = camera.Owner.Parent;
        var (width, height) = (images[0].Width, images[0].Height);
        if (isTracked) drawer.Prepare(camera, See(views[0], 0), See(views[1], width));
        isToBeShown = true;
        // What stood there before stays before the eyes until all that is new has come.
        if (hasShown && (Graphics.IsSceneArriving || !isTracked)) return drawer.ForWindow;
        if (!isTracked) return null;
        var drawn = drawer.Draw(width * 2, height);
        for (var eye = 0; eye < 2; eye++)
        {
            using (HangWatch.Ask()) images[eye].Show(drawn, width * eye);
            shown[eye] = new() { Pose = views[eye].Pose, Field = views[eye].Field, Chain = images[eye].Chain, Width = width, Height = height };
        }
        hasShown = true;
        return drawer.ForWindow;

        CameraView See(in View view, int from)
        {
            var (place, turn, field) = (OnFloor(view.Pose), view.Pose.Turn, view.Field);
            var (l, r, u, d) = (MathF.Tan(field.Left), MathF.Tan(field.Right), MathF.Tan(field.Up), MathF.Tan(field.Down));
            var projection = Matrix4x4.CreateScale(1, 1, -1) * Camera.Through(new(l, d, 1), new(r, d, 1), new(l, u, 1), camera.Far)!.Value;
            return new(space == null ? place : space.PointToWorld(place), space == null ? turn : space.Rotation * turn, projection, from, 0, width, height);
        }
    }

    /// <summary>Where the eyes will be, known better now than when the frame began.</summary>
    private bool Look(View* views)
    {
        var (question, state) = (new ViewQuestion { Time = frames.Time, Space = start }, new ViewState());
        uint count;
        Check(instance.Xr.LocateViews(session.Handle, &question, &state, 2, &count, views), "xrLocateViews");
        return (state.Flags & 3) == 3 && IsOpen(views[0].Field) && IsOpen(views[1].Field);

        static bool IsOpen(FieldOfView field) => field.Right > field.Left && field.Up > field.Down;
    }

    /// <summary>Hands over what was drawn, with the places from which it was.</summary>
    public void EndFrame()
    {
        if (IsSilent) return;
        var isShown = isToBeShown || Graphics.IsSceneArriving;
        isToBeShown = false;
        fixed (ShownView* views = shown)
        {
            var world = new ShownWorld { Space = start, Views = views };
            frames.End(hasShown && isShown && frames.IsSeen ? &world : null);
        }
    }

    /// <summary>A tap for mode 0, longer for every further one.</summary>
    public void Vibrate(Side hand, int mode) => controllers.Vibrate(hand, TimeSpan.FromMilliseconds(40 * (1 + Math.Clamp(mode, 0, 24))), 0.7f);

    /// <summary>The runtime has failed: what is left is only put away.</summary>
    public void Abandon()
    {
        session.IsSound = false;
        Dispose();
    }

    public void Dispose()
    {
        drawer.Dispose();
        session.Dispose();
        instance.Dispose();
    }
}
