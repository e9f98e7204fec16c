/*
 * Times how the account manager takes in a sign-in reply with one catalog of 1,000 courses;
 * parsing the text is part of each run, building it is not.
 */
using Engine.Files;
using Engine.Scenes;
using Player.Accounts;

namespace Bench;

internal static class SignInBench
{
    public static void Run() => Measure.InEngine(() =>
    {
        var account = new SceneObject("Accounts").Add<AccountManager>();
        var courses = Enumerable.Range(0, 1000).Select(i => $$"""{"courseNum":"course-{{i}}","overrideName":"课程 {{i}}","overrideIntro":"简介","overrideRight":""}""");
        // With three dollar signs only triple braces insert a value, so the JSON can end in double
        // ones.
        var reply = $$$"""{"userInfo":{"account":"a","name":"b","role":"student"},"org":{"name":"学校","courseCatalogs":[{"catalogName":"全部","courses":[{{{string.Join(',', courses)}}}]}]}}""";
        Measure.Report("a sign-in that brings 1,000 courses", Measure.Time(() => account.SetAccountInfo(Json.Parse(reply)), 20), 33, "ms");
    });
}
