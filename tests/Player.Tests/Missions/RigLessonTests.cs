using Engine.Base;
using Player.Controllers;
using Player.Tests.Controllers;

namespace Player.Tests.Missions;

/// <summary>A lesson of clicks, questions and talks on every rig that the settings know.</summary>
public sealed class RigLessonTests : RigTest
{
    /// <summary>Desktops with a touch screen keep the rig of the mouse.</summary>
    [Fact]
    public void FingersOnADesktopBringThemToo()
    {
        Use(InteractiveType.MouseCtrller3rdPSAtNormalPC);
        Screen.Resize(1920, 1080);
        MissionTest.WorkTitration(Rig, new RigHands(Rig, byFinger: true).Click);
        Assert.Empty(Errors);
    }

    [Theory]
    [MemberData(nameof(RigTests.Types), MemberType = typeof(RigTests))]
    public void TheTitrationBringsAllPoints(InteractiveType type)
    {
        Use(type);
        Screen.Resize(1920, 1080);
        MissionTest.WorkTitration(Rig, new RigHands(Rig).Click);
        Assert.Empty(Errors);
    }
}
