/*
 * Exercises the help window, the settings window and the stereo settings on a single canvas that
 * the constructor makes. Help pages and their loaded flag are set by hand on the current
 * installation, so the tests decide when loading ends and which pages are there. Several settings
 * are static, so tests put values back or overwrite them to prove that saved ones return.
 */
using Engine.Base;
using Engine.Content;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Shell;
using Launcher = Engine.Hosting.Launcher;

namespace Player.Tests.Shell;

public sealed class SettingsAndHelpTests : PlayerTest
{
    private readonly SceneObject screen;

    public SettingsAndHelpTests()
    {
        Screen.Resize(1920, 1080);
        screen = Store.Create("Element")!;
        screen.Add<Canvas>();
    }

    [Fact]
    public void HelpWaitsForItsPicturesAndOpensPagesByNumberAndName()
    {
        var help = Store.Create("HelpWin", screen)!.Get<HelpWin>()!;
        Installation.Current.HelpPages = [.. new[] { "a", "b", "c" }.Select(id => new HelpPageData { id = id, name = id, pageSprite = new(Texture.White) })];
        // Asked for before loading has ended: the window opens with its loading picture and no
        // toggles, and must remember page 2 until the pages are there.
        help.OpenPage(2);
        Seconds(1);
        Assert.Equal((true, true, 0), (help.Owner.Get<Window>()!.IsOpen, help.loadingImage.Active, help.togglesParent.GetAllBelow<Toggle>().Count));

        Installation.Current.Start.HelpPagesLoaded = true;
        Seconds(1);
        Check(2);
        help.SwitchPageDelta(1);
        // Page 7 does not exist, and the step before it already went past the last page, so both
        // must leave page 2 in place.
        help.OpenPage(7);
        Check(2);
        help.OpenPage("b");
        Check(1);
        help.OpenPage("none");
        help.SwitchPageDelta(-1);
        // The first step leads from page 1 to 0, and this one has nowhere to go.
        help.SwitchPageDelta(-1);
        Check(0);
        help.ClosePage();
        Assert.False(help.Owner.Get<Window>()!.IsOpen);
        Assert.Empty(Errors);

        void Check(int page)
        {
            // Leaves time for the slide to finish, since the offset is compared exactly. Page 2
            // lies two widths to the left.
            Seconds(0.6);
            Assert.Equal((page, -page * help.pagesParent.Size.X), (help.curNum, help.pagesParent.Offset.X));
            // Each toggle gives its own index if its state is right and -1 if not, so the list
            // matches only when just the current page's toggle is on.
            Assert.Equal([0, 1, 2], help.togglesParent.GetAllBelow<Toggle>().Select((toggle, i) => toggle.IsOn == (i == page) ? i : -1));
            Assert.Equal((page > 0, page < 2), (help.preBtn.Interactable, help.nextBtn.Interactable));
        }
    }

    [Fact]
    public void HelpOpensWithoutPagesAndNeverOnAnotherPageThanWasAskedFor()
    {
        TipsWinManager tips = Store.Create("TipsWin", screen)!.Get<TipsWinManager>()!;
        // The first round is left with no pages at all and must open the window with its empty
        // notice. The second keeps a and c but loses b, the page asked for, so the window must
        // stay closed and a tip appear.
        foreach (var pages in new string[][] { [], ["a", "c"] })
        {
            var help = Store.Create("HelpWin", screen)!.Get<HelpWin>()!;
            Installation.Current.Start.HelpPagesLoaded = false;
            Installation.Current.HelpPages = [.. pages.Append("b").Select(id => new HelpPageData { id = id, name = id, pageSprite = new(Texture.White) })];
            if (pages.Length == 0) help.OpenPage(0);
            else help.OpenPage("b");
            // Its picture did not come.
            Installation.Current.HelpPages.RemoveAll(page => page.id == "b");
            Installation.Current.Start.HelpPagesLoaded = true;
            Seconds(1);
            Assert.Equal((pages.Length == 0, pages.Length == 0), (help.Owner.Get<Window>()!.IsOpen, help.nothing.Active));
            Assert.Equal(pages.Length == 0 ? "" : "这一页帮助没能加载", tips.tipsString);
            help.ClosePage();
            // An earlier failed request must not block a later one, with or without pages.
            help.OpenPage(0);
            Assert.True(help.Owner.Get<Window>()!.IsOpen);
        }
    }

