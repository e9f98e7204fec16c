using System.Numerics;
using Engine.Base;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;
using SkiaSharp;

namespace Engine.Tests.Interface;

public class InterfaceTests : EngineTest
{
    private static readonly List<string> Notes = [];

    private class Patch : Graphic
    {
        public int Painted;

        protected internal override void Paint(SKCanvas canvas, float width, float height)
        {
            Painted++;
            using var paint = new SKPaint { Color = SKColors.Red };
            canvas.DrawRect(0, 0, width, height, paint);
        }
    }

    private sealed class Ears : Component, IPointerEnterHandler, IPointerExitHandler, IPointerDownHandler, IPointerUpHandler, IPointerClickHandler, IHoverHandler
    {
        public void OnPointerEnter(PointerEvent pointer) => Notes.Add($"{Owner.Name} enter");
        public void OnPointerExit(PointerEvent pointer) => Notes.Add($"{Owner.Name} exit");
        public void OnPointerDown(PointerEvent pointer) => Notes.Add($"{Owner.Name} down");
        public void OnPointerUp(PointerEvent pointer) => Notes.Add($"{Owner.Name} up");
        public void OnPointerClick(PointerEvent pointer) => Notes.Add($"{Owner.Name} click {pointer.Clicks}");
        public void OnHover(bool inside) => Notes.Add($"{Owner.Name} hover {inside}");
    }

    private readonly SceneObject canvas;

    public InterfaceTests()
    {
        Notes.Clear();
        Screen.Resize(960, 540);
        canvas = new SceneObject("canvas");
        canvas.Add<Rect>();
        canvas.Add<Canvas>();
    }

    private static SceneObject Element(SceneObject parent, string name, string dock, float width = 100, float height = 50, string margin = "0")
    {
        var made = new SceneObject(name, parent);
        made.Add<Rect>(rect =>
        {
            rect.Dock = dock;
            rect.Margin = margin;
            if (width > 0) rect.Width = width;
            if (height > 0) rect.Height = height;
        });
        made.Add<Patch>();
        return made;
    }

    private static void Point(float x, float y, bool down = false)
    {
        ScriptedInput.Move(x, y);
        if (down) ScriptedInput.Press();
        else ScriptedInput.Release();
        Frames();
    }

    [Fact]
    public void AMarginWithoutDockIsTold()
    {
        Element(canvas, "docked", "left", margin: "8");
        Assert.Empty(Errors);
        Element(canvas, "idle", "", margin: "8");
        Assert.Contains("margin", Assert.Single(Errors));
    }

    [Fact]
    public void PlacesOnTheScreenAreRealPixels()
    {
        var corner = Element(canvas, "corner", "top right", margin: "0 24 24 0").Get<Rect>()!;
        var fill = Element(canvas, "fill", "fill", margin: "10 20 30 40").Get<Rect>()!;
        var bar = Element(canvas, "bar", "bottom", height: 80).Get<Rect>()!;
        Assert.Equal(new Vector3(948, 528, 0), corner.WorldCorners.UpperRight);
        Assert.Equal(new Vector3(898, 503, 0), corner.WorldCorners.LowerLeft);
        Assert.Equal((new Vector3(5, 20, 0), new Vector3(945, 530, 0)), (fill.WorldCorners.LowerLeft, fill.WorldCorners.UpperRight));
        Assert.Equal(new Vector2(1920, 80), bar.Size);
        Screen.Resize(1920, 1080);
        Assert.Equal(new Vector3(1896, 1056, 0), corner.WorldCorners.UpperRight);
        corner.Owner.Position = new(960, 540, 0);
        Assert.Equal(new Vector2(-960, -540), corner.Offset);
    }

    [Fact]
    public void RowsAndColumnsShareOutTheirRoom()
    {
        var column = Element(canvas, "column", "center", 300, 10);
        column.Add<Stack>(stack => { stack.Padding = "10"; stack.Gap = 5; stack.FitHeight = true; });
        var row = Element(column, "row", "", 0, 0);
        row.Add<Stack>(stack => { stack.Vertical = false; stack.Align = Stack.Across.Center; });
        var icon = Element(row, "icon", "", 20, 20).Get<Rect>()!;
        var title = Element(row, "title", "", 0, 30).Get<Rect>()!;
        title.Grow = 1;
        var last = Element(column, "last", "", 0, 60).Get<Rect>()!;
        Frames();
        Assert.Equal(new Vector2(300, 10 + 30 + 5 + 60 + 10), column.Get<Rect>()!.Size);
        Assert.Equal((new Vector2(280, 30), new Vector2(260, 30), new Vector2(280, 60)), (row.Get<Rect>()!.Size, title.Size, last.Size));
        Assert.Equal(title.WorldCorners.LowerLeft.X, icon.WorldCorners.LowerRight.X, 3);
        row.Active = false;
        Frames();
        Assert.Equal(80, column.Get<Rect>()!.Height);
        last.Height = 100;
        Layouts.Rebuild(last);
        Assert.Equal(120, column.Get<Rect>()!.Height);
    }

