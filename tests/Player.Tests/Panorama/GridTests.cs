using Engine.Base;
using Engine.Files;
using Engine.Hosting;
using Engine.Rendering;
using Player.Panorama;

namespace Player.Tests.Panorama;

/// <summary>A panorama as it is drawn, with a dot of a colour of its own every so many degrees.</summary>
public sealed class GridTests : TourTest
{
    private const int Wide = 480, High = 270, Degrees = 4;

    private static readonly (int Right, int Up, Color Color)[] Dots =
        [(0, 0, new(1, 0, 0)), (20, 10, new(0, 1, 0)), (-25, -15, new(0, 0, 1)), (40, -20, new(1, 1, 0)), (-35, 20, new(1, 0, 1)), (180, 5, new(0, 1, 1)), (-170, -10, new(1, 1, 1))];

    private readonly Window window = Window.Open("test", Wide, High);

    protected override AppOptions Options => new() { DrivenClock = true, Window = window };

    public GridTests() => Screen.Resize(Wide, High);

    public override void Dispose()
    {
        base.Dispose();
        window.Dispose();
    }

    private static byte[] Grid()
    {
        var picture = new Picture(360 * Degrees, 180 * Degrees);
        for (var i = 3; i < picture.Pixels.Length; i += 4) picture.Pixels[i] = 255;
        foreach (var (right, up, color) in Dots)
            for (var x = -8; x <= 8; x++)
                for (var y = -8; y <= 8; y++) picture[(right + 180) * Degrees + x, (90 - up) * Degrees + y] = color;
        return picture.EncodePng();
    }

    [Fact]
    public void MarksStandWhereTheirAnglesAreInThePicture()
    {
        var marks = string.Join(", ", Dots.Select(dot => $"{{ 'rotOffsetY': {dot.Right}, 'rotOffsetX': {dot.Up} }}"));
        var tour = Tour("grid", $"{{ 'panoGroups': [ {{ 'panoNodes': [ {{ 'url': 'grid.png', 'viewRotOffsetY': 0, 'viewrotOffsetX': 0, 'extActors': [ {marks} ] }} ] }} ] }}");
        Disk.Write(Path.Combine(Place, "grid_PanoSrc", "grid.png"), Grid());
        Enter(tour);
        // The dots are looked for, not the marks on them.
        var places = ExtActorsManager.Instance!.prefabsParent;
        places.Active = false;
        var seen = new HashSet<int>();
        foreach (var look in (int[])[0, 15, 170])
        {
            Player.avatarTran!.LocalEuler = new(0, look, 0);
            Player.SwitchAutoRotBtnClick();
            Seconds(0.5);
            Player.SwitchAutoRotBtnClick();
            Frames(2);
            var picture = Graphics.CaptureScene(Wide)!;
            for (var i = 0; i < Dots.Length; i++)
            {
                var place = Head.myMainCam!.WorldToScreen(places.Child(i).Position);
                if (place.Z < 0 || place.X is < 4 or > Wide - 4 || place.Y is < 4 or > High - 4) continue;
                var found = picture[(int)place.X * picture.Width / Wide, (int)(High - place.Y) * picture.Height / High];
                Assert.True((found.ToLinear() - Dots[i].Color.ToLinear()).Length() < 0.1f, $"{Dots[i]} is {found} at {place}, looking {look}");
                seen.Add(i);
            }
        }
        Assert.Equal(Dots.Length, seen.Count);
    }
}
