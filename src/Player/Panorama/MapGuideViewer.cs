/*
 * Shows the plan of a whole tour or of one group in the window on its own object. Both
 * InitializeMap methods end in Show, which fills name, picture and points and then opens the
 * window. Go takes a clicked point, has PanoSourcePlayer show its node and closes the window.
 */
using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.Panorama;

/// <summary>A plan of the place, with points that lead to nodes.</summary>
public sealed class MapGuideViewer : Component
{
    [Part] public AddressedImage targetImage = null!;
    [Part] public Label mapNameText = null!;
    [Part] public Rows mapPointParent = null!;

    internal Window Window => Owner.Get<Window>()!;

    public bool IsOpen => Window.IsOpen;

    public void InitializeMap(PanoSrc tour) => Show(tour.panoMap);

    public void InitializeMap(PanoGroup group) => Show(group.panoMap);

    public void OpenWindow() => Window.Open();

    public void CloseWindow() => Window.Close();

    /// <summary>A click on a point of the plan.</summary>
    public void Go(PanoMapPoint point)
    {
        Log.Info($"进入目标位置point:{point.name};ID:{point.targetNodeID}", this);
        PanoSourcePlayer.Instance!.InitializePanoNode(point.targetNode);
        CloseWindow();
    }

    private void Show(PanoMap? map)
    {
        // Without a map or a picture address nothing changes, and the window is not opened.
        if (map is not { mapImageUrl.Length: > 0 }) return;
        // A map without a name leaves the label as it was.
        if (map.name.Length > 0) mapNameText.Text = map.name;
        var address = PanoUtility.GetFullPath(map.mapImageUrl);
        Log.Info("mapImageUrl:" + address, this);
        targetImage.Address = address;
        // Each point brings its own offset on the plan, and its turn about Z.
        mapPointParent.Show(map.panoMapPoints, (Button mark, PanoMapPoint point) =>
        {
            mark.Label!.Text = point.name;
            mark.Owner.Get<Rect>()!.Offset = new(point.posX, point.posY);
            mark.Owner.LocalEuler = new(0, 0, point.rot);
        });
        OpenWindow();
    }
}
