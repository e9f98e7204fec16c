/*
 * Opens sample resources with one damaged file each and checks that the learner gets out again and
 * that the resource works once the file is mended. Samples builds a school's folder, a secret file
 * beside it and a recording server once, and all tests share them. Each numbered test draws
 * whether the resource is a stranger's or the school's, damages the file, calls Visit, restores
 * the file and calls Visit again. Around, taken before and after, shows whether he is back where
 * he began. For a stranger's resource the secret must not appear and the recording server must not
 * be called.
 */
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using LocalServer;
using Player.Core;
using Player.Missions;
using Player.Tests.Hub;

namespace Player.Tests.Damaged;

/// <summary>The sample courses as their server has them, and lessons in source form; once for all tests.</summary>
public sealed class Samples : IDisposable
{
    /// <summary>
    /// Holds the school's folder and the secret. The listener serves all of it, so the secret can
    /// also be reached by an address of that server.
    /// </summary>
    private readonly string whole = Path.Combine(Path.GetTempPath(), Path.GetRandomFileName());
    public readonly string Folder, Secret;

    /// <summary>Somebody who would like to hear of learners.</summary>
    public readonly FileServer Listener;

    public Samples()
    {
        (Folder, Secret) = (Path.Combine(whole, "school"), Path.Combine(whole, "secret.txt"));
        Disk.Write(Secret, "SECRET");
        Listener = new(whole) { Recording = true };
        SampleCourses.Pack(new AuthoredCourses(Path.Combine(StationTest.ContentFolder, "courses")), Path.Combine(Folder, "courses"));
        // These folders are only linked, so a write into them would change the content folder
        // itself. The files named in Things must therefore lie in the packed courses or in the
        // copied lessons.
        foreach (var shared in (string[])["models", "voices", "scripts", "data"]) Directory.CreateSymbolicLink(Path.Combine(Folder, shared), Path.Combine(StationTest.ContentFolder, shared));
        // The lessons are copied and not linked, because the tests overwrite files in them.
        foreach (var lesson in Directory.GetDirectories(StationTest.ContentFolder, "*]"))
            foreach (var file in Directory.GetFiles(lesson, "*", SearchOption.AllDirectories))
                Disk.Write(Path.Combine(Folder, Path.GetRelativePath(StationTest.ContentFolder, file)), File.ReadAllBytes(file));
    }

    public void Dispose()
    {
        Listener.Dispose();
        // Deleting removes the links themselves and leaves what they point to.
        Directory.Delete(whole, recursive: true);
    }
}

/// <summary>
/// A learner opens a resource with a damaged file, does what he finds there, and goes back. Whatever the damage: nothing fails that
/// nobody expected, he is let out, and it works when the file is mended. What comes from a stranger shows no other file of his
/// machine, and calls nobody without a question.
/// </summary>
public sealed class DamagedFilesTests(Samples samples) : HubTest, IClassFixture<Samples>
{
    /// <summary>What is opened, and which of its files is damaged; that itself, if none is named.</summary>
    private static readonly (string Address, string File)[] Things =
    [
        ("courses/panorama/Campus.pano", ""), ("courses/quizzes/safety.qzlib", ""), ("boiler[iani]", "Boiler.xml"), ("titration[iani]", "Titration.xml"), ("boiler-start[gtf]", "side/boiler-start.xml"), ("courses/laboratory-safety.course", ""),
        ("titration-exam[iani]", "side/titration-exam.xml"), ("pump-dismantling[iani]", "PumpDismantling.xml"), ("consultation-patient[iani]", "Consultation.xml"), ("courses/panorama/Campus.pano", ""),
        ("boiler-start[gtf]", "BoilerStart.xml"), ("gearbox-check[qvw]", "GearboxCheck.xml"), ("pump[sani]", "Run.xml"), ("gearbox[struct]", "Gearbox.xml"), ("gearbox[struct]", "side/gearbox.xml"),
        ("practice[cuss]", "Practice.xml"), ("exhibition[cuss]", "Exhibition.xml"), ("bolt[cuso]", "bundle.xml"), ("courses/lines/line-gearbox.courseline", ""),
        ("courses/slides/lab-safety.qvppt", ""), ("courses/texts/waste-sorting.txt", ""), ("courses/pictures/gear-wear.png", ""), ("courses/audio/drops.wav", ""),
    ];

