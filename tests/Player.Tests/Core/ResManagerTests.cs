/*
 * Tests ResManager on templates from the store and on texts and pictures from files. The
 * constructor adds a SystemSetting; Loader then gives the shared instance. Many loads are routines
 * that end frames later, so the callbacks write into told and the tests wait for its length. Where
 * several run at once their order is open, and the list is sorted before it is compared.
 */
using Engine.Base;
using Engine.Files;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;

namespace Player.Tests.Core;

public class ResManagerTests : PlayerTest
{
    private readonly List<string> told = [];

    public ResManagerTests() => new SceneObject("Settings").Add<SystemSetting>();

    private ResManager Loader => ResManager.Instance;

    private void Put(string name, byte[] bytes) => Disk.Write(Path.Combine(Folders.Persistent, name), bytes);

    [Fact]
    public void EveryPathIsKnownOnceAndItsRequestsAreCounted()
    {
        var first = Loader.GetAssetInfo("templates/widgets/Row")!;
        Assert.Same(first, Loader.GetAssetInfo("templates/widgets/Row"));
        // Letter case makes another entry, which is why the count of the first one below is 2 and
        // not 3.
        Assert.NotSame(first, Loader.GetAssetInfo("templates/widgets/row"));
        Assert.Equal(2, first.RefCount);
        // An empty path still calls back, with null, and logs an error; a caller that waits for
        // its callback doesn't hang.
        Assert.Null(Loader.GetAssetInfo("", none => told.Add($"{none == null}")));
        Assert.Equal(["True", "Error: null _path name."], told.Concat(Errors));

        var copy = Loader.LoadInstance("templates/widgets/Row")!;
        // A copy keeps the plain name of its template and hangs below the loader until someone
        // moves it.
        Assert.Equal(("Row", Loader.Owner), (copy.Name, copy.Parent));
        Assert.Null(Loader.LoadInstance("templates/nothing"));
        Assert.Contains(LogLines, line => line.Text == "Resources Load Failure! Path:templates/nothing");
        // The entries go with the loader's object.
        Loader.Owner.Destroy();
        Assert.Empty(Loader.dicAssetInfo);
    }

    [Fact]
    public void TemplatesArriveLaterUnlessTheyAreThere()
    {
        SceneObject? copy = null;
        var progress = new List<float>();
        Loader.LoadAsyncInstance("templates/widgets/Row", made => copy = made, progress.Add);
        Assert.Null(copy);
        Until(() => copy != null);
        Assert.All(progress, share => Assert.InRange(share, 0, 1));
        // Row is loaded by now, so the callback runs inside the call, before the next line. Code
        // that calls LoadAsync must be ready for both.
        Loader.LoadAsync("templates/widgets/Row", _ => told.Add("at once"));
        Assert.Equal(["at once"], told);
        Loader.LoadCoroutine("templates/widgets/Column", found => told.Add(found!.Name));
        Assert.Single(told);
        Until(() => told.Count == 2);
        Assert.Equal("Column", told[1]);
    }

    [Fact]
    public void TextsAndPicturesOfThisMachine()
    {
        // The name holds characters that have a meaning in addresses (#, % and a blank), and the
        // request below uses a backslash. The three bytes in front are the UTF-8 mark, which must
        // not show up in the text.
        Put("a#b/第 1 课%.txt", [0xEF, 0xBB, 0xBF, .. "课"u8]);
        Put("a.png", new Picture(3, 2).EncodePng());
        Put("b.png", [1, 2, 3]);
        Loader.StartRoutine(Loader.LoadOnceTxtFrompPersistentDataPathPath(@"a#b\第 1 课%.txt", told.Add, told.Add));
        Loader.StartRoutine(Loader.LoadImgFromStreamingAssetsPath(Folders.Persistent + "/a.png", picture => told.Add(picture!.Width + "")));
        // Files of this machine arrive in a later frame as well, never within StartRoutine.
        Assert.Empty(told);
        Until(() => told.Count == 2);
        Assert.Equal(["3", "课"], told.Order());

        told.Clear();
        // The first 19 characters are just the fixed beginning; what follows may differ between
        // systems.
        Loader.StartRoutine(Loader.LoadOnceTxtFromStreamingAssetsPath("nothing.txt", told.Add, error => told.Add(error[..19])));
        Until(() => told.Count == 1);
        Loader.StartRoutine(Loader.LoadImgFromStreamingAssetsPath(Folders.Persistent + "/b.png", picture => told.Add($"{picture is null}"), _ => told.Add("failed")));
        Until(() => told.Count == 3);
        // A picture that can't be decoded calls back twice, first with the error and then with
        // null as the picture.
        Assert.Equal(["webRequest.error : ", "failed", "True"], told);
    }

    [Fact]
    public void FilesThatOtherProgramsOfAnAndroidDeviceHandOut()
    {
        Platform.IsAndroid = true;
        Put("a.txt", [0xEF, 0xBB, 0xBF, .. "课"u8]);
        Put("a.png", new Picture(3, 2).EncodePng());
        Address.ContentAddresses = new ContentFolder(Folders.Persistent);
        foreach (var name in new[] { "a.txt", "b.txt" })
            Loader.StartRoutine(Loader.LoadOnceTxtFromStreamingAssetsPath(ContentFolder.AddressOf(name), told.Add, told.Add));
        foreach (var name in new[] { "a.png", "b.png", "a.txt" })
            Loader.StartRoutine(Loader.LoadImgFromStreamingAssetsPath(ContentFolder.AddressOf(name), picture => told.Add($"{picture?.Width}"), told.Add));
        // Five loads make seven entries: one for each of the two texts and for a.png, and two
        // each, an error and an empty width, for the missing b.png and for the text read as a
        // picture.
        Until(() => told.Count == 7);
        Assert.Equal(["", "", "3", "图片解码失败", "读取文件字节失败", "读取文件字节失败", "课"], told.Order(StringComparer.Ordinal));
    }

    [Fact]
    public void ALoadEndsWithItsCaller()
    {
        Put("a.txt", [.. "x"u8]);
        var caller = new SceneObject("Caller").Add<SystemSetting>();
        caller.StartRoutine(Loader.LoadOnceTxtFrompPersistentDataPathPath("a.txt", told.Add, told.Add));
        // Destroying the component's object ends its routine, so neither callback may run.
        caller.Owner.Destroy();
        // The same file loaded by a living caller shows that enough time has passed for the first
        // one to have arrived.
        Loader.StartRoutine(Loader.LoadOnceTxtFrompPersistentDataPathPath("a.txt", text => told.Add("other " + text)));
        Until(() => told.Count > 0);
        Seconds(0.2);
        Assert.Equal(["other x"], told);
    }
}
