/*
 * Turns a widget's kind and its state flags into a Ground, the set of colours it is painted with.
 * The grounds are built once through On, which looks up the theme's colours when the class is
 * initialised, and the public methods only choose among them. Several flags can be set at once, so
 * the order of the tests decides which one shows. Most kinds leave that to Pick; where another
 * flag must win, such as Right or Wrong, the method tests it first.
 */
namespace Engine.Interface;

/// <summary>
/// Each value needs its entry in Buttons, since Button looks it up without a fallback and would
/// throw for a missing one.
/// </summary>
public enum ButtonLook { Plain, Primary, Outlined, Text, Danger, Icon, Close, Tool, Hint, Remove, Entry, Item, Row, Bare }

public enum ChipLook { Plain, Accent, Ok, Warn, Err }

/// <summary>How the widgets look in each of their states, by the names of the theme's colours.</summary>
public static class Looks
{
    /// <summary>
    /// The four grounds stand by position: at rest, hovered, pressed, locked. Where no icon colour
    /// is named the icon takes the text's, so an Entry's icon stays "text2" while its text goes
    /// from "text1" to "text2" on pressing. Only Outlined names an edge, 1.5 wide by default.
    /// </summary>
    private static readonly Dictionary<ButtonLook, (Ground AtRest, Ground Hovered, Ground Pressed, Ground Locked)> Buttons = new()
    {
        [ButtonLook.Plain] = (On("ink3", "text1"), On("ink4", "text1"), On("ink2", "text2"), On("ink2", "off")),
        [ButtonLook.Primary] = (On("accent", "onAccent", bold: true), On("accentHover", "onAccent", bold: true), On("accentPressed", "onAccent", bold: true), On("ink2", "off")),
        [ButtonLook.Outlined] = (On("none", "text1", "control"), On("ink3", "text1", "control"), On("ink2", "text2", "text3"), On("none", "off", "ink4")),
        [ButtonLook.Text] = (On("none", "accent"), On("accentSoft", "accent"), On("none", "accentPressed"), On("none", "off")),
        [ButtonLook.Danger] = (On("errSoft", "err"), On("errHover", "err"), On("errPressed", "err"), On("ink2", "off")),
        [ButtonLook.Icon] = (On("none", "text2"), On("ink3", "text1"), On("ink2", "text2"), On("none", "iconOff")),
        [ButtonLook.Close] = (On("none", "text2"), On("close", "white"), On("close", "white"), On("none", "iconOff")),
        [ButtonLook.Tool] = (On("none", "text1"), On("ink3", "text1"), On("ink2", "text2"), On("none", "iconOff")),
        [ButtonLook.Hint] = (On("none", "warn"), On("warnSoft", "warn"), On("none", "warn"), On("none", "iconOff")),
        [ButtonLook.Remove] = (On("err", "onErr"), On("close", "white"), On("close", "white"), On("ink2", "off")),
        [ButtonLook.Entry] = (On("ink2", "text1", icon: "text2"), On("ink4", "text1", icon: "text2"), On("ink3", "text2"), On("ink2", "off")),
        [ButtonLook.Item] = (On("none", "text1", icon: "text2"), On("ink2", "text1", icon: "text2"), On("ink3", "text2"), On("none", "off", icon: "iconOff")),
        [ButtonLook.Row] = (On("none", "text1"), On("ink2", "text1"), On("ink3", "text1"), On("none", "off")),
        [ButtonLook.Bare] = (On("none", "text1"), On("none", "text1"), On("none", "text1"), On("none", "off")),
    };

    /// <summary>
    /// Shared by all button looks: a chosen button loses the colours of its own look, even while
    /// hovered or pressed.
    /// </summary>
    private static readonly Ground ChosenTool = On("accentSoft", "accent");

    /// <summary>
    /// The chosen row names no icon colour, so its icon turns to the accent together with the text.
    /// </summary>
    private static readonly Ground
        Row = On("none", "text1", icon: "text2"), RowHovered = On("ink2", "text1", icon: "text2"), RowHoveredOnCard = On("ink3", "text1", icon: "text2"),
        RowChosen = On("accentSoft", "accent"), RowLocked = On("none", "off", icon: "iconOff");

