using Engine.Scenes;
using Player.Core;

namespace Player.Courses;

/// <summary>Stands on the root of a knowledge map: a picture of what a course teaches, with marks that lead to its resources.</summary>
public sealed class KnowledgeMap : Component
{
    public List<KnowledgeMark> knowledgeMarks { get; private set; } = [];
    public ShowOrHideBehavior? myShowOrHideBehavior { get; private set; }

    public void Show() => myShowOrHideBehavior!.Show();

    public void Hide() => myShowOrHideBehavior!.Hide(false);

    protected override void OnWake()
    {
        myShowOrHideBehavior = Owner.GetOrAdd<UIShowHideViaAlpha>();
        knowledgeMarks = Owner.GetAllBelow<KnowledgeMark>(inactiveToo: true);
    }
}
