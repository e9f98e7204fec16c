using Engine.Base;
using Engine.Files;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tests.Video;
using Engine.Video;
using Player.Controllers;
using Player.Core;
using Player.Hub;
using Player.Media;
using Player.Panorama;
using Player.Quizzes;
using Player.Shell;

namespace Player.Tests.Hub;

/// <summary>
/// Somebody who goes through doors as they come: he opens things of every kind from wherever they can be opened, also while
/// others are on their way, and leaves them by whatever leads out, before servers that answer late, wrongly or never. There is
/// always a way out, and when he has left everything he finds what he found at first.
/// </summary>
public sealed partial class DoorsTests : PlayerTest, IClassFixture<Film>
{
    private readonly Film film;
    private readonly List<string> story = [];
    private Random chance = new(0);
    private int number;

    public DoorsTests(Film film)
    {
        this.film = film;
        files = new(Serve());
        Disk.Write(Path.Combine(Folders.Resources, "SystemSetting/SystemSetting.cff"), "<Root />");
        Disk.Write(Path.Combine(Folders.Persistent, "SystemSetting/SystemSetting.cff"), $"""
            <Root> <ServerStaticUrlRoot>{files.Root}</ServerStaticUrlRoot> <ServerRequestUrlRoot>{platform.Root}</ServerRequestUrlRoot> <NetSystemSetting>SystemSetting/SystemSetting.cff</NetSystemSetting> </Root>
            """);
        files.Between = platform.Between = Meet;
        Screen.Resize(1366, 768);
    }

    public override void Dispose()
    {
        base.Dispose();
        files.Dispose();
        platform.Dispose();
    }

    public static IEnumerable<TheoryDataRow<int>> Numbers => Games.Rows(3);

    private static ActiveSrcListManager Hub => ActiveSrcListManager.Instance!;
    private static MsgWinManager Box => MsgWinManager.Instance!;
    private static bool IsAsked => Box.isOpen || QVMessageBox.instance is var box && box != null && box.Owner.Active;
    private static string Names => string.Join(' ', Hub.activeSrcCellList.Select(static entry => entry.Name));

    [Theory]
    [MemberData(nameof(Numbers))]
    public void WhoeverHasLeftEverythingFindsWhatHeFoundAtFirst(int number)
    {
        (this.number, chance) = (number, new(number));
        try
        {
            BuiltInScenes.Load(0);
            Arrive();
            var entrance = Sight();
            Enter();
            var home = Sight();
            for (var i = 5 + chance.Next(25); i > 0; i--) Act();
            Tell("all answers come");
            (isCalm, _) = (true, last.TrySetResult());
            late.TrySetResult();
            GoHome();
            Compare(home);
            Tell("sign out");
            LeaveScene(static () => TaskTurnOff.Instance!.BackIndexFunc());
            Compare(entrance);
            Assert.DoesNotContain(Errors, static error => error.Contains("Exception"));
        }
        catch (Exception e) { Assert.Fail($"{number}: {string.Join("; ", story)}\n{e.Message}\n{string.Join('\n', e.StackTrace!.Split('\n').Where(static line => line.Contains(nameof(DoorsTests))))}"); }
    }

    private void Tell(string what) => story.Add(what);

    // From the sign-in to the home screen, and back.

    private static void Arrive()
    {
        Until(static () => SystemSetting.netSystemSettingLoaded && WebRequestUtility.hostUrl != "" && LoginManagerUI.Instance != null);
        Seconds(3);
    }

    private void Enter()
    {
        isCalm = true;
        Installation.Current.Scenes.Clear();
        Installation.Current.Scenes.Add(new() { name = "主", url = "[VLVR]/home[cuss]" });
        (LoginManagerUI.Instance!.acountIF.Text, LoginManagerUI.Instance.passwordIF.Text) = ("student", "sample");
        LoginManagerUI.Instance.enterBtn.Submit();
        Until(static () => Installation.Current.Start.MainSceneLoaded && World.Find("home") != null && !ResManager.Instance.IsChangingScene && Desktop.instance is var home && home != null && home.pagesCount > 0);
        DesktopFunctionManager.instance!.ChangeSourceIndexType(2);
        Seconds(4);
        isCalm = false;
    }

    private void LeaveScene(Action leave)
    {
        var hub = Hub;
        leave();
        for (var tries = 0; hub != null; tries++)
        {
            Assert.True(tries < 50, "the main scene stays");
            if (IsAsked) Answer();
            else if (Consent.Current.Rests) Until(() => hub == null);
            else
            {
                Frames(5);
                if (!IsAsked && !Consent.Current.Rests) leave();
            }
        }
        isCalm = true;
        Arrive();
    }

