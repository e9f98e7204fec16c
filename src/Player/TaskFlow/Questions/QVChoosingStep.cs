namespace Player.TaskFlow;

/// <summary>A step that asks a question. Each time it is its turn the question comes anew.</summary>
public abstract class QVChoosingStep : QVStep
{
    public string titleStr = "", analysisStr = "";

    /// <summary>The scene's answer, when the learner goes on.</summary>
    public ResponseBehaviour? responseBehaviourWhenTrigger;
    public bool followTriggerCamera;

    private ChoosableTrigger? question;

    internal override bool IsJudged => base.IsJudged || question != null && question.IsConfirmed;

    /// <summary>Makes the question and puts it before the learner.</summary>
    protected abstract ChoosableTrigger? Ask();

    protected override void OnEnter()
    {
        // Other steps of its task can be done meanwhile, and enter it anew.
        if (IsJudged) return;
        TakeBack();
        question = Ask();
        if (question == null) return;
        (question.targetStep, question.responseBehaviourWhenTrigger, question.followTriggerCamera) = (this, responseBehaviourWhenTrigger, followTriggerCamera);
        finishEvent.Add(TakeBack);
    }

    protected override void OnAutoExecute()
    {
        if (question != null) question.AutoExecuteTrigger();
        else FinishSelf();
    }

    protected override void OnDestroy()
    {
        base.OnDestroy();
        TakeBack();
    }

    internal override void RefreshLanguage()
    {
        base.RefreshLanguage();
        if (question != null) question.RefreshLanguage();
    }

    /// <summary>A question that was left open is not judged.</summary>
    private void TakeBack()
    {
        finishEvent.Remove(TakeBack);
        if (question != null) question.Leave();
        question = null;
    }
}
