using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Works the layout of a panel out anew after its content has changed.</summary>
public sealed class UpdateLayout : Component
{
    /// <summary>The elements that fit their content, the innermost first.</summary>
    [NotAuthored] public List<Stack> listContentSizeFitter = [];

    /// <param name="needReread">Looks for those elements again: rows were added or removed.</param>
    public void Refresh(bool needReread)
    {
        if (Owner.ActiveInHierarchy) StartRoutine(Rebuild(needReread));
    }

    private IEnumerator<IWait?> Rebuild(bool reread)
    {
        if (reread)
        {
            listContentSizeFitter.Clear();
            yield return null;
            listContentSizeFitter.AddRange(Owner.GetAllBelow<Stack>().FindAll(stack => stack.FitWidth || stack.FitHeight));
            listContentSizeFitter.Reverse();
        }
        yield return null;
        for (var i = listContentSizeFitter.Count - 1; i >= 0; i--)
            if (listContentSizeFitter[i] is var stack && stack != null && stack.Owner.Get<Rect>() is { } rect) Layouts.Rebuild(rect);
    }
}
