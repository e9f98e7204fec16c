using System.Globalization;
using Engine.Files;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;

namespace Player.Shell;

/// <summary>A pen to draw with over the picture: nothing below it reacts meanwhile. What was drawn goes when it is put away.</summary>
[OneInProgram]
public sealed class MainPainter : Component
{
    private const string SizeKey = "PainterBrushSize", HardnessKey = "PainterBrushHardness", OpacityKey = "PainterBrushOpacity", ColorKey = "PainterBrushColor";

    /// <summary>How wide the slider's 1 is, in units of the interface.</summary>
    private const float WidthOfOne = 8;

    /// <summary>Before whatever fills the screen, but not before questions.</summary>
    private const int OverAll = 92;

    public static MainPainter? Instance => World.Latest<MainPainter>();

    /// <summary>Whether what was chosen last time is chosen again.</summary>
    public bool loadPrefs = true;

    /// <summary>Buttons beside the tools that nobody can press while the pen is out: they look so, and take no ink.</summary>
    public SceneObject?[] resting = [];

    private (Canvas Canvas, int Order)[] raised = [];
    private bool wasFull, wasUnfolded;

    /// <summary>What was drawn over pages of slides that are open: it comes back with its page.</summary>
    private readonly Dictionary<(object Slides, int Page), PaintSurface.Drawing> aside = [];

    /// <summary>The slides over which the present drawing lies, as far as a page of them was turned.</summary>
    private object? under;

    [Part("Sheet")] public PaintSurface surface = null!;
    [Part("Background")] public SceneObject bgImageGObj = null!;
    [Part("Bar")] public Window paintCtrlWin = null!;
    [Part("Bar/Functions")] public SceneObject functionPanel = null!;
    [Part("Palette")] public SceneObject colorPalette = null!;
    [Part("Brush")] public Toggle brushTool = null!;
    [Part("Eraser")] public Toggle eraseTool = null!;
    [Part("Color")] public Button colorButton = null!;
    [Part("Color/Mark")] public Box colorMark = null!;
    [Part("Size/Slider")] public Slider brushSizeSlider = null!;
    [Part("Hardness/Slider")] public Slider hardnessSlider = null!;
    [Part("Opacity/Slider")] public Slider opacitySlider = null!;
    [Part("UndoBtn")] public Button undoButton = null!;
    [Part("RedoBtn")] public Button redoButton = null!;
    [Part("VisibleBtn")] public Button visibleButton = null!;
    [Part("VisibleBtn/Label")] public Label painterVisibleStatusText = null!;
    [Part("BackgroundBtn")] public Button bgButton = null!;
    [Part("ClearBtn")] public Button clearButton = null!;
    [Part("QuitBtn")] public Button quitButton = null!;

    /// <summary>Whether one can draw now.</summary>
    public bool IsOpen { get; private set; }

    public void StartPainter()
    {
        // On an empty sheet the eraser of last time would do nothing.
        IsOpen = brushTool.IsOn = true;
        SwitchScreenVisible(true);
        paintCtrlWin.Open();
    }

    public void QuitPaint()
    {
        IsOpen = OcuviaHead.PaintOwnsClick = false;
        aside.Clear();
        surface.Clear();
        surface.Owner.Active = bgImageGObj.Active = colorPalette.Active = bgButton.On = false;
        Rest(false);
        paintCtrlWin.Close();
    }

    public void ClearScreen() => surface.Clear();

    /// <summary>Hides what was drawn, and the tools with it; one can work below meanwhile.</summary>
    public void SwitchScreenVisible(bool visible)
    {
        surface.Owner.Active = functionPanel.Active = OcuviaHead.PaintOwnsClick = visible;
        Rest(visible);
        bgImageGObj.Active = visible && bgButton.On;
        colorPalette.Active = false;
        painterVisibleStatusText.Text = visible ? "禁用" : "启用";
    }

    public void SwitchVisible() => SwitchScreenVisible(!surface.Owner.Active);

    public void SwitchBackground() => SwitchBGVisible(!bgButton.On);

    public void SwitchBGVisible(bool visible) => bgImageGObj.Active = bgButton.On = visible;

    public void OpenColorPalette() => colorPalette.Active = !colorPalette.Active;

    public void OnUndo() => surface.Undo();

    public void OnRedo() => surface.Redo();

    /// <summary>The opacity stays.</summary>
    public void ColorClick(Color color)
    {
        surface.Color = color with { A = surface.Color.A };
        colorMark.Fill = color with { A = 1 };
        Preferences.SetText(ColorKey, string.Concat(new[] { color.R, color.G, color.B }.Select(part => ((int)MathF.Round(part * 255)).ToString("X2", CultureInfo.InvariantCulture))));
        colorPalette.Active = false;
    }

