using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;

namespace Player.Shell;

/// <summary>Lets its image show the scene as it stood when the home screen came, out of focus: one picture, and no work afterwards.</summary>
public sealed class FrozenScene : Component
{
    private const int Width = 240;
    private const float Blur = 3;

    /// <summary>Frames after which the scene is drawn as it will stay: another one may have come, or what stood in it gone.</summary>
    private const int Settling = 3;

    private Texture? picture;
    private int waiting;

    protected override void OnEnable() => waiting = Settling;

    protected override void OnUpdate()
    {
        // In space the home screen is a board before the learner: whatever stands around him goes on. The tools behind it do not show through.
        if (Owner.GetAbove<Canvas>() is { InWorld: true })
        {
            Owner.Get<Image>()!.Color = Theme.ColorOf("ink0");
            Graphics.CoverScene(this, false);
            return;
        }
        // Nor is there a new one before it can be seen; who leaves with what he opened keeps the old one.
        if ((ResManager.Instance.IsChangingScene || Graphics.IsSceneArriving) && Owner.Get<Desktop>() is { IsShown: true }) waiting = Settling;
        else if (waiting > 0 && --waiting == 0) Take();
        // While it fades, the scene behind it is seen.
        Graphics.CoverScene(this, waiting == 0 && Owner.Get<Group>() is { Alpha: 1 });
    }

    protected override void OnDisable() => Graphics.CoverScene(this, false);

    protected override void OnDestroy() => picture?.Dispose();

    private void Take()
    {
        if (Graphics.CaptureScene(Width) is not { } scene) return;
        var image = Owner.Get<Image>()!;
        Fades.Begin(Owner, 0.3f);
        picture?.Dispose();
        image.Texture = picture = new(Darkened(scene.Blurred(Blur))) { Name = "The scene behind the home screen" };
        image.Color = Color.White;
    }

    /// <summary>As if a sheet lay over it, which would cost every frame as much as the picture itself.</summary>
    private static Picture Darkened(Picture picture)
    {
        var sheet = Theme.ColorOf("cover");
        for (var y = 0; y < picture.Height; y++)
            for (var x = 0; x < picture.Width; x++)
            {
                var seen = picture[x, y] * (1 - sheet.A);
                picture[x, y] = new(seen.R + sheet.R * sheet.A, seen.G + sheet.G * sheet.A, seen.B + sheet.B * sheet.A);
            }
        return picture;
    }
}
