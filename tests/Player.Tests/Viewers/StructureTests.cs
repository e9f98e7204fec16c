/*
 * Works a small gearbox and a few other models through the structure viewer: taking apart,
 * resetting, listing, hiding, selecting and framing parts. The base class serves and opens the
 * models; the helpers here read positions and rows and press buttons by their path. Parts move and
 * the view travels over time, so tests let simulated seconds pass before they compare, and they
 * compare vectors with Near. Several tests start from the same Gearbox text, whose positions give
 * round numbers.
 */
using System.Numerics;
using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Player.Controllers;
using Player.CourseModel;
using Player.Viewers;

namespace Player.Tests.Viewers;

/// <summary>A model of three levels, worked through its window.</summary>
public sealed class StructureTests : ViewerTest
{
    /// <summary>The pivots lie beside what can be seen, and the groups are moved: neither may matter.</summary>
    private const string Gearbox = """
        <Object name="Gearbox">
          <StructSrcBody viewLayerName="箱体; 轴" /> <PartBody actorName="减速器" />
          <Object name="Housing" at="0 1 0" layer="View0"> <PartBody showName="箱体" /> <Object at="0 0 0"> <MeshRenderer mesh="box" /> </Object> </Object>
          <Object name="Shafts" at="5 0 0" layer="View1"> <PartBody />
            <Object name="Left" at="-7 0 0"> <PartBody /> <Object at="0 -1 0"> <MeshRenderer mesh="box" /> </Object>
              <ExtPictureContainer mediaName="图" /> <ExtVideoContainer mediaName="影片一" absoluteUrl="one.mp4" /> <ExtVideoContainer mediaName="影片二" absoluteUrl="two.mp4" /> </Object>
            <Object name="Right" at="-3 0 0"> <PartBody /> <PartBodyExplodePos explodePosRefTransform="../../There" /> <MeshRenderer mesh="box" /> </Object>
          </Object>
          <Object name="There" at="9 0 0" />
          <Object name="Oil" at="0 -1 0" active="false"> <PartBody actorName="润滑油" /> <MeshRenderer mesh="box" /> </Object>
        </Object>
        """;

    /// <summary>
    /// Relative to the parent, so a part's value does not change when only the group around it
    /// moves.
    /// </summary>
    private Vector3 At(string part) => Part(part).Owner.LocalPosition;

    /// <summary>
    /// Sorted from top to bottom by height, because the order in which row objects are found need
    /// not be the order seen. Inactive rows are left out.
    /// </summary>
    private string Rows => string.Join(' ', Viewer.partsWin.uiContentParent.Owner.GetAllBelow<PartRow>().Where(row => row.Owner.Active)
        .OrderBy(row => -row.Owner.LocalPosition.Y).Select(row => row.nameText.Text));

    private void Press(string path) => Viewer.Owner.Find(path)!.Get<Button>()!.Submit();

