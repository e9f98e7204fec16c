using System.Globalization;
using Engine.Base;
using Engine.Files;
using Engine.Hosting;
using Engine.Hosting.Sdl;

namespace Engine.Tests.Hosting;

public class SystemTests : EngineTest
{
    [Theory]
    [InlineData("加载http://me:pw@host/a b.xml", "加载http://host/a b.xml")]
    [InlineData("GET https://host/login?user=a&pw=b#c 失败", "GET https://host/login 失败")]
    [InlineData("地址：http://host/a?token=1，出错；", "地址：http://host/a，出错；")]
    [InlineData("<a url=\"http://host/x?k=1\" name=\"泵\"/>", "<a url=\"http://host/x\" name=\"泵\"/>")]
    [InlineData("rtnString:&title=a b&accessToken=abc==&isEnd=1", "rtnString:&title=&accessToken=&isEnd=")]
    [InlineData("sent user=a&pw=b c&x=1 to login?t=2 after 3 s", "sent user=&pw=&x= to login?t= after 3 s")]
    [InlineData("a = 5 & b = 6? yes", "a = 5 & b = 6? yes")]
    [InlineData("score=7.5", "score=7.5")]
    public void The_log_holds_no_secrets(string text, string logged)
    {
        Log.Info(text);
        Assert.Equal(logged, LogLines.Single().Text);
    }

    [Fact]
    public void All_threads_write_dates_and_numbers_in_one_way()
    {
        var date = new DateTime(2024, 3, 9, 8, 5, 7);
        var text = "";
        var other = new Thread(() => text = $"{date} {date:d} {date:t} {1234.5} {0.1f}");
        other.Start();
        other.Join();
        Assert.Equal("2024/3/9 8:05:07 2024/3/9 8:05 1234.5 0.1", text);
        Assert.Equal(date, DateTime.Parse("2024/3/9 8:05:07", CultureInfo.CurrentCulture));
    }

    [Theory]
    [InlineData(0.75f, 0.8f)]
    [InlineData(6.25f, 6.2f)]
    [InlineData(0.35f, 0.4f)] // 0.3 in double precision
    [InlineData(-2.55f, -2.6f)]
    public void Scores_round_halves_to_even_in_single_precision(float value, float rounded) => Assert.Equal(rounded, Culture.Round(value, 1));

    /// <summary>The driver maps its list, and the system ends who touches what has no room on the disk.</summary>
    [Fact]
    public void The_driver_keeps_what_it_compiles_only_where_there_is_room_for_it()
    {
        if (!File.Exists("/dev/full")) Assert.Skip("This system has no device that is always full");
        var (usual, full) = (Path.Combine(Folders.Persistent, "usual"), Directory.CreateDirectory(Path.Combine(Folders.Persistent, "full")).FullName);
        File.CreateSymbolicLink(Path.Combine(full, "index"), "/dev/full");
        Assert.Equal((true, false), (DriverCache.MakeRoom(usual), DriverCache.MakeRoom(full)));
    }

    [Fact]
    public void The_reported_system_is_windows_until_somebody_says_otherwise()
    {
        Platform.Reported = SystemKind.Android;
        App.Stop();
        Assert.Equal(SystemKind.Windows, Platform.Reported);
        Assert.Equal((true, false), (Platform.IsSystemFolder("webgl"), Platform.IsSystemFolder("web")));
    }

    [Theory]
    [InlineData("https://host/a/#/b?c=1 2", "https://host/a/#/b?c=1%202")]
    [InlineData("lab:open=1", "lab:open=1")]
    [InlineData("lab:open=1\" --picture \"C:/photo.png", "lab:open=1%22 --picture %22C:/photo.png")] // one word to the program, whatever a course writes
    [InlineData("ms-settings:network", null)]
    [InlineData("--help", null)]
    [InlineData("报告.txt", null)] // not by its full path
    [InlineData("/none/报告.txt", null)]
    [InlineData("http://", null)]
    public void Only_what_was_agreed_on_is_opened_with_the_system(string address, string? opened)
    {
        var handed = new List<string>();
        Launcher.Opener = handed.Add;
        Launcher.Schemes.Add("lab");
        Assert.Equal(opened is not null, Launcher.Open(address));
        Assert.Equal(opened is null ? [] : [opened], handed);
        Assert.Equal(opened is null ? 1 : 0, LogLines.Count);
    }

    [Fact]
    public void Files_are_opened_by_their_own_path_and_a_failure_is_logged()
    {
        var handed = new List<string>();
        Launcher.Opener = handed.Add;
        var file = Path.Combine(Folders.Persistent, "100% #1.txt");
        Disk.Write(file, "");
        Assert.True(Launcher.Open("file://" + file));
        Assert.True(Launcher.Open(Folders.Persistent));
        Assert.Equal([file, Folders.Persistent + Path.DirectorySeparatorChar], handed);

        Launcher.Opener = _ => throw new InvalidOperationException("no program for it");
        Launcher.Open(file);
        Assert.Contains("no program for it", Errors.Single());
    }

    [Fact]
    public void A_permission_is_answered_in_a_later_frame()
    {
        var answers = new List<PermissionAnswer>();
        Permissions.Ask("android.permission.CAMERA", answers.Add);
        Assert.Empty(answers);
        Frames();
        Permissions.Answerer = _ => PermissionAnswer.DeniedForGood;
        Permissions.Ask("android.permission.CAMERA", answers.Add);
        Frames();
        Assert.Equal([PermissionAnswer.Granted, PermissionAnswer.DeniedForGood], answers);
    }
}
