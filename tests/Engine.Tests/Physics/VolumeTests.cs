/*
 * Checks what trigger volumes report to listeners on both sides of an overlap. Volume builds a
 * trigger box with a Diary. Hand builds a MovingBody with a Diary, but its collider sits on a
 * child, so the volume hears of "finger" while the hand hears of "volume". Each test changes
 * something, lets Frames pass and compares the whole diary text, so a missing or additional event
 * fails it.
 */
using System.Numerics;
using Engine.Content.Shapes;
using Engine.Physics;
using Engine.Scenes;

namespace Engine.Tests.Physics;

public class VolumeTests : EngineTest
{
    private sealed class Diary : Component, IVolumeListener
    {
        public string Lines = "";
        public bool Fails;

        public void OnVolumeEnter(Collider other) => Write($"+{other.Owner.Name} ");
        public void OnVolumeStay(Collider other) => Write(".");
        public void OnVolumeExit(Collider other) => Write($"-{other.Owner.Name} ");

        /// <summary>
        /// The line is kept before the throw, so a failing diary still shows that it was called.
        /// </summary>
        private void Write(string line)
        {
            Lines += line;
            if (Fails) throw new InvalidOperationException("no more paper");
        }
    }

    private static (SceneObject Object, Diary Diary) Volume(string name = "volume", Vector3 at = default)
    {
        var volume = new SceneObject(name) { LocalPosition = at };
        volume.Add<BoxCollider>(c => c.IsTrigger = true);
        return (volume, volume.Add<Diary>());
    }

    private static (SceneObject Object, Diary Diary) Hand(Vector3 at)
    {
        var hand = new SceneObject("hand") { LocalPosition = at };
        hand.Add<MovingBody>();
        new SceneObject("finger", hand).Add<SphereCollider>(c => c.Radius = 0.1f);
        return (hand, hand.Add<Diary>());
    }

    [Fact]
    public void BothSidesAreToldOfEnteringStayingAndLeaving()
    {
        var (_, volume) = Volume();
        var (hand, own) = Hand(new(5, 0, 0));
        new SceneObject("wall").Add<BoxCollider>(); // neither moves nor watches
        Frames(2);
        // The box reaches 0.5 and the finger 0.1, so they touch below 0.6: 0.55 is inside and 0.65
        // outside. Three frames give one entry and two stays, as the frame of entering counts no
        // stay.
        hand.LocalPosition = new(0.55f, 0, 0);
        Frames(3);
        hand.LocalPosition = new(0.65f, 0, 0);
        Frames(2);
        Assert.Equal("+finger ..-finger ", volume.Lines);
        Assert.Equal("+volume ..-volume ", own.Lines);
    }

    /// <summary>
    /// The side that is hidden hears nothing of the end, so its text lacks the "-" entry, while the
    /// other side is told. Where both stay active, both are told.
    /// </summary>
    [Theory]
    [InlineData("hide the hand", "+finger -finger +finger ", "+volume +volume ")]
    [InlineData("hide the volume", "+finger +finger ", "+volume -volume +volume ")]
    [InlineData("destroy the finger", "+finger -finger ", "+volume -volume ")]
    [InlineData("switch the volume's collider off", "+finger -finger +finger ", "+volume -volume +volume ")]
    [InlineData("move the volume", "+finger -finger +finger ", "+volume -volume +volume ")]
    public void ItAlsoEndsWhenOneSideIsGone(string how, string ofVolume, string ofHand)
    {
        var (volume, diary) = Volume();
        var (hand, own) = Hand(default);
        Frames();
        void Do(bool back)
        {
            switch (how)
            {
                case "hide the hand": hand.Active = back; break;
                case "hide the volume": volume.Active = back; break;
                // What is destroyed cannot come back, so the second call does nothing and no
                // second entry is expected.
                case "destroy the finger": if (!back) hand.Child(0).Destroy(); break;
                case "move the volume": volume.LocalPosition = new(back ? 0 : 9, 0, 0); break;
                default: volume.Get<BoxCollider>()!.Enabled = back; break;
            }
        }
        Do(back: false);
        Frames();
        Do(back: true);
        Frames();
        Assert.Equal(ofVolume, diary.Lines);
        Assert.Equal(ofHand, own.Lines);
    }

    [Fact]
    public void AFailingListenerIsLoggedAndTheOthersAreTold()
    {
        var (_, volume) = Volume();
        volume.Fails = true;
        var (_, own) = Hand(default);
        Frames();
        Assert.Equal("+volume ", own.Lines);
        // One frame brings one call to the failing listener, hence a single error.
        Assert.Contains("no more paper", Assert.Single(Errors));
    }

    [Fact]
    public void WhatIsInsideAClosedMeshIsInTheVolume()
    {
        // The negative scale turns the mesh inside out, and what is inside must still be found.
        var room = new SceneObject("room") { LocalScale = new(-10, 10, 10) };
        room.Add<MeshCollider>(c => (c.Mesh, c.IsTrigger) = (Shape.Sphere(1), true));
        var diary = room.Add<Diary>();
        // (4, 4, 4) is 6.9 from the middle: within the box around the ball of radius 5, but
        // outside the ball. (1, 1, 1) is 1.7 away, far from the surface, so touching it cannot
        // explain the entry.
        var (hand, _) = Hand(new(4, 4, 4));
        Frames();
        Assert.Equal("", diary.Lines);
        hand.LocalPosition = new(1, 1, 1);
        Frames();
        Assert.Equal("+finger ", diary.Lines);
    }
}
