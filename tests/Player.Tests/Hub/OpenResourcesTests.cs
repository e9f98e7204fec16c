using Player.CourseModel;
using Player.Hub;

namespace Player.Tests.Hub;

public sealed class OpenResourcesTests : PlayerTest
{
    [Fact]
    public void EachOpeningIsAVisitAndTheLastOneIsInFront()
    {
        var (open, text, first, second) = (new OpenResources(), new QVText("a.txt"), new QVCustomScene("b[cuss]"), new QVCustomScene("c[cuss]"));
        Assert.True(open.Open(first));
        Assert.True(open.Open(text));
        var visit = text.Visit;
        Assert.True(open.Open(second));
        Assert.False(open.HasSceneBelowFront);
        Assert.False(open.Open(text));
        Assert.Same(visit, text.Visit);
        Assert.True(open.IsFront(text) && open.IsFront(new QVText("a.txt")) && !open.IsFront(first));

        Assert.True(open.Close(text));
        Assert.True(open.HasSceneBelowFront);
        Assert.False(open.Close(text));
        Assert.True(open.Open(text));
        Assert.NotSame(visit, text.Visit);
    }
}
