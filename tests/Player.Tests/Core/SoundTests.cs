using Engine.Audio;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.Tests.Core;

public class SoundTests : PlayerTest
{
    private static readonly AudioClip Click = new("click", new float[24000], 1, 48000), Own = new("own", new float[24000], 1, 48000);

    public override void Dispose()
    {
        base.Dispose();
        SoundManager.interSoundIsOn = SoundManager.tipSoundIsOn = true;
    }

    [Theory]
    [InlineData(true, false, true, "click")]
    [InlineData(false, false, true, null)]
    [InlineData(false, true, true, "own")]
    [InlineData(true, true, false, null)]
    public void ClickedButtonsAreHeard(bool switchedOn, bool hasOwnSound, bool interactable, string? heard)
    {
        var button = Store.Create("Button")!;
        SoundManager.interSoundIsOn = switchedOn;
        var sounds = new SceneObject("Sounds").Add<SoundManager>(made => (made.btnsTransRoot, made.interactiveAudioClip) = ([button, null], Click));
        var sound = button.Get<ButtonSound>()!;
        if (hasOwnSound) sound.soundAudioClip = Own;
        button.Get<Button>()!.Interactable = interactable;
        sound.OnPointerClick(new());
        Assert.Equal((heard, heard is not null), (sounds.interactiveAudioSource!.Clip?.Name, sounds.interactiveAudioSource.IsPlaying));
    }

    [Fact]
    public void ASpeakerWithoutSoundsBringsItsOwn()
    {
        var speaker = new SceneObject("Speaker").Add<GeneralSpeaker>(made => made.audioClip = Own);
        speaker.PlayAudioClip();
        var source = speaker.Owner.Get<SoundManager>()!.generalSpeaker!;
        Assert.True(source.IsPlaying);
        speaker.Stop();
        Assert.Equal((false, null), (source.IsPlaying, source.Clip));
    }

    [Fact]
    public void WhoeverStoresVoicesCanTellThatItFailed()
    {
        var sounds = new SceneObject("Sounds").Add<SoundManager>();
        var told = new List<string>();
        sounds.fwvManagerUploadAudioClipToServerAction = clip => sounds.onUploadAudioClipDataToServerFailed!($"{clip.Name} refused");
        sounds.StartUploadAudioClipDataToServer(Own, null, told.Add, told.Add);
        Assert.Equal(["own refused"], told);
    }
}
