using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Keeps the views that the learner can go back to.</summary>
public sealed class ViewManager : Component
{
    public static ViewManager? Instance;

    protected override void OnWake() => Instance = this;

    /// <summary>Notes the present view as a key view of the current resource.</summary>
    public void SetKeyView() { }
}
