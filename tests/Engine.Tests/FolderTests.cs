namespace Engine.Tests;

public class FolderTests
{
    [Fact]
    public void ArrowsBetweenTheFoldersRunOneWay() => Assert.Empty(FolderRules.Broken("src/Engine",
        "Base:",
        "Scenes: Base",
        "Files: Base Scenes",
        "Net: Base Scenes Files",
        "Rendering: Base Scenes",
        "Input: Base",
        "Physics: Base Scenes Rendering",
        "Animation: Base Scenes Rendering",
        "Content: Base Scenes Files Rendering Animation",
        "Audio: Base Scenes Content",
        "Interface: Base Scenes Files Rendering Input Animation Content",
        "Devices: Base Scenes Rendering Input Physics Interface",
        "Video: Base Scenes Files Net Rendering Audio Interface",
        "Hosting: Base Scenes Files Net Rendering Input Physics Animation Content Audio Interface Devices Video"));
}
