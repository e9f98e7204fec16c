/*
 * Pins down the exact results of the helpers in GeneralUtility, of LineRendererScaler and of the
 * pinyin lookup in MsPinYinHelper. Most tests call a static helper and compare its result with a
 * value worked out by hand; those on bounds and lines build a small scene first. Helpers that
 * catch a failure are checked through Errors as well as through their return value.
 */
using System.Numerics;
using Engine.Content.Shapes;
using Engine.Input;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using RARadiz;

namespace Player.Tests.Core;

public class GeneralUtilityTests : PlayerTest
{
    [Fact]
    public void TextsForSignedRequests()
    {
        // All three give the same MD5 of "abc" and differ in letter case, which matters wherever
        // the text itself is compared or signed.
        Assert.Equal("900150983cd24fb0d6963f7d28e17f72", GeneralUtility.GenerateMD5Hash("abc"));
        Assert.Equal("900150983CD24FB0D6963F7D28E17F72", GeneralUtility.ComputeMd5("abc"));
        Assert.Equal("900150983CD24FB0D6963F7D28E17F72", GeneralUtility.CalculateMD5("abc"u8.ToArray()));
        Assert.StartsWith("BA7816BF", GeneralUtility.ComputeSHA256ToUpper("abc"));
        // Even the plain letter is escaped: a is 61, the tab 09, and 泵 its three UTF-8 bytes e6 b3
        // b5.
        Assert.Equal("%61%09%e6%b3%b5", GeneralUtility.UrlEncode("a\t泵"));
        // Decoding takes hex digits in upper case too, and a single digit left over at the end is
        // dropped.
        Assert.Equal("a\t泵", GeneralUtility.UrlDecode(GeneralUtility.UrlEncode2("a\t泵").ToUpperInvariant() + "7"));
        Assert.ThrowsAny<FormatException>(() => GeneralUtility.UrlDecode("zz"));
        // The tab becomes four spaces and each line end one, with \r\n counting as a single end:
        // three ends, three spaces.
        Assert.Equal("“a‘＼    ＜b＞   ", GeneralUtility.GetFriendlyJsonString("\"a'\\\t<b>\r\n\n\r"));
    }

    /// <summary>
    /// Hours run on past a day: 400000 s is 111 hours (399600 s) and 400 s more, so 111:06:40.
    /// </summary>
    [Theory]
    [InlineData(3725.8f, "01:02:05")]
    [InlineData(59.6f, "00:00:59")]
    [InlineData(86400, "24:00:00")]
    [InlineData(400000, "111:06:40")]
    public void DurationsAreCutNotRounded(float seconds, string text) => Assert.Equal(text, GeneralUtility.ParseDurationToHMS(seconds));

    [Fact]
    public void TimesAreTakenAsWritten()
    {
        // The local kind is ignored; converting to UTC would make the result depend on the time
        // zone of the machine.
        Assert.Equal(1500, GeneralUtility.GetLongTimeStamp(new DateTime(1970, 1, 1, 0, 0, 1, 500, DateTimeKind.Local)));
        // 1_000_000_000_000 ms after 1970 the clock reads 01:46:40; twelve hours more make
        // 13:46:40, with no zone added.
        Assert.Equal("13:46:40", GeneralUtility.ConvertLongTimeStampToTime(1_000_000_000_000 + 12 * 3_600_000));
        Assert.InRange(GeneralUtility.GetLongTimeStamp() - GeneralUtility.GetTimeStamp() * 1000, -60_000, 60_000);
    }

    [Fact]
    public void RandomTextsAndOrders()
    {
        Assert.Empty(GeneralUtility.GenerateRandomString(0, true));
        var text = GeneralUtility.GenerateRandomString(5000, true);
        // 26 + 26 letters and 10 digits are 62; without the six look-alikes in IOlo01 there remain
        // 56. In 5000 draws each of them practically must turn up.
        Assert.Equal(56, text.Distinct().Count());
        Assert.Empty(text.Intersect("IOlo01"));
        Assert.DoesNotContain(GeneralUtility.GenerateRandomString(5000, false), char.IsDigit);
        // Zero gives null and not an empty array, so a caller has to check before it loops.
        Assert.Null(GeneralUtility.ShuffleNumbers(0));
        Assert.Equal([1], GeneralUtility.ShuffleNumbers(1)!);
        Assert.Equal(Enumerable.Range(1, 100), GeneralUtility.ShuffleNumbers(100)!.Order());
    }

