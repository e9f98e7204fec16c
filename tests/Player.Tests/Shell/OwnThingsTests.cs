/*
 * Plays random sequences of user actions against the running app and two local servers, and keeps
 * beside it a plain model of what should exist. Each action works through the app's own managers,
 * answers the questions they raise, and changes the model only when the app reports success. After
 * every action the check compares the files on the stick, the home screen and the drive with that
 * model. One seeded generator makes the choices, and the story list records them, so a failure can
 * be read and played again. Originals are written once by the constructor and must never change
 * afterwards.
 */
using Engine.Files;
using Engine.Hosting;
using LocalServer;
using Player.Accounts;
using Player.Core;
using Player.Shell;

namespace Player.Tests.Shell;

/// <summary>
/// Two people take turns at one machine and put things of their own on the home screen, on their drives and into courses, in any
/// order of what can happen: what is kept is there as it was kept until somebody removes or replaces it knowingly, and no
/// original is touched.
/// </summary>
public sealed class OwnThingsTests : PlayerTest
{
    /// <param name="Path">The file that is chosen.</param>
    /// <param name="Beside">What has to come along, by its way from there.</param>
    private sealed record Original(string Path, params string[] Beside);

    /// <param name="Url">What an icon leads to.</param>
    private sealed record Kept(string Name, Original Of, string Url = "");

    private static readonly string[] People = ["student", "anna"];
    /// <summary>
    /// Names meant to cause trouble: characters reserved in addresses, blanks only, markup with
    /// quotes, 70 characters, and two that differ only by case. They are drawn again and again, so
    /// the same name also turns up twice.
    /// </summary>
    private static readonly string[] Names = ["甲", "a&b=c#d%20+.", "  ", "<b>丙</b>\"'", new('长', 70), "A", "a"];

    private readonly string stick, served, space;
    private readonly SamplePlatform school;
    private readonly FileServer files;
    private readonly List<Original> originals = [];
    /// <summary>
    /// Expected text of each file under the stick, by the path it was first written to. The keys
    /// keep that path even while the folder is moved away.
    /// </summary>
    private readonly Dictionary<string, string> texts = [];

    /// <summary>
    /// The home screen is modelled once for both people, while the drives below are kept by account
    /// and category name.
    /// </summary>
    private readonly List<Kept> icons = [];
    private readonly Dictionary<(string Account, string Category), List<Kept>> drives = [];
    private readonly List<string> story = [];
    private Random chance = new(0);
    private string account = "";

    /// <summary>What two windows of the same account know of its drive.</summary>
    private List<MyCloudCategory>[] windows = [];
    private bool isAway;

    public OwnThingsTests()
    {
        (stick, served, space) = (Path.Combine(LearnerFolder, "stick"), Path.Combine(LearnerFolder, "served"), Path.Combine(LearnerFolder, "space"));
        foreach (var name in new[] { "Pump.txt", "pump.txt", "二/Pump.txt", "a b+c%20#1&=甲.txt", new string('长', 70) + ".txt" }) originals.Add(new(Write(name, name)));
        // Both sites sit in a folder called 站, and both have index.html and 图/一.txt, but with
        // different text. Pages of one site shown with the picture of the other are therefore
        // noticed.
        foreach (var (site, pages) in new[] { ("站", "index about"), ("别/站", "index other") })
        {
            Write(site + "/图/一.txt", site);
            originals.AddRange(pages.Split(' ').Select(page => new Original(Write($"{site}/{page}.html", site + page), "图/一.txt")));
        }
        foreach (var place in new[] { "", "二/" })
        {
            // A course names its picture by full path. The picture's text holds the place, 图 for
            // one and 二/图 for the other, which tells two courses of the same file name apart.
            Write(place + "材料/图.txt", place + "图");
            originals.Add(new(Write(place + "课.course", $"<course name='课'><content><subject name='一'><src name='图' url='{stick}/{place}材料/图.txt' /></subject></content></course>")));
        }
        Disk.Write(Path.Combine(served, "SystemSetting/SystemSetting.cff"), "<Root />");
        Disk.Write(Path.Combine(Folders.Resources, "SystemSetting/SystemSetting.cff"), "<Root />");
        school = new(0, served, space: space);
        school.Accounts.Add(new() { Account = People[1], Password = "sample", Name = "安娜" });
        files = new(served, space: space);
        // Written only now because it needs the addresses of both servers, which exist once they
        // have been started.
        Disk.Write(Path.Combine(Folders.Persistent, "SystemSetting/SystemSetting.cff"), $"""
            <Root> <ServerStaticUrlRoot>{files.Root}</ServerStaticUrlRoot> <ServerRequestUrlRoot>{school.Root}</ServerRequestUrlRoot> <NetSystemSetting>SystemSetting/SystemSetting.cff</NetSystemSetting> </Root>
            """);
    }

