using Engine.Content;
using Engine.Scenes;

namespace Player.Core;

/// <summary>The two scenes of the program itself: signing in, and working with courses.</summary>
public static class BuiltInScenes
{
    private static readonly string[] Files = ["scenes/Start.xml", "scenes/Main.xml"];

    /// <summary>Opens the start scene (0) or the main scene (1). What survives stays.</summary>
    public static SceneLoad Load(int index) => SceneLoad.Start(Store.Source, Files[index]);

    /// <summary>Back to a start scene that is as fresh as after starting the program.</summary>
    public static SceneLoad StartAgain()
    {
        // They stay until the new scene takes their place, so that nobody misses them meanwhile.
        foreach (var root in World.Roots)
            if (root.Name is "[BaseManager]" or "AlwaysExist") root.KeepAcrossScenes(false);
        return Load(0);
    }
}
