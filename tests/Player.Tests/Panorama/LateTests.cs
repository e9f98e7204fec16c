using System.Collections.Concurrent;
using Engine.Files;
using LocalServer;
using Player.Panorama;

namespace Player.Tests.Panorama;

/// <summary>What a server sends only when the learner has gone on.</summary>
public sealed class LateTests : TourTest
{
    private readonly FileServer server;

    /// <summary>Files that are kept back until they are let go.</summary>
    private readonly ConcurrentDictionary<string, TaskCompletionSource> held = new();

    public LateTests()
    {
        Disk.Write(Path.Combine(Place, "x"), "");
        server = new(Place)
        {
            Between = async (context, answer) =>
            {
                if (held.TryGetValue(Path.GetFileName(context.Request.Path.Value!), out var gate)) await gate.Task;
                await answer(context);
            },
        };
    }

    public override void Dispose()
    {
        foreach (var gate in held.Values) gate.TrySetResult();
        base.Dispose();
        server.Dispose();
    }

    private void Hold(params string[] files)
    {
        foreach (var file in files) held[file] = new();
    }

    private void LetGo(string file)
    {
        held[file].SetResult();
        held.Remove(file, out _);
    }

    private void EnterServed(string json, params string[] pictures)
    {
        Tour("a", json, pictures);
        Hub.OpenSrcCell(Entry($"""<src name="a" url="{server.Root}a.pano"/>"""));
        Until(() => Player.curPanoSrc is not null);
        Seconds(0.6);
    }

    private static PanoNode Node(string id) => PanoUtility.GetNode(null, id)!;

    private static void GoTo(string id)
    {
        Player.InitializePanoNode(Node(id));
        Seconds(0.5);
    }

    [Fact]
    public void APictureIsLoadedOnceAndSeenOnlyWhereItBelongs()
    {
        Hold("a.png", "c.png");
        server.Recording = true;
        EnterServed("{ 'panoGroups': [ { 'panoNodes': [ { 'id': 'a', 'url': 'a.png', 'thumbnail': 'a.png' }, { 'id': 'b', 'url': 'b.png' }, { 'id': 'c', 'url': 'c.png' } ] } ] }", "a.png", "b.png", "c.png");
        Assert.False(IsSeen);
        // Left while it loads, come back to, and left again.
        foreach (var id in (string[])["c", "b", "c", "b"]) GoTo(id);
        Until(() => IsSeen);
        LetGo("a.png");
        LetGo("c.png");
        Until(() => Node("a").imagePanoNodeTexture2D is not null && Node("c").imagePanoNodeTexture2D is not null);
        Assert.Same(Node("b").imagePanoNodeTexture2D, Player.panoImageRenderer.targetRenderer!.Material.MainTexture);
        foreach (var id in (string[])["c", "a"])
        {
            GoTo(id);
            Until(() => IsSeen);
            Assert.Same(Node(id).imagePanoNodeTexture2D, Player.panoImageRenderer.targetRenderer.Material.MainTexture);
        }
        Assert.Single(server.Calls, call => call.Path.EndsWith("a.png"));
        Assert.Same(Node("a").thumbnailImage!.Texture!, Player.panoSourceMainViewer!.Owner.GetAllBelow<PanoNodeItem>()[0].thumbnail.Texture);
    }

    [Fact]
    public void ASoundThatComesLateIsNotHeardElsewhere()
    {
        foreach (var name in (string[])["a", "b", "tour"]) Disk.Write(Path.Combine(Place, "a_PanoSrc", name + ".wav"), File.ReadAllBytes(Path.Combine(AppContext.BaseDirectory, "resources/sounds/click.wav")));
        Hold("a.wav", "tour.wav");
        EnterServed("{ 'bgAudioUrl': 'tour.wav', 'panoGroups': [ { 'bgAudioUrl': 'b.wav', 'panoNodes': [ { 'id': 'a', 'url': 'a.png', 'bgAudioUrl': 'a.wav' }, { 'id': 'b', 'url': 'b.png' } ] } ] }", "a.png", "b.png");
        GoTo("b");
        // The tour's own sound comes with the first picture.
        Until(() => IsSeen && Player.subBGAudioSource.IsPlaying);
        LetGo("a.wav");
        Player.HidePanoSrc();
        LetGo("tour.wav");
        Until(() => Player.srcBGAudioSource.Clip is not null);
        Assert.Equal(("b", false, false), (Player.subBGAudioSource.Clip!.Name, Player.subBGAudioSource.IsPlaying, Player.srcBGAudioSource.IsPlaying));
        Player.ShowPanoSrc();
        Assert.True(Player.subBGAudioSource.IsPlaying && Player.srcBGAudioSource.IsPlaying);

        // The first press plays what the button stands for, the next ones hold it and let it go on.
        Player.BgAudioToggleClick(false);
        Player.BgAudioToggleClick(true);
        Player.PlaySubBgAudio("a.wav");
        Until(() => Player.subBGAudioSource is { IsPlaying: true, Clip.Name: "a" });
        Player.PlaySubBgAudio("a.wav");
        Assert.False(Player.subBGAudioSource.IsPlaying);
        Player.PlaySubBgAudio("a.wav");
        Assert.True(Player.subBGAudioSource.IsPlaying);
    }

