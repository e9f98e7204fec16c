namespace Player.Core;

/// <summary>What windows ask of the system menu, which opens them and closes them.</summary>
public interface ISystemMenu
{
    void SetBatchCacheWinVisible(bool visible);
}
