namespace Player.Core;

/// <summary>Wants to know when a resource turns from examination to practice and back.</summary>
public interface IUpdateAfterSwitchingPracticeMode
{
    void UpdateAfterSwitchingPracticeMode(bool isPractice);
}