    public override void Dispose()
    {
        base.Dispose();
        school.Dispose();
        files.Dispose();
    }

    public static IEnumerable<TheoryDataRow<int>> Numbers => Games.Rows(2);

    private static Desktop Home => Desktop.instance!;
    private static CloudManager Drive => CloudManager.Instance!;
    private static MsgWinManager Box => MsgWinManager.Instance!;
    /// <summary>
    /// Evaluated anew at each use, so it follows changes of the pages. Cells marked as removed may
    /// still be in a page's list and are passed over.
    /// </summary>
    private static IEnumerable<ShortcutCell> Cells => Home.pageContentList.SelectMany(static page => page.appCellListInPage).Where(static cell => !cell.isRemoved);

    [Theory]
    [MemberData(nameof(Numbers))]
    public void WhatSomebodyKeepsIsThereUntilHeThrowsItAway(int number)
    {
        // The row's number seeds all choices, so a failing number can be run again with the same
        // draws.
        chance = new(number);
        try
        {
            Begin();
            // Between 12 and 31 actions, each followed by a full check, so that a failure points
            // at the last entry of the story.
            for (var i = 12 + chance.Next(20); i > 0; i--)
            {
                Act();
                Check();
            }
        }
        catch (Exception e) { Assert.Fail($"{number}: {string.Join("; ", story)}\n{e.Message}\n{string.Join('\n', e.StackTrace!.Split('\n').Where(static line => line.Contains(nameof(OwnThingsTests))))}"); }
    }

    private void Tell(string what) => story.Add(what);

    /// <summary>
    /// The list must not be empty: Next(0) gives 0 and the index then throws. Callers that may meet
    /// an empty list look at its count first.
    /// </summary>
    private T Any<T>(IReadOnlyList<T> of) => of[chance.Next(of.Count)];

    private string Write(string name, string text)
    {
        var path = Path.Combine(stick, name);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllText(path, text);
        texts[path] = text;
        return path;
    }

    private void Begin()
    {
        account = Any(People);
        Tell(account + " comes");
        BuiltInScenes.Load(0);
        Enter();
    }

    private void Enter()
    {
        // Signing in needs the school's address, which is known only after the settings have come
        // from the server.
        Until(static () => SystemSetting.netSystemSettingLoaded && WebRequestUtility.hostUrl != "");
        Seconds(1);
        (LoginManagerUI.Instance!.acountIF.Text, LoginManagerUI.Instance.passwordIF.Text) = (account, "sample");
        LoginManagerUI.Instance.enterBtn.Submit();
        // The order matters: Home and Cells are touched only once the desktop exists. Waiting for
        // every cell's lookup keeps the first action from meeting half-built icons.
        Until(static () => Installation.Current.Start.MainSceneLoaded && Desktop.instance != null && Home.pagesCount > 0 && Cells.All(static cell => cell.Looking.IsCompleted));
        Frames(10);
        // The first window is the drive's own list. The second has new category objects with the
        // same names and nothing loaded, so it does not know what the first one uploads.
        windows = [Drive.myCloudCategories, [.. Drive.myCloudCategories.Select(static category => new MyCloudCategory { name = category.name })]];
        // TryAdd keeps what this account stored on an earlier visit, and only categories not seen
        // before start empty.
        foreach (var category in Drive.myCloudCategories) drives.TryAdd((account, category.name), []);
    }

