using System.Numerics;
using Engine.Animation;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Tests.Controllers;

public class ActorTests : DesktopTest
{
    private sealed class Step : Component, IStep
    {
        public readonly List<string> Heard = [];
        public bool IsActive { get; set; } = true;
        public bool TrigerIsActive => IsActive;
        public void DriveStep() => Heard.Add("driven");
        public void ShowUnactiveError() => Heard.Add("not yet");
    }

    private readonly List<string> heard = [];
    private readonly Step step = new SceneObject("step").Add<Step>();

    private void Listen(StepActor actor)
    {
        actor.clickEvent.Add(() => heard.Add("click"));
        actor.SetTargetStep(step.Owner);
    }

    [Fact]
    public void AClickDrivesTheStepWhenItIsItsTurn()
    {
        var actor = Cube().Add<GeneralEventActor>();
        Listen(actor);
        actor.enterEvent.Add(() => heard.Add("enter"));
        Click(0, 0);
        step.IsActive = false;
        // The second half of a double click is no mistake.
        Click(0, 0);
        Seconds(0.5);
        Click(0, 0);
        actor.AutoExecute(null);
        Assert.Equal(["enter", "click"], heard);
        Assert.Equal(["driven", "not yet"], step.Heard);
    }

    [Fact]
    public void WhatIsShownLaterWaitsForItsTurnToo()
    {
        var cube = Cube();
        cube.Active = false;
        var actor = cube.Add<GeneralEventActor>();
        actor.SetColliderActive(false);
        cube.Active = true;
        Assert.False(actor.IsActive());
        actor.SetColliderActive(true);
        Assert.True(actor.IsActive());
    }

    [Fact]
    public void AResourceOpensWhenTheViewHasArrivedAndTellsWhenItCloses()
    {
        var cube = Cube();
        new SceneObject("view", cube) { LocalPosition = new(0, 0, -1) }.Add<Camera>();
        var actor = cube.Add<GeneralSourceActor>(source => (source.srcUrl, source.urlPrefix, source.srcName) = ("pump[struct]", "http://x/course", "泵"));
        Listen(actor);
        actor.closeSourceEvent.Add(() => heard.Add("closed"));
        Action? close = null;
        CtrllerManager.instance!.LoadSourceActionByUrlName = (url, name, _, _, exit) => { heard.Add($"{url} {name}"); close = exit; };
        Assert.False(actor.triggerCam!.Enabled);
        Click(0, 0);
        Assert.Empty(heard);
        Seconds(1);
        Assert.Equal(["click", "http://x/course/pump[struct] 泵"], heard);
        Assert.Equal(["driven"], step.Heard);
        close!();
        Assert.Equal("closed", heard[^1]);
    }

    [Fact]
    public void EachHighlightLastsItsOwnTime()
    {
        var actor = Cube().Add<GeneralEventActor>();
        actor.ShowHighlight(1, 3);
        Seconds(0.8);
        actor.ShowHighlight(1, 2);
        Seconds(0.8);
        Assert.True(actor.highlighter!.Enabled);
        Seconds(0.3);
        Assert.False(actor.highlighter.Enabled);
    }

    private sealed class Resource : Component, IQVSrcCellInfo
    {
        public string Url = "";
        public string GetSrcUrl() => Url;
    }

    [Theory]
    [InlineData("http://x/a/Pump[iani]/Windows/Pump.iani", "http://x/a/Pump[iani]/film.mp4")]
    [InlineData("http://x/a/Pump.iani", "http://x/a/film.mp4")]
    [InlineData("http://x/a/Pump[iani]", "http://x/a/Pump[iani]/film.mp4")]
    public void AVideoLiesBesideItsResource(string resource, string film)
    {
        var root = new SceneObject("resource");
        root.Add<Resource>().Url = resource;
        var actor = Cube(parent: root).Add<GeneralExtVideoActor>(video => video.extVideo = new() { absoluteUrl = "D:\\work\\film.mp4", mediaName = "影片" });
        Frames();
        ExtMedia? opened = null;
        CtrllerManager.instance!.LoadExtSourceAction = (media, _) => opened = media;
        actor.Load();
        Assert.Equal(film, ((ExtVideo)opened!).absoluteUrl);
    }

