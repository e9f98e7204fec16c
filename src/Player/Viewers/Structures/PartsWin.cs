using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.Viewers;

/// <summary>Lists the parts of a model: a click selects one, hides it, folds its branch or opens a medium that belongs to it. Switches the model's layers.</summary>
public sealed partial class PartsWin : Component
{
    [Part("Parts")] public ListView uiContentParent = null!;
    [Part] public Button layersBtn = null!;
    [Part] public Rows viewLayer = null!;
    [Part("Media")] public SceneObject extMediaBtnsParent = null!;
    [Part] public Label mediaTitle = null!;
    [Part] public Rows mediaLines = null!;

    private StructSrcBody? myStructSrc;
    private int seenVersion;

    public void Show(StructSrcBody model)
    {
        (myStructSrc, cell, extMediaBtnsParent.Active) = (model, null, false);
        if (!model.RootPart.HaveSons) Log.Error("资源根部件为空或根物体的子零部件为空：myStructSrc.RootPart == null || myStructSrc.RootPart.sonsList == null", this);
        ShowLayers();
        uiContentParent.ShowTree([myStructSrc.RootPart], part => part.isFolding ? [] : part.sonsList, (PartRow row, PartBody part, int depth) => row.Show(part, depth));
        StartRoutine(DelayToUpdateLayout());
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

    /// <summary>A click on a part's name brings the view to it; one on the model's name brings the model before the view.</summary>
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
        uiContentParent.Unfold();
    }

    public void SwitchLayers() => layersBtn.On = viewLayer.Owner.Active = !viewLayer.Owner.Active;

    public void SetPartLayerViewer(int layerNum, bool view)
    {
        if (layerNum >= 0 && layerNum < myStructSrc!.countOfViewLayer) myStructSrc.ShowLayer(layerNum, view);
        else Log.Info($"layerNum : {layerNum} 错误", this);
    }

    /// <summary>Lists the layers anew, all of them switched on.</summary>
    internal void ShowLayers()
    {
        var names = myStructSrc!.viewLayerName;
        layersBtn.Owner.Active = names.Count > 0;
        viewLayer.Show([], (Toggle _, LayerName _) => { });
        viewLayer.Show(names.Select((name, number) => new LayerName(number, name)), (Toggle toggle, LayerName layer) =>
        {
            toggle.Owner.GetBelow<Label>(inactiveToo: true)!.Text = Wording.Of(layer.Name);
            toggle.SetIsOnWithoutNotify(true);
            toggle.onValueChanged.ClearAdded();
            toggle.onValueChanged.Add(on => SetPartLayerViewer(layer.Number, on));
        });
    }

    private sealed record LayerName(int Number, string Name);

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
        nameText.Text = Wording.Of(part.Title);
        nameText.Color = Theme.ColorOf(part.isFocus ? "accent" : part.Owner.ActiveInHierarchy ? "text1" : "text3");
    }
}