    private void Act()
    {
        Drive.myCloudCategories = Any(windows);
        // Of 20 draws, 6 add an icon, 3 remove one, 4 upload, 2 delete from the drive, and the
        // other five actions get one each.
        switch (chance.Next(20))
        {
            case < 6: Add(Any(originals), isCopy: chance.Next(4) > 0); break;
            case < 9: RemoveIcon(); break;
            case < 13: Upload(Any(originals)); break;
            case < 15: DeleteFromDrive(); break;
            case 15: MakeCategory(Any(Names)); break;
            case 16: DeleteCategory(); break;
            case 17:
                // The flag is flipped before the move, so both the story and the direction of the
                // move go by the new state.
                isAway = !isAway;
                Tell(isAway ? "stick away" : "stick back");
                Directory.Move(isAway ? stick : stick + ".away", isAway ? stick + ".away" : stick);
                break;
            case 18:
                Tell("sign out");
                TaskTurnOff.Instance!.BackIndexFunc();
                // Without this wait, signing in could take the desktop of the previous person for
                // the new one.
                Until(static () => Desktop.instance == null);
                account = Any(People);
                Tell(account + " comes");
                Enter();
                break;
            default:
                Tell("restart");
                App.Stop();
                // The same learner folder is handed over, so what was kept has to survive the
                // restart. The stick stays away if it was away.
                App.Start(Options with { LearnerFolder = LearnerFolder });
                Begin();
                break;
        }
    }

    /// <summary>Whether he agrees to what he is asked; the question stays in the story. He gives nothing up for something else.</summary>
    private bool Agrees(bool costs = false)
    {
        // Yes in two of three cases, but always no where agreeing would cost something that is
        // already kept.
        var agreed = !costs && chance.Next(3) > 0;
        Tell($"{(agreed ? "yes" : "no")} to {Box.tipsText.Text[..Math.Min(24, Box.tipsText.Text.Length)]}");
        (agreed ? Box.btn1 : Box.cancelBtn!).Submit();
        return agreed;
    }

    // The home screen.

    private void Add(Original original, bool isCopy)
    {
        if (isAway) return;
        var name = Any(Names);
        Tell($"{(isCopy ? "copy" : "icon")} {original.Path[stick.Length..]} as {name}");
        // Emptied first, because the wait below would otherwise take the message of an earlier
        // failure for an answer to this one.
        TipsWinManager.Instance!.tipsString = "";
        ShortcutCell? made = null;
        Home.CreateShortcut(original.Path, name, "", isCopy, isSys: false, cell => made = cell);
        var agreed = true;
        // One request may raise several questions in turn. The loop ends when the cell is made or
        // a question is refused. A failure message with no question open fails the test.
        for (var quiet = 0; agreed && made is null; quiet++)
        {
            Until(() => Box.isOpen || made is not null || TipsWinManager.Instance.tipsString.StartsWith("导入资源失败", StringComparison.Ordinal));
            if (made is not null) break;
            if (!Box.isOpen) Assert.Fail(TipsWinManager.Instance.tipsString);
            agreed = Agrees();
        }
        // Refused, so nothing may have changed and the model stays as it is.
        if (made is null) return;
        // Agreed to: what was there under its address leads to the new one.
        icons.RemoveAll(icon => isCopy ? icon.Url.Equals(made.MyXmlNode.GetAttribute("url"), StringComparison.OrdinalIgnoreCase) : IsOf(made, icon));
        // Name and address are read from the finished cell and not from the request, since later
        // searches compare with exactly these two.
        icons.Add(new(made.name, original, made.MyXmlNode.GetAttribute("url")));
    }

    private void RemoveIcon()
    {
        if (icons.Count == 0) return;
        var icon = Any(icons);
        // First throws when no cell matches, so an icon that has vanished unnoticed fails here
        // too.
        var cell = Cells.First(cell => IsOf(cell, icon));
        Tell($"remove icon {icon.Name} of {icon.Of.Path[stick.Length..]}");
        var gone = false;
        Home.RemoveShotcut(cell, () => gone = true);
        Until(() => gone);
        icons.Remove(icon);
    }

