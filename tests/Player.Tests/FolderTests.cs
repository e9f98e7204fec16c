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
        "CourseModel: Core Controllers",
        "Judging: Core Controllers CourseModel",
        "Bridge: Core",
        "AI: Core CourseModel Bridge",
        "Missions: Core Controllers CourseModel Judging Bridge AI",
        "Accounts: Core CourseModel Bridge",
        "Media: Core Controllers CourseModel",
        "Hub: Core Controllers Worlds CourseModel Bridge Missions Accounts Media",
        "Courses: Core CourseModel Accounts Media Hub",
        "Viewers: Core Controllers Worlds CourseModel Missions Media Hub",
        "Panorama: Core Controllers CourseModel Missions Media Hub",
        "TaskFlow: Core Controllers CourseModel Judging Missions Media Hub",
        "Quizzes: Core Controllers CourseModel Media Hub",
        "Chat: Core CourseModel Bridge AI Missions Accounts Hub",
        "Shell: Core Controllers Worlds CourseModel Accounts Hub Courses"));
}
