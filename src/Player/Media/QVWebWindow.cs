using Engine.Files;
using Engine.Interface;
using Engine.Net;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;

namespace Player.Media;

/// <summary>Opens pages in the system's browser and keeps a label for each, to open it again.</summary>
public sealed class QVWebWindow : QVWindow
{
    private readonly List<string> urls = [];

    /// <summary>Which pages a resource has opened by itself: the label says little of what their address tells its server.</summary>
    private readonly Dictionary<string, string> wantedBy = [];

    [Part] public Rows labelBtnBox = null!;
    [Part] public ScrollRectDragCtrl strip = null!;

    public override WindowType winType => WindowType.WebWindow;

    public override void setContent(string url) => setContent([url]);

    public override void setContent(IReadOnlyList<string> contents)
    {
        foreach (var url in contents) wantedBy[url] = Outgoing.From;
        urls.AddRange(contents.Except(urls));
        List();
        if (contents.Count > 0) OpenPage(contents[0]);
    }

    public void OpenPage(string url)
    {
        setWindowTitle(NameOf(url));
        // Anything else that lies here might be a program.
        if (WebAddress.IsWeb(url) || Address.Ending(url).ToLowerInvariant() is ".html" or ".htm") Outgoing.For(wantedBy.GetValueOrDefault(url, ""), () => CourseSrcUtility.OpenUnstackSrc(MediaFile.RegularMediaPath(url)));
        else CourseSrcUtility.Refuse(SrcType.WebPage);
    }

    public void Forward() => strip.Step(1);

    public void Backward() => strip.Step(-1);

    public void removeUrl(string url)
    {
        urls.Remove(url);
        List();
    }

    public override void closeSelf()
    {
        base.closeSelf();
        urls.Clear();
        List();
    }

    /// <summary>Every folder has an index: it is called after the folder.</summary>
    private static string NameOf(string url) => Address.NameWithoutEnding(url) == "index" ? Address.Name(Address.Parent(url)) : Address.Name(url);

    private void List() => labelBtnBox.Show(urls, (Button label, string url) => label.Label!.Text = NameOf(url));
}