    private static bool IsOf(ShortcutCell cell, Kept icon) => cell.name == icon.Name && cell.MyXmlNode.GetAttribute("url") == icon.Url;

    // The drive.

    private void Upload(Original original)
    {
        if (isAway) return;
        var category = Any(Drive.myCloudCategories);
        var name = Any(Names);
        Tell($"upload {original.Path[stick.Length..]} into {category.name} as {name}");
        var (result, looked) = ("", false);
        var known = drives[(account, category.name)];
        Drive.UploadSourceToCloud(category, original.Path, name, null, _ => result = "done", reason => result = reason, () => looked = true);
        MyCloudSource? replaced = null;
        // Runs until the upload reports its end or a question is refused. The result is either
        // done or the reason for a failure.
        for (var agreed = true; agreed && result.Length == 0;)
        {
            Until(() => Box.isOpen || result.Length > 0);
            if (result.Length > 0) break;
            // This question means that the category already holds such a file. The find is
            // remembered, because agreeing makes the model drop the older entry below.
            if (Box.tipsText.Text.StartsWith("云端的该分类中", StringComparison.Ordinal)) replaced = CloudManager.PathExistOnCloud(category, original.Path);
            // Refuses when the question speaks of the same name and the category holds a page with
            // companions from another folder. With 站/index.html kept, uploading 别/站/index.html is
            // declined at such a question.
            agreed = Agrees(Box.tipsText.Text.Contains("也叫") && known.Exists(kept => kept.Of.Beside.Length > 0 && Path.GetDirectoryName(kept.Of.Path) != Path.GetDirectoryName(original.Path)));
        }
        if (result.Length == 0) return;
        Assert.Equal("done", result);
        // An older entry goes if its file name matches without regard to case. A page with
        // companions must also come from a folder of the same name. So 二/Pump.txt replaces
        // pump.txt, while about.html stays when index.html is uploaded.
        if (replaced is not null) known.RemoveAll(kept => Path.GetFileName(kept.Of.Path).Equals(Path.GetFileName(original.Path), StringComparison.OrdinalIgnoreCase) && (kept.Of.Beside.Length == 0 || Path.GetFileName(Path.GetDirectoryName(kept.Of.Path)) == Path.GetFileName(Path.GetDirectoryName(original.Path))));
        known.Add(new(name, original));
    }

    private void DeleteFromDrive()
    {
        var category = Any(Drive.myCloudCategories);
        var known = drives[(account, category.name)];
        if (known.Count == 0) return;
        var kept = Any(known);
        // This window may not know it yet.
        if (SourceOf(category, kept) is not { } source) return;
        Tell($"delete {kept.Name} from {category.name}");
        var gone = false;
        Drive.DeleteSrc(category, source, _ => gone = true, null);
        Until(() => gone);
        known.Remove(kept);
    }

    /// <summary>
    /// Null when this window has not loaded the source. Both the given name and the file name must
    /// match, the latter without regard to case.
    /// </summary>
    private static MyCloudSource? SourceOf(MyCloudCategory category, Kept kept) => category.srcs.Find(source => source.name == kept.Name && Path.GetFileName(source.path).Equals(Path.GetFileName(kept.Of.Path), StringComparison.OrdinalIgnoreCase));

    private void MakeCategory(string name)
    {
        Tell("category " + name);
        var (made, ended) = (false, false);
        Drive.CreateCloudCategory(name, _ => made = true, () => ended = true);
        Until(() => made || ended);
        // Ended without being made, for instance after a refusal, so neither the model nor the
        // other window changes.
        if (!made) return;
        drives[(account, name)] = [];
        // Only the window that did not act is told here, and it gets an object of its own, so
        // loaded sources are not shared.
        windows.First(other => other != Drive.myCloudCategories).Add(new() { name = name });
    }

