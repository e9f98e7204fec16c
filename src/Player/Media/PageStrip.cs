using System.Globalization;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;

namespace Player.Media;

/// <summary>Small numbered pictures of pages, as a panel that slides in and out. Only those that can be seen exist.</summary>
public sealed class PageStrip : SlidingPanel
{
    private Action<int>? chosen;
    private Func<int, Texture?>? picture;

    [Part("List/Content")] public ListView list = null!;

    /// <summary>The page that is shown large.</summary>
    public int Current
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            list.Refresh();
        }
    }

    /// <param name="picture">Asked whenever a page comes into view; none as long as there is no picture of it.</param>
    public void Show(IReadOnlyList<int> pages, Action<int> chosen, Func<int, Texture?> picture)
    {
        (this.chosen, this.picture) = (chosen, picture);
        list.Show(pages, (PageRow row, int page) => row.Show(page, this.picture(page), page == Current));
    }

    public void Refresh() => list.Refresh();

    public void Choose(int page) => chosen?.Invoke(page);
}

/// <summary>One page in the strip.</summary>
public sealed class PageRow : Component
{
    [Part] public Image thumbnail = null!;
    [Part] public SceneObject frame = null!;
    [Part("Number/Label")] public Label number = null!;

    internal void Show(int page, Texture? picture, bool isCurrent)
    {
        (thumbnail.Texture, thumbnail.Enabled) = (picture, picture is not null);
        number.Text = (page + 1).ToString(CultureInfo.InvariantCulture);
        frame.Active = isCurrent;
    }
}
