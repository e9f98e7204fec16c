/*
 * Tests windows written as XML: where they stand, which is in front, how they close and how their
 * parts and clicks are bound to a class. Build wraps the elements in a scene with a canvas, reads
 * it with templates of the test and of the engine, and runs two frames. The tests then find
 * objects by name and use scripted input or call the components directly. LunchWin, Dish and
 * DishRow are the example that the binding tests fill from their XML. Faults in a template are
 * expected in Errors, not as exceptions.
 */
using System.Numerics;
using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Content;
using Engine.Input;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Engine.Tests.Content;

namespace Engine.Tests.Interface;

/// <summary>What a window's own class looks like: parts by name, and methods that its buttons name.</summary>
public sealed class LunchWin : Component
{
    /// <summary>
    /// Bound to the element Title, so the first letter may differ in case.
    /// </summary>
    [Part] public Label title = null!;
    /// <summary>
    /// The path may leave out levels between: the test puts another Row between Bottom and OkBtn.
    /// </summary>
    [Part("Bottom/OkBtn")] public Button ok = null!;
    /// <summary>
    /// May be missing, as the type allows null: no template here has a Note, and none of the
    /// expected errors names it.
    /// </summary>
    [Part] public Label? note;
    [Part] public Rows dishes = null!;

    [NotAuthored] public readonly List<string> Heard = [];

    /// <summary>
    /// Called through click="Order" in the XML, so the name and being public both matter.
    /// </summary>
    public void Order() => Heard.Add("order");

    /// <summary>
    /// Named by a button inside a row of the list; the dish that the row shows is passed along.
    /// </summary>
    public void Choose(Dish dish) => Heard.Add(dish.Name);
}

/// <summary>
/// A record, so two dishes with the same name and height are equal. The list can then tell that a
/// row already shows what it should.
/// </summary>
public sealed record Dish(string Name, float Height = 40);

public sealed class DishRow : Component
{
    [Part("Name")] public Button button = null!;
    /// <summary>
    /// Counts how often the row was filled, to show that unchanged rows are left alone.
    /// </summary>
    [NotAuthored] public int Fillings;

    public void Show(Dish dish)
    {
        Fillings++;
        button.Label!.Text = dish.Name;
        Owner.Get<Rect>()!.Height = dish.Height;
    }
}

public sealed class WindowTests : EngineTest
{
    private readonly ContentFolder folder = new();

    public WindowTests() => Screen.Resize(1920, 1080);

    public override void Dispose()
    {
        base.Dispose();
        folder.Dispose();
    }

    /// <summary>Puts elements on a canvas of their own, and lets them settle.</summary>
    private void Build(string elements, params (string, string)[] templates)
    {
        // The elements begin on the third line of a.xml, and the line numbers in the expected
        // errors depend on that. Templates given along become files in the same folder and can be
        // used by name.
        var source = folder.Source([("a.xml", $"<Scene>\n<Element name=\"Screen\"> <Canvas />\n{elements}</Element> </Scene>"), .. templates]);
        SceneLoad.Place(SceneFile.Read(new FolderSource(source.Name) { Next = Store.Source }, "a.xml")!);
        Frames(2);
    }

    private static T The<T>(string name) where T : class => World.Find(name)!.Get<T>()!;

    private static void Click(SceneObject on)
    {
        var corners = on.Get<Rect>()!.WorldCorners;
        var middle = (corners.LowerLeft + corners.UpperRight) / 2;
        ScriptedInput.Move(middle.X, middle.Y);
        ScriptedInput.Press();
        // A frame passes between press and release, so the target is seen pressed before it is
        // clicked.
        Frames();
        ScriptedInput.Release();
        Frames();
    }

    [Fact]
    public void AWindowStandsOnItsCanvasWhereverItHangs()
    {
        Build("""
            <Element name="Icon" dock="bottom left" width="40" height="40"> <Group /> <Clip />
              <Window name="Viewer" dock="top right" margin="0 10 20 0"> <Button name="Ok" label="确定" /> </Window>
            </Element>
            <Panel name="Cover" dock="fill" />
            """);
        // The window hangs in a small icon that moves, shrinks and is clipped. Halfway through all
        // this its corner must still be at 1920 - 20 and 1080 - 10, counted from the screen.
        var (icon, viewer) = (World.Find("Icon")!, World.Find("Viewer")!);
        Tween.Position(icon, new(900, 500, 0), 1);
        Tween.Scale(icon, 0.1f, 1);
        Tween.Size(icon.Get<Rect>()!, new(80), 1);
        Seconds(0.5);
        Assert.Equal(new Vector3(1900, 1070, 0), viewer.Get<Rect>()!.WorldCorners.UpperRight);
        var ok = The<Rect>("Ok").WorldCorners.LowerLeft;
        ScriptedInput.Move(ok.X + 5, ok.Y + 5);
        Frames();
        // Cover comes later in the scene and fills the screen, yet the window is in front of it.
        Assert.Equal("Ok", Pointers.Mouse.Target!.Name);
        // What a group above says still holds.
        icon.Get<Group>()!.Interactable = false;
        Assert.False(The<Button>("Ok").IsInteractable);
        icon.Get<Group>()!.BlocksPointers = false;
        Frames();
        Assert.Equal("Cover", Pointers.Mouse.Target!.Name);
        Assert.Empty(Errors);
    }