    /// <summary>
    /// Judged answers keep the normal text colour; the fill, the edge and the icon carry the
    /// result. Option tests Right and then Wrong before anything else, so an answer that is locked
    /// after judging still shows how it was judged.
    /// </summary>
    private static readonly Ground
        Choice = On("ink2", "text1"), ChoiceHovered = On("ink3", "text1"), ChoiceChosen = On("selected", "text1", "accent", 2),
        ChoiceRight = On("rightOption", "text1", "ok", 2, "ok"), ChoiceWrong = On("wrongOption", "text1", "err", 2, "err"), ChoiceLocked = On("ink2", "off");

    /// <summary>
    /// These have no fill and no edge. MarkedRow asks only for the lock and the paper, so hovering
    /// or choosing leaves the row as it is.
    /// </summary>
    private static readonly Ground
        Marked = On("none", "text1"), MarkedLocked = On("none", "off"), PaperMarked = On("none", "pText1"), PaperMarkedLocked = On("none", "pText2");

    /// <summary>
    /// The counterparts of the grounds above for paper. At rest they have an edge of 1.5, which
    /// grows to 2.5 when chosen or judged, and the locked one keeps a thin edge instead of a fill.
    /// </summary>
    private static readonly Ground
        PaperChoice = On("none", "pText1", "pControl"), PaperChoiceHovered = On("paper2", "pText1", "pControl"), PaperChoiceChosen = On("pSelected", "pText1", "pAccent", 2.5f),
        PaperChoiceRight = On("pRightOption", "pText1", "pOk", 2.5f, "pOk"), PaperChoiceWrong = On("pWrongOption", "pText1", "pErr", 2.5f, "pErr"), PaperChoiceLocked = On("none", "pText2", "paperLine");

    /// <summary>
    /// The fill stays the same until the field is locked; the edge tells the other states apart.
    /// Field tests Wrong before Pick, so a wrong entry keeps its "err" edge even while it is chosen
    /// or locked.
    /// </summary>
    private static readonly Ground
        Input = On("ink0", "text1", "control", icon: "text3"), InputHovered = On("ink0", "text1", "text2", icon: "text3"), InputChosen = On("ink0", "text1", "accent", 2, "text3"),
        InputWrong = On("ink0", "text1", "err", 2, "text3"), InputLocked = On("ink1", "off", "ink3", icon: "iconOff");

    /// <summary>
    /// PartChosenLocked needs both flags, as HasFlag with two flags combined is true only if both
    /// are set. Segment tests for it before Pick, which would see the lock first and return
    /// PartLocked.
    /// </summary>
    private static readonly Ground
        Part = On("none", "text2"), PartHovered = On("ink2", "text1"), PartChosen = On("ink4", "text1", bold: true), PartLocked = On("none", "off"), PartChosenLocked = On("ink3", "text2", bold: true);

    private static readonly Ground
        Heading = On("none", "text2"), HeadingHovered = On("none", "text1"), HeadingChosen = On("none", "text1", bold: true), HeadingLocked = On("none", "off");

    /// <summary>
    /// StepNumber tests Right before Chosen, so a finished step that is also the current one shows
    /// as finished. Being hovered or locked changes nothing here.
    /// </summary>
    private static readonly Ground
        Number = On("none", "text1", "numberEdge", 2, bold: true), NumberNow = On("accent", "onAccent", bold: true), NumberDone = On("ok", "onOk", bold: true);

    /// <summary>
    /// Chips have no states, so one ground for each look is enough. A new ChipLook needs an entry
    /// here, or Chip throws.
    /// </summary>
    private static readonly Dictionary<ChipLook, Ground> Chips = new()
    {
        [ChipLook.Plain] = On("ink3", "text2"),
        [ChipLook.Accent] = On("accentSoft", "accent"),
        [ChipLook.Ok] = On("okSoft", "ok"),
        [ChipLook.Warn] = On("warnSoft", "warn"),
        [ChipLook.Err] = On("errSoft", "err"),
    };

