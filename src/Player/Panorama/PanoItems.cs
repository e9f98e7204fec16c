/*
 * Fills the rows of a tour's catalogue and passes their buttons on to PanoSourcePlayer and its
 * viewers. PanoGroupItem.Show fills a group's row and makes a PanoNodeItem row for each of its
 * nodes. Show must run on a row before its other methods, as they use the group or node it stores.
 * Mark then sets which node row is highlighted.
 */
using Engine.Interface;
using Engine.Scenes;

namespace Player.Panorama;

/// <summary>A group in the catalogue, with its nodes below it.</summary>
public sealed class PanoGroupItem : Component
{
    [Part("FuncPanels/FuncPanel/MapBtn")] public Button mapBtn = null!;
    [Part("FuncPanels/FuncPanel/AudioBtn")] public Button audioBtn = null!;
    [Part("FuncPanels/FuncPanel/IntroBtn")] public Button introBtn = null!;
    [Part("FuncPanels/NamePanel/Text")] public Label nameText = null!;
    [Part("FuncPanels/FoldToggle")] public Button foldToggle = null!;
    [Part] public Rows children = null!;

    private PanoGroup group = null!;

    public void Show(PanoGroup group)
    {
        this.group = group;
        nameText.Text = group.name;
        // A button shows only if there is something behind it: a map with a picture address, a
        // sound or an intro.
        mapBtn.Owner.Active = group.panoMap is { mapImageUrl.Length: > 0 };
        audioBtn.Owner.Active = group.bgAudioUrl.Length > 0;
        introBtn.Owner.Active = group.intro.Length > 0;
        children.Show(group.panoNodes, (PanoNodeItem row, PanoNode node) => row.Show(node));
        foldToggle.Interactable = group.panoNodes.Count > 0;
        ShowFolded();
    }

    /// <summary>
    /// The state is kept in the group, not in the row, so it holds when the group is shown again.
    /// </summary>
    public void SwitchFold()
    {
        group.folded = !group.folded;
        ShowFolded();
    }

    public void ShowMap()
    {
        // The player may have no map viewer; the click then does nothing.
        if (PanoSourcePlayer.Instance!.mapGuideViewer is var map && map != null) map.InitializeMap(group);
    }

    public void SwitchSound() => PanoSourcePlayer.Instance!.PlaySubBgAudio(group.bgAudioUrl);

    public void ShowIntro()
    {
        if (PanoSourcePlayer.Instance!.introTextViewer is var intro && intro != null) intro.InitializeIntro(group);
    }

    private void ShowFolded()
    {
        // A group without nodes stays closed even if it is not marked as folded, and the icon
        // follows what is really seen.
        children.Owner.Active = !group.folded && group.panoNodes.Count > 0;
        foldToggle.Owner.GetBelow<Icon>()!.Glyph = children.Owner.Active ? "fold" : "unfold";
    }
}

/// <summary>A node in the catalogue. One where the learner has been keeps a thin frame, however he got there.</summary>
public sealed class PanoNodeItem : Component
{
    [Part] public SceneObject highlight = null!, border = null!;
    [Part("NamePanel/Text")] public Label nameText = null!;
    [Part] public Image thumbnail = null!;
    [Part("FuncPanel/AudioBtn")] public Button audioBtn = null!;
    [Part("FuncPanel/IntroBtn")] public Button introBtn = null!;
    [Part] public SceneObject funcPanel = null!;

    private PanoNode node = null!;

    public void Show(PanoNode node)
    {
        this.node = node;
        // Lets whoever holds the node find its row. Showing the node in another row replaces this.
        node.uiRectTran = Owner.Get<Rect>();
        nameText.Text = node.name.Length > 0 ? node.name : "全景节点";
        audioBtn.Owner.Active = node.bgAudioUrl.Length > 0;
        introBtn.Owner.Active = node.intro.Length > 0;
        // Without either button the panel that holds them goes too.
        funcPanel.Active = audioBtn.Owner.Active || introBtn.Owner.Active;
        node.ShowThumbnail(thumbnail, node.thumbnailPicture);
    }

    /// <summary>
    /// Meant to be called on each row with the same current node, since a row only switches its own
    /// highlight.
    /// </summary>
    public void Mark(PanoNode current)
    {
        highlight.Active = node == current;
        // The frame is only switched on here, so it stays when the highlight moves on to another
        // node.
        if (highlight.Active) border.Active = true;
    }

    public void Go() => PanoSourcePlayer.Instance!.InitializePanoNode(node);

    public void SwitchSound() => PanoSourcePlayer.Instance!.PlaySubBgAudio(node.bgAudioUrl);

    public void ShowIntro()
    {
        if (PanoSourcePlayer.Instance!.introTextViewer is var intro && intro != null) intro.InitializeIntro(node);
    }
}