    [Fact]
    public void APressBringsAWindowBeforeThoseOfOtherParents()
    {
        Build("""
            <Element> <Window name="A" dock="center" width="400"> <Button name="InA" label="一" height="200" /> </Window> </Element>
            <Element> <Window name="B" dock="center" margin="300 0 0 0" width="400"> <Button name="InB" label="二" height="200" /> </Window> </Element>
            """);
        // X = 1100 lies in both windows and B, the later one, is in front. X = 800 lies only in A,
        // so the press there has to bring A forward, although the two have different parents.
        Assert.Equal("InB", At(1100, 540));
        ScriptedInput.Move(800, 540);
        ScriptedInput.Press();
        ScriptedInput.Release();
        Frames();
        Assert.Equal("InA", At(1100, 540));

        static string At(float x, float y)
        {
            ScriptedInput.Move(x, y);
            Frames(2);
            return Pointers.Mouse.Target!.Name;
        }
    }

    [Fact]
    public void AListOpensBeforeItsWindowWhateverThatIsFor()
    {
        // The window has the rank Message, and the list that opens from it must still be in front
        // or the click would not reach it.
        Build("""<Window name="Question" dock="center" rank="Message"> <Dropdown name="Speed" /> <Element height="300" /> </Window>""");
        The<Dropdown>("Speed").SetOptions(["标准", "高速"]);
        Click(World.Find("Speed")!);
        Frames(2);
        // The second entry, whose index 1 becomes the value.
        Click(World.Find("DropdownList")!.GetAllBelow<Toggle>()[1].Owner);
        Assert.Equal(1, The<Dropdown>("Speed").Value);
    }

    [Fact]
    public void AWindowFadesAsOnePicture()
    {
        Build("""<Window name="W" dock="center"> <Element name="List" height="300"> <Clip /> <Panel name="Row" dock="fill" fill="white" radius="0" /> </Element> </Window>""");
        // The pixel read below is column 960 of row 540, at four bytes a pixel. White at half
        // strength over black gives about 128 there, which holds only if the window is drawn whole
        // first and faded afterwards.
        The<Group>("W").Alpha = 0.5f;
        // Half white over black: the window's own ground does not show through the row.
        Assert.Equal(128, ScreenPicture.Take(Color.Black).Pixels[(540 * 1920 + 960) * 4], 1f);
    }

    /// <summary>
    /// The three cases cover both motions together and singly, the three states a closed window can
    /// be left in, and whether it keeps the pointer while it closes.
    /// </summary>
    [Theory]
    [InlineData(WindowMotion.FadeAndShrink, ClosedWindow.Transparent, false)]
    [InlineData(WindowMotion.Shrink, ClosedWindow.Off, false)]
    [InlineData(WindowMotion.Fade, ClosedWindow.Destroyed, true)]
    public void AWindowClosesAsItsTemplateSays(WindowMotion motion, ClosedWindow after, bool holdsPointer)
    {
        Build($"""<Panel name="Behind" dock="fill" /> <Window name="W" dock="center" motion="{motion}" afterClosing="{after}" holdsPointer="{(holdsPointer ? "true" : "false")}"> <Button name="CloseBtn" label="x" click="Close" /> </Window>""");
        var (window, closed) = (The<Window>("W"), 0);
        window.onClosed.Add(() => closed++);
        Click(World.Find("CloseBtn")!);
        // Closed counts from the click on, though the motion still runs and onClosed is told only
        // at its end.
        Assert.False(window.IsOpen);
        Frames();
        // While it closes, a window that holds the pointer still takes it, and otherwise the
        // pointer already reaches what is behind.
        Assert.Equal(holdsPointer ? "CloseBtn" : "Behind", Pointers.Mouse.Target!.Name);
        Seconds(0.2);
        var (alpha, scale) = (window.Owner.Get<Group>()!.Alpha, window.Owner.LocalScale.X);
        // In the middle of the motion: alpha is on its way unless the window only shrinks, and
        // scale is unless it only fades. Nothing has been told yet.
        Assert.Equal((motion != WindowMotion.Shrink, motion != WindowMotion.Fade, 0), (alpha is > 0 and < 1, scale is > 0 and < 1, closed));
        Seconds(0.2);
        Assert.Equal((1, "Behind"), (closed, Pointers.Mouse.Target!.Name));
        // The variable still refers to the object, but a destroyed component compares equal to
        // null.
        Assert.Equal(after == ClosedWindow.Destroyed, window == null);
        if (window == null) return;
        // A transparent window stays active and one that is off does not; Open has to bring back
        // both.
        Assert.Equal(after == ClosedWindow.Transparent, window.Owner.Active);
        window.Open();
        Seconds(0.1);
        Assert.True(window.Owner.Get<Group>()!.Alpha < 1 || window.Owner.LocalScale.X < 1);
        // Opened again while it closes, it stays.
        window.Close();
        Seconds(0.1);
        window.Open();
        // Long enough for the motion to end. The count stays 1, since the closing that was broken
        // off is not told.
        Seconds(0.4);
        Assert.Equal((1, 1f, Vector3.One, true), (closed, window.Owner.Get<Group>()!.Alpha, window.Owner.LocalScale, window.Owner.Active));
    }

