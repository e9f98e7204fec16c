using System.Xml;
using Engine.Files;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.CourseModel;

namespace Player.Viewers;

/// <summary>
/// Leads through a process part by part, with buttons and the page keys, and lists its groups. A resource without parts is
/// shown alone, with the mission that it may have.
/// </summary>
public sealed class InterAniStepViewer : SourceViewer, IKeyReader
{
    [Part] public Button preBtn = null!;
    [Part] public Label titleText = null!;
    [Part("CtrlLine")] public Rows uiContentParent = null!;

    private InterAniSrcBody? interAniSrc;

    /// <summary>The current part's place among all; -1 before the first.</summary>
    public int curNum { get; private set; } = -1;

    public InterAniPartBody? Current => interAniSrc != null && curNum >= 0 ? interAniSrc.interAniList[curNum] : null;

    protected override string SideFileRoot => "interAniSrc";

    protected override Window? AtMissionsPlace => Owner.Find("StepsWin")!.Get<Window>();

    private bool HasParts => interAniSrc != null && interAniSrc.interAniList.Count > 0;

    protected override bool Take(SceneObject root, string address, out string reason)
    {
        reason = "资源里没有原理仿真";
        interAniSrc = root.Get<InterAniSrcBody>();
        if (interAniSrc == null) return false;
        interAniSrc.srcUrl = address;
        interAniSrc.InitializeAtStart();
        return true;
    }

    protected override void Override(XmlElement block)
    {
        foreach (var group in interAniSrc!.interAniGroups)
        {
            if (block.All("interAniPartGroup").FirstOrDefault(each => each.GetAttribute("tranPath") == "InterAniGroups/" + group.Owner.Name) is not { } told) continue;
            if (told.HasAttribute("grpName")) group.grpName = told.GetAttribute("grpName");
            foreach (var part in group.interAnis)
            {
                if (told.All("interAniPart").FirstOrDefault(each => each.GetAttribute("tranPath") == part.Owner.Name) is not { } its) continue;
                if (its.HasAttribute("ainName")) part.aniName = its.GetAttribute("ainName");
                var videos = part.Owner.GetAll<ExtVideoContainer>();
                var addresses = its.All("extVideo").ToList();
                if (videos.Count == addresses.Count)
                    for (var i = 0; i < videos.Count; i++) videos[i].absoluteUrl = addresses[i].GetAttribute("url");
            }
        }
    }

    protected override void InitializeUI()
    {
        titleText.Text = Entry?.Name ?? Root!.Name;
        if (Entry is QVSource source) source.StepCount = interAniSrc!.interAniList.Count;
        SetCurNum(-1);
    }

    public override void OpenWindow()
    {
        if (HasParts) base.OpenWindow();
    }

    public override void SwitchWindow()
    {
        if (HasParts) base.SwitchWindow();
    }

    public bool UseKey(Key key)
    {
        if (!HasParts || key is not (Key.PageUp or Key.PageDown)) return false;
        // Whoever plays resources in a row goes on where this one ends.
        if (Entry is QVSource { nextStepAction: not null } source && (Keyboard.Ctrl || (key == Key.PageDown ? source.IsEnd : source.IsStart))) return false;
        if (key == Key.PageDown) NextAni();
        else PreAni();
        return true;
    }

    /// <summary>Plays the next part; the last one plays again.</summary>
    public void NextAni()
    {
        if (HasParts) Step(Math.Min(curNum + 1, interAniSrc!.interAniList.Count - 1));
    }

    /// <summary>Takes the current part back and plays the one before.</summary>
    public void PreAni()
    {
        if (Current == null) return;
        Current.Resume();
        Step(curNum - 1);
    }

    public void FoldOrUnfoldInterAniGroup(InterAniPartGroupBody group)
    {
        group.isFolding = !group.isFolding;
        ShowGroups();
    }

    /// <summary>Shows the current part's media, or hides them.</summary>
    public void SwitchMedia(InterAniPartBody part)
    {
        part.ShowsMedia = !part.ShowsMedia;
        ShowGroups();
    }

    public void OpenMedia(ExtMediaContainer media) => PartMedia.Open(media, interAniSrc!.srcUrl, this);

    private void Step(int to)
    {
        SetCurNum(to);
        var part = Current;
        if (part == null) return;
        part.Play();
        part.enterEvent.Invoke();
        if (part.preCamera == null || !CtrllerManager.TryGetHead(out var head)) return;
        head.AlignHeadToPreCam(part.preCamera, part.preCamera.Owner.ChildCount > 0 ? part.preCamera.Owner.Child(0) : null, null, false, false);
    }

    private void SetCurNum(int to)
    {
        var before = Current;
        curNum = to;
        if (Entry is QVSource source) source.StepNum = to;
        preBtn.Interactable = to > 0;
        if (interAniSrc == null) return;
        if (before != null) before.ShowsMedia = false;
        // Only the current part's group opens; others that the learner has opened stay so.
        foreach (var group in interAniSrc.interAniGroups)
            if (to < 0 || group.interAnis.Contains(Current)) group.isFolding = to < 0;
            else if (before != null && group.interAnis.Contains(before)) group.isFolding = true;
        if (Current != null) Current.ShowsMedia = true;
        ShowGroups();
    }

    private void ShowGroups()
    {
        var groups = interAniSrc!.interAniGroups;
        uiContentParent.Show([], (InterAniGroupItem _, InterAniPartGroupBody _) => { });
        uiContentParent.Show(groups, (InterAniGroupItem row, InterAniPartGroupBody group) => row.Show(group, Array.IndexOf(groups, group) + 1, Current));
    }
}
