/*
 * Tests that a whole window can be written as a short scene file and works: the XML is read from a
 * temporary folder and placed in the world, and a scripted click on one of its buttons has to
 * arrive exactly once.
 */
using Engine.Content;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tests.Content;

namespace Engine.Tests.Interface;

public class WidgetTests : EngineTest
{
    private readonly ContentFolder folder = new();

    public override void Dispose()
    {
        base.Dispose();
        // Only after the base class has cleaned up, as the scene was read from this folder.
        folder.Dispose();
    }

    [Fact]
    public void AWindowIsWrittenInAFewLines()
    {
        var source = folder.Source(("a.xml", """
            <Scene>
              <Element name="Screen">
                <Canvas />
                <Window name="MsgWin" dock="center">
                  <Label name="Text" style="message" text="实验数据还没有提交，退出后将不再保留。现在去提交吗？" />
                  <Row name="Bottom" gap="10" justify="End">
                    <Button name="CancelBtn" label="取消" look="Text" />
                    <Element grow="1" />
                    <Button name="ButtonB" label="不提交" />
                    <Button name="ButtonA" label="去提交" look="Primary" />
                  </Row>
                </Window>
              </Element>
            </Scene>
            """));
        // The folder holds only a.xml. Templates such as Window and Button come from the store's
        // own source, which is asked next.
        SceneLoad.Place(SceneFile.Read(new FolderSource(source.Name) { Next = Store.Source }, "a.xml")!);
        Frames(2);
        Assert.Empty(Errors);
        // The picture is written only where PICTURES names a folder.
        if (Environment.GetEnvironmentVariable("PICTURES") is { } place) File.WriteAllBytes(Path.Combine(place, "window.png"), ScreenPicture.Take(new(0.5f, 0.6f, 0.6f)).EncodePng());
        var button = World.Find("ButtonA")!.Get<Button>()!;
        var clicks = 0;
        button.onClick.Add(() => clicks++);
        var corners = World.Find("ButtonA")!.Get<Rect>()!.WorldCorners;
        // Five pixels inside the lower left corner, so the button has to take the pointer near its
        // edge too and not just on the label.
        ScriptedInput.Move(corners.LowerLeft.X + 5, corners.LowerLeft.Y + 5);
        ScriptedInput.Press();
        ScriptedInput.Release();
        Frames(2);
        Assert.Equal(1, clicks);
    }
}
