using Engine.Files;
using Engine.Rendering;
using LocalServer;
using Microsoft.AspNetCore.Http;
using Player.Core;
using Player.Tests.Quizzes;

namespace Player.Tests.Hub;

// What can be opened, of every kind, and the servers that bring it, late, or something else, or never.
public sealed partial class DoorsTests
{
    private const string Mission = """
        <CommonMissionSrc defaultIsPracticeMode="false" defaultIsLockView="false" />
        <Object name="Weight" active="false" /> <Object name="Steps"> <Object name="A"> <CommonActiveLogicStatusStep gameObjectsDrivingStep="../../Weight" /> </Object> </Object>
        """;

    private static readonly string[] Things =
    [
        "text.txt", "picture.png", "film.mp4", "sound.wav", "deck.qvppt", "quiz.qzx", "page.html", "lesson[iani]", "motion[sani]", "parts[struct]", "thing[cuso]",
        "room[cuss]", "hall[cuss]", "foyer[cuss]", "power[gtf]", "valve[qvw]", "map[kmap]", "tour.pano", "walk.pano", "course.course", "line.courseline", "few.subject", "gone.txt", "gone[cuso]", "gone[cuss]",
    ];

    private readonly SamplePlatform platform = new(0, Path.Combine(AppContext.BaseDirectory, "server"));
    private readonly FileServer files;

    /// <summary>While somebody signs in all is well: that is another matter.</summary>
    private volatile bool isCalm = true;
    private volatile TaskCompletionSource late = new();
    private readonly TaskCompletionSource last = new();

