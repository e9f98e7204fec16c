using Engine.Scenes;
using Player.Missions;

namespace Player.Tests.Clumsy;

public abstract partial class ClumsyTest
{
    /// <summary>A lesson without steps: everything in it is operated once, in any order.</summary>
    protected void WorkFreely(string address, int number)
    {
        manner = Manner.Of(number);
        var home = Around();
        var entry = OpenSample(address);
        var info = World.First<GeneralSrcInfo>()!;
        var window = info.mySrcInfoViewer!;
        if (manner.LooksRound) LookRound(((GeneralTrackedActor)info.coreTrackedObjects[0]).targetActor);
        Assert.Equal(0, info.HaveFinishedStepsCount);
        Click(window.startBtn);
        Seconds(1);
        var (done, half) = (0, info.TrackedObjectsCount / 2);
        foreach (var tracked in info.coreTrackedObjects.Skip(number % 3).Concat(info.coreTrackedObjects.Take(number % 3)).Cast<GeneralTrackedActor>())
        {
            if (manner.Ending != Ending.HandsIn && done > half) break;
            Seconds(2);
            if (manner.LooksRound) LookRound(tracked.targetActor);
            if (done++ == half) DoSomethingElse(window.OpenReportWindow, window.language, () => window.OpenWindow(0), () => window.CloseWindow(false));
            Assert.False(tracked.IsFinished);
            Click(tracked.targetActor!);
            // Once more costs nothing and brings nothing.
            if (manner.ErrsFirst && !info.FinishedAll) Click(tracked.targetActor!);
            Assert.True(tracked.IsFinished);
        }
        Seconds(2);
        var points = info.coreTrackedObjects.Sum(static tracked => tracked.IsFinished ? tracked.fullScoreOfStep : 0);
        Assert.Equal((manner.Ending == Ending.HandsIn, points), (info.FinishedAll, info.Score));
        // It is handed in from a page that he has not opened, unless all is done.
        End(entry, window.actions, null, points, info.FinishedAll ? [window.sheet.scoreText!] : []);
        ComeHome(home);
    }
}
