using Engine.Scenes;
using Player.CourseModel;
using Player.Hub;

namespace Player.Tests.Hub;

/// <summary>A load always ends, whatever is wrong with what arrives.</summary>
public sealed class ArrivalTests : HubTest
{
    private readonly List<string> told = [];

    [Theory]
    [InlineData("whole", "taken, shown", VisitLoad.Shown, "")]
    [InlineData("mistake", "failed", VisitLoad.Failed, "加载失败。资源有错误，不能打开")]
    [InlineData("of another kind", "failed", VisitLoad.Failed, "加载失败。资源里没有这个")]
    [InlineData("destroyed", "failed", VisitLoad.Failed, "加载失败。资源有错误，不能打开")]
    [InlineData("left", "", VisitLoad.None, "")]
    public void TheLearnerReadsWhyNothingComes(string what, string happened, VisitLoad load, string tip)
    {
        var entry = Authored("thing[cuso]", "<Object name=\"Thing\" />");
        entry.BeginVisit();
        var arrival = new Arrival(entry, Hub)
        {
            Take = root =>
            {
                if (what == "mistake") throw new InvalidOperationException("a mistake in the resource");
                if (what == "of another kind") return "资源里没有这个";
                if (what == "destroyed") root.Destroy();
                else told.Add("taken");
                return "";
            },
            Block = "",
            Override = _ => { },
            Show = _ => told.Add("shown"),
            Failed = () => told.Add("failed"),
        }.Begin();
        if (what == "left") entry.Visit.Close();
        Until(() => !arrival.IsRunning);
        Frames(2);
        Assert.Equal((happened, load, tip), (string.Join(", ", told), entry.Visit.Load, Tip));
        Assert.Equal(what == "whole", World.Find("Thing") != null);
    }
}
