using Engine.Files;

namespace Player.Panorama;

// Tours that another program of an Android device hands out: their files are found by looking through its folders.
public static partial class PanoUtility
{
    public static string ResolveContentBeside(string contentFile, string folderSuffix, string path) =>
        Address.Parent(contentFile) is { Length: > 0 } parent ? Address.Join(Address.Join(parent, Address.NameWithoutEnding(contentFile) + folderSuffix), path) : path;
}
