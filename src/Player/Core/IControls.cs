namespace Player.Core;

/// <summary>What the program needs to know of the device that the learner works with.</summary>
public interface IControls
{
    /// <summary>How servers know it; none leaves what they were told before.</summary>
    PlatformNum? Number { get; }

    /// <summary>The program sets how many pictures a second are drawn, and not the device.</summary>
    bool SetsFrameRate { get; }
}