    [Fact]
    public void PartsMoveAwayFromTheMiddleAndComeBack()
    {
        Open(Serve("Gearbox", Gearbox));
        var parts = new[] { "Housing", "Shafts", "Left", "Right", "Oil" };
        // ToArray fixes the positions now; a lazy query would read them again later, after the
        // parts have moved.
        var start = parts.Select(At).ToArray();
        // The middle of all that can be seen is (0, 0, 0): of boxes at (0, 1, 0), (-2, -1, 0) and (2, 0, 0).
        Vector3[] apart = [new(0, 2, 0), start[1], new(-9, -1, 0), new(4, 0, 0), new(0, -2, 0)];

        // A part moves by its distance from the middle. The box of Left is at (-2, -1, 0), so Left
        // goes from (-7, 0, 0) to (-9, -1, 0). Right goes to There instead, which is 9 - 5 = 4 as
        // seen from Shafts. Shafts has only the meshes of its parts and stays.
        Press("Controls/ExplodeBtn");
        Seconds(0.25);
        // After a quarter of a second the parts are still on their way; together with the next
        // wait the movement has ended.
        Assert.NotEqual(apart[0], At("Housing"));
        Seconds(0.3);
        Assert.Equal(apart, parts.Select(At), Near);
        Assert.Equal(1, Viewer.explodeSlider!.Value);
        // What was hidden all the time is apart from the others, too, when it is shown now.
        Part("Oil").Visible = true;
        Assert.Equal(apart[4], At("Oil"), Near);

        Press("Controls/ExplodeBtn");
        Seconds(0.6);
        Assert.Equal(start, parts.Select(At), Near);

        // Setting the slider moves the parts at once, with no time passing: Housing, between (0,
        // 1, 0) and (0, 2, 0), stands at (0, 1.5, 0).
        Viewer.explodeSlider.Value = 0.5f;
        Assert.Equal(start.Zip(apart, (from, to) => (from + to) / 2), parts.Select(At), Near);
        Viewer.explodeSlider.Value = 0;
        Assert.Equal(start, parts.Select(At), Near);
        Assert.Equal("拆解", Viewer.explodeBtn.Label!.Text);
    }

    [Fact]
    public void AResetBringsEverythingBackToHowItCame()
    {
        Open(Serve("Gearbox", Gearbox));
        // The view has to come to rest first, or the position measured next would be one from the
        // middle of its movement.
        Seconds(1.2);
        // The model is measured as seen from the eye, so a change of the view shows up as well as
        // one of the model.
        var start = (Eye.PointToLocal(Model.Owner.Position), At("Left"), At("Oil"));
        Press("Controls/ExplodeBtn");
        Seconds(0.6);
        Part("Oil").Visible = true;
        Part("Shafts").Visible = false;
        Viewer.partsWin.SetPartLayerViewer(0, false);
        Model.SelectPart(Part("Left"));
        Press("Controls/ResetBtn");
        Assert.Equal((0, "拆解"), (Viewer.explodeSlider!.Value, Viewer.explodeBtn.Label!.Text));
        Seconds(1.2);
        // Oil came hidden and must be hidden again: a reset restores the first state and does not
        // simply show everything.
        Assert.Equal([true, true, true, true, false], new[] { "Housing", "Shafts", "Left", "Right", "Oil" }.Select(name => Part(name).Visible));
        Assert.Null(Model.curFocusPart);
        Assert.Equal([start.Item1, start.Item2, start.Item3], [Eye.PointToLocal(Model.Owner.Position), At("Left"), At("Oil")], Near);

        // However often, from wherever the learner looks: the model does not turn, and the view does not sink.
        Assert.True(CtrllerManager.TryGetHead(out var head));
        ((OrbitHead)head).rootObj!.Euler += new Vector3(0, 50, 0);
        var (height, front) = (Eye.Position.Y, Vector3.Zero);
        for (var i = 0; i < 3; i++)
        {
            Press("Controls/ResetBtn");
            Seconds(1.2);
            var seen = Eye.DirectionToLocal(Model.Owner.Forward);
            // The first round only sets the measure, since the view was turned just before. The
            // second and third must give the same direction.
            if (i > 0) Assert.Equal(front, seen, Near);
            front = seen;
        }
        Assert.Equal(height, Eye.Position.Y, 3);
    }

