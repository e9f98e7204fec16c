/*
 * Checks how RuntimeLibrary picks the file that describes a headset's runtime, reads the library
 * and entry function from it, and reports failure. Every test works in a temporary folder, to
 * which the constructor points the environment variables. These belong to the whole process, so
 * Dispose puts the former values back before it deletes the folder.
 */
using Engine.Devices.OpenXr;

namespace Engine.Tests.Devices.OpenXr;

/// <summary>Where a machine says which library speaks to its headset.</summary>
public sealed class RuntimeLibraryTests : IDisposable
{
    /// <summary>
    /// Set pairs its values with these names by position, so their order has to match in every
    /// call.
    /// </summary>
    private static readonly string[] Asked = ["XR_RUNTIME_JSON", "XDG_CONFIG_HOME", "XDG_CONFIG_DIRS"];

    private readonly string folder = Directory.CreateTempSubdirectory("headset").FullName;
    /// <summary>
    /// Field initialisers run before the constructor body, so this still sees the machine's own
    /// values. Null means that a variable was not set, and setting null removes it again.
    /// </summary>
    private readonly string?[] before = [.. Asked.Select(Environment.GetEnvironmentVariable)];

    public RuntimeLibraryTests() => Set("", Path.Combine(folder, "home"), $"{folder}/one:{folder}/two");

    public void Dispose()
    {
        Set(before);
        Directory.Delete(folder, true);
    }

    private static void Set(params string?[] values)
    {
        for (var i = 0; i < Asked.Length; i++) Environment.SetEnvironmentVariable(Asked[i], values[i]);
    }

    private string Write(string name, string text = "{}")
    {
        var path = Path.Combine(folder, name);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllText(path, text);
        return path;
    }

    [Fact]
    public void TheLearnersOwnChoiceGoesFirst()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "There it stands in the registry");
        var last = Write("two/openxr/1/active_runtime.json");
        // The folder "one" holds no such file, so the search has to go on to "two".
        Assert.Equal(last, RuntimeLibrary.Chosen());
        var own = Write("home/openxr/1/active_runtime.json");
        Assert.Equal(own, RuntimeLibrary.Chosen());
        Environment.SetEnvironmentVariable("XR_RUNTIME_JSON", "/named.json");
        // The variable beats both files, and its path is returned as given although the test never
        // writes that file.
        Assert.Equal("/named.json", RuntimeLibrary.Chosen());
    }

    [Theory]
    [InlineData("""{"runtime":{"library_path":"../lib/headset.so"}}""", "runtimes/lib/headset.so", "xrNegotiateLoaderRuntimeInterface")]
    [InlineData("""{"runtime":{"library_path":"/opt/headset.so","functions":{"xrNegotiateLoaderRuntimeInterface":"begin"}}}""", "/opt/headset.so", "begin")]
    [InlineData("""{"runtime":{"library_path":"headset.so"}}""", null, "xrNegotiateLoaderRuntimeInterface")]
    public void ALibraryIsFoundBesideTheFileThatNamesIt(string text, string? library, string export)
    {
        var file = Write("runtimes/share/headset.json", text);
        // Installers set a link to it.
        var link = Path.Combine(folder, "active_runtime.json");
        File.CreateSymbolicLink(link, file);
        // A relative path counts from the real file, not from the link: runtimes/share and ../lib
        // give runtimes/lib. An absolute path stays as it is, since Path.Combine drops the folder
        // before it, and a bare name is left for the system to look up.
        Assert.Equal((library is null ? "headset.so" : Path.Combine(folder, library), export), RuntimeLibrary.Read(link));
    }

    [Theory]
    [InlineData("{")]
    [InlineData("{}")]
    [InlineData("""{"runtime":{"library_path":7}}""")]
    [InlineData("[]")]
    public void AFileThatNamesNoneIsNamedItself(string text)
    {
        var file = Write("wrong.json", text);
        // Broken JSON, a missing entry, a number for a path and a list at the top must all end in
        // the same exception, not in one from the JSON reader.
        Assert.Contains(file, Assert.Throws<HeadsetException>(() => RuntimeLibrary.Read(file)).Message);
    }

    [Fact]
    public void AMissingLibraryIsNamed()
    {
        Environment.SetEnvironmentVariable("XR_RUNTIME_JSON", Write("gone.json", """{"runtime":{"library_path":"./gone.so"}}"""));
        Assert.Contains("gone.so", Assert.Throws<HeadsetException>(() => RuntimeLibrary.Open()).Message);
    }
}
