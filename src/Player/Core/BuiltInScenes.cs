using Engine.Content;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>The two scenes of the program itself: signing in, and working with courses.</summary>
public static class BuiltInScenes
{
    private const string Start = "scenes/Start.xml", Main = "scenes/Main.xml";

    // What hangs from them stays, whatever scene is open.
    private const string Managers = "[BaseManager]", Windows = "AlwaysExist";

    /// <summary>So long the home screen has a new main scene for itself; then what stands around the learner is asked for.</summary>
    public const int FramesForHome = 2;

    /// <summary>Opens the start scene (0) or the main scene (1). What survives stays.</summary>
    public static SceneLoad Load(int index)
    {
        if (index == 1) MakeRoots();
        Consent.Current.Rests = index == 0;
        return SceneLoad.Start(Store.Source, PathOf(index));
    }

    public static string PathOf(int index) => index == 1 ? Main : Start;

    /// <summary>Puts the main scene around whatever is there; no start scene has to come before.</summary>
    /// <returns>What it consists of: destroying it all leaves the main scene.</returns>
    public static SceneObject[] AddMain()
    {
        MakeRoots();
        return SceneLoad.Add(Store.Source, Main);
    }

    /// <summary>Back to a start scene that is as fresh as after starting the program.</summary>
    public static SceneLoad StartAgain()
    {
        if (World.Latest<ResManager>() is var loader && loader != null) loader.LetNoSceneArrive();
        // Whoever signs in next finds what he would find on a machine of his own.
        SoundManager.SwitchAllOn();
        FileWindow.ForgetFolder();
        // The file that the program was opened with was for the one before: else no home screen comes, and no test is asked about.
        Launch.Current.IsBoundLocally = false;
        foreach (var asked in World.All<FileWindow>(inactiveToo: true)) asked.Cancel();
        // Why somebody is led back here is often told in the same moment, such as that the course he has opened is damaged.
        if (string.IsNullOrEmpty(Launch.Current.WordAtStart.Text)) Launch.Current.WordAtStart = TipsWinManager.Unread;
        // They stay until the new scene takes their place, so that nobody misses them meanwhile.
        foreach (var root in World.Roots)
            if (root.Name is Managers or Windows) root.KeepAcrossScenes(false);
        return Load(0);
    }

    private static void MakeRoots()
    {
        if (World.Find(Managers) == null) Store.Create("BaseManager")?.KeepAcrossScenes();
        if (World.Find(Windows) == null) Store.Create(Windows)?.KeepAcrossScenes();
    }
}
