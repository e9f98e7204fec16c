using System.Numerics;
using Engine.Base;
using Engine.Scenes;
using Silk.NET.OpenGL;

namespace Engine.Rendering;

/// <summary>
/// Keeps what was seen in a part of the screen, and lets it fade over what stands there now. A place has one picture at
/// a time, the newest: it holds what was left of the one before.
/// </summary>
internal sealed class Afterimages
{
    private readonly QuadBatch quads = new();
    private readonly List<(Bounds Area, float Seconds)> wanted = [];
    private readonly List<(Vector4 Area, float Left, float Seconds)> fading = [];
    private readonly List<(Vector4 Area, float Left, float Seconds)> whole = [];
    private Texture? kept;

    /// <summary>The scene alone, as it was behind what is kept and as it is now.</summary>
    private Texture? sceneThen, sceneNow;
    private bool sceneMoves;

    public bool IsEmpty => fading.Count == 0;

    /// <summary>Where something fades.</summary>
    public Area Place
    {
        get
        {
            var all = default(Area);
            foreach (var (area, _, _) in fading) all = all.Union(Area.Around(new(area.X, area.Y), new(area.Z, area.W)));
            return all;
        }
    }

    public bool AreWanted => wanted.Count > 0;

    public void Add(in Bounds area, float seconds) => wanted.Add((area, seconds));

    /// <summary>Takes the pictures that were asked for, while the last frame still stands.</summary>
    /// <param name="frame">None when it had another size, and nothing can be taken from it.</param>
    /// <param name="showScene">Draws the same frame without what lay over the scene.</param>
    public void Keep(Target? frame, Action<Area> showScene)
    {
        if (frame is null)
        {
            wanted.Clear();
            fading.Clear();
        }
        if (frame is null || !AreWanted) return;
        frame.Use();
        var taken = default(Area);
        foreach (var (area, _) in wanted)
        {
            if (Backdrop.Keep(ref kept, area, frame.Width, frame.Height) is not { } picture) continue;
            var lasting = LeftIn(picture.Area);
            CutOut(picture.Area);
            var (left, bottom) = ((int)picture.Area.X, (int)picture.Area.Y);
            taken = taken.Union(new(left, bottom, (int)picture.Area.Z - left, (int)picture.Area.W - bottom));
            fading.Add((picture.Area, 1, lasting));
        }
        // Only there: all else in the frame is still right.
        if (!taken.IsEmpty) showScene(taken);
        frame.Use();
        foreach (var (area, _) in wanted) Backdrop.Keep(ref sceneThen, area, frame.Width, frame.Height);
        wanted.Clear();
    }

    /// <summary>Looks at the scene before anything is drawn over it.</summary>
    public void See(Target frame, bool moved, bool isCovered)
    {
        // What moved before does not count for the next ones.
        if (IsEmpty) return;
        // Behind a page that covers it nobody sees it change, not even what began before.
        sceneMoves = !isCovered && (sceneMoves || moved);
        if (!sceneMoves) return;
        foreach (var (area, _, _) in fading) Backdrop.Keep(ref sceneNow, new(new(area.X, area.Y, 0), new(area.Z, area.W, 0)), frame.Width, frame.Height);
    }

    public void Draw(int width, int height)
    {
        if (IsEmpty) return;
        quads.Clear();
        quads.Program = sceneMoves ? "quad fading" : "quad";
        if (sceneMoves)
        {
            sceneThen!.Bind(ShaderProgram.SceneThenSlot);
            sceneNow!.Bind(ShaderProgram.SceneNowSlot);
        }
        for (var i = 0; i < fading.Count; i++)
        {
            var (area, left, seconds) = fading[i];
            // At once, or what begins anew in each frame would never be seen to move.
            if (!Graphics.FadesWait) left = MathF.Max(0, left - Time.FadeDelta / seconds);
            quads.Add(Backdrop.Part(kept!, area) with { Tint = new(1, 1, 1, left * left) });
            fading[i] = (area, left, seconds);
        }
        Card.Gl.Disable(EnableCap.DepthTest);
        quads.Draw(QuadBatch.ToClip(width, height));
        fading.RemoveAll(static one => one.Left <= 0);
        if (!IsEmpty) return;
        Backdrop.Leave(ref kept);
        Backdrop.Leave(ref sceneThen);
        Backdrop.Leave(ref sceneNow);
        sceneMoves = false;
    }

    /// <summary>
    /// For how long a part of the screen would have faded on. What changes within it goes as slowly: it holds what was left,
    /// and would be seen as a rectangle in the middle of the fade. Since what is left counts squared, both then go as one.
    /// </summary>
    private float LeftIn(Vector4 place)
    {
        var longest = 0f;
        foreach (var (area, left, seconds) in fading)
            if (area.X < place.Z && place.X < area.Z && area.Y < place.W && place.Y < area.W) longest = Math.Max(longest, left * seconds);
        // What begins with it in the same frame.
        foreach (var (area, seconds) in wanted)
            if (area.Min.X < place.Z && place.X < area.Max.X && area.Min.Y < place.W && place.Y < area.Max.Y) longest = Math.Max(longest, seconds);
        return longest;
    }

    private void CutOut(Vector4 hole)
    {
        whole.Clear();
        whole.AddRange(fading);
        fading.Clear();
        foreach (var (area, left, seconds) in whole)
        {
            var (bottom, top) = (Math.Clamp(hole.Y, area.Y, area.W), Math.Clamp(hole.W, area.Y, area.W));
            Add(area with { W = bottom });
            Add(area with { Y = top });
            Add(new(area.X, bottom, Math.Clamp(hole.X, area.X, area.Z), top));
            Add(new(Math.Clamp(hole.Z, area.X, area.Z), bottom, area.Z, top));

            void Add(Vector4 part)
            {
                if (part.Z > part.X && part.W > part.Y) fading.Add((part, left, seconds));
            }
        }
    }
}
