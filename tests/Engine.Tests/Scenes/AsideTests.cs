/*
 * Tests the difference between putting an object aside and switching it off. A hall with one part
 * below it is set aside while sound, tween and routines run, and later brought back. The times are
 * chosen so that a wait of 2 seconds ends only if the 10 seconds aside were not counted.
 */
using Engine.Animation.Tweens;
using Engine.Audio;
using Engine.Scenes;

namespace Engine.Tests.Scenes;

/// <summary>What is put aside is held as it is, and goes on when it is back; what is switched off has ended.</summary>
public sealed class AsideTests : EngineTest
{
    private sealed class Part : Component
    {
        public int Updates;

        protected internal override void OnUpdate() => Updates++;
    }

    private readonly SceneObject hall = new("Hall");
    private readonly Part part;
    private readonly List<string> notes = [];

    public AsideTests() => part = new SceneObject("Part", hall).Add<Part>();

    private IEnumerator<IWait?> Sequence(string name)
    {
        yield return Wait.Seconds(2);
        notes.Add(name);
    }

    [Fact]
    public void ItGoesOnWhereItWas()
    {
        // The clip lasts 4 seconds, so it cannot have ended by itself when it is checked after the
        // return.
        var bell = part.Owner.Add<AudioSource>(source => source.Clip = new AudioClip("bell", new float[48000 * 4], 1, 48000));
        Frames();
        bell.Play();
        part.StartRoutine(Sequence("own"));
        // Another component runs the steps, and stays.
        new SceneObject("Host").Add<Part>().StartRoutine(Hosted());
        Tween.Position(part.Owner, new(4, 0, 0), 2);
        Seconds(1);
        var (place, updates, heard) = (part.Owner.Position, part.Updates, bell.Time);

        hall.Aside = true;
        Assert.False(part.Owner.ActiveInHierarchy);
        part.StartRoutine(Sequence("begun meanwhile"));
        Seconds(10);
        Assert.Equal((place, updates), (part.Owner.Position, part.Updates));
        Assert.Empty(notes);

        hall.Aside = false;
        Assert.True(bell.IsPlaying);
        Assert.InRange(bell.Time, heard - 0.1f, heard + 0.1f);
        // One second passed before and 0.9 now, which is short of 2; the next 0.2 goes past it.
        // The routine begun while aside starts counting at the return and needs another second.
        Seconds(0.9);
        Assert.Empty(notes);
        Seconds(0.2);
        // Sorting and reversing makes the check independent of which routine finished first.
        Assert.Equal(["own", "hosted"], notes.Order().Reverse());
        Assert.Equal(4, part.Owner.Position.X);
        Seconds(1);
        Assert.Contains("begun meanwhile", notes);

        IEnumerator<IWait?> Hosted()
        {
            // The host stays active, so it is the part handed to the wait that holds this routine
            // up.
            yield return Wait.Seconds(2, part);
            notes.Add("hosted");
        }
    }

    [Fact]
    public void ItsOwnSwitchStaysWhatTheAuthorMadeIt()
    {
        part.StartRoutine(Sequence("off"));
        part.Owner.Active = false;
        part.Owner.Active = true;
        hall.Aside = true;
        hall.Active = false;
        hall.Aside = false;
        Assert.False(hall.ActiveInHierarchy);
        hall.Active = true;
        // Switching the part off ended its routine for good, so even 3 seconds after the return of
        // the hall nothing is noted.
        Seconds(3);
        Assert.Empty(notes);
    }
}
