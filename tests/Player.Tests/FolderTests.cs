using Engine.Tests;

namespace Player.Tests;

public class FolderTests
{
    [Fact]
    public void ArrowsBetweenTheFoldersRunOneWay() => Assert.Empty(FolderRules.Broken("src/Player",
        "Core:",
        "Controllers: Core",
        "Lan: Core",
        "Worlds: Core Controllers",
        "CourseModel: Core Controllers Worlds",
        "Judging: Core Controllers CourseModel",
        "Bridge: Core Controllers Worlds CourseModel",
        "AI: Core Controllers Worlds CourseModel Bridge",
        "Missions: Core Controllers Worlds CourseModel Judging Bridge AI",
        "Accounts: Core CourseModel Bridge",
        "Media: Core Controllers Worlds CourseModel Bridge Accounts",
        "Hub: Core Controllers Worlds CourseModel Bridge Missions Accounts Media",
        "Courses: Core Controllers Worlds CourseModel Bridge Missions Accounts Media Hub",
        "Viewers: Core Controllers Worlds CourseModel Judging Bridge Missions Accounts Media Hub",
        "Panorama: Core Controllers Worlds CourseModel Bridge Missions Accounts Media Hub",
        "TaskFlow: Core Controllers Worlds CourseModel Judging Bridge Missions Accounts Media Hub",
        "Quizzes: Core Controllers Worlds CourseModel Bridge Missions Accounts Media Hub",
        "Chat: Core Controllers Worlds CourseModel Bridge AI Missions Accounts Media Hub",
        "Shell: Core Controllers Worlds CourseModel Bridge AI Missions Accounts Media Hub Courses Viewers Panorama TaskFlow Quizzes Chat"));
}