    [Fact]
    public void WhatPlayedElsewhereDoesNotGoOnWithTheTour()
    {
        Disk.Write(Path.Combine(Place, "a_PanoSrc", "a.wav"), File.ReadAllBytes(Path.Combine(AppContext.BaseDirectory, "resources/sounds/click.wav")));
        const string tour = "{ 'panoGroups': [ { 'panoNodes': [ { 'id': 'a', 'url': 'a.png', 'bgAudioUrl': 'a.wav' }, { 'id': 'b', 'url': 'b.png' } ] } ] }";
        EnterServed(tour, "a.png", "b.png");
        Until(() => Player.subBGAudioSource.IsPlaying);
        Cover();
        Assert.True(Player.subBGAudioSource.IsPlaying);
        GoTo("b");
        Cover();
        Assert.False(Player.subBGAudioSource.IsPlaying);

        static void Cover()
        {
            Player.HidePanoSrc();
            Player.ShowPanoSrc();
        }
    }

    /// <summary>Whoever opens a tour sees what he saw until there is a picture, and its windows come once.</summary>
    [Fact]
    public void WhatStoodBeforeStaysUntilTheFirstPictureHasCome()
    {
        Hold("a.png");
        var stand = Head.Owner.Parent!.Position;
        EnterServed("{ 'panoGroups': [ { 'panoNodes': [ { 'id': 'a', 'url': 'a.png' } ] } ] }", "a.png");
        Assert.Equal((stand, false, false), (Head.Owner.Parent.Position, Player.panoSourceMainViewer!.controls.IsOpen, Head.LockTranslating));
        LetGo("a.png");
        Until(() => IsSeen);
        Assert.True(Head.LockTranslating && Player.panoSourceMainViewer.controls.IsOpen && Head.Owner.Parent.Position != stand);
    }

    [Fact]
    public void OnlyTheLastModelAskedForComes()
    {
        foreach (var name in (string[])["one", "two"])
        {
            Disk.Write(Path.Combine(Place, "source", name + "[cab]", "bundle.xml"), "<Bundle> <Asset path=\"a.xml\" /> </Bundle>");
            Disk.Write(Path.Combine(Place, "source", name + "[cab]", "a.xml"), $"<Object name=\"{name}\"> <MeshRenderer mesh=\"box 20 5 5\" /> </Object>");
            Engine.Content.Packer.Pack(Path.Combine(Place, "source", name + "[cab]"), Place);
        }
        Hold("one.cab");
        EnterServed("{ 'panoGroups': [ { 'panoNodes': [ { 'id': 'a', 'url': 'a.png', 'viewRotOffsetY': 0, 'viewrotOffsetX': 0 }, { 'id': 'b', 'url': 'b.png' } ] } ] }", "a.png", "b.png");
        Until(() => IsSeen);
        Player.ShowABModelInFront(server.Root + "one[cab]");
        Seconds(0.2);
        Player.ShowABModelInFront(server.Root + "two[cab]|x");
        Until(() => Player.curABModelObj != null);
        LetGo("one.cab");
        Seconds(0.5);
        var model = Player.curABModelObj!;
        Assert.Equal(("two", 1), (model.Name.Split('(')[0], Player.panoExtABModelContainer.ChildCount));
        // Fifteen metres off, and as large as fits into ten.
        Assert.Equal((15, 0.5f), (MathF.Round((model.Position - Player.avatarTran!.Position).Length()), MathF.Round(model.LocalScale.X, 2)));
        Assert.True(Player.abModelViewer!.IsOpen);

        GoTo("b");
        Assert.True(model == null && !Player.abModelViewer.IsOpen);
        Assert.Empty(Errors);
    }
}