    private string Serve()
    {
        var folder = Path.Combine(Folders.Persistent, "server");
        void Pack(string name, string content)
        {
            var (plain, kind) = (name[..name.IndexOf('[')], name[(name.IndexOf('[') + 1)..^1]);
            QuizListTests.Write(Path.Combine(folder, name, $"{SystemSetting.curOSNum}", $"{plain}.{kind}"), ("bundle.xml", $"<Bundle> <{(content.StartsWith("<Scene>", StringComparison.Ordinal) ? "Scene" : "Asset")} path=\"a.xml\" /> </Bundle>"), ("a.xml", content));
        }
        string Room(string name, int eye, string more) => $"""<Scene> <Object name="{name}"> <CustomSceneSrc /> {more} <Object name="Cam" tag="MainCamera" at="{eye} 1 0"> <Camera/> </Object> </Object> </Scene>""";
        static string Door(string to) => $"""<Object name="To {to}"> <MeshRenderer mesh="box 1" /> <GeneralSourceActor srcUrl="[VLVR]/{to}" srcName="{to}" /> </Object>""";

        Pack("home[cuss]", Room("home", 2, ""));
        Pack("room[cuss]", Room("room", 5, Mission + Door("text.txt") + Door("lesson[iani]") + Door("hall[cuss]")));
        Pack("hall[cuss]", Room("hall", 9, Door("tour.pano") + Door("film.mp4") + Door("room[cuss]")));
        Pack("foyer[cuss]", Room("foyer", 7, """<GeneralSrcLoader srcUrl="[VLVR]/hall[cuss]" srcName="hall[cuss]" /> <ILStaticComponent> <startEvent> <Call target="." member="LoadSrc" /> </startEvent> </ILStaticComponent>"""));
        Pack("lesson[iani]", $"""<Object name="lesson"> <InterAniSrcBody /> {Mission} {Door("picture.png")} </Object>""");
        Pack("motion[sani]", """<Object name="motion"> <SimpleAniSrc /> <MeshRenderer mesh="box 1" /> </Object>""");
        Pack("parts[struct]", """<Object name="parts"> <StructSrcBody /> <PartBody actorName="整机" /> <Object name="Part"> <PartBody actorName="零件" /> </Object> </Object>""");
        Pack("thing[cuso]", $"""<Object name="thing"> <CustomObjSrc /> <MeshRenderer mesh="box 1" /> {Door("deck.qvppt")} {Door("parts[struct]")} </Object>""");
        Pack("power[gtf]", TaskFlow.ViewerTests.OneStep);
        Pack("valve[qvw]", """
            <Object name="valve"> <Course.TaskFlowSrc nameOfMission="检查" /> <Object name="Valve"> <ClickTrigger /> </Object>
              <Object name="TaskGroupContent"> <Object name="G"> <Object name="T"> <Course.QVTask nameOfTask="看" /> <Object name="S"> <QVOpTriggerStep stepName="看阀" myStepTrigger="/valve/Valve" /> </Object> </Object> </Object> </Object>
            </Object>
            """);
        Pack("map[kmap]", """<Object name="map"> <Rect /> <KnowledgeMap /> <MapTopic name="One" label="一" /> </Object>""");
        static string Tour(string film, string to) => $$"""{ "name": "t", "panoGroups": [ { "panoNodes": [ { "id": "a", "name": "a", "url": "{{film}}", "extActors": [ { "actorName": "{{to}}", "targetEvents": [ { "eventType": 1, "eventPara": "[VLVR]/{{to}}" } ] } ] }, { "id": "b", "url": "a.png" } ] } ] }""";
        Disk.Write(Path.Combine(folder, "tour.pano"), Tour("a.png", "lesson[iani]"));
        Disk.Write(Path.Combine(folder, "walk.pano"), Tour("a.mp4", "tour.pano"));
        var picture = new Picture(64, 32, [.. Enumerable.Repeat((byte)40, 64 * 32 * 4)]).EncodePng();
        foreach (var name in (string[])["tour_PanoSrc/a.png", "walk_PanoSrc/a.png", "picture.png"]) Disk.Write(Path.Combine(folder, name), picture);
        foreach (var name in (string[])["walk_PanoSrc/a.mp4", "film.mp4"]) File.Copy(film.Path, Path.Combine(folder, name));
        Disk.Write(Path.Combine(folder, "sound.wav"), [.. Voice.Header(16000, 64000), .. new byte[64000]]);
        using (var deck = new System.IO.Compression.ZipArchive(File.Create(Path.Combine(folder, "deck.qvppt")), System.IO.Compression.ZipArchiveMode.Create))
            foreach (var page in (string[])["1.png", "2.png"])
                using (var into = deck.CreateEntry(page).Open()) into.Write(picture);
        Disk.Write(Path.Combine(folder, "quiz.qzx"), "<Quiz> <Page correctAnswer=\"A\"> <question>问</question> <select>对</select> <select>错</select> </Page> </Quiz>");
        Disk.Write(Path.Combine(folder, "text.txt"), "正文");
        Disk.Write(Path.Combine(folder, "page.html"), "<p>页</p>");
        static string List(params string[] names) => string.Concat(names.Select(static name => $"<src id='{name}' name='{name}' url='[VLVR]/{name}'/>"));
        var line = $"<courseLine name='line'><courseNode>{List("text.txt", "film.mp4", "lesson[iani]", "room[cuss]", "gone.txt", "tour.pano", "deck.qvppt")}</courseNode></courseLine>";
        Disk.Write(Path.Combine(folder, "line.courseline"), line);
        Disk.Write(Path.Combine(folder, "few.subject"), $"<subject name='few'>{List("sound.wav", "valve[qvw]", "hall[cuss]", "quiz.qzx")}</subject>");
        Disk.Write(Path.Combine(folder, "course.course"), $"""
            <course id="c" name="course"> <content> <subject name="s">{List("text.txt", "parts[struct]", "foyer[cuss]")}</subject> <subject name="few" url="[VLVR]/few.subject" /> </content>
              <courseLines>{line}</courseLines> <kMaps> <kMap name="map" url="[VLVR]/map[kmap]" /> </kMaps> </course>
            """);
        Disk.Write(Path.Combine(folder, "SystemSetting/SystemSetting.cff"), $"<Root> <Desktop>{List(Things[..18])}</Desktop> </Root>");
        return folder;
    }

    /// <summary>Each request meets a server, or a network, in another mood.</summary>
    private async Task Meet(HttpContext context, RequestDelegate usual)
    {
        var path = context.Request.Path.Value!;
        var mood = isCalm || path.Contains("home[") ? 0 : Mood(path);
        if (mood is 16 or 17) context.Response.StatusCode = 503;
        else if (mood is 18 or 19)
        {
            // The network wants somebody to sign in first.
            context.Response.ContentType = "text/html";
            await context.Response.WriteAsync("<html><body>请先登录校园网</body></html>");
        }
        else
        {
            if (mood is >= 10 and < 14) await late.Task.WaitAsync(context.RequestAborted);
            else if (mood is 14 or 15) await last.Task.WaitAsync(context.RequestAborted);
            await usual(context);
        }
    }

    private readonly Dictionary<string, int> asked = [];

    /// <summary>The same for the same request of the same number, whichever thread comes first.</summary>
    private int Mood(string path)
    {
        lock (asked)
        {
            var times = asked[path] = asked.GetValueOrDefault(path) + 1;
            return new Random(path.Aggregate(number * 31 + times, static (sum, letter) => unchecked(sum * 31 + letter))).Next(20);
        }
    }
}
