using Engine.Base;
using Engine.Physics;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Quizzes;

/// <summary>Makes a thing in the scene an option of a question: the learner picks it by stepping into its volume.</summary>
public sealed class TriggerEvent : Component, IVolumeListener
{
    /// <summary>The letter of the option, while its page is shown.</summary>
    public string TriggerName = "";
    public int page = -1;

    public void OnVolumeEnter(Collider other)
    {
        // A stranger's room could bring a head of its own, and name a letter for whatever quiz is opened in it.
        if (!(other.Owner.Name == "Head" && Fence.IsFree(other.Owner.Origin) || GeneralTrigger.IsLearner(other))) return;
        if (TriggerName.Length > 0 && QuizManager.Instance is var quiz && quiz != null && quiz.Shows(page) && quiz.answerManager.Offers(this)) quiz.Judge(TriggerName);
    }

    public void ShowCorrectAnswer()
    {
        Log.Info(Owner.Name);
        if (Owner.Get<MeshRenderer>() is { } renderer) renderer.Material.Color = new(1, 0, 0);
    }
}
