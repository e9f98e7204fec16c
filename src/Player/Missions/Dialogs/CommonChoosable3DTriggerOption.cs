using Engine.Scenes;
using Player.Controllers;

namespace Player.Missions;

public sealed class CommonChoosable3DTriggerOption : FloatingOption
{
    public void InitializeOption(Choosable3DTriggerOptionInfo info)
    {
        optionInfo = info;
        Show(info.optionGameObject, 0.5f, info.optionObjRotOffset);
    }
}

public class CommonChoosable3DTriggerConfirm : Actor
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
