using Engine.Content;
using Engine.Scenes;
using Engine.Tests.Content;
using Player.Panorama;

namespace Player.Tests.Panorama;

/// <summary>Tours that authors build of objects.</summary>
public sealed class AuthoringTests : PlayerTest
{
    [Fact]
    public void ATourOfObjectsSaysWhatAFileWould()
    {
        using var folder = new ContentFolder();
        SceneLoad.Add(folder.Source(("Tour.xml", """
            <Scene> <Object name="Tour">
              <PanoSrcMono srcName="校园" intro="@a.intro" showIntroAtStart="true" commonMissionSrcObj="Quiz" bgAudioUrl="a.ogg" />
              <Object name="First"> <PanoMapMono mapName="旧" /> </Object>
              <Object name="Group"> <PanoGroupMono groupName="一" />
                <Object name="A" turn="-5 30 0"> <PanoNodeMono nodeName="广场" url="pano/a.jpg" sceneScale="2" />
                  <Object name="Sign" at="5 5 0" scale="0.02"> <PanoExtActorMono actorName="牌子" /> </Object>
                  <Object name="Up" at="0 5 0" scale="0.01"> <PanoExtActorMono /> </Object>
                  <Object name="Door" at="-3 0 3" scale="0.01"> <PanoExtPanoNodeMono targetNodeMono="../../B" /> </Object>
                </Object>
                <Object name="B"> <PanoNodeMono nodeName="大楼" thumbnail="b.png" url="b.jpg" /> </Object>
              </Object>
              <Object name="Quiz" />
              <Object name="Map"> <PanoMapMono mapName="平面图" mapImageUrl="map.png" /> <Object name="P" at="10 20 0" turn="0 0 45"> <PanoMapPointMono mapPointName="楼" targetNodeMono="../../Group/B" /> </Object> </Object>
            </Object> </Scene>
            """)), "Tour.xml");
        var tour = CreatePanoSrcFromMonoScript.ParsePanoSrcMonoToPanoSrc(World.Find("Tour")!)!;
        PanoUtility.ParsePanoSrc(tour);
        Assert.Equal(("校园", true, "quiz[cms]/Windows/quiz.cms", "广场"), (tour.name, tour.showIntroAtStart, tour.commonMissionSrcUrl, tour.mainPanoNode!.name));
        var (a, b) = (tour.panoGroups[0].panoNodes[0], tour.panoGroups[0].panoNodes[1]);
        Assert.Equal(("1-0", "1-1", "pano/thumbnail.png", "b.png", 2f), (a.id, b.id, a.thumbnail, b.thumbnail, a.sceneScale));
        Assert.Equal((30, -5), ((int)MathF.Round(a.viewRotOffsetY), (int)MathF.Round(Angles.Wrap360(a.viewrotOffsetX + 180) - 180)));
        // Beside and above; straight above there is no side.
        Assert.Equal([(90, 45, 2), (0, 90, 1)], a.extActors.Select(mark => ((int)MathF.Round(mark.rotOffsetY), (int)MathF.Round(mark.rotOffsetX), (int)MathF.Round(mark.scale))));
        Assert.Equal(("1-1", -45), (a.extPanoNodes[0].targetNodeID, (int)MathF.Round(a.extPanoNodes[0].rotOffsetY)));
        var point = tour.panoMap!.panoMapPoints[0];
        Assert.Equal(("平面图", "楼", 10f, 20f, b), (tour.panoMap.name, point.name, point.posX, point.posY, point.targetNode));
        Assert.Equal(45, point.rot, 3);

        Assert.Null(CreatePanoSrcFromMonoScript.ParsePanoSrcMonoToPanoSrc(new SceneObject("Empty")));
        Assert.Equal(["sourcePanoSrcMono为空"], Errors);
    }
}