    [Fact]
    public void TheListNamesFoldsAndHidesParts()
    {
        // A tranPath may start at the part around it, as "Right" does, or at the root, as
        // "Shafts/Left" does. Where a path leads nowhere, the parts inside it are skipped too, so
        // Right keeps its name. Only one layer is named, so the second keeps the name from the
        // model.
        Open(Serve("Gearbox", Gearbox, """
            <structSrc> <viewLayerName> <layer name="外壳" /> </viewLayerName>
              <part name="二级减速器"> <extVideo url="never.mp4" />
                <part tranPath="Shafts" name="轴系"> <part tranPath="Right" name="右轴" /> <part tranPath="Shafts/Left" name="左轴"> <extVideo url="x/three.mp4" /> <extVideo url="x/four.mp4" /> </part> <part tranPath="Nothing" name="无"> <part tranPath="Shafts/Right" name="错" /> </part> </part>
              </part>
            </structSrc>
            """));
        Frames(2);
        // Rows follow the order of the model, not of the side file, and the hidden Oil is listed
        // too.
        Assert.Equal("二级减速器 箱体 轴系 左轴 右轴 润滑油", Rows);
        Assert.Equal(["外壳", "轴"], Model.viewLayerName);
        Assert.Equal(["x/three.mp4", "x/four.mp4"], Part("Left").Owner.GetAll<ExtVideoContainer>().Select(film => film.absoluteUrl));

        Viewer.partsWin.SwitchFolding(Part("Shafts"));
        Frames(2);
        Assert.Equal("二级减速器 箱体 轴系 润滑油", Rows);
        Viewer.partsWin.SwitchVisible(Part("Shafts"));
        // Hiding a group leaves the parts' own setting alone: Left still counts as visible but is
        // inactive through its parent.
        Assert.True(Part("Left").Visible && !Part("Left").Owner.ActiveInHierarchy);
        // A shown part is never inside a hidden one.
        Part("Left").Visible = true;
        Assert.True(Part("Left").Owner.ActiveInHierarchy);
        Viewer.partsWin.SetPartLayerViewer(1, false);
        Assert.False(Part("Shafts").Visible);
        // Layers count from 0 and this model has two, so 2 is out of range and is only logged.
        Viewer.partsWin.SetPartLayerViewer(2, false);
        Assert.Contains(LogLines, line => line.Text.Contains("layerNum : 2 错误"));
    }

    [Fact]
    public void AClickOnANameSelectsThePartBringsTheViewAndListsItsMedia()
    {
        var opened = new List<string>();
        // Collects the addresses instead of showing the films, so the test can compare them.
        GeneralSourceViewAPI.Instance.openVideoAction = opened.Add;
        var entry = Serve("Gearbox", Gearbox);
        Open(entry);
        Seconds(0.6);
        Viewer.partsWin.Choose(Part("Left"));
        Seconds(0.6);
        Assert.True(Part("Left").isFocus && Part("Left").highlighter!.Enabled);
        // The view turns to the middle of what can be seen of Left, whose box lies 1 below its
        // pivot.
        Assert.Equal(RARadiz.GeneralUtility.GetBounds(Part("Left").Owner).Center, Pivot.Position, Near);
        // The picture is missing, and a button for it would open nothing.
        Assert.Equal("影片一 影片二", string.Join(' ', Viewer.partsWin.extMediaBtnsParent.GetAllBelow<Button>().Select(button => button.Label!.Text)));
        // Pointing at it and away does not take the outline off.
        Part("Left").DoWnHandEnter(Hand);
        Part("Left").DoWnHandExit(Hand);
        Frames();
        Assert.True(Part("Left").highlighter!.Enabled);

        // Films lie in the bundle's folder, or else beside it.
        Disk.Write(Path.Combine(Folder, "Gearbox[struct]/one.mp4"), "film");
        foreach (var film in Part("Left").Owner.GetAll<ExtVideoContainer>()) Viewer.partsWin.OpenMedia(film);
        Until(() => opened.Count == 2);
        // Sorted, because the two answers may come in either order. Only one.mp4 was put into the
        // bundle's folder, so two.mp4 is looked for beside it.
        Assert.Equal([Server.Root + "Gearbox[struct]/one.mp4", Server.Root + "two.mp4"], opened.Order());

        Viewer.partsWin.Choose(Part("Oil")); // hidden: selected, but not looked at
        Seconds(0.6);
        Assert.Equal((false, false), (Part("Left").isFocus, Part("Left").highlighter!.Enabled));
        Assert.NotEqual(Part("Oil").Owner.Position, Pivot.Position);
        Viewer.partsWin.Choose(Model.RootPart);
        Assert.Same(Model.RootPart, Model.curFocusPart);
        // The films came after the packing.
        Assert.All(Errors, error => Assert.Contains("there is no film", error));
    }