    [Fact]
    public void FilesFoldersAndTheClipboard()
    {
        var folder = Path.Combine(LearnerFolder, "sizes");
        Assert.True(GeneralUtility.SaveTextFile(Path.Combine(folder, "泵", "a.txt"), "泵"));
        Assert.Equal("泵"u8.ToArray(), File.ReadAllBytes(Path.Combine(folder, "泵", "a.txt")));
        // a.txt is a file and can't serve as a folder. The helper logs the failure and returns
        // false instead of throwing.
        Assert.False(GeneralUtility.SaveTextFile(Path.Combine(folder, "泵", "a.txt", "b.txt"), ""));
        Assert.StartsWith("保存文件失败: ", Errors.Single());

        foreach (var (name, size) in new[] { ("a.txt", 10), ("a.meta", 100), ("泵/plain", 1000), ("泵/b.meta", 10_000) })
            File.WriteAllBytes(Path.Combine(folder, name), new byte[size]);
        // Counted are 10 and 3 bytes of the two a.txt and the 10 000 of the nested b.meta. The
        // a.meta at the top and the file without an extension are left out.
        Assert.Equal(10 + 3 + 10_000, GeneralUtility.GetFolderSize(folder, ".meta"));
        using (var large = File.Create(Path.Combine(folder, "large"))) large.SetLength(3_000_000_000);
        // The result is an int, so 3 000 000 000 bytes stop at 2 147 483 647 instead of turning
        // negative.
        Assert.Equal(int.MaxValue, GeneralUtility.GetFolderSize(folder, ".meta"));

        Assert.False(GeneralUtility.CopyToClipboard(""));
        Assert.True(GeneralUtility.CopyToClipboard("泵"));
        Assert.Equal("泵", Clipboard.Text);
    }

    [Fact]
    public void LinesMeetPlanes()
    {
        // The arguments are a point and direction of the line, then normal and point of the plane.
        // From y = 4 at -3 a step, y = 0 is reached after 4/3 steps, where z is 4. Neither vector
        // needs length one.
        Assert.Equal(new Vector3(1, 0, 4), GeneralUtility.GetIntersectWithLineAndPlane(new(1, 4, 0), new(0, -3, 3), new(0, 2, 0), new(9, 0, 9)), (a, b) => Vector3.Distance(a, b) < 1e-5f);
        // A line parallel to the plane has no meeting point; the result is not finite, and the
        // caller must test for that.
        Assert.False(float.IsFinite(GeneralUtility.GetIntersectWithLineAndPlane(Vector3.One, Vector3.UnitX, Vector3.UnitY, Vector3.Zero).X));
    }

    [Fact]
    public void BoxesHoldWhatIsActiveAndLiftIt()
    {
        var pump = new SceneObject("Pump") { Position = new(5, -3, 0) };
        Cube("Body", 0);
        Cube("Off", 10).Get<MeshRenderer>()!.Enabled = false;
        Cube("Hidden", 20).Active = false;
        // Body, a unit cube around (5, -3, 0), sets the box alone. The disabled renderer and the
        // inactive object would have stretched it to x = 15.5 and 25.5.
        Assert.Equal(new Bounds(new(4.5f, -3.5f, -0.5f), new(5.5f, -2.5f, 0.5f)), GeneralUtility.GetBounds(pump));
        // An object without surfaces adds nothing, not even its own position at the origin.
        Assert.Equal(GeneralUtility.GetBounds(pump), GeneralUtility.GetBounds([new SceneObject("Empty"), pump]));
        Assert.Equal(default, GeneralUtility.GetBounds((SceneObject?)null));
        // The lowest point lies at -3.5 and is raised to 0.25, which moves the pump by 3.75 from y
        // = -3 to 0.75.
        GeneralUtility.BackToGroundIfBeUnderGround(pump, 0.25f);
        Assert.Equal(new Vector3(5, 0.75f, 0), pump.Position);

        SceneObject Cube(string name, float x)
        {
            var cube = new SceneObject(name, pump) { LocalPosition = new(x, 0, 0) };
            cube.Add<MeshRenderer>(surface => surface.Mesh = Shape.Box(Vector3.One));
            return cube;
        }
    }

    [Fact]
    public void LinesGrowWithTheirObjectAndShrinkBack()
    {
        var room = new SceneObject("Room");
        var line = new SceneObject("Line", room).Add<LineRenderer>(line => line.WidthFactor = 3);
        line.Owner.Add<LineRendererScaler>();
        // Each width comes from the first one, 3: it goes 6, 3, 3.015 and does not build up. The
        // last step shows that a change of half a percent is followed too.
        foreach (var scale in new[] { 2, 1, 1.005f })
        {
            room.LocalScale = new(scale);
            Frames();
            Assert.Equal(3 * scale, line.WidthFactor, 4);
        }
    }

    [Theory]
    [InlineData("3D模型", "3DMX", "3DMOXING", 2)]
    [InlineData("中国", "ZG", "ZHONGGUO", 2)]
    [InlineData("", "", "", 0)]
    public void ChineseNamesAreFoundByLatinLetters(string name, string key, string full, int atLeastReadings)
    {
        Assert.Equal(key, MsPinYinHelper.FirstPinYin(name));
        Assert.Equal(full, MsPinYinHelper.PinYin(name));
        Assert.True(MsPinYinHelper.PinYinCount(name) >= atLeastReadings);
    }

    [Fact]
    public void StrokesAndReadingsAreCounted()
    {
        // 中 has 4 strokes and 国 has 8; the Latin letter between them adds none.
        Assert.Equal(4 + 8, MsPinYinHelper.StrokeNumber("中a国"));
        // The first character decides: 行 has several readings, but behind an a it isn't looked at.
        Assert.True(MsPinYinHelper.IsPolyphone("行a"));
        Assert.False(MsPinYinHelper.IsPolyphone("a行"));
        // Null gives an empty text and one logged error instead of an exception.
        Assert.Empty(MsPinYinHelper.PinYin(null!));
        Assert.StartsWith("全拼转化出错！", Errors.Single());
    }
}
