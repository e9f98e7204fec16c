/*
 * Mirrors the progress of the start, which other code records in SystemSetting, and lets the user
 * sign in, open the courses or pick another server. OnUpdate polls those static fields each frame,
 * because nothing here is told of changes; the shown... fields remember what is on screen, so that
 * version and server rows are rebuilt only when needed. Requests go through Ask, which parses the
 * reply and hands it to the caller. Choosing a server changes SystemSetting, then offers a
 * restart.
 */
using Engine.Base;
using Engine.Content;
using Engine.Files;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using RARadiz;

namespace Player.Shell;

/// <summary>Shows how the start gets on, whose installation this is, and the other installations to choose from.</summary>
public sealed class StartPanel : Component
{
    /// <summary>Seconds after which a server that does not answer is worth a word.</summary>
    private const double Patience = 15;

    public Image? background, logo;
    public Label? platformName, organisation, version, copyright;

    /// <summary>One row for each thing that the start does.</summary>
    public List<SceneObject?> steps = [];
    public SceneObject? serversTitle, servers;

    /// <summary>Leads to the courses once the settings say where they are.</summary>
    public Button? coursesBtn;

    /// <summary>
    /// Starts at -1, which no count equals, so the first pass lists the servers even if there are
    /// none.
    /// </summary>
    private int shownServers = -1;
    private string shownVersion = "";
    private double begun;
    private bool toldOfServer;

    protected override void OnStart() => begun = Time.Now;

    protected override void OnUpdate()
    {
        // Nothing below can be shown before the settings object exists.
        if (SystemSetting.Instance == null) return;
        coursesBtn!.Interactable = SystemSetting.netSystemSettingLoaded;
        ShowStep(0, SystemSetting.copiedToPersistent);
        ShowStep(1, SystemSetting.systemSettingLoaded);
        // Loaded without a document means that the attempt is over but brought nothing, which
        // shows as a warning instead of a success.
        ShowStep(2, SystemSetting.netSystemSettingLoaded, failed: SystemSetting.netSystemSettingXDoc is null);
        // Two cases lead to the warning: loading ended without a document, which tells at once, or
        // it has not ended 15 seconds after OnStart. The flag keeps it to one message, though the
        // condition stays true in later frames.
        if (!toldOfServer && (SystemSetting.netSystemSettingLoaded ? SystemSetting.netSystemSettingXDoc is null : Time.Now > begun + Patience))
        {
            toldOfServer = true;
            TipsWinManager.Tell("服务器不在线或正忙，请在设置中换个服务登录试试，或者等等再试，或者联系管理员", TipsKind.Warning);
        }
        Show(logo!, SystemSetting.systemLogo);
        Show(background!, SystemSetting.systemIndexBG);
        platformName!.Text = SystemSetting.about_platformName;
        organisation!.Text = SystemSetting.about_authorizeObjectName;
        copyright!.Text = SystemSetting.about_copyright;
        // The assignment inside the text also records the version, so the label is written only
        // when it differs.
        if (shownVersion != SystemSetting.about_version) version!.Text = "版本 " + (shownVersion = SystemSetting.about_version);
        if (shownServers != SystemSetting.remoteServers.Count) ListServers();
    }

    public void AskForAccount()
    {
        if (StringInputWinManager.Instance is var form && form != null)
            form.Show("请输入平台账户和密码", ["账户：", "密码："], [FieldKind.Plain, FieldKind.Password], texts => SignIn(texts[0], texts[1]));
    }

    /// <summary>Asks for something that only a signed-in learner gets, and shows what the server says.</summary>
    public void CheckSignIn() => Ask("/user/heartBeat", new object(), reply =>
    {
        // Only code 1 counts as signed in. A reply with an empty result still gets a default text,
        // so the tip is not blank.
        if (reply["code"].Int != 1) TipsWinManager.Tell(reply["errMsg"].Text, TipsKind.Warning);
        else TipsWinManager.Tell(reply["result"].Text is { Length: > 0 } text ? text : "已登录", TipsKind.Success);
    });

