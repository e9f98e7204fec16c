/*
 * Runs 70 frames of 1/30 second, a little over two seconds, and expects m_FPS to be 30.
 */
using Engine.Hosting;
using Engine.Scenes;
using Player.Core;

namespace Player.Tests.Core;

public class DontDestroyedTests : PlayerTest
{
    [Fact]
    public void CountsThePicturesOfASecond()
    {
        new SceneObject("[BaseManager]").Add<DontDestroyed>();
        for (var i = 0; i < 70; i++) App.Frame(1 / 30.0);
        Assert.Equal(30, DontDestroyed.m_FPS, 0.01f);
    }
}
