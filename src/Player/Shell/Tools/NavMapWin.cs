using System.Numerics;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Worlds;

namespace Player.Shell;

/// <summary>The scene from above, with the learner in it; a click brings him there. Scenes bring their map along as a flat picture called "[Map]".</summary>
[OneInProgram]
public sealed class NavMapWin : Component, IPointerClickHandler
{
    [Part("Marker")] public Rect avatarRT = null!;

    internal const string Map = "[Map]";

    private SceneObject? map;
    private Vector2 unitsPerMetre;
    private CussesManager? scenes;

    private Image MapImage => Owner.Get<Image>()!;

    public void InitializeMap()
    {
        map = World.Find(Map);
        if (SysMenuManager.Instance is var menu && menu != null) menu.UnactNavMapUI(map != null);
        if (map == null || map.Get<MeshRenderer>() is not { } picture) return;
        var size = picture.Bounds.Size;
        if (picture.SharedMaterial?.MainTexture is not { } texture || size.X <= 0 || size.Z <= 0) return;
        MapImage.Texture = texture;
        // The picture keeps its shape, so it fills the box in one direction only.
        var box = Owner.Get<Rect>()!.Size;
        var scale = MathF.Min(box.X / texture.Width, box.Y / texture.Height);
        unitsPerMetre = new Vector2(texture.Width, texture.Height) * scale / new Vector2(size.X, size.Z);
    }

    public void OnPointerClick(PointerEvent pointer) => TransportToTarget(pointer.In(Owner.Get<Rect>()!));

    /// <param name="at">On the map, from its middle.</param>
    public void TransportToTarget(Vector2 at)
    {
        // The map may belong to the scene that an open resource stands before.
        if (map == null || !map.ActiveInHierarchy || unitsPerMetre == default || !CtrllerManager.TryGetRig(out var rig)) return;
        rig.TransportToTarget(at / unitsPerMetre + new Vector2(map.Position.X, map.Position.Z));
    }

    protected override void OnStart()
    {
        scenes = World.First<CussesManager>();
        if (scenes != null) scenes.actionLoadedNewSene += InitializeMap;
        InitializeMap();
    }

    protected override void OnEnable() => InitializeMap();

    protected override void OnDestroy()
    {
        if (scenes != null) scenes.actionLoadedNewSene -= InitializeMap;
    }

    protected override void OnUpdate()
    {
        if (map == null || !CtrllerManager.TryGetHead(out var head) || head.myMainCam == null) return;
        var eye = head.myMainCam;
        var place = eye.Owner.Position - map.Position;
        avatarRT.Offset = new Vector2(place.X, place.Z) * unitsPerMetre;
        avatarRT.Owner.LocalEuler = new(0, 0, -eye.Owner.Euler.Y);
    }
}
