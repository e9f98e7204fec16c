using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Goes away when something else gets the focus, as a menu does.</summary>
public sealed class OnDeselectActionBtn : Component
{
    public SceneEvent action = new();

    protected override void OnWake() => Owner.Get<Widget>()?.onFocusLost.Add(() =>
    {
        action.Invoke();
        Owner.Active = false;
    });
}
