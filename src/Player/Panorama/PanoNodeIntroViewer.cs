using Engine.Files;
using Engine.Hosting;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Window = Engine.Interface.Window;

namespace Player.Panorama;

/// <summary>Tells of a tour, a group, a node or a mark: a text, or an ".intro" file with pictures and links.</summary>
public sealed class PanoNodeIntroViewer : Component
{
    [Part] public Label nodeNameText = null!;
    [Part] public Rows nodeIntroParent = null!;

    private Routine? loading;

    internal Window Window => Owner.Get<Window>()!;

    public bool IsOpen => Window.IsOpen;

    public void InitializeIntro(PanoSrc tour) => Show(tour.name, tour.intro);

    public void InitializeIntro(PanoGroup group) => Show(group.name, group.intro);

    public void InitializeIntro(PanoNode node) => Show(node.name, node.intro);

    /// <summary>A file gives the window its name; a text leaves it the one it had.</summary>
    public void InitializeIntro(string text)
    {
        if (text.Length > 0) Show(text.StartsWith('@') ? Address.NameWithoutEnding(text[1..]) : nodeNameText.Text, text);
    }

    public void OpenWindow() => Window.Open();

    public void CloseWindow()
    {
        StopRoutine(loading);
        Window.Close();
    }

    /// <summary>A click on a link. Files and programs are no links: a tour comes from outside.</summary>
    public void Follow(Line line)
    {
        if (line.Item is IntroLinkItem { linkUrl: var address } && Uri.TryCreate(address, UriKind.Absolute, out var link) && link.Scheme is "http" or "https" or "mailto")
            Launcher.Open(address);
    }

    /// <summary>An item of an introduction, with the file that it stands in.</summary>
    public sealed record Line(int Number, PanoNodeIntroItem Item, string File);

    private void Show(string title, string intro)
    {
        nodeNameText.Text = title;
        StopRoutine(loading);
        // Once it has closed it is off, and nothing would read what it shows.
        OpenWindow();
        loading = StartRoutine(InitializeIntroContent(intro));
    }

    private IEnumerator<IWait?> InitializeIntroContent(string intro)
    {
        if (!intro.StartsWith('@'))
        {
            if (intro.Length > 0) List([new IntroTextItem(intro)], "");
            yield break;
        }
        var (address, text, problem) = (PanoUtility.GetFullPath(intro[1..]), "", "");
        List([], address);
        yield return Wait.For(PanoContentLoader.Instance!.LoadText(address, read => text = read, reason => problem = reason));
        if (text.Length == 0)
        {
            Engine.Base.Log.Info($"{address}: {problem}", this);
            List([new IntroTextItem("简介打不开。" + problem)], address);
        }
        else List(Address.Ending(address) == ".intro" ? PanoNodeIntro.Parse(text).contents : [new IntroTextItem(text)], address);
    }

    private void List(IEnumerable<PanoNodeIntroItem> items, string file)
    {
        var pictures = new Dictionary<string, PanoIntroItem>();
        nodeIntroParent.Show(items.Select((item, i) => new Line(i, item, file)), (PanoIntroItem row, Line line) =>
        {
            var address = line.Item is IntroImageItem { imageUrl: var url } ? PanoUtility.GetIntroFullPath(url, file) : "";
            row.Show(line.Item, address, pictures.GetValueOrDefault(address));
            if (address.Length > 0) pictures.TryAdd(address, row);
        });
    }
}

/// <summary>A row of an introduction: a text, a picture or a link.</summary>
public sealed class PanoIntroItem : Component
{
    [Part] public Label text = null!;
    [Part] public AddressedImage picture = null!;
    [Part] public Button link = null!;

    private PanoIntroItem? first;

    private Image Screen => picture.Owner.Get<Image>()!;

    /// <param name="first">The row that loads the same picture already.</param>
    internal void Show(PanoNodeIntroItem item, string address, PanoIntroItem? first)
    {
        (text.Owner.Active, picture.Owner.Active, link.Owner.Active) = (item is IntroTextItem, item is IntroImageItem, item is IntroLinkItem);
        this.first = first;
        picture.Address = first == null ? address : "";
        if (item is IntroTextItem words) text.Text = words.text;
        if (item is IntroLinkItem way) link.Label!.Text = way.text;
    }

    protected override void OnUpdate()
    {
        if (first != null) (Screen.Texture, Screen.Enabled) = (first.Screen.Texture, first.Screen.Enabled);
    }
}
