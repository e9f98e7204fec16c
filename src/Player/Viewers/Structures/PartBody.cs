using System.Numerics;
using Engine.Animation;
using Engine.Animation.Tweens;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using RARadiz;

namespace Player.Viewers;

/// <summary>
/// A part of a structure model. Parts are nested as their objects are; when the model is taken apart, those without parts of
/// their own move away from its middle.
/// </summary>
public sealed class PartBody : Actor
{
    internal const float MoveTime = 0.5f;

    /// <summary>What the learner reads, for those who do not set the actor's name.</summary>
    public string showName = "";

    [NotAuthored] public StructSrcBody? myStructSrc;

    /// <summary>The learner has selected it.</summary>
    [NotAuthored] public bool isFocus;

    /// <summary>Its branch of the list is closed.</summary>
    [NotAuthored] public bool isFolding;

    private readonly List<(Material Material, Color Color)> plain = [];
    private Vector3 home, explodePos;
    private bool isMeasured, canMove, oriVisible;

    public PartBody? ParentPart { get; private set; }
    public List<PartBody> sonsList { get; } = [];
    public bool HaveSons => sonsList.Count > 0;

    /// <summary>What the learner reads.</summary>
    public string Title => actorName.Length > 0 ? actorName : showName.Length > 0 ? showName : Owner.Name;

    /// <summary>The part's own switch. Showing it shows all parts above it, too, or it could not be seen.</summary>
    public bool Visible
    {
        get => Owner.Active;
        set
        {
            Switch(value);
            if (value && ParentPart != null) ParentPart.Visible = true;
        }
    }

    protected override void OnWake()
    {
        if (actorName.Length == 0) actorName = showName;
        if (myStructSrc == null) myStructSrc = Owner.GetAbove<StructSrcBody>();
        // The actor takes the place where it wakes for its home; that of a part shown later is apart from the others.
        var now = Owner.LocalPosition;
        if (isMeasured) Owner.LocalPosition = home;
        base.OnWake();
        Owner.LocalPosition = now;
    }

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        if (!hand.ReleasedOnPressed || myStructSrc == null) return;
        myStructSrc.SelectPart(this);
        Engine.Base.Log.Info("选中零件：" + Title, this);
    }

    public override void Select(Hand hand)
    {
        base.Select(hand);
        Focus();
        if (myStructSrc != null) myStructSrc.Focus(this);
    }

    public override void Unselect(Hand hand)
    {
        base.Unselect(hand);
        Unfocus();
        if (myStructSrc != null) myStructSrc.Focus(null);
    }

    /// <summary>Outlines and tints the part.</summary>
    public void Focus()
    {
        if (isFocus) return;
        isFocus = true;
        ShowHighlight(0, 1);
        foreach (var renderer in Owner.GetAllBelow<MeshRenderer>(inactiveToo: true))
            for (var i = 0; i < renderer.MaterialCount; i++)
            {
                var material = renderer.GetMaterial(i);
                plain.Add((material, material.Color));
                material.Color = Tint with { A = material.Color.A };
            }
    }

    public void Unfocus()
    {
        isFocus = false;
        HideHighlight();
        foreach (var (material, color) in plain) material.Color = color;
        plain.Clear();
    }

    public void ExplodeSelf() => EachLeaf(static part => part.Go(part.explodePos));

    public void ExplodeSelf(float ratio) => EachLeaf(part =>
    {
        part.oriPos = Vector3.Lerp(part.home, part.explodePos, ratio);
        Tween.Set(part.Owner, Animatable.LocalPosition, part.oriPos);
    });

    public void UnexplodeSelf() => EachLeaf(static part => part.Go(part.home));

    /// <summary>Whoever takes the part there by hand brings it back there.</summary>
    private void Go(Vector3 place)
    {
        oriPos = place;
        Tween.LocalPosition(Owner, place, MoveTime);
    }

    /// <summary>Shows and hides the part and all below it as they were when the model came.</summary>
    public void ResetVisible()
    {
        Switch(oriVisible);
        foreach (var son in sonsList) son.ResetVisible();
    }

    internal void SetSons(PartBody son)
    {
        if (sonsList.Contains(son)) return;
        sonsList.Add(son);
        son.ParentPart = this;
    }

    /// <summary>Notes how the part came, and where it goes when the model is taken apart.</summary>
    internal void Measure(StructSrcBody model)
    {
        (myStructSrc, isMeasured, home, oriVisible) = (model, true, Owner.LocalPosition, Owner.Active);
        // The model as a whole stays where it is, also if it has no parts.
        canMove = !HaveSons && Owner != model.Owner && Owner.Parent != null;
        if (canMove) explodePos = Owner.Parent!.PointToLocal(Apart(model.Owner, model.rootCenterV3OffsetRoot));
        foreach (var son in sonsList) son.Measure(model);
    }

    private static Color Tint { get; } = Engine.Interface.Theme.ColorOf("accent");

    private Vector3 Apart(SceneObject model, Vector3 middle)
    {
        if (Owner.Get<PartBodyExplodePos>() is { } authored && authored.explodePosRefTransform is var reference && reference != null) return reference.Position;
        // Not the pivot but what can be seen of the part decides which way it goes.
        var center = GeneralUtility.GetBounds(Owner, inactiveToo: !Owner.ActiveInHierarchy).Center;
        return model.PointToWorld(model.PointToLocal(Owner.Position) + model.PointToLocal(center) - middle);
    }

    private void EachLeaf(Action<PartBody> move)
    {
        if (canMove) move(this);
        foreach (var son in sonsList) son.EachLeaf(move);
    }

    private void Switch(bool shown)
    {
        Owner.Active = shown;
        if (myStructSrc != null) myStructSrc.Version++;
    }
}

/// <summary>Says where a part goes when the model is taken apart; without it the part moves away from the middle.</summary>
public sealed class PartBodyExplodePos : Component
{
    public SceneObject? explodePosRefTransform;
}
