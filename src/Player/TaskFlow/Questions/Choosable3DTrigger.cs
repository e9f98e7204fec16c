using System.Numerics;
using Engine.Animation.Tweens;
using Engine.Interface;
using Engine.Physics;
using Engine.Scenes;
using Player.Controllers;

namespace Player.TaskFlow;

/// <summary>The panel of a question whose options are things.</summary>
public sealed class Choosable3DTrigger : ChoosableTrigger
{
    private const float Appearing = 0.5f;

    [Part("Title")] public SceneText titleText = null!;
    [Part("Options")] public SceneObject choosableTriggerOptionTranParent = null!;
    [Part("Option")] public Choosable3DTriggerOption choosableTriggerOption = null!;

    /// <summary>Stands behind everything, and keeps clicks from what is behind it. It hangs from its upper edge.</summary>
    [Part("Board")] public SceneObject board = null!;
    [Part("Result")] public SceneObject resultTran = null!;
    [Part("Confirm")] public Choosable3DTriggerConfirm choosableTriggerConfirm = null!;

    /// <summary>Letters in a line of the explanation; 0 for one line.</summary>
    public int resultLineLength = 18;

    public List<Choosable3DTriggerOption> choosable3DTriggerOptionsList { get; } = [];

    public void InitializeTrigger(QV3DChoosingStep step)
    {
        titleText.Text = step.titleStr;
        (analysisStr, myDatum) = (step.analysisStr.Length > 0 ? step.analysisStr : step.tipsContent, step.myDatum);
        for (var i = 0; i < step.choosableTriggerOptionInfos.Length; i++)
        {
            // Two beside each other, then the next row.
            var made = choosableTriggerOption.Owner.Copy(choosableTriggerOptionTranParent);
            made.LocalPosition = new((i % 2 - 0.5f) * 2, (i / 2 - 0.5f) * -1.4f, 0);
            made.Active = true;
            var option = made.Get<Choosable3DTriggerOption>()!;
            option.InitializeOption(step.choosableTriggerOptionInfos[i]);
            choosable3DTriggerOptionsList.Add(option);
        }
        choosableTriggerConfirm.DelegateConfirmAction(PressConfirm);
    }

    protected override void Remove()
    {
        Tween.Scale(Owner, Vector3.Zero, LeavingTime);
        CtrllerUtility.After(LeavingTime, this, Owner.Destroy);
    }

    protected override void ShowResult()
    {
        var told = new List<string>();
        foreach (var option in choosable3DTriggerOptionsList)
        {
            option.ShowResult();
            selectWrongAnswer |= option.SelectWrongAnswer;
            unselectRightAnswer |= option.UnselectRightAnswer;
            if ((option.SelectWrongAnswer || option.UnselectRightAnswer) && option.optionInfo.wrongMsg.Length > 0) told.Add(option.optionInfo.wrongMsg);
        }
        if (analysisStr.Length > 0) told.Add(analysisStr);
        if (told.Count > 0)
        {
            resultTran.Active = true;
            resultTran.GetBelow<SceneText>(inactiveToo: true)!.Text = string.Join('\n', told.Select(Broken));
            Unfold(resultTran);
            Tween.Scale(board, new Vector3(1, 1.14f, 1), Appearing);
            Tween.LocalPosition(choosableTriggerConfirm.Owner, choosableTriggerConfirm.Owner.LocalPosition with { Y = -2.17f }, Appearing);
        }
        Unfold(choosableTriggerConfirm.Owner);
    }

    protected override IEnumerable<SceneEvent> Chosen() => from option in choosable3DTriggerOptionsList where option.IsSelected select option.optionInfo.selectedEvent;

    private static void Unfold(SceneObject target)
    {
        target.LocalScale = new(1, 0, 1);
        Tween.Scale(target, Vector3.One, Appearing);
    }

    private string Broken(string text) => resultLineLength <= 0 ? text : string.Join('\n', text.Chunk(resultLineLength).Select(line => new string(line)));
}

/// <summary>One of the things: a click marks it, another one takes the mark away.</summary>
public sealed class Choosable3DTriggerOption : Actor
{
    private const float Size = 0.6f;

    [Part("Text")] public SceneText optionText = null!;

    /// <summary>Carries the copy.</summary>
    [Part("Root")] public SceneObject optionTranRoot = null!;

    private bool showResult;

    [NotAuthored] public Choosable3DTriggerOptionInfo optionInfo = new();
    public bool IsSelected { get; private set; }
    public bool SelectWrongAnswer { get; private set; }
    public bool UnselectRightAnswer { get; private set; }

    public void InitializeOption(Choosable3DTriggerOptionInfo info)
    {
        optionInfo = info;
        (optionText.Text, actorName) = (info.optionText, info.optionText);
        if (info.optionObject == null) return;
        var copy = info.optionObject.Copy(optionTranRoot);
        copy.Active = true;
        // It is only looked at: what it does in the scene it must not do here.
        foreach (var actor in copy.GetAllBelow<Actor>(inactiveToo: true)) actor.Destroy();
        foreach (var collider in copy.GetAllBelow<Collider>(inactiveToo: true)) collider.Destroy();
        copy.SetLocalPose(Vector3.Zero, copy.LocalRotation);
        copy.LocalScale = Vector3.One;
        var box = CtrllerUtility.GetBounds(copy);
        var largest = MathF.Max(box.Size.X, MathF.Max(box.Size.Y, box.Size.Z)) / optionTranRoot.WorldScale.X;
        if (largest <= 0) return;
        var factor = Size / largest;
        copy.LocalPosition = -factor * optionTranRoot.PointToLocal(box.Center);
        copy.LocalScale = Vector3.Zero;
        Tween.Scale(copy, new Vector3(factor), 0.5f);
    }

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        if (showResult || !hand.ReleasedOnPressed) return;
        IsSelected = !IsSelected;
        Show();
    }

    /// <summary>The mark goes before the outline that follows the pointer.</summary>
    public override void DoWnHandExit(Hand hand)
    {
        base.DoWnHandExit(hand);
        Show();
    }

    public override void DoWnHandEnter(Hand hand)
    {
        base.DoWnHandEnter(hand);
        if (showResult || IsSelected) Show();
    }

    public void ShowResult()
    {
        showResult = true;
        SelectWrongAnswer = IsSelected && !optionInfo.isAnswer;
        UnselectRightAnswer = !IsSelected && optionInfo.isAnswer;
        if (SelectWrongAnswer) Engine.Base.Log.Info(Owner.Name + " 选项不是正确选项，但你做了选择。", this);
        if (UnselectRightAnswer) Engine.Base.Log.Info(Owner.Name + " 选项应该选择，但你没有选。", this);
        Show();
    }

    private void Show()
    {
        if (SelectWrongAnswer) ShowHighlight(0, 2);
        else if (UnselectRightAnswer) ShowHighlight(0, 3);
        else if (IsSelected) ShowHighlight(0, 1);
        else HideHighlight();
    }
}

/// <summary>The button of the panel.</summary>
public sealed class Choosable3DTriggerConfirm : Actor
{
    private Action? comfirmChoosedOption;

    /// <summary>Only the last action counts.</summary>
    public void DelegateConfirmAction(Action action) => comfirmChoosedOption = action;

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        if (!hand.ReleasedOnPressed) return;
        Engine.Base.Log.Info("点击确定提交。", this);
        comfirmChoosedOption?.Invoke();
    }
}
