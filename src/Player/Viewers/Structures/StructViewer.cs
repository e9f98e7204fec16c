using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;

namespace Player.Viewers;

/// <summary>Shows a structure model with the list of its parts, and takes it apart with a button or a slider.</summary>
public sealed class StructViewer : SourceViewer
{
    [Part] public PartsWin partsWin = null!;
    [Part] public Button explodeBtn = null!;
    [Part] public Slider? explodeSlider;

    private StructSrcBody? myStructSrc;
    private bool exploded;

    protected override string SideFileRoot => "structSrc";

    protected override Window? AtMissionsPlace => partsWin.Owner.Get<Window>();

    protected override bool Take(SceneObject root, string address, out string reason)
    {
        reason = "资源里没有结构模型";
        if (root.Get<StructSrcBody>() is not { } model) return false;
        Log.Info("myStructSrc.name  : " + root.Name, this);
        (myStructSrc, model.srcUrl) = (model, address);
        return true;
    }

    protected override void Override(XmlElement block)
    {
        var layers = block.All("viewLayerName/layer").ToList();
        for (var i = 0; i < Math.Min(layers.Count, myStructSrc!.viewLayerName.Count); i++) myStructSrc.viewLayerName[i] = layers[i].GetAttribute("name");
        if (block["part"] is { } root) OverridePartInfo(root, myStructSrc!.Owner);
    }

    protected override void InitializeUI()
    {
        ShowExploded(false, 0);
        partsWin.Show(myStructSrc!);
    }

    protected override void OnStart()
    {
        base.OnStart();
        if (explodeSlider != null) explodeSlider.onValueChanged.Add(Explode);
    }

    /// <summary>Takes the model apart, or puts it together.</summary>
    public void SwitchExploded()
    {
        if (myStructSrc == null) return;
        if (exploded) myStructSrc.Unexplode();
        else myStructSrc.Explode();
        ShowExploded(!exploded, exploded ? 0 : 1);
    }

    public void ResetStatus()
    {
        if (myStructSrc == null) return;
        ShowExploded(false, 0);
        myStructSrc.ResetStatus();
        partsWin.ShowLayers();
    }

    private void Explode(float ratio)
    {
        if (myStructSrc == null) return;
        myStructSrc.Explode(ratio);
        ShowExploded(ratio > 0, ratio);
    }

    private void ShowExploded(bool now, float ratio)
    {
        exploded = now;
        explodeBtn.Label!.Text = Wording.Of(now ? "装配" : "拆解");
        explodeBtn.Owner.GetBelow<Icon>(inactiveToo: true)!.Glyph = now ? "assemble" : "explode";
        if (explodeSlider != null) explodeSlider.SetValueWithoutNotify(ratio);
    }

    private void OverridePartInfo(XmlElement element, SceneObject target)
    {
        if (target.Get<PartBody>() is { } part && element.HasAttribute("name")) part.actorName = element.GetAttribute("name");
        var videos = target.GetAll<ExtVideoContainer>();
        var addresses = element.All("extVideo").ToList();
        // Nothing says which is meant, so only a whole list can be told.
        if (videos.Count == addresses.Count)
            for (var i = 0; i < videos.Count; i++) videos[i].absoluteUrl = addresses[i].GetAttribute("url");
        foreach (var inner in element.All("part"))
        {
            var path = inner.GetAttribute("tranPath");
            var found = (path.Contains('/') ? myStructSrc!.Owner : target).Find(path);
            if (found != null) OverridePartInfo(inner, found);
        }
    }
}
