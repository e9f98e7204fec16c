using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;

namespace Player.Shell;

/// <summary>Makes the icons of the home screen: a picture or the sign of the target's kind, the name, and what clicks do.</summary>
public sealed class IconLoader : Component
{
    /// <summary>Tiles without a picture are told apart by quiet colours: which signs stand on which. Others share the last one.</summary>
    private static readonly (string Color, string[] Signs)[] Tiles =
    [
        ("Blue", ["res-slides", "res-text", "res-word", "res-course", "res-subject"]), ("Red", ["res-video", "res-audio", "res-animation", "res-deck-file"]),
        ("Green", ["res-web", "res-link", "res-sheet", "res-picture", "res-picture-set"]), ("Sand", ["res-quiz", "res-task-flow", "res-interactive", "res-course-line"]), ("Teal", []),
    ];

    public SceneObject iconTemplate = null!;

    /// <summary>Makes the icon of a shortcut, in the place of its earlier one if it had any.</summary>
    public void InitializeIcon(PageContent page, ShortcutCell cell)
    {
        var icon = iconTemplate.Copy(page.pageContentRectTran.Owner)!;
        if (cell.Icon is var earlier && earlier != null)
        {
            icon.SiblingIndex = earlier.SiblingIndex;
            earlier.Destroy();
        }
        cell.Icon = icon;
        var (tile, rect) = (icon.Find("Tile")!, icon.Get<Rect>()!);
        var (mask, remove) = (tile.Find("Mask")!, tile.Find("RemoveBtn")!);
        icon.Find("Name")!.Get<Label>()!.Text = cell.name;
        if (cell.fileExist)
        {
            var sign = CourseSrcUtility.GetIcon(cell.targetSrcCell.Type, cell.iconType is "QV" or "VL" ? cell.iconType : "");
            var color = (Array.Find(Tiles, tile => tile.Signs.Contains(sign)).Color ?? Tiles[^1].Color);
            Show(sign, "tile" + color, "onTile" + color);
            if (cell is { imageExist: true, iconType: "png" })
            {
                mask.Find("Badge/Icon")!.Get<Icon>()!.Glyph = sign;
                mask.Find("Image")!.Get<AddressedImage>()!.Address = cell.iconPath;
            }
            else mask.Destroy();
            icon.Get<DesktopIcon>()!.onClick.Add(() => Home(page).LoadShortcut(cell, rect));
        }
        else
        {
            Show("res-unknown", "ink3", "text3");
            mask.Destroy();
            icon.Get<DesktopIcon>()!.onClick.Add(() => Ask("该文件不存在，是否移除该快捷方式？"));
        }
        if (cell.isSys)
        {
            remove.Destroy();
            var mark = tile.Find("RightIcon")!;
            mark.Active = true;
            if (SystemSetting.systemLogo is { } logo) mark.Find("Logo")!.Get<Image>()!.Sprite = logo;
            mark.Find("Logo")!.Active = SystemSetting.systemLogo is not null;
        }
        else remove.Get<Button>()!.onClick.Add(() =>
        {
            Log.Info("移除快捷方式");
            var url = cell.MyXmlNode.GetAttribute("url");
            var copy = CourseSrcUtility.IsCoursesTypeSrc(url) ? $"{CourseSrcUtility.GetTypeName(url)}“{cell.name}”" : $"文件“{Address.Name(url)}”";
            Ask(Home(page).HasCopy(cell) ? $"确定移除该快捷方式么？导入的{copy}会一起删除。" : "确定移除该快捷方式么？");
        });
        page.Arrange();

        void Show(string sign, string ground, string ink)
        {
            tile.Get<Box>()!.Fill = Theme.ColorOf(ground);
            (tile.Find("Icon")!.Get<Icon>()!.Glyph, tile.Find("Icon")!.Get<Icon>()!.Color) = (sign, Theme.ColorOf(ink));
        }

        void Ask(string question) => MsgWinManager.Instance!.ShowMsg(question, "确定", () => Home(page).RemoveShotcut(cell, () =>
        {
            // It may have got another icon since.
            if (cell.Icon == null) return;
            cell.Icon.Destroy();
            page.Arrange();
        }), destroys: true);
    }

    private static Desktop Home(PageContent page) => page.Owner.GetAbove<Desktop>()!;
}
