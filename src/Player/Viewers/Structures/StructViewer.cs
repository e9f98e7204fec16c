using Engine.Base;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.CourseModel;

namespace Player.Viewers;

/// <summary>
/// Shows a structure model with the list of its parts: the learner selects, hides and folds them, opens the media that belong
/// to them, takes the model apart with a button or a slider, and switches its layers.
/// </summary>
public sealed partial class StructViewer : SourceViewer
{
    [Part("Parts")] public ListView uiContentParent = null!;
    [Part] public SceneObject layersBtn = null!;
    [Part("ViewLayer")] public Rows viewLayer = null!;
    [Part("Media")] public SceneObject extMediaBtnsParent = null!;
    [Part] public Label mediaTitle = null!;
    [Part] public Rows mediaLines = null!;
    [Part] public Button explodeBtn = null!;
    [Part] public Slider? explodeSlider;

    private readonly List<PartBody> shown = [];
    private StructSrcBody? myStructSrc;
    private PartBody? cell;
    private int seenVersion;

    private bool exploded;

    protected override bool Take(SceneObject root, string address, out string reason)
    {
        reason = "资源里没有结构模型";
        if (root.Get<StructSrcBody>() is not { } model) return false;
        Log.Info("myStructSrc.name  : " + root.Name, this);
        (myStructSrc, model.srcUrl) = (model, address);
        return true;
    }

    protected override void ShowContent()
    {
        (cell, extMediaBtnsParent.Active) = (null, false);
        ShowExploded(false);
        if (explodeSlider != null) explodeSlider.SetValueWithoutNotify(0);
        ShowLayers();
        if (!myStructSrc!.RootPart.HaveSons) Log.Error("资源根部件为空或根物体的子零部件为空：myStructSrc.RootPart == null || myStructSrc.RootPart.sonsList == null", this);
        ShowParts();
        StartRoutine(DelayToUpdateLayout());
    }

    protected override void OnStart()
    {
        base.OnStart();
        if (explodeSlider != null) explodeSlider.onValueChanged.Add(Explode);
    }

    protected override void OnUpdate()
    {
        if (myStructSrc == null) return;
        if (seenVersion != myStructSrc.Version)
        {
            seenVersion = myStructSrc.Version;
            uiContentParent.Refresh();
        }
        if (myStructSrc.curFocusPart != null && myStructSrc.curFocusPart != cell) ShowExtMedia(myStructSrc.curFocusPart);
    }

    /// <summary>Takes the model apart, or puts it together.</summary>
    public void SwitchExploded()
    {
        if (myStructSrc == null) return;
        if (exploded) myStructSrc.Unexplode();
        else myStructSrc.Explode();
        ShowExploded(!exploded);
        if (explodeSlider != null) explodeSlider.SetValueWithoutNotify(exploded ? 1 : 0);
    }

    public void ResetStatus()
    {
        if (myStructSrc == null) return;
        ShowExploded(false);
        if (explodeSlider != null) explodeSlider.SetValueWithoutNotify(0);
        myStructSrc.ResetStatus();
        ShowLayers();
    }

    /// <summary>A click on a part's name. The whole model comes before the view again.</summary>
    public void Choose(PartBody part)
    {
        if (myStructSrc == null) return;
        if (part == myStructSrc.RootPart)
        {
            myStructSrc.PlaceAheadOfView();
            myStructSrc.Focus(part);
            return;
        }
        myStructSrc.SelectPart(part);
        myStructSrc.ViewPart(part);
    }

    public void SwitchVisible(PartBody part) => part.Visible = !part.Visible;

    /// <summary>Opens or closes a branch of the list.</summary>
    public void SwitchFolding(PartBody part)
    {
        part.isFolding = !part.isFolding;
        ShowParts();
    }

    public void SwitchLayers() => viewLayer.Owner.Active = !viewLayer.Owner.Active;

    public void SetPartLayerViewer(int layerNum, bool view)
    {
        if (layerNum >= 0 && layerNum < myStructSrc!.countOfViewLayer) myStructSrc.ShowLayer(layerNum, view);
        else Log.Info($"layerNum : {layerNum} 错误", this);
    }

    private void Explode(float ratio)
    {
        if (myStructSrc == null) return;
        myStructSrc.Explode(ratio);
        ShowExploded(ratio > 0);
    }

    private void ShowExploded(bool now)
    {
        exploded = now;
        explodeBtn.Label!.Text = now ? "装配" : "拆解";
        explodeBtn.Owner.GetBelow<Icon>(inactiveToo: true)!.Glyph = now ? "assemble" : "explode";
    }

    private void ShowLayers()
    {
        var names = myStructSrc!.viewLayerName;
        layersBtn.Active = names.Count > 0;
        viewLayer.Show([], (Toggle _, LayerName _) => { });
        viewLayer.Show(names.Select((name, number) => new LayerName(number, name)), (Toggle toggle, LayerName layer) =>
        {
            toggle.Owner.GetBelow<Label>(inactiveToo: true)!.Text = layer.Name;
            toggle.SetIsOnWithoutNotify(true);
            toggle.onValueChanged.ClearAdded();
            toggle.onValueChanged.Add(on => SetPartLayerViewer(layer.Number, on));
        });
    }

    private sealed record LayerName(int Number, string Name);

    /// <summary>Lists the parts whose branches are open.</summary>
    private void ShowParts()
    {
        shown.Clear();
        Add(myStructSrc!.RootPart);
        uiContentParent.Show(shown, (PartRow row, PartBody part) => row.Show(part, DepthOf(part)));

        void Add(PartBody part)
        {
            shown.Add(part);
            if (part.isFolding) return;
            foreach (var son in part.sonsList) Add(son);
        }
    }

    private static int DepthOf(PartBody part) => part.ParentPart == null ? 0 : 1 + DepthOf(part.ParentPart);

    /// <summary>On low screens the window takes what the canvas is made for; on others the height that its template gives it.</summary>
    private IEnumerator<IWait?> DelayToUpdateLayout()
    {
        yield return null;
        if (Screen.Height < 1080) Owner.Get<Rect>()!.Height = Owner.GetAbove<Canvas>() is { } canvas ? canvas.ReferenceSize.Y - 400 : 720;
    }
}

/// <summary>A part in the list: opens and closes its branch, names it, shows and hides it.</summary>
public sealed class PartRow : Component
{
    [Part] public Icon foldIcon = null!;
    [Part] public Button foldUnfoldBtn = null!;
    [Part] public Label nameText = null!;
    [Part] public Icon visibleIcon = null!;

    public void Show(PartBody part, int depth)
    {
        Owner.Get<Indent>()!.Level = depth;
        foldUnfoldBtn.Interactable = part.HaveSons;
        foldIcon.Glyph = !part.HaveSons ? "" : part.isFolding ? "unfold" : "fold";
        visibleIcon.Glyph = part.Visible ? "eye" : "eye-off";
        Owner.Get<Button>()!.On = part.isFocus;
        nameText.Text = part.Title;
        nameText.Color = Theme.ColorOf(part.isFocus ? "accent" : part.Owner.ActiveInHierarchy ? "text1" : "text3");
    }
}
