using Engine.Base;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Lets the marks that it stands on be seen while something is on its way to their place; what comes at once needs none.</summary>
public sealed class WaitingSign : Component
{
    private const float Patience = 0.3f, FadeTime = 0.3f;

    private Func<bool>? isWaiting;
    private double? since;

    /// <summary>Asked in every frame.</summary>
    public void While(Func<bool> isWaiting) => this.isWaiting = isWaiting;

    protected override void OnWake() => Owner.Get<WaitingMarks>()!.Enabled = false;

    /// <summary>After all that may have brought it in this frame.</summary>
    protected override void OnLateUpdate()
    {
        var waits = isWaiting?.Invoke() == true;
        if (waits) since ??= Time.Now;
        else if (since is null) return;
        else
        {
            since = null;
            Fades.Begin(Owner.Parent!, FadeTime);
        }
        Owner.Get<WaitingMarks>()!.Enabled = since < Time.Now - Patience;
    }
}