    private void GoHome()
    {
        for (var tries = 0; Hub.activeSrcCellList.Count > 0 || IsAsked; tries++)
        {
            Assert.True(tries < 100, $"{Names} is never left");
            if (IsAsked) Answer();
            else GoBack();
        }
        Until(static () => !ResManager.Instance.IsChangingScene);
        Seconds(8);
        Pointers.Mouse.Position = default;
        DesktopFunctionManager.instance!.ChangeSourceIndexType(2);
        Desktop.instance!.FocusPage(0);
        Seconds(1);
    }

    // What he does.

    private void Act()
    {
        if (IsAsked && chance.Next(4) > 0) Answer();
        else switch (chance.Next(20))
            {
                case < 7 when Hub.activeSrcCellList.Count == 0: ClickIcon(); break;
                case < 2: Open(Things[chance.Next(Things.Length)]); break;
                case < 6: GoThrough(); break;
                case < 10: ClickSomething(); break;
                case < 14: GoBack(); break;
                case 14:
                    Tell("late answers");
                    (late, var before) = (new(), late);
                    before.SetResult();
                    break;
                case 15: Strike(chance.Next(2) == 0 ? Key.Escape : Key.PageDown); break;
                case 16:
                    Tell("press the name");
                    Hub.PressFront();
                    break;
                case 17 when chance.Next(3) == 0:
                    var bySchool = chance.Next(2) == 0;
                    Tell(bySchool ? "the session ends" : "sign out");
                    LeaveScene(() =>
                    {
                        if (bySchool) Hub.LeaveEndedSession(static () => BuiltInScenes.StartAgain());
                        else TaskTurnOff.Instance!.BackIndexFunc();
                    });
                    Enter();
                    break;
                default: break;
            }
        Frames(chance.Next(3) switch { 0 => 1 + chance.Next(5), 1 => 30, _ => 150 });
        if (chance.Next(3) == 0) Thread.Sleep(20);
    }

    private void Strike(Key key)
    {
        Tell($"{key}");
        ScriptedInput.Strike(key);
    }

    private void ClickIcon()
    {
        var icons = Desktop.instance!.pagesContentsParent.Owner.GetAllBelow<ShotcutBtn>();
        var icon = icons[chance.Next(icons.Count)];
        Press(icon.Owner, icon.Owner.Find("Name")!.Get<Label>()!.Text);
    }

    /// <summary>By a link, a search, the list of what was opened lately, or as a file.</summary>
    private void Open(string thing)
    {
        var (door, recent) = (chance.Next(5), Hub.localRecentSrcsList);
        Tell($"{(door < 2 ? "link to" : door == 2 ? "find" : door == 3 ? "file" : "again")} {thing}");
        if (door < 2) Hub.LoadSrcByUrlName("[VLVR]/" + thing, door == 0 ? thing : "", "id-" + thing, null, null);
        else if (door == 2) DesktopFunctionManager.instance!.Open(Xml.Parse($"<src id='id-{thing}' name='{thing}' url='[VLVR]/{thing}'/>").DocumentElement!);
        else if (door == 3) DesktopFunctionManager.instance!.LoadLocalSrc(Path.Combine(Folders.Persistent, "server", thing));
        else if (recent.Count > 0) Hub.OpenRecent(recent[chance.Next(recent.Count)], null);
    }

    /// <summary>A thing or mark of what is in front leads somewhere.</summary>
    private void GoThrough()
    {
        if (Hub.CurActiveSrcCell is not { Loaded: true } front) return;
        var ways = World.All<GeneralSourceActor>().Where(static way => way.Enabled).Cast<Component>().Concat(World.All<PanoMark>()).ToList();
        if (ways.Count == 0) return;
        var way = ways[chance.Next(ways.Count)];
        Tell($"{front.Name} {way.Owner.Name}");
        if (way is GeneralSourceActor actor) actor.ExecuteClickEvent();
        else typeof(PanoMark).GetMethod("Click", System.Reflection.BindingFlags.Instance | System.Reflection.BindingFlags.NonPublic)!.Invoke(way, null);
    }

    /// <summary>Whatever he sees and may touch.</summary>
    private void ClickSomething()
    {
        var buttons = World.All<Button>().FindAll(static button => button.IsInteractable && !IsElsewhere(button));
        if (buttons.Count == 0) return;
        var button = buttons[chance.Next(buttons.Count)];
        Press(button.Owner, button.Label is var label && label != null ? label.Text : button.Owner.Name);
    }

    /// <summary>Settings, tools and accounts are no doors.</summary>
    private static bool IsElsewhere(Component button) => button.Owner.GetAbove<Desktop>() != null || button.Owner.GetAbove<SysMenuManager>() != null || button.Owner.GetAbove<TaskButton>() != null || button.Owner.GetAbove<TaskTurnOff>() != null;

    /// <summary>Clicks, often twice, if the pointer meets it.</summary>
    private bool Press(SceneObject what, string name)
    {
        if (!Meets(what)) return false;
        Tell("click " + name);
        for (var times = chance.Next(3) == 0 ? 2 : 1; times > 0; times--)
        {
            ScriptedInput.Press();
            Frames();
            ScriptedInput.Release();
            Frames();
        }
        return true;
    }

