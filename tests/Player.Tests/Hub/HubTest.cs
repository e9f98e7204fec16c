using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.Hub;

namespace Player.Tests.Hub;

/// <summary>The main scene without servers, and small resources in the learner's folder.</summary>
public abstract class HubTest : PlayerTest
{
    protected HubTest()
    {
        Screen.Resize(1920, 1080);
        BuiltInScenes.AddMain();
        Frames(2);
    }

    protected static ActiveSrcListManager Hub => ActiveSrcListManager.Instance!;
    protected static string[] Open => [.. Hub.activeSrcCellList.Select(entry => entry.Name)];
    protected static string Tip => TipsWinManager.Instance!.tipsString;

    protected static QVSrcCell Entry(string xml) => CourseSrcUtility.MakeSrcCell(Xml.Parse(xml).DocumentElement!, "");

    /// <summary>A text of its own.</summary>
    protected static QVSrcCell Text(string name)
    {
        var file = Path.Combine(Folders.Persistent, name + ".txt");
        Disk.Write(file, "正文 " + name);
        return Entry($"""<src name="{name}" url="{file}"/>""");
    }

    /// <summary>A model or a scene as its author has it.</summary>
    protected static QVSrcCell Authored(string folder, string content, bool scene = false)
    {
        var place = Path.Combine(Folders.Persistent, "author", folder);
        Disk.Write(Path.Combine(place, "bundle.xml"), $"<Bundle> <{(scene ? "Scene" : "Asset")} path=\"a.xml\" /> </Bundle>");
        Disk.Write(Path.Combine(place, "a.xml"), content);
        return Entry($"""<src name="{folder}" url="{place}"/>""");
    }

    /// <summary>What a bundle is about, beside whatever else is there.</summary>
    protected static SceneObject Bring(string address)
    {
        using var load = ResManager.Instance.LoadObject(address);
        Until(() => load.IsDone);
        var made = load.Take()!;
        made.Active = true;
        Frames(2);
        return made;
    }

    /// <summary>Opens an entry, and waits until it can be left.</summary>
    protected static void Show(QVSrcCell entry, Action? exited = null)
    {
        Hub.OpenSrcCell(entry, null, exited);
        Until(() => Hub.backBtn.Interactable && entry.Loaded);
        Seconds(0.6);
    }

    protected static void GoBack()
    {
        Hub.backBtn.Submit();
        Seconds(0.6);
    }

    protected static float Alpha(QVSrcCell entry) => entry.MySrcUICell!.Owner.Get<Group>()!.Alpha;
}
