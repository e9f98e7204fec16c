/*
 * Takes a seeded random walk through two tours, two lessons and two scenes, opening them over one
 * another and going back until none is left. After each step it waits for things to settle, then
 * compares where the learner stands and looks with what was recorded on his first arrival there.
 * Four numbered walks run, and a failure prints the number and the steps taken.
 */
using System.Numerics;
using Player.Core;
using Player.CourseModel;
using Player.Hub;
using Player.Worlds;

namespace Player.Tests.Panorama;

/// <summary>Somebody opens tours, lessons and scenes out of one another, goes on with those behind, and leaves them: he always stands where he stood.</summary>
public sealed class PlacesTests : TourTest
{
    public static IEnumerable<TheoryDataRow<int>> Numbers => Games.Rows(4);

    private readonly List<string> story = [];
    private readonly Dictionary<string, (Vector3, Vector3)> places = [];

    private static string Around => Hub.Around?.Name ?? "home";
    private static (Vector3 Place, Vector3 Look) Stand => (Head.Carrier.Position, Head.Carrier.Forward);

    [Theory]
    [MemberData(nameof(Numbers))]
    public void WhoeverComesBackStandsWhereHeStood(int number)
    {
        CussesManager.Instance!.mainSceneUnit = new() { name = "主", url = Scene("home", 2).Url };
        CussesManager.Instance.BackMainSceneUnit(true);
        Settle();
        // Home is recorded before anything opens, so the last step back is compared with it too.
        places["home"] = Stand;
        var chance = new Random(number);
        QVSrcCell[] all = [Walk("a"), Walk("b"), Lesson("m", 4), Lesson("n", 7), Scene("s", 11), Scene("r", 15)];
        // Twelve random steps come first; after that each step goes back until nothing is open.
        for (var i = 0; i < 12 || Open.Length > 0; i++)
        {
            var entry = all[chance.Next(all.Length)];
            // An entry already in front is not opened again; the step goes back instead.
            if (Open.Length > 0 && (i >= 12 || chance.Next(3) == 0 || entry.Name == Open[^1]))
            {
                story.Add("back");
                GoBack();
            }
            else
            {
                story.Add(entry.Name);
                // An entry that was closed starts afresh, so its old place is forgotten. One still
                // open behind keeps its place and must be returned to it.
                if (!Open.Contains(entry.Name)) places.Remove(entry.Name);
                Hub.OpenSrcCell(entry);
            }
            Settle();
            var (place, look) = places.TryGetValue(Around, out var stood) ? stood : places[Around] = Stand;
            Assert.True(Vector3.Distance(place, Stand.Place) < 0.1f && Vector3.Distance(look, Stand.Look) < 0.1f, $"{number}: {string.Join(", ", story)}: in {Around} at {Stand}, not {stood}");
        }
        Assert.Empty(Errors);
    }

    private static void Settle()
    {
        // A panorama must also be seen, since a loaded tour alone does not show that its picture
        // is up.
        Until(static () => !ResManager.Instance.IsChangingScene && (Hub.CurActiveSrcCell is not { } front || front.Loaded && Hub.backBtn.Interactable && (OpenResources.RoleOf(front) != SceneRole.Panorama || IsSeen)));
        Seconds(2);
    }

    /// <summary>
    /// The eyes stand at x 2, 4, 7, 11 and 15, so a return to the wrong one is off by at least 2,
    /// far above the 0.1 allowed.
    /// </summary>
    private static string Eye(int x) => $"""<Object name="Eye" tag="MainCamera" at="{x} 1 0" turn="0 -90 0"> <Camera enabled="false" /> </Object>""";

    private static QVSrcCell Walk(string name) => Tour(name, $$"""{ 'name': '{{name}}', 'panoGroups': [ { 'panoNodes': [ { 'id': 'a', 'name': 'a', 'url': 'a.png' } ] } ] }""", "a.png");

    private static QVSrcCell Lesson(string name, int eye) => Authored(name + "[iani]", $"""<Object name="{name}"> <InterAniSrcBody initialCam="Eye" /> <MeshRenderer mesh="box 1" /> {Eye(eye)} </Object>""");

    private static QVSrcCell Scene(string name, int eye) => Authored(name + "[cuss]", $"""<Scene> <Object name="{name}"> <CustomSceneSrc /> {Eye(eye)} </Object> </Scene>""", scene: true);
}
