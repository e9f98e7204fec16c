namespace Engine.Hosting;

/// <summary>The machine lacks something without which the program cannot run. The message is for the learner.</summary>
public sealed class MissingException(string chinese, string english) : PlatformNotSupportedException(chinese)
{
    public string English { get; } = english;
}
