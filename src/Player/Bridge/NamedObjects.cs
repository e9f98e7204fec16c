using System.Runtime.CompilerServices;
using Engine.Scenes;
using Player.Core;

namespace Player.Bridge;

/// <summary>Finds objects by the names that a scene or an arriving text gives them.</summary>
internal static class NamedObjects
{
#pragma warning disable CA2255 // before anything of a scene can ask
    [ModuleInitializer]
#pragma warning restore CA2255
    internal static void Introduce() => Fence.IsOpenFor = Provenance.IsTrusted;

    /// <summary>
    /// The first active object of a name that is no part of the program itself: a scene from elsewhere could otherwise work the
    /// learner's windows and settings. A stranger's finds only what came with it: a room stays around the test that is opened in it.
    /// </summary>
    public static SceneObject? Find(string? name, SceneObject asking)
    {
        if (string.IsNullOrEmpty(name)) return null;
        // A stranger's room could have something of the same name to hear what the school's lesson says.
        return World.Find(name, found => found.Origin == asking.Origin && !IsOfProgram(found)) is var own && own != null ? own
            : World.Find(name, found => !IsOfProgram(found) && Fence.LetsReach(asking.Origin, found));
    }

    /// <summary>What survives every scene is the program's own, but for the contents that hang from its loader.</summary>
    private static bool IsOfProgram(SceneObject found)
    {
        if (!found.Root.Survives) return false;
        var loader = World.Latest<ResManager>();
        return loader == null || ReferenceEquals(found, loader.Owner) || !found.IsAtOrBelow(loader.Owner);
    }
}
