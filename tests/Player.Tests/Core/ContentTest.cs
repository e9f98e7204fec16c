/*
 * Sets up what a content test needs: a temporary folder, a FileServer that hands it out, and a
 * [BaseManager] object with settings, rendering, scenes and a ResManager below it. A test calls
 * Serve to write and pack a bundle, loads the returned address through Loader, and can read the
 * server's recorded calls in Asked.
 */
using Engine.Content;
using Engine.Files;
using Engine.Scenes;
using LocalServer;
using Player.Core;
using Player.Tests.Controllers;
using Player.Worlds;

namespace Player.Tests.Core;

/// <summary>A desktop with everything that loads content, and a server that hands out bundles written in the test.</summary>
public abstract class ContentTest : DesktopTest
{
    protected readonly string Folder = Directory.CreateTempSubdirectory().FullName;
    protected readonly FileServer Server;
    protected readonly CussesManager Scenes;
    protected readonly List<string> Told = [];
    protected readonly List<float> Progress = [];

    protected ContentTest()
    {
        Server = new FileServer(Folder) { Recording = true };
        Rig.Owner.KeepAcrossScenes();
        var root = new SceneObject("[BaseManager]");
        root.Add<SystemSetting>();
        root.Add<RenderManager>();
        Scenes = root.Add<CussesManager>(manager => manager.transitionScenePrefab = Store.Load<SceneObject>("templates/core/TransitionPortal"));
        new SceneObject("ResManager", root).Add<ResManager>();
        Until(() => SystemSetting.systemSettingLoaded);
        // Waits for the settings first, so that clearing removes whatever their loading entered
        // and a test starts without scene units.
        SystemSetting.Instance.cussSceneUnits.Clear();
        (Scenes.mainSceneUnit, Scenes.curSceneUnit) = (null, null);
    }

    protected static ResManager Loader => ResManager.Instance;

    /// <summary>
    /// A request without a Range header reads "GET all"; one for a part shows the range instead.
    /// </summary>
    protected IEnumerable<string> Asked => Server.Calls.Select(call => call.Method + " " + call.Headers.GetValueOrDefault("Range", "all"));

    /// <summary>Puts a bundle onto the server, made of a list and the files that it names.</summary>
    protected string Serve(string name, string list, params (string Path, string Text)[] files)
    {
        // Files from an earlier call with the same name stay in this folder and are packed again
        // unless they are overwritten.
        var source = Directory.CreateDirectory(Path.Combine(Folder, "source", $"{name}[cuss]")).FullName;
        File.WriteAllText(Path.Combine(source, "bundle.xml"), $"<Bundle>{list}</Bundle>");
        foreach (var (path, text) in files) Disk.Write(Path.Combine(source, path), text);
        Packer.Pack(source, Folder);
        return $"{Server.Root}{name}[cuss]";
    }

    protected string FileOf(string name) => Path.Combine(Folder, $"{name}[cuss]", "Windows", $"{name}.cuss");

    public override void Dispose()
    {
        // The desktop goes before the server it may still be loading from, and the folder goes
        // last because the server reads it.
        base.Dispose();
        Server.Dispose();
        Directory.Delete(Folder, true);
    }
}
