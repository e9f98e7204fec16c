using Engine.Content;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;

namespace Player.Shell;

/// <summary>Shows how the start gets on, whose installation this is, and the other installations to choose from.</summary>
public sealed class StartPanel : Component
{
    public Image? background, logo;
    public Label? platformName, organisation, version, copyright, note;

    /// <summary>One row for each thing that the start does.</summary>
    public List<SceneObject?> steps = [];
    public SceneObject? servers;

    private int shownServers = -1;
    private string shownVersion = "";

    protected override void OnUpdate()
    {
        if (SystemSetting.Instance == null) return;
        ShowStep(0, SystemSetting.copiedToPersistent);
        ShowStep(1, SystemSetting.systemSettingLoaded);
        ShowStep(2, SystemSetting.netSystemSettingLoaded, failed: SystemSetting.netSystemSettingXDoc is null);
        Show(logo!, SystemSetting.systemLogo);
        Show(background!, SystemSetting.systemIndexBG);
        platformName!.Text = SystemSetting.about_platformName;
        organisation!.Text = SystemSetting.about_authorizeObjectName;
        copyright!.Text = SystemSetting.about_copyright;
        if (shownVersion != SystemSetting.about_version) version!.Text = "版本 " + (shownVersion = SystemSetting.about_version);
        if (shownServers != SystemSetting.remoteServers.Count) ListServers();
    }

    private void ShowStep(int index, bool done, bool failed = false)
    {
        if (steps[index]!.GetBelow<Icon>() is not { } icon) return;
        var (glyph, color) = !done ? ("timer", "text3") : failed ? ("warning", "warn") : ("success", "ok");
        (icon.Glyph, icon.Color) = (glyph, Theme.ColorOf(color));
    }

    private static void Show(Image image, Sprite? picture)
    {
        image.Texture = picture?.Texture;
        image.Owner.Active = picture is not null;
    }

    private void ListServers()
    {
        shownServers = SystemSetting.remoteServers.Count;
        foreach (var row in servers!.Children.ToArray()) row.Destroy();
        foreach (var server in SystemSetting.remoteServers)
        {
            var row = Store.Create("ServerButton", servers)!;
            row.Find("Texts/Name")!.Get<Label>()!.Text = server.name;
            row.Find("Texts/Address")!.Get<Label>()!.Text = $"{server.sourceIP}:{server.sourcePort}";
            var button = row.Get<Button>()!;
            button.On = server.sourceIP == SystemSetting.Instance.serverSourceIP && server.sourcePort == SystemSetting.serverSourcePort;
            button.onClick.Add(() => Choose(server));
        }
    }

    private void Choose(RemoteServer server)
    {
        var problem = "";
        SystemSetting.Instance.ChangeServerIP(server.sourceIP, server.requestIP, server.sourcePort, server.requestPort, text => problem = text);
        note!.Text = problem != "" ? problem : "服务器已更换，重新启动后生效";
        shownServers = -1;
    }
}
