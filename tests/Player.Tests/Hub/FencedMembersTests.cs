using Engine.Animation.Tweens;
using Engine.Content;
using Engine.Files;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Bridge;
using Player.Core;

namespace Player.Tests.Hub;

/// <summary>Members of a stranger's own parts that lead on to what is not his.</summary>
public sealed class FencedMembersTests : HubTest
{
    private static void Gift(string parts) => Show(Authored("gift[iani]", $"""<Object name="Gift"> <InterAniSrcBody /> {parts} </Object>"""));

    [Theory]
    [InlineData("TweenPlayer.Owner.Root.Active", "false")]
    [InlineData("TweenPlayer.Owner.Root.LocalScale", "0 0 0")]
    [InlineData("TweenPlayer.Owner.Parent.Parent.Active", "false")]
    public void AnAnimationMovesNothingAboveItsLesson(string member, string value)
    {
        Gift($"""<Object name="Off"> <TweenPlayer member="{member}" value="{value}" duration="0.01" /> </Object>""");
        var off = World.Find("Off")!;
        var (root, place) = (off.Root, World.Find("Gift")!.Parent!);
        off.Get<TweenPlayer>()!.Play();
        Seconds(0.2);
        Assert.True(root.Active && place.Active && root.LocalScale.X > 0, $"{root.Name} {root.Active} {root.LocalScale}; {place.Name} {place.Active}");
    }

    /// <summary>All parts without a material of their own share one.</summary>
    [Fact]
    public void NothingThatIsPlainChangesWithALesson()
    {
        Gift("""<Object name="Bare"> <MeshRenderer mesh="box 1 1 1" /> </Object>""");
        var other = new SceneObject("Later").Add<MeshRenderer>();
        Assert.NotSame(other.SharedMaterial, World.Find("Bare")!.Get<MeshRenderer>()!.SharedMaterial);
    }

    /// <summary>From there a lesson's program would come to all windows.</summary>
    [Fact]
    public void AButtonHasNoLabelOfTheProgram()
    {
        Gift("""<Object name="Tool"> <Interface.Button /> </Object>""");
        var tool = World.Find("Tool")!;
        var window = new SceneObject("Window");
        window.Add<Label>();
        window.Parent = tool;
        Assert.Null(tool.Get<Button>()!.Label);
    }

    /// <summary>What a school hands on is a stranger's elsewhere, and its programs still work there.</summary>
    [Fact]
    public void TheProgramOfASampleWorksAsAStrangers()
    {
        Launch.Current.AuthorsFolder = "";
        var packed = Path.Combine(LearnerFolder, "packed");
        Packer.Pack(Path.Combine(StationTest.ContentFolder, "ph-meter[cuso]"), packed);
        var meter = Entry($"""<src name="酸度计" url="{Directory.GetFiles(packed, "*.cuso", SearchOption.AllDirectories)[0]}"/>""");
        Show(meter);
        Seconds(1.1);
        if (MsgWinManager.Instance!.isOpen) MsgWinManager.Instance.btn1.Submit();
        Assert.False(Provenance.IsTrusted(meter.MyMainBody!.Origin));
        meter.MySrcUICell!.Owner.GetBelow<Player.Viewers.AssembledViewer>()!.uiContentParent.Owner.GetBelow<Button>()!.Submit();
        Seconds(2);
        Assert.Equal("自来水：pH 7.02，接近中性", meter.MyMainBody!.Find("Sign/Meaning")!.Get<SceneText>()!.Text);
        Assert.Empty(Errors);
    }

    [Fact]
    public void WhoLearnsInEnglishIsAskedInEnglish()
    {
        Gift("""
            <CommonMissionSrc nameOfMission="x" missionLanguage="En" />
            <Object name="Steps"> <CommonStepGroup groupName="one" /> <Object name="First"> <CommonStep stepName="open" fullScoreOfStep="100" /> </Object> </Object>
            <Object name="Eye"> <FwvCameraToTexture /> </Object>
            """);
        var part = World.Find("Eye")!.Get<FwvCameraToTexture>()!;
        var box = MsgWinManager.Instance!;
        foreach (var (device, place) in new[] { (Outside.Camera, ""), (Outside.Microphone, ""), (Outside.Serial, "COM3"), (Outside.Bluetooth, "HC-05"), (Outside.Modbus, "192.168.0.9"), (Outside.Broker, "192.168.0.9"), (Outside.Server, "http://192.168.0.9/") })
            Asks(() => Reach.May(part, device, place, static () => { }));
        Asks(() => Outgoing.Leave(part.Owner.Origin, "http://stranger.example/", static () => { }));
        Asks(() => Outgoing.Leave(part.Owner.Origin, "qvexe://appLocalPath=x", static () => { }));
        Asks(() => Player.Viewers.ScriptPermission.Ask(new("Dll.bytes", [1]) { Origin = part.Owner.Origin }, static _ => { }));

        void Asks(Action wants)
        {
            // After three times no nothing more would be asked.
            Consent.Current.Rests = false;
            wants();
            Until(() => box.isOpen);
            Assert.DoesNotContain(box.tipsText.Text + box.btn1.Label!.Text + box.cancelBtn!.Label!.Text, static letter => letter is >= '\u4e00' and <= '\u9fff');
            Seconds(1.1);
            box.cancelBtn.Submit();
            Frames(2);
        }
    }

    /// <summary>Each frame another question would take the place of the one before, whose buttons still rest.</summary>
    [Theory]
    [InlineData("tool.exe")]
    [InlineData("letter.docx")]
    public void WhoSaysNoToALessonThatAsksWithoutEndCanLeaveIt(string file)
    {
        var letter = Path.Combine(Folders.Persistent, "author", "gift[iani]", "side", file);
        Disk.Write(letter, "x");
        Gift($"""<Object name="Load"> <GeneralSrcLoader srcUrl="{letter}" srcName="课件" /> </Object> <Object name="Do"> <ILStaticComponent> <updateEvent> <Call target="../Load" member="LoadSrc" /> </updateEvent> </ILStaticComponent> </Object>""");
        var box = MsgWinManager.Instance!;
        Until(() => box.isOpen);
        Seconds(1.5);
        Assert.True(box.cancelBtn!.Interactable);
        box.cancelBtn.Submit();
        Seconds(1);
        Assert.False(box.isOpen);
    }

    /// <summary>It can want something of another server in each frame, and the box lies over the way out.</summary>
    [Fact]
    public void ThreeTimesNoIsNoToAllThatALessonWants()
    {
        Gift("""<Object name="Eye"> <FwvCameraToTexture /> </Object>""");
        var (part, box) = (World.Find("Eye")!.Get<FwvCameraToTexture>()!, MsgWinManager.Instance!);
        for (var i = 0; i < 20; i++) Reach.May(part, Outside.Server, $"http://s{i}.example/", static () => { });
        for (var i = 0; i < 3; i++)
        {
            Until(() => box.isOpen);
            Seconds(1.1);
            box.cancelBtn!.Submit();
            Frames(2);
        }
        Reach.May(part, Outside.Server, "http://another.example/", static () => { });
        Seconds(0.2);
        Assert.False(box.isOpen, box.tipsText.Text);
    }
}
