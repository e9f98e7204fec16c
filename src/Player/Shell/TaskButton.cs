using Engine.Interface;
using Engine.Scenes;

namespace Player.Shell;

/// <summary>What a button of the task bar does.</summary>
public abstract class TaskButton : Component
{
    [NotAuthored] public Button? myBtn;

    protected override void OnWake()
    {
        myBtn = Owner.Get<Button>();
        if (myBtn != null) myBtn.onClick.Add(MyFunction);
    }

    public abstract void MyFunction();
}