    public static Ground Button(ButtonLook look, WidgetState state)
    {
        var (rest, hovered, pressed, locked) = Buttons[look];
        // The lock comes first, so a locked button never looks chosen or pressed. Pressed is
        // tested before Hovered because the pointer usually rests on the button it presses, and
        // both flags may then be set.
        if (state.HasFlag(WidgetState.Locked)) return locked;
        if (state.HasFlag(WidgetState.Chosen)) return ChosenTool;
        return state.HasFlag(WidgetState.Pressed) ? pressed : state.HasFlag(WidgetState.Hovered) ? hovered : rest;
    }

    /// <summary>A row of a list or tree.</summary>
    /// <param name="onCard">On the lighter ground of a pop-up, where hovering needs one step more.</param>
    public static Ground ListRow(WidgetState state, bool onCard = false) => Pick(state, Row, onCard ? RowHoveredOnCard : RowHovered, RowChosen, RowLocked);

    /// <summary>An answer that can be chosen, and after judging shows whether it is right.</summary>
    public static Ground Option(WidgetState state, bool onPaper = false) =>
        state.HasFlag(WidgetState.Right) ? onPaper ? PaperChoiceRight : ChoiceRight
        : state.HasFlag(WidgetState.Wrong) ? onPaper ? PaperChoiceWrong : ChoiceWrong
        : onPaper ? Pick(state, PaperChoice, PaperChoiceHovered, PaperChoiceChosen, PaperChoiceLocked)
        : Pick(state, Choice, ChoiceHovered, ChoiceChosen, ChoiceLocked);

    /// <summary>The row of a check box or radio button, whose mark shows the rest.</summary>
    public static Ground MarkedRow(WidgetState state, bool onPaper = false) =>
        state.HasFlag(WidgetState.Locked) ? onPaper ? PaperMarkedLocked : MarkedLocked : onPaper ? PaperMarked : Marked;

    /// <summary>Where something is typed or picked: text, password, search, drop-down.</summary>
    public static Ground Field(WidgetState state) =>
        state.HasFlag(WidgetState.Wrong) ? InputWrong : Pick(state, Input, InputHovered, InputChosen, InputLocked);

    /// <summary>One part of a segmented switch; a locked one still shows what was chosen.</summary>
    public static Ground Segment(WidgetState state) => state.HasFlag(WidgetState.Locked | WidgetState.Chosen) ? PartChosenLocked : Pick(state, Part, PartHovered, PartChosen, PartLocked);

    /// <summary>A tab; the line under the chosen one is <see cref="Controls.TabLine"/>.</summary>
    public static Ground Tab(WidgetState state) => Pick(state, Heading, HeadingHovered, HeadingChosen, HeadingLocked);

    /// <summary>The square with a step's number: finished, current (chosen) or open.</summary>
    public static Ground StepNumber(WidgetState state) => state.HasFlag(WidgetState.Right) ? NumberDone : state.HasFlag(WidgetState.Chosen) ? NumberNow : Number;

    public static Ground Chip(ChipLook look) => Chips[look];

    /// <summary>
    /// Locked wins over Chosen, and Chosen over Hovered: a chosen row under the pointer keeps its
    /// chosen look. Pressed is not looked at, so the kinds that go through here show no change of
    /// their own for it.
    /// </summary>
    private static Ground Pick(WidgetState state, in Ground rest, in Ground hovered, in Ground chosen, in Ground locked) =>
        state.HasFlag(WidgetState.Locked) ? locked : state.HasFlag(WidgetState.Chosen) ? chosen : state.HasFlag(WidgetState.Hovered) ? hovered : rest;

    /// <summary>
    /// Without an icon colour the icon takes the text's. The width counts only if an edge is named:
    /// On("ink2", "text1") gives an edge width of 0, On("none", "text1", "control") one of 1.5, and
    /// On("selected", "text1", "accent", 2) one of 2.
    /// </summary>
    private static Ground On(string fill, string text, string edge = "none", float width = 1.5f, string? icon = null, bool bold = false) =>
        new(Theme.ColorOf(fill), Theme.ColorOf(text), Theme.ColorOf(icon ?? text), Theme.ColorOf(edge), edge == "none" ? 0 : width, bold);
}
