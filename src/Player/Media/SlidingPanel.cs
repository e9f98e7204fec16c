/*
 * Slides a panel open or shut by tweening its width. OnWake notes the authored width as the open
 * one, and folds the panel at once if Shown was set to false before. From then on the Shown setter
 * runs the tween.
 */
using Engine.Animation.Tweens;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Media;

/// <summary>A panel at the side of a row that slides in and out; its neighbours take its room.</summary>
public class SlidingPanel : Component
{
    private const float SlideTime = 0.3f;

    private float width;
    private bool shown = true;
    private Tween? slide;

    /// <summary>Shows whether it is open.</summary>
    [Authored] public Button? Opener { get; set; }

    [Authored]
    public bool Shown
    {
        get => shown;
        set
        {
            if (shown == value) return;
            shown = value;
            if (!Awake) return;
            if (Opener != null) Opener.On = value;
            if (slide is not null) slide.Stop();
            Owner.Active = true;
            var rect = Owner.Get<Rect>()!;
            // Starts from the present width, so a slide turned round halfway goes on from there.
            // Shown is read only at the end: a closing panel stays active until its width is 0.
            slide = Tween.Number(Owner, rect.Width, value ? width : 0, SlideTime, to => rect.Width = to).Then(() => Owner.Active = shown);
        }
    }

    private bool Awake => width > 0;

    protected override void OnStart()
    {
        if (Opener != null) Opener.On = shown;
    }

    protected override void OnWake()
    {
        var rect = Owner.Get<Rect>()!;
        width = rect.Width;
        if (shown) return;
        rect.Width = 0;
        Owner.Active = false;
    }
}
