/*
 * Runs the whole program against two local servers whose answers pass through a hook that damages
 * some of them while isDamaged is set. The test signs in as a teacher and presses buttons at
 * random, then stops the program, sometimes damages its kept files, and starts it again with whole
 * answers. After that a student must be able to sign in and no unexpected exception may be in the
 * log. The damage is noted in told for answers and in damage.Done for files, so that a failure can
 * be understood.
 */
using Engine.Files;
using Engine.Hosting;
using Engine.Interface;
using Engine.Scenes;
using LocalServer;
using Player.Core;
using Player.Hub;
using Player.Shell;
using Player.Tests.Quizzes;

namespace Player.Tests.Damaged;

/// <summary>
/// Each answer of a school's servers may be damaged, and so may be what the program keeps on this machine. Whoever signs in and goes
/// through the windows meets nothing that fails unexpectedly, and finds all in order when the servers are.
/// </summary>
public sealed class DamagedAnswersTests : PlayerTest
{
    private readonly string served;
    private readonly FileServer files;
    private readonly SamplePlatform platform;
    /// <summary>
    /// This and the next field are placeholders until the test puts in generators made from its
    /// number.
    /// </summary>
    private Random chance = new(0);
    private Damage damage = new(new(0));
    /// <summary>
    /// Filled by the servers' handlers, which may run side by side, hence the lock where it is
    /// added to. As a set it names the same damage of a repeated question once.
    /// </summary>
    private readonly HashSet<string> told = [];
    /// <summary>
    /// Volatile because the test switches it while the servers' handlers read it on other threads.
    /// </summary>
    private volatile bool isDamaged;
    private int number;

    public DamagedAnswersTests()
    {
        // DamageWhatIsKept leaves this folder out, since it is the servers' content and not
        // something the program keeps.
        served = Path.Combine(Folders.Persistent, "served");
        SampleCourses.Pack(new AuthoredCourses(Path.Combine(StationTest.ContentFolder, "courses")), Path.Combine(served, "courses"));
        Disk.Write(Path.Combine(served, "SystemSetting/SystemSetting.cff"), """<Root> <System> <About> <Version>3.1</Version> </About> <Helps> <Help id="a" name="b" url="c.txt" /> </Helps> </System> <Scenes> <src name="主" url="[VLVR]/home[cuss]" /> </Scenes> </Root>""");
        QuizListTests.Write(Path.Combine(served, "home[cuss]", $"{SystemSetting.curOSNum}", "home.cuss"), ("bundle.xml", "<Bundle> <Scene path=\"a.xml\" /> </Bundle>"),
            ("a.xml", """<Scene> <Object name="home"> <CustomSceneSrc /> <Object name="Cam" tag="MainCamera" at="0 1 0"> <Camera/> </Object> </Object> </Scene>"""));
        (files, platform) = (new(served), new(0, served));
        // Written after the servers exist, because it holds their addresses.
        Disk.Write(Path.Combine(Folders.Persistent, "SystemSetting/SystemSetting.cff"), $"""
            <Root> <ServerStaticUrlRoot>{files.Root}</ServerStaticUrlRoot> <ServerRequestUrlRoot>{platform.Root}</ServerRequestUrlRoot> <NetSystemSetting>SystemSetting/SystemSetting.cff</NetSystemSetting> </Root>
            """);
        // Both servers share this hook. The usual handler writes into a buffer instead of the
        // connection, so that the complete answer is at hand and can be changed before a byte of
        // it is sent.
        files.Between = platform.Between = async (context, usual) =>
        {
            var body = context.Response.Body;
            using var answer = new MemoryStream();
            context.Response.Body = answer;
            await usual(context);
            // The connection's own stream is put back before anything is sent; otherwise the
            // answer would end in the buffer.
            context.Response.Body = body;
            var bytes = answer.ToArray();
            // The same for each question, in whatever order they come.
            var own = new Random(number * 7919 + context.Request.Path.Value!.Sum(static letter => letter));
            // About a third of the paths are hit. Empty answers and those of 200,000 bytes or more
            // pass unchanged. The seed comes from the test's number and the letters of the path:
            // for number 1 and the path /a it is 7919 + 47 + 97 = 8063, so a repeated question
            // draws the same again.
            if (isDamaged && bytes.Length is > 0 and < 200_000 && own.Next(3) == 0)
            {
                var done = new Damage(own);
                bytes = done.Change(bytes);
                lock (told) told.Add($"{context.Request.Path}: {string.Join(", ", done.Done)}");
            }
            // Damage can alter the length, so it is set from the bytes that are really sent.
            context.Response.ContentLength = bytes.Length;
            if (bytes.Length > 0 && context.Request.Method != "HEAD") await body.WriteAsync(bytes);
        };
    }