    [Fact]
    public void AColumnThatFitsItsContentStillTakesItsShareOfAnotherOne()
    {
        var outer = Element(canvas, "outer", "center", 300, 400);
        outer.Add<Stack>();
        var shares = Element(outer, "shares", "", 0, 0);
        shares.Add<Stack>(stack => stack.FitHeight = true);
        shares.Get<Rect>()!.Grow = 1;
        Element(shares, "tall", "", 0, 900);
        Element(outer, "foot", "", 0, 100);
        Frames();
        Assert.Equal((300, outer.Get<Rect>()!.WorldCorners.UpperLeft), (shares.Get<Rect>()!.Height, shares.Get<Rect>()!.WorldCorners.UpperLeft));
    }

    [Fact]
    public void ThePointerReachesTheTopmostElementAndThenTheFirstReceiverAbove()
    {
        var window = Element(canvas, "window", "center", 400, 400);
        window.Add<Ears>();
        var button = Element(window, "button", "center");
        button.Add<Ears>();
        Element(button, "label", "fill", 0, 0);
        Frames();
        Point(480, 270);
        Assert.Equal(["button enter", "button hover True", "window hover True"], Notes);
        Notes.Clear();
        Point(480, 270, down: true);
        Point(480, 271);
        Point(480, 271, down: true);
        Point(480, 200);
        Assert.Equal(["button down", "button up", "button click 1", "button down", "button exit", "window enter", "button hover False", "button up"], Notes);
        Assert.True(Pointers.IsOverInterface());
        Point(5, 5);
        Assert.False(Pointers.IsOverInterface());
    }

    [Fact]
    public void AGroupCanLetThePointerThroughAndATransparentOneStillBlocks()
    {
        Element(canvas, "behind", "center", 400, 400).Add<Ears>();
        var front = Element(canvas, "front", "center", 400, 400);
        front.Add<Ears>();
        var group = front.Add<Group>(g => g.Alpha = 0);
        Frames();
        Point(480, 270);
        Assert.Equal("front enter", Notes[0]);
        group.BlocksPointers = false;
        Point(480, 270);
        Assert.Contains("behind enter", Notes);
    }

    [Fact]
    public void WhatIsCutOffCannotBePointedAt()
    {
        var view = Element(canvas, "view", "center", 100, 100);
        view.Add<Clip>();
        var inside = Element(view, "inside", "center", 400, 50);
        inside.Add<Ears>();
        Frames();
        Point(480 + 80, 270);
        Assert.Empty(Notes);
        Point(480 + 20, 270);
        Assert.NotEmpty(Notes);
    }

    [Fact]
    public void NothingStaysLitWhenTheMouseLeavesTheWindowUnlessItDrags()
    {
        Element(canvas, "button", "center").Add<Ears>();
        Frames();
        Point(480, 270);
        ScriptedInput.Press();
        Frames();
        Notes.Clear();
        ScriptedInput.Leave();
        Frames();
        Assert.Empty(Notes);
        ScriptedInput.Release();
        Frames();
        ScriptedInput.Leave();
        Frames();
        Assert.Equal(["button up", "button click 1", "button exit", "button hover False"], Notes);
    }

    [Fact]
    public void ACanvasInTheWorldIsMetByARay()
    {
        var panel = new SceneObject("panel") { Position = new(0, 1, 3), LocalScale = new(0.001f) };
        panel.Add<Rect>(rect => rect.SizeDelta = new(1000, 500));
        panel.Add<Canvas>(c => c.InWorld = true);
        var button = Element(panel, "button", "top right");
        button.Add<Ears>();
        // A pop-up with an order of its own goes with the canvas that it hangs in.
        button.Add<Canvas>(c => (c.OwnOrder, c.Order) = (true, 90));
        Frames();
        var hand = Pointers.Get(-2);
        hand.Ray = new(new(0.45f, 1.23f, 0), Vector3.UnitZ);
        Frames();
        Assert.Equal(["button enter", "button hover True"], Notes);
        Assert.Equal(3, hand.Distance, 3);
        hand.Ray = new(new(0.45f, 1.23f, 6), -Vector3.UnitZ);
        Frames();
        Assert.False(hand.IsOverInterface);
    }

