using Player.Core;

namespace Player.Shell;

/// <summary>The icon of a shortcut, which offers to be removed when it is held. A click beside it ends that.</summary>
public sealed class ShotcutBtn : CanRemoveBtn
{
    protected override void OnEditMode()
    {
        if (Desktop.instance is var desktop && desktop != null) desktop.RegEdittingBtnsList(this);
    }
}