    [Fact]
    public void ThePartPickedInTheSceneIsFoundInALongList()
    {
        // Sixty parts are more than the window shows, and rows out of sight are not in Rows.
        Open(Serve("Rack", $"<Object name=\"Rack\"> <StructSrcBody /> {string.Concat(Enumerable.Range(0, 60).Select(i => $"<Object name=\"Screw{i}\"> <PartBody /> </Object>"))} </Object>"));
        Frames(2);
        Assert.DoesNotContain("Screw40 ", Rows);
        // First far down the list and then back up, so it must scroll both ways. The space after
        // the name keeps Screw2 from matching Screw20.
        foreach (var name in (string[])["Screw40", "Screw2"])
        {
            Model.SelectPart(Part(name));
            Frames(4);
            Assert.Contains(name + " ", Rows);
        }
    }

    [Fact]
    public void AModelOfAnOlderBundleIsBroughtUpToDate()
    {
        // The older elements StructSrc and Part must end up as StructSrcBody and PartBody, since
        // the helpers look for those types only.
        Open(Serve("Old", """
            <Object name="Old"> <StructSrc viewLayerName="全部" /> <Part showName="老泵" />
              <Object name="Cover" layer="View0"> <Part showName="泵盖" /> </Object> <Object name="Seal" active="false"> <Part showName="密封" /> </Object>
            </Object>
            """));
        Frames(2);
        Assert.Equal("老泵 泵盖 密封", Rows);
        Viewer.partsWin.SetPartLayerViewer(0, false);
        Assert.False(Part("Cover").Visible);
    }

    /// <summary>
    /// The limit lies at 1080: one pixel less gives the window 680, while from there on it keeps
    /// the 500 set before opening.
    /// </summary>
    [Theory]
    [InlineData(1079, 680)]
    [InlineData(1080, 500)]
    public void OnLowScreensTheWindowHasAHeightOfItsOwn(int screen, float height)
    {
        Screen.Resize(1920, screen);
        Viewer.partsWin.Owner.Get<Rect>()!.Height = 500;
        Open(Serve("Gearbox", Gearbox));
        Frames(3);
        Assert.Equal(height, Viewer.partsWin.Owner.Get<Rect>()!.Height);
    }

    /// <summary>The view stood in the middle of nothing, and the wheel did not lead out.</summary>
    [Theory]
    [InlineData(true, true)]
    [InlineData(true, false)]
    [InlineData(false, true)]
    [InlineData(false, false)]
    public void AModelThatWasMovedWhileAllOfItWasHiddenIsSeenWhenItIsShownAgain(bool whole, bool apart)
    {
        Open(Serve("Gearbox", Gearbox));
        Seconds(1.2);
        Assert.True(CtrllerManager.TryGetHead(out var head));
        var distance = ((OrbitHead)head).curViewL;
        // Hides either the root alone or each part directly below it. In both cases nothing is
        // left that a view could be fitted to.
        var (model, hidden) = (Model, whole ? [Model.RootPart] : Model.RootPart.sonsList.ToArray());
        foreach (var part in hidden) part.Visible = false;
        if (apart) Press("Controls/ExplodeBtn");
        else Viewer.partsWin.Choose(model.RootPart);
        Seconds(1.5);
        foreach (var part in hidden) part.Visible = true;
        Seconds(1);
        // A wide range, because parts that were taken apart need more distance; it only rules out
        // a view stuck inside or far away.
        Assert.InRange(((OrbitHead)head).curViewL, distance * 0.7f, distance * 3);
    }

    /// <summary>
    /// Positions come out of float arithmetic and movements over time, so they are compared within
    /// a thousandth of a unit.
    /// </summary>
    private static bool Near(Vector3 a, Vector3 b) => Vector3.Distance(a, b) < 1e-3f;
}