    [Fact]
    public void OfCanvasesInOnePlaneTheOneDrawnLastIsMet()
    {
        // Whatever they hang from, they stand at the same place, but for the rounding.
        SceneObject Panel(int order)
        {
            var holder = new SceneObject("holder") { LocalPosition = new(order, 2, 3), LocalEuler = new(0, 31 * order, 0), LocalScale = new(1 + 0.3f * order) };
            var panel = new SceneObject("panel", holder) { LocalScale = new(0.00083f / (1 + 0.3f * order)) };
            panel.SetPose(new(0.3f, 1.1f, 2.7f), Angles.FromEuler(new(7, 23, 0)));
            panel.Add<Rect>(rect => rect.SizeDelta = new(1920, 1080));
            panel.Add<Canvas>(c => (c.InWorld, c.Order) = (true, order));
            return panel;
        }
        Element(Panel(2), "cover", "fill", 0, 0);
        var button = Element(Panel(1), "button", "top right", 90, 40, "0 24 133 0");
        Frames();
        var (hand, met) = (Pointers.Get(-2), new HashSet<string>());
        for (var x = -40; x <= 40; x += 4)
        {
            hand.Ray = new(default, Vector3.Normalize(button.PointToWorld(new(x - 45, -20, 0))));
            Frames();
            met.Add(hand.Target!.Name);
        }
        Assert.Equal(["cover"], met);
    }

    [Fact]
    public void OfCanvasesInTheWorldTheOneDrawnInFrontIsMet()
    {
        SceneObject Panel(string name, float away, int order, bool inFront)
        {
            var panel = new SceneObject(name) { Position = new(0, 0, away), LocalScale = new(0.001f) };
            panel.Add<Rect>(rect => rect.SizeDelta = new(1000, 500));
            panel.Add<Canvas>(c => (c.InWorld, c.Order, c.AlwaysInFront) = (true, order, inFront));
            Element(panel, "face", "fill", 0, 0);
            return panel;
        }
        Panel("lesson", 1, 90, inFront: false);
        Panel("window", 2, 0, inFront: true);
        var question = Panel("question", 3, 5, inFront: true);
        // A name floats before all of them, and no ray is meant for it.
        var name = Panel("name", 1.5f, 60, inFront: true).Add<Group>();
        name.BlocksPointers = false;
        var hand = Pointers.Get(-2);
        hand.Ray = new(default, Vector3.UnitZ);
        Frames(2);
        Assert.Equal("question", hand.Target!.Parent!.Name);
        question.Destroy();
        Frames(2);
        Assert.Equal("window", hand.Target!.Parent!.Name);
    }

    [Fact]
    public void AHandDragsWhatLiesOnACanvasInsideOneInTheWorld()
    {
        var panel = new SceneObject("panel") { Position = new(0, 1, 2), LocalScale = new(0.001f) };
        panel.Add<Rect>(rect => rect.SizeDelta = new(1000, 500));
        panel.Add<Canvas>(c => c.InWorld = true);
        var room = new SceneObject("room", panel);
        room.Add<Rect>(rect => rect.Dock = "fill");
        room.Add<Canvas>();
        var slider = Element(room, "slider", "center", 400, 40).Add<Slider>();
        var hand = Pointers.Get(-2);
        void PointAt(float x, bool down)
        {
            hand.Ray = new(new(0, 1, 0), Vector3.Normalize(new(x, 0, 2)));
            hand.Buttons[0] = down;
            Frames();
        }
        PointAt(-0.2f, down: false);
        PointAt(-0.2f, down: true);
        foreach (var (x, share) in new[] { (-0.1f, 0.25f), (0, 0.5f), (0.1f, 0.75f) })
        {
            PointAt(x, down: true);
            Assert.Equal(share, slider.Share, 2);
        }
        PointAt(0.1f, down: false);
    }

    [Fact]
    public void APointerKeepsNothingThatIsGone()
    {
        var gone = Clicked();
        Frames(2);
        Collect();
        Assert.False(gone.TryGetTarget(out _));

        [System.Runtime.CompilerServices.MethodImpl(System.Runtime.CompilerServices.MethodImplOptions.NoInlining)]
        WeakReference<SceneObject> Clicked()
        {
            var button = Element(canvas, "button", "center");
            button.Add<Ears>();
            Frames();
            Point(480, 270);
            Point(480, 270, down: true);
            Point(480, 270);
            Assert.Contains("button click 1", Notes);
            button.Destroy();
            return new(button);
        }
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void ACanvasOnTheScreenStaysThereWhateverBecomesOfTheModelThatItHangsFrom(bool wasSeen)
    {
        var model = new SceneObject("model");
        var own = new SceneObject("own", model);
        own.Add<Rect>();
        own.Add<Canvas>();
        var corner = Element(own, "corner", "top right").Get<Rect>()!;
        if (wasSeen) Frames();
        Layouts.Run();
        var place = corner.WorldCorners;
        model.SetPose(new(3, 1, 2), Angles.FromEuler(new(0, 40, 10)));
        model.LocalScale = new(2.5f);
        Frames();
        Assert.True(Vector3.Distance(place.LowerLeft, corner.WorldCorners.LowerLeft) < 0.1f && Vector3.Distance(place.UpperRight, corner.WorldCorners.UpperRight) < 0.1f);
    }
}
