/*
 * Checks how addresses of lessons and bundles are judged and rewritten. The rules are static
 * methods, but their answers hang on shared state: the roots in Installation.Current,
 * SystemSetting.curOSNum, the root held by the SystemSetting component made here, and
 * Address.ContentAddresses. A test whose rule reads such state sets it first and calls afterwards.
 */
using Engine.Files;
using Engine.Scenes;
using Player.Core;
using RARadiz;

namespace Player.Tests.Core;

public class AddressTests : PlayerTest
{
    private readonly SystemSetting settings = new SceneObject("Settings").Add<SystemSetting>();

    [Theory]
    [InlineData("http://host:9800/school/a.struct", true)]
    [InlineData("http://host:9800/school", true)]
    [InlineData("http://host:9800/schools/a.struct", false)]
    [InlineData("http://host:9800/other/a.struct", false)]
    [InlineData("http://host:9800/school/%2e%2e/other/a.struct", false)]
    [InlineData("http://host:9800/school/..%2fother/a.struct", false)]
    [InlineData("http://host:9801/anything", true)]
    public void WhatLiesBesideTheSchoolsFolderIsNotTheSchools(string address, bool known)
    {
        // The root ends in a stroke, yet the folder's address without one still counts, while
        // "schools" does not: the match ends at a folder's border. Escapes are read as what they
        // stand for, so %2e%2e/other climbs out of the folder and is refused.
        Installation.Current.StaticRoot = "http://host:9800/school/";
        Installation.Current.RequestRoot = "http://host:9801/";
        Assert.Equal(known, Provenance.IsKnown(address));
    }

    [Theory]
    [InlineData("x/Engine[struct]", OSNum.Android, "x/Engine[struct]/Android/Engine.struct")]
    [InlineData("x/Engine[struct]/windows/Engine.struct", OSNum.Android, "x/Engine[struct]/Android/Engine.struct")]
    [InlineData("x/Engine[struct]/Windows/Engine.struct", OSNum.Windows, "x/Engine[struct]/Windows/Engine.struct")]
    [InlineData("x[iani]/y[struct]/Android/y.struct", OSNum.Windows, "x[iani]/y[struct]/Windows/y.struct")]
    [InlineData("x/a#Android/b", OSNum.Windows, "x/a#Android/b")]
    public void BundlesAreFoundForEverySystem(string address, OSNum system, string found)
    {
        // The bundle's file is derived from its tagged folder: y[struct] on Windows gives
        // y[struct]/Windows/y.struct. The last tagged folder counts, so x[iani] stays as it is,
        // and an address without a bracketed tag comes back unchanged.
        SystemSetting.curOSNum = system;
        Assert.Equal(found, GeneralUtility.ReplacePlatformTagIfBeingBundleSrc(address));
    }

    [Theory]
    [InlineData("x/a#Android/b", OSNum.Windows, "x/a#Windows/b")]
    [InlineData("x/a/b", OSNum.Windows, "x/a#Windows/b")]
    [InlineData("x/a/b.unity", OSNum.Windows, "x/a/b.unity")]
    [InlineData("x/a[WebGL]/b.c", OSNum.Android, "x/a[Android]/b.c")]
    [InlineData("x/a[Android]/b.c", OSNum.Android, "x/a[Android]/b.c")]
    [InlineData("x/a/b.c", OSNum.WebGL, "x/a[WebGL]/b.c")]
    [InlineData("x/a#Windows/b", OSNum.Linux, "x/a#Windows/b")]
    public void OlderMarksAreExchanged(string address, OSNum system, string found)
    {
        // The last name picks the mark: without an extension the folder gets #Windows, with one it
        // gets [WebGL], and .unity is left alone. A mark already there is exchanged, not doubled,
        // but for Linux #Windows stays.
        SystemSetting.curOSNum = system;
        Assert.Equal(found, GeneralUtility.ReplaceBundleSrcPlatformTagToCurOS(address));
    }

