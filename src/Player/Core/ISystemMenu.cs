namespace Player.Core;

/// <summary>What windows ask of the system menu, which opens them and closes them.</summary>
public interface ISystemMenu
{
    void SetBatchCacheWinVisible(bool visible);

    /// <summary>Whether the learner can go to the home screen from here.</summary>
    void SetStartBtnWorks(bool works);
}