    private void DeleteCategory()
    {
        // One category has to remain, since uploads and deletions pick from this list.
        if (Drive.myCloudCategories.Count < 2) return;
        var category = Drive.myCloudCategories[^1];
        Tell("delete category " + category.name);
        var gone = false;
        Drive.DeleteCloudCategory(category.name, () => gone = true);
        Until(() => gone);
        // Both windows forget it, or a later action could pick a category that has no entry in the
        // model.
        foreach (var window in windows) window.RemoveAll(other => other.name == category.name);
        drives.Remove((account, category.name));
    }

    // What has to be so at any time.

    private void Check()
    {
        var place = isAway ? stick + ".away" : stick;
        // Equal counts show that nothing was added to the stick or lost from it, and the loop
        // below compares the contents.
        Assert.Equal(texts.Count, Directory.GetFiles(place, "*", SearchOption.AllDirectories).Length);
        foreach (var (path, text) in texts) Assert.Equal(text, File.ReadAllText(place + path[stick.Length..]));

        Until(static () => Cells.All(static cell => cell.Looking.IsCompleted));
        Frames(2);
        // The equal count rules out extra cells, and the loop below finds one for each kept icon.
        // While the stick is away, icons that point straight at their original are excused, but
        // copies must still open.
        Assert.Equal(icons.Count, Cells.Count());
        foreach (var icon in icons) Assert.True(Cells.Any(cell => IsOf(cell, icon) && (isAway && icon.Url == icon.Of.Path || Shows(cell.targetPath, icon.Of))), $"the icon {icon.Name} no longer shows {icon.Of.Path[stick.Length..]}");

        // As somebody sees it who has just come.
        foreach (var category in Drive.myCloudCategories.Select(static category => new MyCloudCategory { name = category.name }))
        {
            // These category objects are new, so their sources are loaded afresh and do not come
            // from either window's memory.
            Whole(category);
            var known = drives[(account, category.name)];
            // The first learner begins with some.
            if (category.name != "课堂资料") Assert.Equal(known.Select(static kept => kept.Name).Order(StringComparer.Ordinal), category.srcs.Select(static source => source.name).Order(StringComparer.Ordinal));
            foreach (var kept in known) Assert.True(category.srcs.Exists(source => source.name == kept.Name && Shows(source.totalPath, kept.Of, isAlone: true)), $"{kept.Name} in {category.name} no longer shows {kept.Of.Path[stick.Length..]}");
        }
        // Other logged errors are let through. These kinds point to a broken step in the program
        // itself.
        Assert.DoesNotContain(Errors, static line => line.Contains("NullReference") || line.Contains("InvalidOperation") || line.Contains("Argument") || line.Contains("KeyNotFound"));
    }

    private static void Whole(MyCloudCategory category)
    {
        // Loads again until the category counts as complete. Either callback ends a round, so a
        // failed round is simply repeated.
        while (!category.srcsLoaded)
        {
            var ended = false;
            Drive.GetMyCloudSrc(category, _ => ended = true, () => ended = true);
            Until(() => ended);
        }
    }

    /// <summary>Whether what opens from an address is the original with all that it needs.</summary>
    /// <param name="isAlone">What a course names stays where it is.</param>
    private bool Shows(string address, Original original, bool isAlone = false)
    {
        var text = Read(address);
        // The text must be that of the original, and each companion must be found by the same
        // relative way from the new address.
        if (isAlone || !original.Path.EndsWith(".course", StringComparison.Ordinal)) return text == texts[original.Path] && Array.TrueForAll(original.Beside, way => Read(Address.Parent(address) + "/" + way) == texts[Path.Combine(Path.GetDirectoryName(original.Path)!, way)]);
        // A copied course may name its picture by another address, so the text behind that address
        // is compared and not the address. For 二/课.course it has to be 二/图.
        return text is not null && Xml.Parse(text).First("//src")!.GetAttribute("url") is var url && Read(url) == texts[Xml.Parse(texts[original.Path]).First("//src")!.GetAttribute("url")];
    }

    private static string? Read(string address)
    {
        // Loading goes on over frames, so it is waited for before the text is taken. A null result
        // never equals an expected text and counts as not shown.
        using var load = ResManager.Instance.LoadText(address);
        Until(() => load.IsDone);
        return load.Take();
    }
}