    public override void Dispose()
    {
        base.Dispose();
        // The servers go last and are still there while the base class clears up.
        files.Dispose();
        platform.Dispose();
    }

    public static IEnumerable<TheoryDataRow<int>> Numbers => Games.Rows(1);

    [Theory, MemberData(nameof(Numbers))]
    public void NothingFailsUnexpectedlyAndAllIsInOrderAfterwards(int number)
    {
        (this.number, chance) = (number, new(number));
        // Shares its generator with the presses and with the choice of kept files, so all the
        // draws of the test itself form one sequence.
        damage = new(chance);
        isDamaged = true;
        try
        {
            SignIn("teacher");
            Press(40);
            // From here on the servers answer correctly. What the program stored from damaged
            // answers is still on the disk and is part of what the second start has to bear.
            isDamaged = false;
            App.Stop();
            // Done while the program is stopped, in about half of the runs.
            if (chance.Next(2) == 0) DamageWhatIsKept();
            // The same learner folder again, so that the second start reads what the first one
            // left.
            App.Start(Options with { LearnerFolder = LearnerFolder });
            Launcher.Opener = static _ => { };
            SignIn("student");
            // SignIn gives up quietly after its tries, so this is where a failed sign-in is
            // noticed.
            Assert.True(ActiveSrcListManager.Instance != null, "he cannot sign in any more: " + TipsWinManager.Instance!.tipsString);
            Press(10);
            Assert.Equal("", string.Join('\n', Faults));
        }
        catch (Exception e) { Assert.Fail($"{number}: {string.Join("; ", told.Concat(damage.Done))}\n{e.Message}\n{string.Join('\n', Faults)}\n{string.Join('\n', e.StackTrace!.Split('\n').Where(line => line.Contains(nameof(DamagedAnswersTests))))}"); }
    }

    /// <summary>The settings alone say where the servers are.</summary>
    private void DamageWhatIsKept()
    {
        // Sorted by name, because the order in which a directory lists its files is not fixed and
        // the same draw should hit the same file. The settings are left out, as the servers could
        // not be found without them.
        var kept = Directory.GetFiles(LearnerFolder, "*", SearchOption.AllDirectories).Where(file => !file.StartsWith(served) && !file.EndsWith(".cff")).Order(StringComparer.Ordinal).ToList();
        for (var times = 3; times > 0 && kept.Count > 0; times--)
        {
            var file = kept[chance.Next(kept.Count)];
            // Goes in ahead of the changes, so the list reads as a path followed by what was done
            // to it. One file can be drawn more than once.
            damage.Done.Add($"{Path.GetRelativePath(LearnerFolder, file)}:");
            File.WriteAllBytes(file, damage.Change(File.ReadAllBytes(file)));
        }
    }

    /// <summary>
    /// Exceptions that speak of unreadable or missing data are expected here, their subclasses such
    /// as FileNotFoundException included. Any other exception in the log is a fault, reported once
    /// however often it occurred.
    /// </summary>
    private IEnumerable<string> Faults => LogLines.Where(static line => line.Exception is not (null or IOException or InvalidDataException or System.Text.Json.JsonException or System.Xml.XmlException)).Select(static line => $"{line.Text}\n{line.Exception}").Distinct();

    private static void SignIn(string account)
    {
        if (LoginManagerUI.Instance == null) BuiltInScenes.Load(0);
        Until(() => SystemSetting.netSystemSettingLoaded && LoginManagerUI.Instance != null);
        Seconds(1);
        (LoginManagerUI.Instance!.acountIF.Text, LoginManagerUI.Instance.passwordIF.Text) = (account, "sample");
        // A damaged answer may turn him away, so he tries up to five times. Each try ends when he
        // is in or when the button can be pressed again.
        for (var tries = 0; tries < 5 && ActiveSrcListManager.Instance == null; tries++)
        {
            LoginManagerUI.Instance.enterBtn.Submit();
            Until(static () => ActiveSrcListManager.Instance != null || !LoginManagerUI.Instance!.enterBtn.Waiting);
        }
        Seconds(1);
    }

    private void Press(int times)
    {
        // The settings would lead him to other servers. Whoever has signed out sees to his servers himself.
        for (var i = 0; i < times && ActiveSrcListManager.Instance != null; i++)
        {
            // Gathered anew each time, since the last press may have opened or closed windows.
            var buttons = World.All<Button>().Where(static button => button.Owner.ActiveInHierarchy && button.IsInteractable && button.Owner.GetAbove<SettingWin>() == null).ToList();
            if (buttons.Count > 0) buttons[chance.Next(buttons.Count)].Submit();
            Seconds(0.3);
            // Lets real time pass, so that the servers' threads can get their answers out.
            Thread.Sleep(2);
        }
    }
}
