/*
 * Checks which clip SoundManager plays, for how long, and who may interrupt it. Button clicks and
 * the signals for right and wrong share interactiveAudioSource, so the tests read its clip to see
 * which one won; speech runs on generalSpeaker. The switches of SoundManager are static, and
 * Dispose turns them on again for the next test.
 */
using Engine.Audio;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.Judging;

namespace Player.Tests.Core;

public class SoundTests : PlayerTest
{
    /// <summary>
    /// 24000 samples at 48000 a second last half a second, long enough to be still playing when a
    /// test looks. The names tell them apart.
    /// </summary>
    private static readonly AudioClip Click = new("click", new float[24000], 1, 48000), Own = new("own", new float[24000], 1, 48000),
        Right = new("right", new float[24000], 1, 48000), Wrong = new("wrong", new float[24000], 1, 48000);

    public override void Dispose()
    {
        base.Dispose();
        SoundManager.SwitchAllOn();
    }

    /// <summary>
    /// The switch silences the shared click but not a button's own sound; a button that can't be
    /// used stays silent either way.
    /// </summary>
    [Theory]
    [InlineData(true, false, true, "click")]
    [InlineData(false, false, true, null)]
    [InlineData(false, true, true, "own")]
    [InlineData(true, true, false, null)]
    public void ClickedButtonsAreHeard(bool switchedOn, bool hasOwnSound, bool interactable, string? heard)
    {
        var button = Store.Create("Button")!;
        SoundManager.interSoundIsOn = switchedOn;
        // The list of buttons holds a null on purpose: an empty place must not stop the others
        // from being set up.
        var sounds = new SceneObject("Sounds").Add<SoundManager>(made => (made.btnsTransRoot, made.interactiveAudioClip) = ([button, null], Click));
        var sound = button.Get<ButtonSound>()!;
        if (hasOwnSound) sound.soundAudioClip = Own;
        button.Get<Button>()!.Interactable = interactable;
        button.Get<Button>()!.OnPointerClick(new());
        Assert.Equal((heard, heard is not null), (sounds.interactiveAudioSource!.Clip?.Name, sounds.interactiveAudioSource.IsPlaying));
    }

    [Fact]
    public void AClickIsHeardThoughItClosesItsWindowAndDrownsNoSignal()
    {
        var sounds = new SceneObject("Sounds").Add<SoundManager>(made => (made.interactiveAudioClip, made.simpleErrorAudioClip, made.simpleSuccessAudioClip) = (Click, Wrong, Right));
        string? Heard() => sounds.interactiveAudioSource!.IsPlaying ? sounds.interactiveAudioSource.Clip!.Name : null;
        void Press(Action does)
        {
            // Otherwise the clip of the press before could still be playing and be taken for this
            // one.
            sounds.interactiveAudioSource!.Stop();
            // Made after the sounds: so are most buttons of the main scene.
            var button = Store.Create("Button")!.Get<Button>()!;
            button.onClick.Add(does);
            button.OnPointerClick(new());
        }
        // The button destroys itself during its click. The sound is heard all the same, as its
        // source sits on the Sounds object.
        Press(() => World.First<Button>()!.Owner.Destroy());
        Assert.Equal("click", Heard());
        // Finishing a run gives the signal for success, which the click of the same press must not
        // replace.
        Press(() => new Run().Finish(new()));
        Assert.Equal("right", Heard());
        Press(() =>
        {
            // Of two signals in one press the mistake stays, though the other comes later.
            SoundManager.TellMistake();
            SoundManager.TellDone();
        });
        Assert.Equal("wrong", Heard());
    }

    [Fact]
    public void ASpeakerWithoutSoundsBringsItsOwn()
    {
        // No SoundManager exists here, so the speaker puts one onto its own object, where the next
        // lines find it.
        var speaker = new SceneObject("Speaker").Add<GeneralSpeaker>(made => made.audioClip = Own);
        speaker.PlayAudioClip();
        var source = speaker.Owner.Get<SoundManager>()!.generalSpeaker!;
        Assert.True(source.IsPlaying);
        speaker.Stop();
        // Stopping also takes the clip out of the source.
        Assert.Equal((false, null), (source.IsPlaying, source.Clip));
    }

    [Fact]
    public void WhatALessonSpeaksEndsWithIt()
    {
        var source = new SceneObject("Sounds").Add<SoundManager>().generalSpeaker!;
        var lessons = Array.ConvertAll([Own, new("other", new float[48000], 1, 48000)], static clip => new SceneObject("Lesson").Add<GeneralSpeaker>(speaker => speaker.audioClip = clip));
        lessons[0].PlayAudioClip();
        // This lesson never spoke, so its end must not silence the one that does.
        lessons[1].Owner.Destroy();
        Frames();
        Assert.True(source.IsPlaying);
        lessons[0].Owner.Destroy();
        Frames();
        Assert.False(source.IsPlaying);
    }

    [Fact]
    public void WhoeverStoresVoicesCanTellThatItFailed()
    {
        var sounds = new SceneObject("Sounds").Add<SoundManager>();
        var told = new List<string>();
        // Stands in for the upload and refuses at once, through the callback that the start of the
        // upload has to set beforehand.
        sounds.fwvManagerUploadAudioClipToServerAction = clip => sounds.onUploadAudioClipDataToServerFailed!($"{clip.Name} refused");
        sounds.StartUploadAudioClipDataToServer(Own, null, told.Add, told.Add);
        // Both callbacks write into the same list, so a single entry shows that just one of them
        // was called.
        Assert.Equal(["own refused"], told);
    }
}