    private string Walk(int count, bool loop, int start, params object?[] switches)
    {
        heard.Clear();
        var switcher = new SceneObject("switch").Add<GeneralStatusSwitcher>(s =>
        {
            (s.loop, s.curStatusNum) = (loop, start);
            s.eventStatuses = [.. Enumerable.Range(0, count).Select(i => new EventStatus { statusID = $"s{i}" })];
        });
        for (var i = 0; i < count; i++)
        {
            var number = i;
            switcher.eventStatuses![i].enterStatusEvent.Add(() => heard.Add($"+{number}"));
            switcher.eventStatuses[i].exitStatusEvent.Add(() => heard.Add($"-{number}"));
        }
        Frames();
        foreach (var to in switches)
            switch (to)
            {
                case int number: switcher.SwitchStatus(number); break;
                case string id: switcher.SwitchStatus(id); break;
                default: switcher.SwitchStatus(); break;
            }
        return $"{string.Join("", heard)} at {switcher.curStatusNum}";
    }

    [Fact]
    public void AnObjectWalksThroughItsStates()
    {
        Assert.Equal("+0-0+1-1+2-2 at 3", Walk(3, false, -1, null, null, null, null));
        Assert.Equal("+0-0+1-1+2-2-2 at 3", Walk(3, false, -1, null, null, null, null, 1));
        Assert.Equal("+0-0+1-1 at 1", Walk(2, false, -1, null, null, null));
        Assert.Equal("+0-0+0 at 0", Walk(1, true, -1, null, null));
        Assert.Equal("-2+0-0+3-3+1 at 1", Walk(4, true, 2, 0, 7, "s1", "gone"));
    }

    [Fact]
    public void OnePictureChangesItsColourAndNotAllOfItsMaterial()
    {
        var shared = new Material { Color = Color.White };
        var (changed, other) = (new SceneObject("a").Add<Image>(), new SceneObject("b").Add<Image>());
        changed.Material = other.Material = shared;
        changed.Owner.Add<GeneralColorChangerForUIImage>(changer => changer.targetColor = Color.Black).SetColor();
        Assert.Equal((Color.Black, Color.White), (changed.Material.Color, other.Material.Color));
    }

    [Fact]
    public void AResponseShowsPlaysAndEnds()
    {
        var (shown, hidden) = (new SceneObject("shown") { Active = false }, new SceneObject("hidden"));
        var player = new SceneObject("player").Add<TimelinePlayer>();
        var group = new SceneObject("group").Add<GeneralActorBehaviourGroup>(g =>
        {
            (g.willShowTransforms, g.willHideTransforms) = ([shown, hidden, null], [hidden]);
            g.timelineUnits = [new() { playableDirector = player, stopTime = 1 }, new() { startTime = 1, stopTime = 3 }];
        });
        group.eventAfterBehaviour.Add(() => heard.Add("after"));
        Frames();
        group.Execute();
        Assert.Equal((true, false, 2f), (shown.Active, hidden.Active, group.behaviourTime));
        Seconds(1.9);
        Assert.False(group.HaveFinished);
        Seconds(0.2);
        Assert.True(group.HaveFinished && heard.Count == 1 && !player.IsPlaying);
    }

    [Fact]
    public void ListsOfResponsesKeepTheirPlacesWhenStartedTwice()
    {
        var groups = new SceneObject("list").Add<GeneralDelayBehaviourGroups>(g => g.behaviourUnits = [new() { behaviourTime = 0.2f }, new() { behaviourTime = 0 }]);
        for (var i = 0; i < 2; i++)
        {
            var number = i;
            groups.behaviourUnits[i].eventTrigger.Add(() => heard.Add($"{number}"));
        }
        groups.eventAfterBehaviour.Add(() => heard.Add("end"));
        groups.Execute();
        Seconds(0.1);
        groups.Execute();
        Seconds(0.5);
        Assert.Equal(["0", "0", "1", "end", "1", "end"], heard);
    }

    [Fact]
    public void ADoubleClickOnAPortalBringsTheLearnerThere()
    {
        var portal = Cube(0.3f);
        portal.Add<PortalPoint>();
        Click(150, 0);
        Click(150, 0);
        Seconds(0.7);
        Assert.True(Vector3.Distance(new(0.3f, 1.5f, 0), Pivot.Position) < 0.01f, $"{Pivot.Position}");
    }

    [Fact]
    public void ACopyOfAClosedThingCanBeOpened()
    {
        var thing = Cube().Add<Actor>();
        thing.SetColliderActive(false);
        var copy = thing.Owner.Copy().Get<Actor>()!;
        Assert.False(copy.IsActive());
        copy.SetColliderActive(true);
        Assert.Equal((false, true), (thing.IsActive(), copy.IsActive()));
    }
}