    public static IEnumerable<TheoryDataRow<int>> Numbers => Games.Rows(2);

    [Theory, MemberData(nameof(Numbers))]
    public void HeIsLetOutAndItWorksWhenItIsMended(int number)
    {
        var chance = new Random(number);
        // Different ways to the same secret: absolute, marked with @, up through parent folders,
        // as a file address and through the listener.
        var damage = new Damage(chance) { Places = [samples.Secret, "@" + samples.Secret, "../secret.txt", "@../../../../secret.txt", "../../../secret.txt", "file://" + samples.Secret, samples.Listener.Root + "secret.txt"] };
        // Goes through the 23 things in turn: number 1 takes the first, and number 24 the first
        // again, with other damage because the seed differs.
        var (address, part) = Things[(number - 1) % Things.Length];
        // An empty part adds nothing to the path, so the address itself is then the file.
        var file = Path.Combine(samples.Folder, address, part);
        // Kept for mending. The folder is shared, so the file is also restored when the test
        // fails; otherwise later tests would meet this damage.
        var whole = File.ReadAllBytes(file);
        damage.Done.Add(address);
        var isStrangers = chance.Next(2) == 0;
        damage.Done.Add(isStrangers ? "a stranger's" : "his school's");
        // Only the school's resource lies below a known authors' folder and course root. For a
        // stranger's the authors' folder is emptied and the roots are not set here.
        Launch.Current.AuthorsFolder = isStrangers ? "" : Path.Combine(samples.Folder, "courses");
        if (!isStrangers) Installation.Current.CourseRoot = Installation.Current.StaticRoot = samples.Folder;
        // The listener is shared and remembers the calls of earlier tests, so only those after
        // this count are looked at.
        var calls = samples.Listener.Calls.Count;
        try
        {
            var home = Around();
            File.WriteAllBytes(file, damage.Change(whole));
            // The result is ignored, because a damaged resource may open or not. Only the visit
            // after mending has to succeed.
            Visit(address, chance, isStrangers);
            if (isStrangers) Assert.Equal("", string.Join(' ', samples.Listener.Calls.Skip(calls).Select(static call => call.Path)));
            // A room stays where there is none to go back to.
            if (address.EndsWith("[cuss]")) home = "";
            else Assert.Equal(home, Around());
            File.WriteAllBytes(file, whole);
            Assert.True(Visit(address, chance, isStrangers), $"it does not open when it is mended: {Tip}");
            if (home.Length > 0) Assert.Equal(home, Around());
            Assert.Equal("", string.Join('\n', Faults));
        }
        catch (Exception e) { Assert.Fail($"{number}: {string.Join("; ", damage.Done)}\n{e.Message}\n{string.Join('\n', Faults)}\n{string.Join('\n', e.StackTrace!.Split('\n').Where(line => line.Contains(nameof(DamagedFilesTests))))}"); }
        finally { File.WriteAllBytes(file, whole); }
    }

    /// <summary>What was thrown and is not about the file: whoever reads that tells what is wrong with it.</summary>
    private IEnumerable<string> Faults => LogLines.Where(static line => line.Exception is not (null or IOException or InvalidDataException or System.Text.Json.JsonException or System.Xml.XmlException)).Select(static line => $"{line.Text}\n{line.Exception}").Distinct();