    public void ShowCourses() => BuiltInScenes.Load(1);

    public void StartAgain() => BuiltInScenes.StartAgain();

    private void SignIn(string account, string password) => Ask("/user/signIn", new SignInInfo { account = account, password = new AESUtility(AESUtility.GenerateAESKey(account.ToLowerInvariant())).AESEncrypt(password) }, reply =>
    {
        // A token in the reply is what counts as success. It is stored before the test, so a
        // refused attempt also replaces the token held until then.
        WebRequestUtility.token = reply["result"]["token"].Text;
        if (WebRequestUtility.token != "") TipsWinManager.Tell("已登录", TipsKind.Success);
        else TipsWinManager.Tell("登录失败：" + reply["errMsg"].Text, TipsKind.Warning);
    });

    private void Ask(string path, object record, Action<Json> answered) => WebRequestUtility.Request(this, path, WebRequestUtility.MethodType.Post, record, text =>
    {
        Json.TryParse((string)text, out var reply);
        answered(reply);
    }, HTTPUtility.HandleType.kHttpTEXT, _ => TipsWinManager.Tell("连接不上服务器，请检查网络后重试", TipsKind.Error));

    private void ShowStep(int index, bool done, bool failed = false)
    {
        // The index must lie within steps and its entry must not be null; a row without an icon is
        // merely skipped.
        if (steps[index]!.GetBelow<Icon>() is not { } icon) return;
        // Done is asked first, so a failed step still shows the timer until it has ended: done
        // false and failed true gives "timer", both true gives "warning".
        var (glyph, color) = !done ? ("timer", "text3") : failed ? ("warning", "warn") : ("success", "ok");
        (icon.Glyph, icon.Color) = (glyph, Theme.ColorOf(color));
    }

    private static void Show(Image image, Sprite? picture)
    {
        image.Texture = picture?.Texture;
        // Without a picture the whole object is hidden, as an image with no texture has nothing to
        // show.
        image.Owner.Active = picture is not null;
    }

    private void ListServers()
    {
        // Recorded before the rows are built, so the next frame does not list them again.
        shownServers = SystemSetting.remoteServers.Count;
        // The children are copied first, because destroying a row may change the collection being
        // walked.
        foreach (var row in servers!.Children.ToArray()) row.Destroy();
        serversTitle!.Active = shownServers > 0;
        foreach (var server in SystemSetting.remoteServers)
        {
            var row = Store.Create("ServerButton", servers)!;
            row.Find("Texts/Name")!.Get<Label>()!.Text = server.name;
            row.Find("Texts/Address")!.Get<Label>()!.Text = $"{server.sourceIP}:{server.sourcePort}";
            var button = row.Get<Button>()!;
            // Address and port must both match, so of two servers on one machine only the one in
            // use is marked.
            button.On = server.sourceIP == SystemSetting.Instance.serverSourceIP && server.sourcePort == SystemSetting.serverSourcePort;
            button.onClick.Add(() => Choose(server));
        }
    }

    private void Choose(RemoteServer server)
    {
        var changed = true;
        // The callback reports a problem and clears the flag, which keeps the offer to restart
        // from following an error.
        SystemSetting.Instance.ChangeServerIP(server.sourceIP, server.requestIP, server.sourcePort, server.requestPort, problem =>
        {
            changed = false;
            TipsWinManager.Tell(problem, TipsKind.Error);
        });
        // Makes the next OnUpdate rebuild the rows although their count is the same, so that the
        // mark moves to the server now set.
        shownServers = -1;
        if (changed && MsgWinManager.Instance is var box && box != null)
            box.ShowMsg($"服务器已更换为“{server.name}”，重新启动后生效。现在重新启动吗？", "重新启动", StartAgain);
    }

    private sealed class SignInInfo
    {
        public string account = "", password = "";
    }
}
