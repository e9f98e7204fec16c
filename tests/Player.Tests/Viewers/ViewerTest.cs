/*
 * Gives structure tests a viewer in a scene and the means to feed it. A test passes its model as
 * text to Serve, which packs it into the served folder and returns an entry, and then hands that
 * entry to Open, which returns once loading has ended. Model and Part look into the world and work
 * only after that.
 */
using Engine.Content;
using Engine.Files;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.Hub;
using Player.Tests.Core;
using Player.Viewers;

namespace Player.Tests.Viewers;

/// <summary>A structure viewer on a screen, and a server that hands out models written in the test.</summary>
public abstract class ViewerTest : ContentTest
{
    protected readonly StructViewer Viewer;

    protected ViewerTest()
    {
        Store.Create("SceneWindows");
        Viewer = Store.Create("StructViewer", Store.Create("ResourceHost")!.GetBelow<ResourceHost>()!.Owner)!.Get<StructViewer>()!;
    }

    protected StructSrcBody Model => World.First<StructSrcBody>()!;

    /// <summary>
    /// Inactive objects are searched too, so hidden parts are found.
    /// </summary>
    protected PartBody Part(string name) => Model.Owner.GetAllBelow<PartBody>(inactiveToo: true).Find(part => part.Owner.Name == name)!;

    protected string Tip => TipsWinManager.Instance!.tipsString;

    /// <summary>Puts a model onto the server and makes an entry for it.</summary>
    protected QVStruct Serve(string name, string content, string? sideFile = null)
    {
        var source = Directory.CreateDirectory(Path.Combine(Folder, "source", $"{name}[struct]")).FullName;
        Disk.Write(Path.Combine(source, "bundle.xml"), "<Bundle> <Asset path=\"Model.xml\" /> </Bundle>");
        Disk.Write(Path.Combine(source, "Model.xml"), content);
        // The side file carries the name of the model, unlike the model's own file.
        if (sideFile is not null) Disk.Write(Path.Combine(source, "side", name + ".xml"), sideFile);
        Packer.Pack(source, Folder);
        return new($"{Server.Root}{name}[struct]");
    }

    protected void Open(QVSrcCell entry)
    {
        entry.BeginVisit();
        Viewer.LoadSrc(entry);
        Until(() => entry.Loaded);
    }
}