    /// <summary>
    /// An address without a scheme gets http, even where a port follows the host, and other letters
    /// are percent-encoded. Local files, drive paths and an empty address must open nothing.
    /// </summary>
    [Theory]
    [InlineData("school.example", "http://school.example/")]
    [InlineData("school.example:8080/a", "http://school.example:8080/a")]
    [InlineData("https://school.example/首页", "https://school.example/%E9%A6%96%E9%A1%B5")]
    [InlineData("file:///etc/passwd", null)]
    [InlineData("C:/x.exe", null)]
    [InlineData("", null)]
    public void OnlyWebPagesAreOpenedFromTheSettings(string address, string? expected)
    {
        string? opened = null;
        // Takes the place of the real opener, so the address is only recorded. It stays null if
        // nothing is opened.
        Launcher.Opener = page => opened = page;
        SystemSetting.about_websiteUrl = address;
        var settings = Store.Create("SettingWin", screen)!.Get<SettingWin>()!;
        Frames(2);
        settings.OpenWebsite();
        Assert.Equal(expected, opened);
    }

    [Fact]
    public void SettingsSwitchWhatTheyName()
    {
        // Set before the window is shown, because its help rows are made from these pages.
        Installation.Current.HelpPages = [new() { id = "x", name = "看清" }, new() { id = "y", name = "操作" }];
        var settings = Engine.Interface.Window.Show<SettingWin>(screen);
        Frames(2);
        Assert.Equal((false, true, true, true), (settings.edittingModeToggle.IsOn, settings.interSoundToggle.IsOn, settings.tipsSoundToggle.IsOn, settings.stepSoundToggle.IsOn));
        foreach (var toggle in new[] { settings.edittingModeToggle, settings.interSoundToggle, settings.tipsSoundToggle, settings.stepSoundToggle }) toggle.Submit();
        Assert.Equal((true, false, false, false), (SystemSetting.isEdittingMode, SoundManager.interSoundIsOn, SoundManager.tipSoundIsOn, SoundManager.stepSoundIsOn));
        (SoundManager.interSoundIsOn, SoundManager.tipSoundIsOn, SoundManager.stepSoundIsOn) = (true, true, true);

        settings.firstLevelSelectCardsBtns[2]!.Submit();
        Assert.Equal([false, false, true], settings.secondLevelWindowsTrans.Select(panel => panel!.Active));
        // Rows count from 1 while the pages are indexed from 0, so the page 看清 is shown as number
        // 1.
        Assert.Equal(["1 看清", "2 操作"], settings.helpItemsParent.Owner.Children.ToArray().Select(row => $"{row.Find("NumBG/Num")!.Get<Label>()!.Text} {row.Find("Title")!.Get<Label>()!.Text}"));
        Assert.Empty(Errors);
    }

    [Fact]
    public void DepthIsSetBySliderAndSteps()
    {
        var eyes = screen.Add<StereoEyesConfig>();
        var window = Engine.Interface.Window.Show<StereoSettingWin>(screen);
        Frames(2);
        window.convergenceTogglesGroup.GetAllBelow<Toggle>()[3].IsOn = true;
        window.convergenceSlider.Owner.Parent!.Find("PlusBtn")!.Get<Button>()!.Submit();
        // The fourth preset and one step up must end at 10 in the stored value, the text and the
        // slider alike.
        Assert.Equal((10, "10.00", 10), (StereoEyesConfig.stereoConvergence, window.convergenceText.Text, window.convergenceSlider.Value));
        window.pupilDistanceSlider.Value = 0.5f;
        // One step down takes 0.5 to 0.499, so a step is 0.001 here.
        window.pupilDistanceSlider.Owner.Parent!.Find("MinusBtn")!.Get<Button>()!.Submit();
        Assert.Equal("0.499", window.pupilDistanceText.Text);
        window.leftRightReverseToggle.Submit();
        Assert.False(eyes.leftIsLeft);
        window.Save();
        (StereoEyesConfig.stereoSeparation, StereoEyesConfig.stereoConvergence) = (0.07f, 1.8f);
        // The static values were just overwritten, so a new component can only bring back 0.499
        // and 10 from what was saved.
        screen.Add<StereoEyesConfig>();
        Frames(2);
        Assert.Equal((0.499f, 10), (StereoEyesConfig.stereoSeparation, StereoEyesConfig.stereoConvergence));
        Assert.Empty(Errors);
    }
}
