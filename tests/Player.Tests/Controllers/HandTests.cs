using Engine.Input;
using Player.Controllers;

namespace Player.Tests.Controllers;

public class HandTests : DesktopTest
{
    [Fact]
    public void Hover()
    {
        var cube = Cube<Actor>(default);
        Frames(2);
        Assert.Same(cube.Owner, Hand.hitTran);
        ScriptedInput.Strike(Key.W, Key.LeftCtrl, Key.LeftShift);
        Frames(3);
        Assert.True(Rig.IsFirstPerson);
    }
}
