using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.Panorama;

/// <summary>The catalogue of a tour, and the bar that works what is shown.</summary>
public sealed class PanoSourceMainViewer : Component, IGetSrcInfoForExtDataServerFromConfigXML
{
    [Part] public Window panoNodesViewer = null!;
    [Part("Controls")] public Window controls = null!;
    [Part] public SceneObject waiting = null!;
    [Part("Waiting/Text")] public Label waitingFor = null!;
    [Part("PlayToggle/Icon")] public Icon playIcon = null!;
    [Part("PlayToggle/Label")] public Label playText = null!;
    [Part("PanoGroups")] public Rows panoGroupsUIParent = null!;
    [Part] public Slider progressSlide = null!;
    [Part] public Button playToggle = null!, bgAudioToggle = null!, mapBtn = null!, introBtn = null!, catelogBtn = null!;

    [NotAuthored] public PanoSrc? myPanoSrc;

    /// <summary>What takes less time than this needs no sign of waiting.</summary>
    private const float Patience = 0.3f;

    private float waited;

    private static PanoSourcePlayer Player => PanoSourcePlayer.Instance!;

    protected override void OnWake()
    {
        progressSlide.onValueChanged.Add(Player.SetCurNodeProgress);
        playToggle.onClick.Add(() => Player.PlayPausePanoMedia(!Player.IsMoving));
        bgAudioToggle.onClick.Add(() => Player.BgAudioToggleClick(!Player.canListenAudio));
        mapBtn.onClick.Add(Player.ShowMapGuideViewer);
        introBtn.onClick.Add(Player.ShowMainIntro);
        catelogBtn.onClick.Add(CatelogBtnClick);
    }

    protected override void OnUpdate()
    {
        if (Player.curPanoNode is not { } node) return;
        waited = Player.IsWaiting ? waited + Time.Delta : 0;
        if (waited > Patience && !waiting.Active) waitingFor.Text = "正在打开 " + node.name;
        waiting.Active = waited > Patience;
        if (!progressSlide.IsPressed) progressSlide.SetValueWithoutNotify(Player.GetCurNodeProgress());
        // A film ends by itself, and a picture stops turning when the learner goes on.
        var moves = Player.IsMoving;
        (playIcon.Glyph, playText.Text) = moves ? ("pause", "暂停") : ("play", "播放");
        (bgAudioToggle.On, catelogBtn.On) = (Player.canListenAudio, panoNodesViewer.IsOpen);
    }

    /// <summary>The mission's window asks whoever stands beside it.</summary>
    public bool HaveExtDataServerInfo(string serverId) => Player.HaveExtDataServerInfo(serverId);

    public void GetSrcInfoForExtDataServerFromConfigXML() => Player.GetSrcInfoForExtDataServerFromConfigXML();

    public void OpenWindow()
    {
        controls.Open();
        panoNodesViewer.Open();
    }

    public void CloseWindow()
    {
        controls.Close();
        panoNodesViewer.Close();
    }

    /// <summary>Closes the catalogue with its bar, or opens both again.</summary>
    public void SwitchWindow()
    {
        if (controls.IsOpen) CloseWindow();
        else OpenWindow();
    }

    public void CatelogBtnClick()
    {
        if (panoNodesViewer.IsOpen) panoNodesViewer.Close();
        else panoNodesViewer.Open();
    }

    /// <summary>Lists a tour. Only the first group is unfolded.</summary>
    public void InitializeMainViewer(PanoSrc tour)
    {
        myPanoSrc = tour;
        introBtn.Interactable = tour.intro.Length > 0;
        mapBtn.Interactable = tour.panoMap is { mapImageUrl.Length: > 0 } || tour.panoGroups.Exists(static group => group.panoMap is { mapImageUrl.Length: > 0 });
        OpenWindow();
        for (var i = 0; i < tour.panoGroups.Count; i++) tour.panoGroups[i].folded = i > 0;
        panoGroupsUIParent.Show(tour.panoGroups, (PanoGroupItem row, PanoGroup group) => row.Show(group));
        if (Player.curPanoNode is { } current) UpdateUIAtInitializingNewPanoNode(current);
        if (tour.showIntroAtStart) Player.ShowMainIntro();
        StartRoutine(LoadThumbnailImage(tour));
    }

    /// <summary>Marks where the learner is now. Only films can be taken to another place.</summary>
    public void UpdateUIAtInitializingNewPanoNode(PanoNode node)
    {
        foreach (var row in panoGroupsUIParent.Owner.GetAllBelow<PanoNodeItem>(inactiveToo: true)) row.Mark(node);
        progressSlide.Interactable = progressSlide.HasGrip = node.mediaType == PanoMediaType.Video;
        progressSlide.SetValueWithoutNotify(0);
    }

    /// <summary>One after the other; small pictures of what is shown itself come with that.</summary>
    private IEnumerator<IWait?> LoadThumbnailImage(PanoSrc tour)
    {
        foreach (var node in tour.Nodes)
            if (node.thumbnail.Length > 0 && node.thumbnail != node.url) yield return Wait.For(Player.LoadThumbnail(node));
    }
}
