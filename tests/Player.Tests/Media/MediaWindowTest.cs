/*
 * Builds the content windows on a canvas of fixed size and gives tests the means to measure, click
 * and drag in them. The constructor leaves the controller in Windows, ready for use. Click finds
 * the middle with Edges and is a Drag over no distance.
 */
using Engine.Base;
using Engine.Content;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using Player.Media;

namespace Player.Tests.Media;

/// <summary>The panel of the content windows alone, 1920 x 1080, worked with the mouse.</summary>
public abstract class MediaWindowTest : PlayerTest
{
    protected readonly MultiMediaWindowController Windows;

    protected MediaWindowTest()
    {
        Screen.Resize(1920, 1080);
        Store.Create("SceneWindows");
        // The screen stays inactive until the windows hang below it, and frames pass before the
        // controller's instance is read.
        var screen = new SceneObject("Screen") { Active = false };
        screen.Add<Rect>();
        screen.Add<Canvas>();
        Store.Create("ContentWindows", screen);
        screen.Active = true;
        Frames(2);
        Windows = MultiMediaWindowController.instance!;
    }

    protected static (float Left, float Bottom, float Right, float Top) Edges(SceneObject what)
    {
        // The first and third corners lie opposite each other, which is enough for the four edges.
        var (low, _, high, _) = what.Get<Rect>()!.WorldCorners;
        return (MathF.Round(low.X), MathF.Round(low.Y), MathF.Round(high.X), MathF.Round(high.Y));
    }

    protected static void Click(SceneObject what)
    {
        var (left, bottom, right, top) = Edges(what);
        Drag((left + right) / 2, (bottom + top) / 2, 0, 0);
    }

    /// <summary>
    /// Frames pass between the steps so that each is seen, and the stop halfway makes it a
    /// movement, not a jump.
    /// </summary>
    protected static void Drag(float x, float y, float right, float up)
    {
        ScriptedInput.Move(x, y);
        Frames(2);
        ScriptedInput.Press();
        Frames(2);
        ScriptedInput.Move(x + right / 2, y + up / 2);
        Frames();
        ScriptedInput.Move(x + right, y + up);
        Frames(2);
        ScriptedInput.Release();
        Frames(2);
    }

    /// <summary>
    /// Finds hidden parts too; a name that does not occur gives null despite the return type.
    /// </summary>
    protected static T Part<T>(QVWindow window, string name) where T : Component =>
        window.Owner.GetAllBelow<T>(inactiveToo: true).Find(part => part.Owner.Name == name)!;
}
