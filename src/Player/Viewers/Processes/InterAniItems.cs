using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;

namespace Player.Viewers;

/// <summary>A group in the list of a process, with its parts below it.</summary>
public sealed class InterAniGroupItem : Component
{
    [Part] public Icon foldIcon = null!;
    [Part("GroupBtn/NumText")] public Label numText = null!;
    [Part("GroupBtn/NameText")] public Label nameText = null!;
    [Part] public Rows parts = null!;

    public void Show(InterAniPartGroupBody group, int number, InterAniPartBody? current)
    {
        (numText.Text, nameText.Text, foldIcon.Glyph) = (number.ToString(), Wording.Of(group.grpName), group.isFolding ? "unfold" : "fold");
        parts.Owner.Active = !group.isFolding;
        parts.Show([], (InterAniPartItem _, InterAniPartBody _) => { });
        parts.Show(group.interAnis, (InterAniPartItem row, InterAniPartBody part) => row.Show(part, $"{number}.{part.NumInGroup + 1}", part == current));
    }

    // The viewer stands outside the window, where clicks do not look for it.
    public void FoldOrUnfoldInterAniGroup(InterAniPartGroupBody group) => Owner.GetAbove<InterAniStepViewer>()!.FoldOrUnfoldInterAniGroup(group);
}

/// <summary>A part in the list: while it is the current one, with its media and how far it has come.</summary>
public sealed class InterAniPartItem : Component
{
    [Part] public Box line = null!;
    [Part] public Label numText = null!;
    [Part] public Label nameText = null!;
    [Part] public Button mediaBtn = null!;
    [Part("MediaBtn/Text")] public Label mediaCount = null!;
    [Part] public Rows media = null!;
    [Part] public Slider timeSlider = null!;

    private InterAniPartBody? shown;

    public void Show(InterAniPartBody part, string number, bool isCurrent)
    {
        shown = part;
        var filled = PartMedia.Filled(part.extMedias);
        (numText.Text, nameText.Text, mediaCount.Text) = (number, Wording.Of(part.aniName), filled.Count.ToString());
        line.Fill = Theme.ColorOf(isCurrent ? "selected" : "none");
        nameText.Color = Theme.ColorOf(isCurrent ? "accent" : "text1");
        numText.Color = Theme.ColorOf(isCurrent ? "accent" : "text3");
        mediaBtn.Owner.Active = isCurrent && filled.Count > 0;
        media.Owner.Active = mediaBtn.On = mediaBtn.Owner.Active && part.ShowsMedia;
        media.Show(filled, (Button button, ExtMediaContainer one) => PartMedia.ShowOn(button, one));
        timeSlider.Owner.Active = isCurrent;
        OnUpdate();
    }

    public void SwitchMedia(InterAniPartBody part) => Owner.GetAbove<InterAniStepViewer>()!.SwitchMedia(part);

    public void OpenMedia(ExtMediaContainer media) => Owner.GetAbove<InterAniStepViewer>()!.OpenMedia(media);

    // It only shows: a learner who moves it changes nothing.
    protected override void OnUpdate()
    {
        if (shown != null) timeSlider.SetValueWithoutNotify(shown.progress);
    }
}