    /// <summary>The way to the pen, and back from it, lies before the sheet and before slides that fill the screen.</summary>
    protected override void OnUpdate()
    {
        var isFull = Projection.Current.IsFull;
        if (isFull != wasFull && SysMenuManager.Instance is var menu && menu != null)
        {
            // The row of tools comes back as it was.
            if (!isFull && wasUnfolded && !IsOpen) menu.ShowFunctionPanel();
            wasUnfolded = isFull && menu.toolsWin.Active;
            if (isFull) menu.HideAllFunctionPanelToOneButton();
        }
        wasFull = isFull;
        // The tools stay in use beside an editor of courses, and their panels would open behind it.
        Raise(isFull || IsOpen || Desktop.IsEditing);
        colorButton.On = colorPalette.Active;
    }

    private void Raise(bool high)
    {
        if (high == raised.Length > 0) return;
        foreach (var (canvas, order) in raised)
            if (canvas != null) canvas.Order = order;
        raised = [];
        if (!high) return;
        var tools = SysMenuManager.Instance is var menu && menu != null ? menu.Owner.Get<Canvas>() : null;
        var sheet = Owner.Get<Canvas>()!;
        raised = tools == null ? [(sheet, sheet.Order)] : [(sheet, sheet.Order), (tools, tools.Order)];
        for (var i = 0; i < raised.Length; i++) raised[i].Canvas.Order = OverAll + i;
    }

    private void Rest(bool rests)
    {
        foreach (var thing in resting)
            if (thing != null) thing.GetOrAdd<Group>().Interactable = !rests;
    }

    protected override void OnStart()
    {
        foreach (var (button, does) in new (Button, Action)[] { (colorButton, OpenColorPalette), (undoButton, OnUndo), (redoButton, OnRedo), (bgButton, SwitchBackground), (clearButton, ClearScreen), (visibleButton, SwitchVisible), (quitButton, QuitPaint) }) button.onClick.Add(does);
        paintCtrlWin.Owner.Get<FocusScope>()!.onEscape.Add(() =>
        {
            if (colorPalette.Active) colorPalette.Active = false;
            else QuitPaint();
        });
        eraseTool.onValueChanged.Add(on => surface.Erases = on);
        foreach (var swatch in colorPalette.GetAllBelow<Button>(inactiveToo: true)) swatch.onClick.Add(() => ColorClick(swatch.Owner.Find("Fill")!.Get<Box>()!.Fill));
        Follow(brushSizeSlider, SizeKey, value => surface.BrushSize = value * WidthOfOne);
        Follow(hardnessSlider, HardnessKey, value => surface.Hardness = value);
        Follow(opacitySlider, OpacityKey, value => surface.Color = surface.Color with { A = value });
        var color = loadPrefs ? Preferences.GetText(ColorKey) : "";
        // White would not be seen in a bright laboratory, nor on the background.
        ColorClick(Color.TryParse("#" + color, out var last) ? last : new Color(1, 0.3f, 0.24f));
        surface.onHistoryChanged.Add(() =>
        {
            ShowHistory();
            // Whoever draws has chosen.
            colorPalette.Active = false;
        });
        ShowHistory();
        surface.Spares = below => Array.Exists(resting, thing => thing != null && below.IsAtOrBelow(thing));
        Projection.Current.Turned += Turn;
        Projection.Current.Closed += Forget;
        QuitPaint();
    }

    protected override void OnDestroy()
    {
        Projection.Current.Turned -= Turn;
        Projection.Current.Closed -= Forget;
    }

    private void Turn(object slides, int from, int to)
    {
        under = slides;
        if (surface.PutAside() is { } drawn) aside[(slides, from)] = drawn;
        if (aside.Remove((slides, to), out var before)) surface.Take(before);
    }

    private void Forget(object slides)
    {
        // What was drawn over the last page would lie over the film that comes next.
        if (under == slides)
        {
            under = null;
            surface.Clear();
        }
        foreach (var page in aside.Keys.Where(page => page.Slides == slides).ToList()) aside.Remove(page);
    }

    private void ShowHistory() => (undoButton.Interactable, redoButton.Interactable) = (surface.CanUndo, surface.CanRedo);

    private void Follow(Slider slider, string key, Action<float> set)
    {
        slider.SetValueWithoutNotify(loadPrefs ? Preferences.GetFloat(key, 1) : 1);
        set(slider.Value);
        slider.onValueChanged.Add(value =>
        {
            set(value);
            Preferences.SetFloat(key, value);
        });
    }
}
