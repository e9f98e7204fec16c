/*
 * Shows what a step offers as a hint and keeps it in the mission's language. InitializeTrigger
 * binds the step; until then OnEnable, OnDisable and RefreshLanguage return without doing
 * anything. From then on the hint is a language view of the step's mission while it is enabled,
 * and RefreshLanguage exchanges text and clip. Whether the hint can speak is settled once, when
 * the step is bound.
 */
using Engine.Audio;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;

namespace Player.Missions;

/// <summary>The hint of a step: a text, a picture, a spoken clip, as the step has them.</summary>
public sealed class CommonStepHint : Component, ILangView
{
    [Part("Texts/Image")] public Image hintImage = null!;
    [Part("Texts/Text")] public Label hintText = null!;
    [Part("Sound")] public Toggle haveSoundToggle = null!;

    /// <summary>
    /// Stays null if the step had no clip when it was bound; RefreshLanguage then leaves sound
    /// alone, even if another language has a clip.
    /// </summary>
    private AudioSource? hintAudioSource;

    public CommonStepBase? targetStep { get; private set; }

    protected override void OnEnable()
    {
        if (targetStep == null) return;
        targetStep.MyCommonMissionSrc()?.RegisterLangView(this);
        RefreshLanguage();
    }

    protected override void OnDisable()
    {
        if (targetStep != null) targetStep.MyCommonMissionSrc()?.UnregisterLangView(this);
    }

    public void InitializeTrigger(CommonStepBase step)
    {
        targetStep = step;
        Owner.Get<Window>()!.Open();
        // A function and not a list: it is worked out at each call, so the actors of a question
        // panel that opens later are found too.
        Owner.Get<StandsBeside>()!.speaksOf = () => step != null ? [.. step.ToClick, .. OnPanels(step)] : [];
        // In space it hangs between the hand and what it tells of: only its buttons catch the hand's ray.
        if (InView.HangsInWorld(this)) Owner.Get<Box>()!.AcceptsPointers = false;
        // Has to precede the next line, which shows the sound switch by whether Speak made a
        // source.
        if (Clip() is { } clip) Speak(clip);
        haveSoundToggle.Owner.Active = hintAudioSource != null;
        hintText.Owner.Active = step.HasTips;
        hintImage.Owner.Active = step.tipsTexture is not null;
        if (step.tipsTexture is not null) hintImage.Texture = step.tipsTexture;
        // If the component was enabled before it had a step, OnEnable registered nothing, so it is
        // done here.
        step.MyCommonMissionSrc()?.RegisterLangView(this);
        RefreshLanguage();
    }

    public void RefreshLanguage()
    {
        if (targetStep == null) return;
        hintText.Text = targetStep.TipsText;
        CommonUiLang.ApplyChrome(this, targetStep.MyCommonMissionSrc(), hintText);
        // With the same clip nothing is touched, so a refresh does not cut off the speech.
        if (hintAudioSource == null || hintAudioSource.Clip == Clip()) return;
        // Read before Stop, which would make it false. A hint that was silent stays silent in the
        // new language.
        var playing = hintAudioSource.IsPlaying;
        hintAudioSource.Stop();
        hintAudioSource.Clip = Clip();
        if (playing && hintAudioSource.Clip is not null) hintAudioSource.Play();
    }

    public void HideHint() => Owner.Get<Window>()!.Close();

    /// <summary>A question that was answered for the learner may still float there.</summary>
    private static IEnumerable<Actor> OnPanels(CommonStepBase step) => step.MyCommonMissionSrc()?.stepsList.OfType<DialogStep>().SelectMany(static one => one.OnPanel) ?? [];

    private AudioClip? Clip() => CommonLang.Clip(targetStep, "tipsAudioClip", targetStep!.tipsAudioClip);

    private void Speak(AudioClip clip)
    {
        hintAudioSource = Owner.Add<AudioSource>(source => source.Clip = clip);
        // Set before the handler is added and without notice. The choice lives in SoundManager, so
        // the next hint starts with it.
        haveSoundToggle.SetIsOnWithoutNotify(SoundManager.hintSoundIsOn);
        haveSoundToggle.onValueChanged.Add(on =>
        {
            SoundManager.hintSoundIsOn = on;
            if (on) hintAudioSource.Play();
            else hintAudioSource.Stop();
        });
        if (SoundManager.hintSoundIsOn) hintAudioSource.Play();
    }
}
