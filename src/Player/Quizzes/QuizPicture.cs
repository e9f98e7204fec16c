using System.Numerics;
using Engine.Base;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;
using RARadiz;

namespace Player.Quizzes;

/// <summary>Shows a picture or a model of a quiz on its image element.</summary>
public sealed class QuizPicture : Component
{
    /// <summary>Models stand below everything else, each by itself, before a camera that nothing else comes near.</summary>
    private const float Depth = -2000, Apart = 100;

    private static int stages;

    [Part] public WaitingSign waiting = null!;

    /// <summary>What the model's camera draws; pictures belong to the quiz.</summary>
    private Texture? drawn;
    private SceneObject? stage;
    private Routine? loading;

    public void Show(QuizMedium medium, QuizManager quizzes)
    {
        Clear();
        var place = medium.PlaceIn(quizzes.QuizLibName);
        if (medium.Kind == QuizMediumKind.Model) loading = StartRoutine(ILoadAssetbundle(place));
        else if (quizzes.Pictures.TryGetValue(place, out var known)) Show(known);
        else loading = StartRoutine(UpdateImage(place, quizzes.Pictures));
    }

    public void Clear()
    {
        StopRoutine(loading);
        if (stage != null) stage.Destroy();
        stage = null;
        Show(null);
        drawn?.Dispose();
        drawn = null;
    }

    protected override void OnWake() => waiting.While(() => loading is { IsDone: false });

    /// <summary>Its image and the model's stage go with it.</summary>
    protected override void OnDestroy() => drawn?.Dispose();

    private void Show(Texture? picture)
    {
        if (Owner.Get<Image>() is { } image) (image.Texture, image.Enabled) = (picture, picture is not null);
    }

    private IEnumerator<IWait?> UpdateImage(string address, Dictionary<string, Texture> kept)
    {
        using var load = ResManager.Instance.LoadPicture(address);
        yield return load;
        // Another option of the page may show the same one.
        if (kept.TryGetValue(address, out var known)) Show(known);
        else if (load.Take() is { } picture) Show(kept[address] = picture);
        else Log.Error($"Path---{address}|||||有误");
    }

    private IEnumerator<IWait?> ILoadAssetbundle(string path)
    {
        yield return Wait.For(GameData.ILoadAsset(path));
        if (!GameData.pool.TryGetValue(path, out var template)) yield break;
        // By then the page has its layout, which says how large the picture is.
        yield return null;
        stage = new SceneObject("Stage", Owner) { Position = new(Apart * (stages++ % 64), Depth, 0), Rotation = Quaternion.Identity };
        var scale = stage.WorldScale;
        stage.LocalScale = new(1 / scale.X, 1 / scale.Y, 1 / scale.Z);
        var model = template.Copy(stage);
        (model.LocalPosition, model.LocalRotation, model.LocalScale) = (Vector3.Zero, Quaternion.Identity, Vector3.One);
        model.SetLayerOfAll(Layers.Default);

        var bounds = GeneralUtility.GetBounds(model);
        var radius = MathF.Max(bounds.Size.Length() / 2, 0.001f);
        var size = Owner.Get<Rect>()!.Size;
        var eye = new SceneObject("Eye", stage);
        var direction = Vector3.Normalize(new(-0.5f, -0.4f, -1));
        var camera = eye.Add<Camera>(made =>
        {
            (made.FieldOfView, made.Near, made.Far) = (30, radius * 0.1f, radius * 12);
            made.Background = Theme.ColorOf("paper2");
            made.Mask = new(Layers.AllBut(Layers.UI));
        });
        // The narrower side of the picture has to hold all of it.
        var narrow = MathF.Min(1, size.X / MathF.Max(size.Y, 1));
        eye.SetPose(bounds.Center - direction * radius / MathF.Sin(15 * MathF.PI / 180) / narrow, Angles.LookAlong(direction, Vector3.UnitY));
        var picture = new Texture(Math.Clamp((int)(size.X * 1.5f), 64, 1024), Math.Clamp((int)(size.Y * 1.5f), 64, 1024));
        Show(drawn = picture);
        camera.DrawsInto = picture;
    }
}