    [Theory]
    [InlineData("http://s:1", "[VLVR]a/b", "http://s:1/a/b")]
    [InlineData("http://s:1/", "[VLVR]/a/b", "http://s:1/a/b")]
    [InlineData("http://s:1", "[VLVR]/a/b", "http://s:1/a/b")]
    [InlineData("http://s:1/", "a/[VLVR]b", "a/[VLVR]b")]
    public void TheStaticRootStandsInFront(string root, string address, string whole)
    {
        // The mark is replaced at the start of an address only; further in it is ordinary text.
        settings.serverStaticUrlRoot = root;
        Assert.Equal(whole, GeneralUtility.ReplaceVLVR(address));
    }

    [Theory]
    [InlineData("http://s:1/", "/a", "http://s:1/a")]
    [InlineData("http://s:1", "a", "http://s:1/a")]
    [InlineData("", "a", "http://127.0.0.1:9800/a")]
    [InlineData("", "/a", "http://127.0.0.1:9800/a")]
    public void OneStrokeBetweenServerAndPath(string root, string path, string whole) => Assert.Equal(whole, SystemSetting.CombineServerUrl(root, path));

    [Fact]
    public void FilesBesideABundle()
    {
        const string bundle = @"x\Engine[struct]\Windows\Engine.struct";
        // Replace touches only the file's ending, since the folder carries [struct] and not
        // .struct. The helper then drops the Windows folder and turns backslashes into strokes.
        Assert.Equal("x/Engine[struct]/Engine.xml", GeneralUtility.GetBundleSrcConfigUrlFromTagPlatformUrl(bundle.Replace(".struct", ".xml")));
        Assert.Equal("x/Engine[struct]/Engine.png", GeneralUtility.GetBundleSrcThumbnailUrlFromTagPlatformUrl(bundle.Replace(".struct", ".png")));
        Assert.Equal("x/Engine[struct]/a.mp4", GeneralUtility.GetBundleSrcExtMediaUrlFromTagPlatformUrl(bundle, "a.mp4"));
        Assert.Equal("x/Engine[struct]/EngineDll.bytes", GeneralUtility.GetBundleSrcAssemblyUrlFromTagPlatformUrl(bundle));
        Assert.Equal("/x/Engine[struct]", GeneralUtility.GetBundleSrcRootFolderPath("/" + bundle));

        Address.ContentAddresses = new ContentFolder("");
        var content = ContentFolder.AddressOf("x/Hall[cuss]/Windows/Hall.CUSS");
        Assert.Equal(ContentFolder.AddressOf("x/Hall[cuss]/Hall.xml"), GeneralUtility.GetBundleSrcConfigUrlFromTagPlatformUrl(content));
        // Of b/a.mp4 only the file name is used.
        Assert.Equal(ContentFolder.AddressOf("x/Hall[cuss]/a.mp4"), GeneralUtility.GetBundleSrcExtMediaUrlFromTagPlatformUrl(content, "b/a.mp4"));
    }

    [Fact]
    public void WhereRelativeAddressesLie()
    {
        Assert.Equal(Address.Join(Folders.Resources, "a#b/泵.txt"), GeneralUtility.GetTotalUrl("a#b/泵.txt", true));
        Assert.Equal(Address.Join(Folders.Persistent, "a"), GeneralUtility.GetTotalUrl("a", false));
        // A drive, a leading stroke or a scheme makes an address absolute, and no folder is put in
        // front.
        foreach (var absolute in new[] { "D:/x", "/x", "http://x/y", "qvexe://x" }) Assert.Equal(absolute, GeneralUtility.GetTotalUrl(absolute, true));
    }

    /// <summary>
    /// The parts are compared from the left, so 2.9.999999 is older than 3.0.250709 in spite of its
    /// large last number. A version of two parts is accepted too.
    /// </summary>
    [Theory]
    [InlineData("3.0.250709", true)]
    [InlineData("3.0.250710", false)]
    [InlineData("2.9.999999", true)]
    [InlineData("3.1.0", false)]
    [InlineData("3.1", false)]
    public void ResourcesOfNewerEditorsAreToldApart(string editor, bool opens) => Assert.Equal(opens, GeneralUtility.PlatformVersionIsHigherThanVersion(editor));
}
