/*
 * Connects a window's buttons, slider and section rows to the SimpleAniSrc found on the root of a
 * resource. Take stores that source, Override lets a side file rename its sections, and
 * InitializeUI builds a row for each section and starts the first. Playing itself is left to the
 * source: clicks are passed on to it, and OnUpdate reads its progress and playing state back into
 * the controls.
 */
using System.Globalization;
using System.Xml;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Viewers;

/// <summary>Shows a simple animation with a small window that plays it, whole or by sections.</summary>
public sealed class SimpleAniViewer : SourceViewer
{
    [Part] public Label title = null!;
    [Part] public Button playBtn = null!, pauseBtn = null!, resetBtn = null!;
    [Part("Slider")] public ScaleMarks timeSlider = null!;
    [Part("Sections")] public Rows aniSectionToggleParent = null!;

    private SimpleAniSrc? simpleAniSrc;

    protected override string SideFileRoot => "simpleAniSrc";

    /// <summary>
    /// Empty instead of null while there is no source or body, so callers need only test the
    /// length.
    /// </summary>
    private AniSection[] Sections => simpleAniSrc == null || simpleAniSrc.aniBody == null ? [] : simpleAniSrc.aniBody.aniSections;

    protected override bool Take(SceneObject root, string address, out string reason)
    {
        reason = "资源里没有动画";
        if (root.Get<SimpleAniSrc>() is not { } found) return false;
        (simpleAniSrc, found.srcUrl) = (found, address);
        return true;
    }

    protected override void Override(XmlElement block)
    {
        // Sections count from 0: of two, 0 and 1 are taken, while 2, -1 or a missing num is
        // skipped. An element without showName empties the name.
        foreach (var element in block.All("aniBody/aniSection"))
            if (int.TryParse(element.GetAttribute("num"), CultureInfo.InvariantCulture, out var num) && num >= 0 && num < Sections.Length)
                Sections[num].ShowName = element.GetAttribute("showName");
        ExtMediaNodes.Override(block, Root!);
    }

    protected override void InitializeUI()
    {
        title.Text = Entry?.Name ?? Root!.Name;
        var sections = Sections;
        aniSectionToggleParent.Owner.Active = sections.Length > 0;
        aniSectionToggleParent.Show(sections, (Toggle row, AniSection section) =>
        {
            row.Owner.GetBelow<Label>(inactiveToo: true)!.Text = section.ShowName;
            // Marked silently, so that this starts nothing; the call after the rows are built
            // starts section 0.
            row.SetIsOnWithoutNotify(section == sections[0]);
            row.onValueChanged.ClearAdded();
            row.onValueChanged.Add(on =>
            {
                // A row that is switched off notifies too, but only the one switched on may start
                // its section.
                if (on) SwitchAniSection(Array.IndexOf(sections, section));
            });
        });
        if (sections.Length > 0) SwitchAniSection(0);
    }

    protected override void OnStart()
    {
        base.OnStart();
        playBtn.onClick.Add(Play);
        pauseBtn.onClick.Add(Pause);
        resetBtn.onClick.Add(Replay);
    }

    protected override void OnUpdate()
    {
        if (simpleAniSrc == null) return;
        timeSlider.Value = simpleAniSrc.Progress;
        var body = simpleAniSrc.aniBody;
        if (body == null) return;
        (playBtn.Owner.Active, pauseBtn.Owner.Active) = (!body.isPlaying, body.isPlaying);
        // What is over is played again by the reset button or by choosing a section.
        playBtn.Interactable = body.progress < 1;
    }

    public void SwitchAniSection(int num)
    {
        // A number outside the sections, such as the -1 of a failed IndexOf, is ignored.
        if (simpleAniSrc != null && num >= 0 && num < Sections.Length) simpleAniSrc.PlayFromStart(num);
    }

    private void Play()
    {
        if (simpleAniSrc != null) simpleAniSrc.ContinuePlay();
    }

    private void Pause()
    {
        if (simpleAniSrc != null) simpleAniSrc.Pause();
    }

    /// <summary>Plays the current section again, or all of it.</summary>
    private void Replay()
    {
        if (simpleAniSrc != null && simpleAniSrc.aniBody != null) simpleAniSrc.PlayFromStart(simpleAniSrc.aniBody.CurAniSectionNum);
    }
}

/// <summary>The cell of simple animations.</summary>
public sealed class QVSimpleAniUICell : ViewerCell;
