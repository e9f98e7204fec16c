using Engine.Content;
using Engine.Hosting;
using Engine.Rendering;
using Engine.Scenes;
using Engine.Tests.Content;
using Folders = Engine.Files.Folders;

namespace Engine.Tests.Hosting;

public class RehearsalTests : EngineTest
{
    private readonly ContentFolder folder = new();
    private readonly Window window = Window.Open("test", 640, 360, isHidden: true);

    protected override AppOptions Options => new() { DrivenClock = true, Window = window };

    public override void Dispose()
    {
        base.Dispose();
        window.Dispose();
        folder.Dispose();
    }

    [Fact]
    public void WhatLessonsAreMadeOfNeedsNoOtherPrograms()
    {
        App.Stop();
        App.Start(Options);
        Rehearsal.Show();
        foreach (var shown in World.Roots.ToArray()) shown.Destroy();
        Frames();
        var known = ShaderProgram.Count;
        var source = folder.Source(("a.xml", """
            <Scene>
              <Object name="Camera" tag="MainCamera" at="0 1 -2" turn="20 0 0"> <Camera /> </Object>
              <Object name="Sun" turn="46 -36 0"> <Light /> </Object>
              <Object name="Table"> <MeshRenderer mesh="box 3 0.1 1" material="wood" /> </Object>
              <Object name="Steel" at="-1 0.2 0"> <MeshRenderer mesh="sphere 0.2" material="steel" /> </Object>
              <Object name="Lamp" at="-0.5 0.2 0"> <MeshRenderer mesh="sphere 0.2" material="glow" /> </Object>
              <Object name="Glass" at="0 0.2 0"> <MeshRenderer mesh="cylinder 0.1 0.2" material="glass" /> </Object>
              <Object name="Liquid" at="0.5 0.2 0"> <MeshRenderer mesh="cylinder 0.1 0.2" material="liquid-pink" /> </Object>
              <Object name="Lines" at="1 0.2 0"> <MeshRenderer mesh="box 0.2" material="paint-white" /> <Outline /> </Object>
            </Scene>
            """));
        SceneLoad.Place(SceneFile.Read(new FolderSource(source.Name) { Next = Store.Source }, "a.xml")!);
        var person = new SceneObject("Person");
        person.Add<SkinnedMeshRenderer>(shown => (shown.Mesh, shown.Bones) = (Rehearsal.Skin(), [person]));
        Frames(120);
        Assert.True(Graphics.IsFinished);
        Assert.Equal(known, ShaderProgram.Count);
    }

    /// <summary>The machine is switched off meanwhile, or the driver ends each of them.</summary>
    [Fact]
    public void OneThatWasCutOffIsBegunOnceMore()
    {
        var mark = Path.Combine(Folders.Persistent, "cache", "Rehearsed");
        Assert.Equal([true, true, false, true], from driver in (string[])["old", "old", "old", "new"] select Rehearsal.IsDue(mark, driver));
    }
}
