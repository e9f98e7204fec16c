using System.Numerics;
using Engine.Interface;
using Engine.Rendering;
using Player.Controllers;

namespace Player.Tests.Controllers;

/// <summary>What authors wire without code, worked at the stations with the pointer.</summary>
public sealed class StationTests : Player.Tests.StationTest
{
    [Theory]
    [InlineData("ResponseStation", "", "Left")]
    [InlineData("ResponseStation", "Start", "Left Middle")]
    [InlineData("ResponseStation", "Start wait", "Left Middle Right")]
    [InlineData("SequenceStation", "Start", "Left")]
    [InlineData("SequenceStation", "Start wait", "Left Middle")]
    [InlineData("SequenceStation", "Start wait wait wait wait", "")]
    [InlineData("ActivesStation", "First", "Left")]
    [InlineData("ActivesStation", "First Second", "Left Middle Right")]
    public void LampsShowWhatAnOperationLeadsTo(string station, string done, string lit)
    {
        Open("controllers/" + station);
        foreach (var each in done.Split(' ', StringSplitOptions.RemoveEmptyEntries))
        {
            if (each == "wait") Seconds(1);
            else Click(each);
        }
        Frames(2);
        Assert.Equal(lit, string.Join(' ', Station.GetAllBelow<MeshRenderer>().Where(shown => shown.Owner.Name is "Left" or "Middle" or "Right" && shown.Mesh!.Name.StartsWith("sphere")).Select(shown => shown.Owner.Name)));
        Assert.Empty(Errors);
    }

    [Fact]
    public void ChangersGiveColoursPicturesAndPlaces()
    {
        Open("controllers/ColorStation");
        Click("Red");
        var red = Part<GeneralColorChangerForLight>("Lamp").targetColor;
        Assert.Equal([red, red, red, red], [Part<Light>("Lamp").Color, Part<MeshRenderer>("Ball").Material.Color, Part<Image>("Left").Color, Part<Image>("Right").Color]);
        Station.Root.Destroy();

        Open("controllers/TextureStation");
        Click("Curve");
        var curve = Part<GeneralTextureChangerForLight>("Lamp").targetTexture;
        Assert.NotNull(curve);
        Assert.Equal([curve, curve, curve, curve], [Part<Light>("Lamp").Mask, Part<MeshRenderer>("Plate").Material.MainTexture, Part<Image>("Left").Texture, Part<Image>("Right").Texture]);
        Station.Root.Destroy();

        Open("controllers/PoseStation");
        Click("Slider");
        Seconds(0.6);
        var slider = Part<MeshRenderer>("Slider").Owner;
        Assert.Equal(new Vector3(0.2f, 0.97f, 0), slider.LocalPosition, Near);
        Click("Back");
        Assert.Equal(new Vector3(-0.2f, 0.97f, 0), slider.LocalPosition, Near);
    }

    [Fact]
    public void MediaAndResourcesOpenWithAClick()
    {
        var opened = new List<string>();
        CtrllerManager.instance!.LoadExtSourceAction = (media, _) => opened.Add($"{media.GetType().Name} {media.mediaName} {Holds(media)}");
        CtrllerManager.instance.LoadSourceActionByUrlName = (url, name, _, _, closed) =>
        {
            opened.Add($"{url} {name}");
            closed!();
        };
        Open("controllers/MediaStation");
        foreach (var each in (string[])["Sound", "Picture", "Pictures", "Text", "File"]) Click(each);
        Assert.Equal(["ExtAudio 滴水声 True", "ExtPicture 滴定曲线 True", "ExtPictures 终点 True", "ExtText 滴定指南 True", "ExtUrlMedia 终点录像 True"], opened);
        Assert.Equal(5, Station.GetAllBelow<ExtMediaContainer>().Count(container => container.mediaName.Length > 0));
        Station.Root.Destroy();

        opened.Clear();
        Open("controllers/SourceStation");
        Click("Actor");
        Click("Event");
        Assert.Equal(["[VLVR]/models/pump[struct] 水泵", "[VLVR]/models/microscope[struct] 显微镜"], opened);
        Assert.True(Station.Find("Stand/Lamp")!.Active);
        Station.Root.Destroy();

        opened.Clear();
        Open("controllers/WalkStation");
        Click("Actor");
        Assert.Equal(["[VLVR]/stations[cuss]/walk.qzx 走到答案处"], opened);

        static bool Holds(ExtMedia media) => media switch
        {
            ExtAudio sound => sound.audio is not null,
            ExtPicture picture => picture.picture is not null,
            ExtPictures pictures => pictures.pictures is [not null, not null],
            ExtText text => text.textAsset is { Text.Length: > 0 },
            _ => true,
        };
    }

    [Fact]
    public void ALockedViewIsFreedByTheNextOneOrByAnActor()
    {
        Open("controllers/CameraStation");
        Click("Locking");
        Seconds(0.6);
        Assert.True(View.lockHeadViewViaCamera);
        Part<Actor>("Free").UnlockHeadView();
        Assert.False(View.lockHeadViewViaCamera);
        Part<GeneralEventActor>("Fading").ExecuteClickEvent();
        Seconds(0.2);
        Assert.True(View.fadeRendererList[0].Enabled);
        Seconds(1);
        Assert.False(View.fadeRendererList[0].Enabled || View.lockHeadViewViaCamera);
    }

    [Fact]
    public void APortalLeadsToItsPlaceAndAVolumeNoticesTheLearner()
    {
        Open("controllers/PlaceStation");
        Click("Portal");
        Click("Portal");
        Seconds(0.7);
        Assert.Equal(new Vector3(0, 1.5f, -0.1f), Pivot.Position, Near);
        var lamp = Station.Find("Stand/Lamp")!;
        Assert.False(lamp.Active);
        Pivot.Position = Part<GeneralTrigger>("Ground").Owner.Position + Vector3.UnitZ * View.curViewL;
        Frames(2);
        Assert.True(lamp.Active);
    }

    [Fact]
    public void APanelFollowsAHeadThatHasTurnedAway()
    {
        Open("controllers/PanelStation");
        var (head, panel) = (Part<MeshRenderer>("Head").Owner, Part<FrontDocker>("Panel"));
        head.LocalEuler = new(0, 150, 0);
        Seconds(1);
        Assert.Equal(180, panel.Owner.Euler.Y, 1);
        Click("Head");
        Seconds(0.4);
        Assert.Equal(180, panel.Owner.Euler.Y, 1);
        Seconds(1.2);
        Assert.Equal(90, panel.Owner.Euler.Y, 3f);
        Assert.Equal(0.2f, head.PointToLocal(panel.Owner.Position).Z, 2);
    }

    private static bool Near(Vector3 a, Vector3 b) => Vector3.Distance(a, b) < 1e-3f;
}