    private static bool Meets(SceneObject what)
    {
        var (low, _, high, _) = what.Get<Rect>()!.WorldCorners;
        ScriptedInput.Move((low.X + high.X) / 2, (low.Y + high.Y) / 2);
        Frames();
        for (var hit = Pointers.Mouse.Target; hit != null; hit = hit.Parent)
            if (hit == what) return true;
        return false;
    }

    private void Answer()
    {
        var buttons = new[] { Box.btn1, Box.btn2, Box.cancelBtn, QVMessageBox.instance!.enterBtn, QVMessageBox.instance.cancelBtn }.Where(static button => button != null && button.Owner.ActiveInHierarchy).ToList();
        var button = buttons[chance.Next(buttons.Count)]!;
        Soon(() => !IsAsked || button.Owner.ActiveInHierarchy && button.IsInteractable && Meets(button.Owner), static () => "the question cannot be answered: " + Box.tipsText.Text);
        if (IsAsked) Press(button.Owner, button.Label!.Text);
        Frames(30);
    }

    /// <summary>At every moment something leads out, and does so at once.</summary>
    private void GoBack()
    {
        if (Hub.activeSrcCellList.Count == 0) return;
        // A double click means one.
        Frames(40);
        // What fills the screen is left by Escape first.
        if (World.All<QVWindow>().Exists(static window => window is { isOpen: true, isFull: true })) Strike(Key.Escape);
        Button? way = null;
        Soon(() => IsAsked || Hub.activeSrcCellList.Count == 0 || (way = WaysOut.FirstOrDefault(static way => way.IsActiveAndEnabled && way.IsInteractable && Meets(way.Owner))) != null, () => $"no way out of {Names}: {Hub.backBtn.Interactable} {PathOf(Pointers.Mouse.Target)} {ResManager.Instance.IsChangingScene}");
        if (IsAsked || Hub.activeSrcCellList.Count == 0) return;
        var before = State();
        Press(way!.Owner, "back from " + Names);
        for (var i = 0; i < 5 && State() == before; i++) Frames();
        // Something has just come before it.
        if (State() == before && !Meets(way.Owner)) return;
        Assert.True(State() != before, $"← does nothing in {Names}: {way.Owner.Name} {PathOf(Pointers.Mouse.Target)} {way.IsInteractable} {string.Join(' ', World.All<QVWindow>().Where(static window => window.isOpen).Select(static window => window.Owner.Name))}");
    }

    /// <summary>A quiz covers the whole screen, and asks by itself.</summary>
    private static IEnumerable<Button> WaysOut => [Hub.backBtn, Quiz.tipManager.enterBtn, Quiz.closeBtn];
    private static QuizManager Quiz => QuizManager.Instance!;

    private static string State() => $"{Names} {IsAsked} {Quiz.tipManager.IsAsking} {World.All<QVWindow>().Count(static window => window.isOpen)}";

    private static string PathOf(SceneObject? at) => at == null ? "" : PathOf(at.Parent) + "/" + at.Name;

    private static void Soon(Func<bool> condition, Func<string> otherwise)
    {
        var begun = Environment.TickCount64;
        for (var frames = 0; !condition(); frames++)
        {
            Assert.True(frames < 900 || Environment.TickCount64 - begun < 30_000, condition() ? "" : otherwise());
            Frames();
            Thread.Sleep(1);
        }
    }

    // What there is.

    private static SortedSet<string> Sight()
    {
        var seen = new SortedSet<string>(StringComparer.Ordinal);
        // The scripts of lessons have one owner from the first of them on.
        foreach (var root in World.Roots)
            if (root.Name != "SrcAssemblyManager") Look(root, "");
        foreach (var playing in World.All<VideoPlayer>(inactiveToo: true)) if (playing.IsPlaying) seen.Add("plays " + playing.Address);
        if (CtrllerManager.TryGetHead(out var head)) seen.Add($"sees {head.myMainCam!.Mask} {head.myMainCam.Background} {head.LockTranslating}");
        return seen;

        void Look(SceneObject at, string path)
        {
            // What is there and cannot be seen waits for its next turn.
            if (!at.Active || at.Get<Group>() is { Alpha: 0 } || at.Get<Engine.Interface.Window>() is { IsOpen: false }) return;
            path += "/" + at.Name;
            seen.Add(path);
            foreach (var child in at.Children) Look(child, path);
        }
    }

    private static void Compare(SortedSet<string> first)
    {
        var now = Sight();
        var differences = first.Except(now).Take(12).Select(static gone => "gone: " + gone).Concat(now.Except(first).Take(12).Select(static more => "left: " + more)).ToList();
        Assert.True(differences.Count == 0, string.Join('\n', differences));
    }
}
