using Engine.Content;
using Engine.Scenes;
using Player.Bridge;
using Player.Core;

namespace Player.Tests.Hub;

/// <summary>Which component classes a lesson may bring: a stranger's only those for authors.</summary>
public sealed class ComponentsTests : HubTest
{
    [Fact]
    public void EachComponentIsForAuthorsOrForTheProgram()
    {
        using var file = new StreamReader(typeof(Reach).Assembly.GetManifestResourceStream("Components.txt")!);
        var listed = file.ReadToEnd().Split('\n').Where(line => line.Length > 0 && line[0] is not ('#' or '[')).Select(line => line.Split(": "))
            .SelectMany(line => line[1].Split(' ').Select(name => $"{line[0]}.{name}")).ToList();
        var there = new[] { typeof(Component).Assembly, typeof(Reach).Assembly }.SelectMany(assembly => assembly.GetTypes())
            .Where(type => type.IsSubclassOf(typeof(Component)) && !type.IsAbstract && !type.IsGenericTypeDefinition && !type.IsDefined(typeof(OneInProgramAttribute), true)).Select(type => type.FullName!).ToList();
        var (missing, gone) = (there.Except(listed).ToList(), listed.Except(there).ToList());
        Assert.True(missing.Count == 0, $"Are these for authors, or only for the program? Write them into one list of src/Player/Components.txt: {string.Join(", ", missing)}");
        Assert.True(gone.Count == 0, $"src/Player/Components.txt names what is not there: {string.Join(", ", gone)}");
        Assert.Distinct(listed);
    }

    /// <summary>Whoever copies a sample to begin with gives his lesson to others.</summary>
    [Fact]
    public void EverySampleIsWholeAsAStrangers()
    {
        Launch.Current.AuthorsFolder = "";
        var before = Errors.Count();
        var folders = Directory.GetDirectories(StationTest.ContentFolder).Where(folder => File.Exists(Path.Combine(folder, "bundle.xml"))).ToList();
        Assert.True(folders.Count > 20);
        foreach (var folder in folders)
        {
            Assert.False(Provenance.IsKnown(folder) || Provenance.IsAuthors(folder), folder);
            Packer.Check(folder);
        }
        Assert.Empty(Errors.Skip(before));
    }
}
