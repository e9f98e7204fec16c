using System.Numerics;
using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Interface;
using Engine.Physics;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Missions;

/// <summary>One of the things: a click marks it, another one takes the mark away.</summary>
public sealed class CommonChoosable3DTriggerOption : Actor
{
    private const float Size = 0.5f;

    [Part("Text")] public SceneText optionText = null!;

    /// <summary>Carries the copy.</summary>
    [Part("Root")] public SceneObject optionTranRoot = null!;

    private bool showResult;

    [NotAuthored] public Choosable3DTriggerOptionInfo optionInfo = new();
    public bool IsSelected { get; private set; }

    public void InitializeOption(Choosable3DTriggerOptionInfo info)
    {
        optionInfo = info;
        if (info.optionGameObject == null) return;
        var copy = info.optionGameObject.Copy(optionTranRoot);
        copy.Active = true;
        // It is only looked at: what it does in the scene it must not do here.
        foreach (var actor in copy.GetAllBelow<Actor>(inactiveToo: true)) actor.Destroy();
        foreach (var collider in copy.GetAllBelow<Collider>(inactiveToo: true)) collider.Destroy();
        copy.LocalPosition = Vector3.Zero;
        copy.LocalEuler += info.optionObjRotOffset;
        var box = CtrllerUtility.GetBounds(copy);
        var largest = MathF.Max(box.Size.X, MathF.Max(box.Size.Y, box.Size.Z)) / optionTranRoot.WorldScale.X;
        // What cannot be seen keeps its size.
        if (largest <= 0) return;
        var factor = Size / largest;
        copy.LocalPosition = -factor * optionTranRoot.PointToLocal(box.Center);
        var full = copy.LocalScale * factor;
        copy.LocalScale = Vector3.Zero;
        Tween.Scale(copy, full, 0.5f);
    }

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        if (showResult || !hand.ReleasedOnPressed) return;
        IsSelected = !IsSelected;
        Show();
    }

    public override void DoWnHandEnter(Hand hand)
    {
        base.DoWnHandEnter(hand);
        if (showResult || IsSelected) Show();
    }

    /// <summary>The mark goes before the outline that follows the pointer.</summary>
    public override void DoWnHandExit(Hand hand)
    {
        base.DoWnHandExit(hand);
        Show();
    }

    public void ShowResult()
    {
        showResult = true;
        if (IsSelected && !optionInfo.isAnswer) Log.Info(Owner.Name + " 选项不是正确选项，但你做了选择。", this);
        if (!IsSelected && optionInfo.isAnswer) Log.Info(Owner.Name + " 选项应该选择，但你没有选。", this);
        Show();
    }

    private void Show()
    {
        if (showResult && IsSelected && !optionInfo.isAnswer) ShowHighlight(0, 2);
        else if (showResult && !IsSelected && optionInfo.isAnswer) ShowHighlight(0, 3);
        else if (IsSelected) ShowHighlight(0, 1);
        else HideHighlight();
    }
}

public sealed class CommonChoosable3DTriggerConfirm : Actor
{
    private Action? comfirmChoosedOption;

    /// <summary>Only the last action counts.</summary>
    public void DelegateConfirmAction(Action action) => comfirmChoosedOption = action;

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        if (hand.ReleasedOnPressed) comfirmChoosedOption?.Invoke();
    }
}

/// <summary>Takes the panel away; the next one begins without a choice.</summary>
public sealed class CommonChoosable3DTriggerClose : Actor
{
    [NotAuthored] public SceneObject? targetChoosable3DTriggerGObj;
    [NotAuthored] public Common3DChoosingStep? target3DChoosingStep;

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        if (!hand.ReleasedOnPressed) return;
        if (target3DChoosingStep != null) target3DChoosingStep.ClearTrigger();
        if (targetChoosable3DTriggerGObj != null) targetChoosable3DTriggerGObj.Destroy();
    }
}
