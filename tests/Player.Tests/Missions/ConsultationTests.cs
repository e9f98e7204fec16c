using Engine.Animation;
using Engine.Audio;
using Engine.Base;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Hub;
using Player.Missions;
using Player.Viewers;

namespace Player.Tests.Missions;

/// <summary>The talk with the patient, up to where everything is known of him.</summary>
public sealed class ConsultationTests : MissionTest
{
    [Fact]
    public void WhatWasAskedAndMeasuredStandsOnSheetAndScreen()
    {
        Screen.Resize(1366, 749);
        Store.Create("SceneWindows");
        using var bundle = Bundle.OpenFolder(Path.Combine(ContentFolder, "consultation-patient[iani]"))!;
        var clinic = bundle.Load<SceneObject>(bundle.AssetNames[0])!.Copy();
        var mission = clinic.GetBelow<CommonMissionSrc>()!;
        ResourceHost.Show(clinic);
        var camera = CtrllerUtility.ParsePreCam(clinic)!;
        View.FollowingPreCam(camera, CtrllerUtility.ParsePreCamTarget(camera, 2.7f));
        Seconds(1.1);
        // Its program did not come with this installation.
        Answer("运行程序");
        Seconds(0.5);
        Press(mission.myCommonStepViewer!.missionStartBtn);
        string Shown() => string.Join(' ', new[] { "Computer/ComputerDisplay/History", "Computer/ComputerDisplay/Readings", "NursingRecord/Written" }.Where(place => clinic.Find("Clinic/" + place)!.Active).Select(place => place[(place.LastIndexOf('/') + 1)..]));
        var seen = new List<string>();
        foreach (var step in mission.stepsList.Take(4))
        {
            Seconds(1.5);
            seen.Add(Shown());
            if (step is Common2DChoosingStep or CommonInputFieldStep) Answer((WindowStep)step);
            else step.FinishSelf();
        }
        Assert.Equal(["", "History", "History", "History"], seen);
        Assert.Equal("History Readings Written", Shown());
        mission.stepsList[3].Undo();
        Assert.Equal("History", Shown());
        // The assistant's answer stays above the button, however long it is, and a short one is written large again.
        var (display, sizes) = (clinic.Find("Clinic/Computer/ComputerDisplay")!, new List<float>());
        foreach (var length in (int[])[20, 600, 20])
        {
            display.Get<HotFixInheritComponent>()!.RunDefaultVoidMethodStr(new('躺', length));
            var (answer, button) = (display.Find("Sheet/Text")!.Get<SceneText>()!, display.Find("Sheet/Read")!);
            Assert.True(answer.Owner.LocalPosition.Y - answer.Height / 2 > button.LocalPosition.Y + 0.019f && answer.Owner.LocalPosition.Y + answer.Height / 2 < 0.146f);
            sizes.Add(answer.LetterSize);
        }
        Assert.True(sizes[0] == sizes[2] && sizes[1] < sizes[0]);
        display.Get<HotFixInheritComponent>()!.RunDefaultVoidMethodStr("**先躺下**，再测血压。");
        Assert.Equal("先躺下，再测血压。", display.Find("Sheet/Text")!.Get<SceneText>()!.Text);
        // The hint leaves that button free.
        mission.stepsList[^1].ShowHint();
        var hint = World.All<CommonStepHint>().Single(hint => hint.targetStep == mission.stepsList[^1]);
        Assert.Equal([display.Find("Sheet/Read/Button")!.Get<Actor>()], hint.Owner.Get<StandsBeside>()!.speaksOf!());
        // The second half of a double click finds no button there that ends the step, also when that was taken back.
        foreach (var step in mission.stepsList.SkipLast(1)) step.FinishSelf();
        foreach (var _ in (int[])[1, 2])
        {
            clinic.Find("Clinic/Computer")!.Get<GeneralEventActor>()!.ExecuteClickEvent();
            Frames(2);
            Assert.False(display.Find("Sheet/Read/Button")!.ActiveInHierarchy);
            Seconds(1.5);
            Assert.True(display.Find("Sheet/Read/Button")!.ActiveInHierarchy);
            mission.stepsList[^1].FinishSelf();
            mission.stepsList[^1].Undo();
        }
        Assert.Empty(Errors);
    }

    /// <summary>However long the line is in the language that is heard.</summary>
    [Fact]
    public void WhoSpeaksMovesAsLongAsHeIsHeard()
    {
        Store.Create("SceneWindows");
        using var bundle = Bundle.OpenFolder(Path.Combine(ContentFolder, "consultation-safety[iani]"))!;
        var hall = bundle.Load<SceneObject>(bundle.AssetNames[0])!.Copy();
        ResourceHost.Show(hall);
        Seconds(1.1);
        Answer("运行程序");
        Seconds(0.5);
        var (mission, teacher) = (hall.GetBelow<CommonMissionSrc>()!, hall.Find("Teacher")!);
        Press(mission.myCommonStepViewer!.missionStartBtn);
        Press(teacher.Get<Actor>()!);
        var sound = World.First<CommonChatTrigger>()!.Owner.Get<AudioSource>()!;
        Seconds(sound.Clip!.Seconds - 0.5);
        Assert.Equal("Talk", State());
        Seconds(1.5);
        Assert.Equal("Idle", State());

        string State() => teacher.Get<Animator>()!.CurrentState()!.Name;
    }
}