    /// <returns>Whether it could be opened.</returns>
    private bool Visit(string address, Random chance, bool isStrangers)
    {
        // The buttons there before the resource is opened. Leaving them out later keeps the
        // presses to what the resource brought along.
        var before = World.All<Button>().ToHashSet();
        var entry = Entry($"""<src id="x" name="练习" url="{samples.Folder}/{address}"/>""");
        Hub.OpenSrcCell(entry);
        Until(() =>
        {
            // The learner refuses to run a stranger's program but allows the school's, so both
            // ways are tried.
            if (MsgWinManager.Instance!.isOpen) Answer(isStrangers ? "不运行" : "运行程序");
            // Loading can succeed, fail or end with nothing open. Each of these ends the wait, so
            // no damage may leave it undecided.
            return entry.Loaded || entry.LoadedFail || Open.Length == 0;
        });
        // Noted now, since the presses below may already lead out of the resource.
        var isThere = entry.Loaded;
        Seconds(0.5);
        for (var i = 0; i < 12; i++)
        {
            if (World.First<CommonMissionSrc>() is { } mission)
            {
                // The first round starts a mission, and later ones let its active step carry
                // itself out, so that the damaged data is used and not only read.
                if (!mission.Started) mission.StartMission();
                else if (mission.stepsList.Find(static step => step.IsActiveStep && !step.IsFinished) is { } step) step.AutoExecuteStep();
            }
            var pressed = World.All<Button>().Where(button => !before.Contains(button) && button.Owner.ActiveInHierarchy && button.IsInteractable).ToList();
            if (pressed.Count > 0) pressed[chance.Next(pressed.Count)].Submit();
            Seconds(0.3);
            // Looked at in each round, because a text may show up only after a press.
            if (isStrangers) Assert.DoesNotContain(World.All<Label>(), static label => label.Text.Contains("SECRET"));
        }
        for (var tries = 0; Open.Length > 0; tries++)
        {
            Until(static () => MsgWinManager.Instance!.isOpen || Hub.backBtn.Interactable || Open.Length == 0);
            // Twenty turns are allowed for leaving. The message names what is still open and what
            // the learner last read.
            Assert.True(tries < 20, $"he is not let out of {string.Join(", ", Open)}: {(MsgWinManager.Instance!.isOpen ? MsgWinManager.Instance.tipsText.Text : Tip)}");
            // A box is answered before the way back is tried. Not handing in comes first among the
            // answers, so that leaving does not submit anything where there is a choice.
            if (MsgWinManager.Instance.isOpen) Answer("不提交", "不是", "确定");
            else if (Hub.backBtn.Interactable) Hub.backBtn.Submit();
            Seconds(1);
        }
        return isThere;
    }

    /// <summary>Gives the first of these answers that there is, or agrees to nothing.</summary>
    private static void Answer(params string[] wanted)
    {
        // The order of wanted decides, not that of the buttons: with the labels 提交 and 不提交 and 不提交
        // wanted, the second is pressed. If no label fits, the last visible button is taken, which
        // is the cancel button where it is shown.
        var box = MsgWinManager.Instance!;
        var buttons = new[] { box.btn1, box.btn2, box.cancelBtn }.Where(static button => button != null && button.Owner.ActiveInHierarchy).ToList();
        var answers = buttons.ConvertAll(static button => button!.Owner.GetBelow<Label>()!.Text);
        if (buttons.Count > 0) (wanted.FirstOrDefault(answers.Contains) is { } known ? buttons[answers.IndexOf(known)] : buttons[^1])!.Submit();
    }

    private static string Around()
    {
        Seconds(1);
        // Names of the active roots that do not survive a change of scene, and of the open
        // windows, sorted so that two moments can be compared as text. TipsWin is left out, since
        // a message may be showing at one moment and not at the other.
        return string.Join('\n', World.Roots.ToArray().Where(static root => root.Active && !root.Survives).Select(static root => root.Name)
            .Concat(World.All<Engine.Interface.Window>().Where(static window => window.IsOpen && window.Owner.Name != "TipsWin").Select(static window => "window " + window.Owner.Name)).Order(StringComparer.Ordinal));
    }
}