    [Fact]
    public void PartsAndClicksAreBoundByName()
    {
        Build("""
            <Window name="Lunch" dock="center">
              <LunchWin />
              <Column> <Label name="Title" text="午饭" /> <Row name="Bottom"> <Row> <Button name="OkBtn" label="好" click="Order" /> </Row> </Row> </Column>
              <ScrollView name="View" maxHeight="180"> <Label text="今天" height="30" /> <Rows name="Dishes" row="@DishRow" /> <Button name="More" label="更多" /> </ScrollView>
            </Window>
            """, ("templates/DishRow.xml", """<Object name="DishRow"> <Rect /> <Stack /> <DishRow /> <Button name="Name" label="" click="Choose" /> </Object>"""));
        Assert.Empty(Errors);
        var lunch = The<LunchWin>("Lunch");
        Assert.Equal(("午饭", "好"), (lunch.title.Text, lunch.ok.Label!.Text));
        // The button only names Order. It is looked for in the components above, up to the window,
        // and found in LunchWin.
        Click(lunch.ok.Owner);
        Assert.Equal(["order"], lunch.Heard);

        // Rows of different height, a fixed part before and behind, and a view that is as high as all of it up to a limit.
        var view = The<Rect>("View");
        List(new Dish("面"), new Dish("饭", 60));
        Assert.Equal(30 + 40 + 60 + 44, view.Size.Y);
        // The fixed parts and rows now need 30 + 40 + 40 + 70 + 40 + 44 = 264, so the view stops
        // at its maxHeight of 180.
        List(new Dish("汤"), new Dish("面"), new Dish("饭", 70), new Dish("菜"));
        Assert.Equal(180, view.Size.Y);
        var rows = lunch.dishes.Owner.GetAllBelow<DishRow>();
        Assert.Equal(["汤", "面", "饭", "菜"], rows.ConvertAll(row => row.button.Label!.Text));
        // The noodles were the first row and are now the second. As an equal dish was shown
        // before, its row is not filled again.
        Assert.Equal(1, rows[1].Fillings);
        Click(rows[1].Owner);
        Assert.Equal(["order", "面"], lunch.Heard);
        // With no dishes only the label and the button are left.
        List();
        Assert.Equal(30 + 44, view.Size.Y);

        void List(params Dish[] dishes)
        {
            // The second argument fills a row from its dish, and the list decides for which rows
            // to call it. The frame after it lets the heights settle before they are read.
            lunch.dishes.Show(dishes, (DishRow row, Dish dish) => row.Show(dish));
            Frames();
        }
    }

    /// <summary>
    /// The cases are a part that is missing, a part without the right component, a misspelt method
    /// and an unknown one. Only a name close to an existing method gets a suggestion.
    /// </summary>
    [Theory]
    [InlineData("", "a.xml(4): W has no Bottom/OkBtn, which LunchWin needs")]
    [InlineData("""<Row name="Bottom"> <Label name="OkBtn" /> </Row>""", "a.xml(4): Bottom/OkBtn in W has no Button, which LunchWin needs")]
    [InlineData("""<Row name="Bottom"> <Button name="OkBtn" click="Ordr" /> </Row>""", "a.xml(5): no component up to W has a public method Ordr; did you mean Order?")]
    [InlineData("""<Row name="Bottom"> <Button name="OkBtn" click="Outside" /> </Row>""", "a.xml(5): no component up to W has a public method Outside")]
    public void WhatDoesNotFitIsSaidWhenTheTemplateIsRead(string parts, string error)
    {
        Build($"""
            <Window name="W">
            <LunchWin /> <Label name="Title" /> <Rows name="Dishes" />
            {parts}
            </Window>
            """);
        Assert.Equal([error], Errors);
    }

    [Fact]
    public void APictureMadeSmallerGetsNoDarkEdges()
    {
        Build("""<Image name="Logo" dock="center" width="64" height="64" />""");
        // Made four times smaller, so column 32 mixes the source columns 128 to 131, two white and
        // two clear. If the hidden black counted in that mix, a grey line would show on the white
        // ground.
        var picture = new Picture(256, 256);
        // Beside the white, what cannot be seen is black.
        for (var y = 0; y < 256; y++)
            for (var x = 0; x < 130; x++) picture[x, y] = Color.White;
        The<Image>("Logo").Texture = new(picture);
        Frames();
        Assert.InRange(ScreenPicture.Take(Color.White).Pixels.Min(), 250, 255);
    }
}
