using System.Text;
using Engine.Files;
using Engine.Hosting;
using Engine.Scenes;
using Player.Tests.Hub;
using Player.Viewers;

namespace Player.Tests.Viewers;

public sealed class LocalProgramTests : HubTest
{
    private readonly List<string> opened = [];

    public LocalProgramTests() => Launcher.Opener = opened.Add;

    [Theory]
    [InlineData("qvexe", @"C:/Labs/电路.exe", @"C:\\Labs\\电路.exe")]
    [InlineData("vlvr", @"D:\a\\b.exe", @"D:\\a\\b.exe")]
    [InlineData("http", "C:/a.exe", "")]
    [InlineData("qvexe", "C:/a.exe\" \"x", "")]
    [InlineData("qvexe", "C:/a.exe\n[HKEY]", "")]
    public void TheRegistryLearnsOfKnownSchemesOnly(string protocol, string path, string written)
    {
        var text = LocalAppViewer.RegistryText(protocol, path);
        if (written.Length == 0) Assert.Equal("", text);
        else Assert.EndsWith($"[HKEY_CURRENT_USER\\Software\\Classes\\{protocol}\\shell\\open\\command]\n@=\"\\\"{written}\\\" \\\"%1\\\"\"", text);
    }

    [Fact]
    public void TheProgramStartsWithItsResource()
    {
        var address = "qvexe://appLocalPath=C:/实验/x.exe&amp;appWebPath=javascript:alert(1)&amp;more=a=b";
        Show(Entry($"<src name='程序' url='{address}' />"));
        Assert.Equal([address.Replace("&amp;", "&")], opened);
        var window = World.First<LocalAppViewer>()!;
        Assert.Equal(("当前平台不支持启动本地外接程序", false), (window.nameText.Text, window.content.Active));
        GoBack();

        // As on Windows.
        Show(Entry($"<src name='程序' url='{address}' />"));
        window = World.First<LocalAppViewer>()!;
        window.isWindows = window.content.Active = true;
        window.commandOf = static _ => "\"C:\\Labs\\other.exe\" \"%1\"";
        window.LoadLocalAppInfo((global::Player.CourseModel.QVLocalApp)Hub.CurActiveSrcCell!);
        Assert.StartsWith("系统为这个地址启动的是“other.exe”", Tip);
        Assert.False(window.downloadBtn.Interactable);
        window.getRegTextBtn.Submit();
        var file = Path.Combine(Folders.Desktop, "qvexe_protocol.reg");
        Assert.Equal(file, opened[^1]);
        Assert.Equal([0xFF, 0xFE], File.ReadAllBytes(file)[..2]);
        Assert.Contains(@"C:\\实验\\x.exe", File.ReadAllText(file, Encoding.Unicode));

        Launcher.Opener = _ => throw new IOException();
        window.loadLocalAppBtn.Submit();
        Assert.StartsWith("“程序”没有启动", Tip);
    }
}
