using System.Numerics;
using Engine.Animation.Tweens;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Missions;

namespace Player.TaskFlow;

/// <summary>The panel of a question whose options are things.</summary>
public sealed class Choosable3DTrigger : ChoosableTrigger
{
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
        LessonLanguage.Relabel(Owner);
        titleText.Text = Wording.Of(step.titleStr);
        (analysisStr, myDatum) = (step.analysisStr.Length > 0 ? step.analysisStr : step.tipsContent, step.myDatum);
        for (var i = 0; i < step.choosableTriggerOptionInfos.Length; i++)
        {
            var made = choosableTriggerOption.Owner.Copy(choosableTriggerOptionTranParent);
            made.LocalPosition = FloatingPanel.Spot(i, step.choosableTriggerOptionInfos.Length);
            made.Active = true;
            var option = made.Get<Choosable3DTriggerOption>()!;
            option.InitializeOption(step.choosableTriggerOptionInfos[i]);
            choosable3DTriggerOptionsList.Add(option);
        }
        FloatingPanel.Widen(step.choosableTriggerOptionInfos.Length, board, titleText, resultTran, choosableTriggerConfirm);
        choosableTriggerConfirm.DelegateConfirmAction(PressConfirm);
    }

    protected override bool HasChoice => choosable3DTriggerOptionsList.Exists(option => option.IsSelected);

    protected override void Remove()
    {
        Tween.Scale(Owner, Vector3.Zero, LeavingTime);
        CtrllerUtility.After(LeavingTime, this, Owner.Destroy);
    }

    protected override void ShowResult()
    {
        foreach (var option in choosable3DTriggerOptionsList)
        {
            option.ShowResult();
            selectWrongAnswer |= option.SelectWrongAnswer;
            unselectRightAnswer |= option.UnselectRightAnswer;
        }
        if (Explanation() is { Length: > 0 } why) FloatingPanel.Explain(resultTran, why, board, choosableTriggerConfirm);
        FloatingPanel.Unfold(choosableTriggerConfirm.Owner);
    }

    internal override void RefreshLanguage()
    {
        base.RefreshLanguage();
        foreach (var option in choosable3DTriggerOptionsList) option.optionText.Text = option.actorName = Wording.Of(option.optionInfo.optionText);
        if (resultTran.Active) resultTran.GetBelow<SceneText>(inactiveToo: true)!.Text = Explanation();
    }

    private string Explanation() => string.Join('\n', choosable3DTriggerOptionsList
        .Where(option => option.SelectWrongAnswer || option.UnselectRightAnswer).Select(option => option.optionInfo.wrongMsg).Append(analysisStr)
        .Where(text => text.Length > 0).Select(text => FloatingPanel.Wrap(Wording.Of(text), resultLineLength)));

    protected override IEnumerable<SceneEvent> Chosen() => from option in choosable3DTriggerOptionsList where option.IsSelected select option.optionInfo.selectedEvent;
}

public sealed class Choosable3DTriggerOption : FloatingOption
{
    public void InitializeOption(Choosable3DTriggerOptionInfo info)
    {
        optionInfo = info;
        optionText.Text = actorName = Wording.Of(info.optionText);
        Show(info.optionObject, 0.6f);
    }
}

public sealed class Choosable3DTriggerConfirm : CommonChoosable3DTriggerConfirm;
