using Engine.Scenes;
using Player.Missions;

namespace Player.Tests;

public sealed class StationsTests : StationTest
{
    private static string Stations => Path.Combine(ContentFolder, "stations[cuss]");

    /// <summary>A component that works nowhere is not done: the next who needs it would be the first to try it.</summary>
    [Theory]
    [InlineData(typeof(CommonMissionSrc), "CommonOpDataContainer CommonAIDataRecorder")]
    [InlineData(typeof(Player.Bridge.FarweaveSrc), "DisplayBase WOutBase")]
    public void EveryComponentWorksSomewhere(Type one, string madeByCode)
    {
        var templates = Path.Combine(ContentFolder, "../resources/templates");
        var all = string.Concat(Directory.GetFiles(Stations, "*.xml", SearchOption.AllDirectories)
            .Concat(Directory.GetFiles(templates, "*.xml", SearchOption.AllDirectories)).Select(File.ReadAllText));
        var missing = one.Assembly.GetExportedTypes().Where(type => type.Namespace == one.Namespace && !type.IsAbstract && type.IsAssignableTo(typeof(Component)))
            .Select(type => type.Name).Where(name => !all.Contains($"<{name} ") && !all.Contains($"<{name}>") && !madeByCode.Contains(name));
        Assert.Equal("", string.Join(' ', missing));
    }

    [Fact]
    public void TheLaboratoryListsEveryStation()
    {
        var listed = File.ReadAllText(Path.Combine(Stations, "Stations.xml"));
        var names = Directory.GetFiles(Path.Combine(Stations, "templates"), "*Station.xml", SearchOption.AllDirectories).Select(Path.GetFileNameWithoutExtension).ToList();
        // Of two with one name only the first would be opened.
        Assert.Distinct(names);
        Assert.Equal("", string.Join(' ', names.Where(name => !listed.Contains($"<{name} "))));
    }
}
