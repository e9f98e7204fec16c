using System.Runtime.InteropServices;
using System.Runtime.Versioning;
using System.Text.Json;
using Microsoft.Win32;

namespace Engine.Devices.OpenXr;

/// <summary>The library that speaks to this machine's headset. Which one that is stands in a file that the headset's own program writes.</summary>
internal static unsafe class RuntimeLibrary
{
    /// <summary>Interface versions are one number: 16 bits, 16 bits, 32 bits.</summary>
    public const ulong Version1 = 1UL << 48;

    /// <summary>The function that hands out all others, and what it is called in the log.</summary>
    public static (nint Function, string Name) Open()
    {
        // Checks and traces that developers switch on are layers, and only a loader knows those.
        if (Environment.GetEnvironmentVariable("XR_ENABLE_API_LAYERS") is { Length: > 0 })
        {
            var loader = OperatingSystem.IsWindows() ? "openxr_loader.dll" : "libopenxr_loader.so.1";
            return (NativeLibrary.GetExport(Load(loader), "xrGetInstanceProcAddr"), loader);
        }
        var file = Chosen() ?? throw new HeadsetException($"no OpenXR runtime is named in {Places}");
        var (path, export) = Read(file);
        if (!NativeLibrary.TryGetExport(Load(path), export, out var negotiate)) throw new HeadsetException($"{path} is no OpenXR runtime");
        var offer = new Offer();
        var answer = new Answer();
        var result = ((delegate* unmanaged<Offer*, Answer*, int>)negotiate)(&offer, &answer);
        return result >= 0 && answer.GetFunction != 0 ? (answer.GetFunction, path) : throw new HeadsetException($"{path} speaks another version of OpenXR ({result})");
    }

    private static nint Load(string path)
    {
        try { return NativeLibrary.Load(path); }
        catch (Exception e) when (e is DllNotFoundException or BadImageFormatException) { throw new HeadsetException($"{path} cannot be loaded: {e.Message.ReplaceLineEndings(" ")}"); }
    }

    /// <summary>The file that names the runtime.</summary>
    internal static string? Chosen()
    {
        // Who runs as administrator is not led by what everybody may set.
        var isTrusted = !OperatingSystem.IsWindows() || !Environment.IsPrivilegedProcess;
        if (isTrusted && Environment.GetEnvironmentVariable("XR_RUNTIME_JSON") is { Length: > 0 } named) return named;
        return OperatingSystem.IsWindows() ? Registered() : Folders().SelectMany(Names).FirstOrDefault(File.Exists);

        static IEnumerable<string> Names(string folder)
        {
            var machine = RuntimeInformation.ProcessArchitecture == Architecture.Arm64 ? "aarch64" : "x86_64";
            return [Path.Combine(folder, "openxr/1", $"active_runtime.{machine}.json"), Path.Combine(folder, "openxr/1/active_runtime.json")];
        }
    }

    private const string Key = @"HKEY_LOCAL_MACHINE\SOFTWARE\Khronos\OpenXR\1";

    private static string Places => OperatingSystem.IsWindows() ? Key : string.Join(", ", Folders().Select(static folder => Path.Combine(folder, "openxr/1/active_runtime.json")));

    [SupportedOSPlatform("windows")]
    private static string? Registered() => Registry.GetValue(Key, "ActiveRuntime", null) as string;

    private static IEnumerable<string> Folders()
    {
        yield return Variable("XDG_CONFIG_HOME") ?? Path.Combine(Variable("HOME") ?? "/", ".config");
        foreach (var folder in (Variable("XDG_CONFIG_DIRS") ?? "/etc/xdg").Split(':', StringSplitOptions.RemoveEmptyEntries)) yield return folder;
        yield return "/etc";

        static string? Variable(string name) => Environment.GetEnvironmentVariable(name) is { Length: > 0 } value ? value : null;
    }

    /// <summary>Where the library lies, and what its first function is called.</summary>
    internal static (string Library, string Export) Read(string file)
    {
        const string usual = "xrNegotiateLoaderRuntimeInterface";
        try
        {
            using var text = JsonDocument.Parse(File.ReadAllBytes(file));
            var runtime = text.RootElement.GetProperty("runtime");
            var library = runtime.GetProperty("library_path").GetString()!;
            var export = runtime.TryGetProperty("functions", out var functions) && functions.TryGetProperty(usual, out var renamed) ? renamed.GetString() ?? usual : usual;
            // A bare name is looked for by the system, any other counts from the file itself, which a link may stand for.
            if (!library.Contains('/') && !library.Contains('\\')) return (library, export);
            var real = File.ResolveLinkTarget(file, returnFinalTarget: true)?.FullName ?? Path.GetFullPath(file);
            return (Path.GetFullPath(library, Path.GetDirectoryName(real)!), export);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or JsonException or KeyNotFoundException or InvalidOperationException)
        {
            throw new HeadsetException($"{file}, which should name the OpenXR runtime, cannot be read: {e.Message}");
        }
    }

    /// <summary>What we speak: the first version of how loaders ask, and every 1.x of the interface.</summary>
    private readonly struct Offer()
    {
        public readonly int Type = 1, Version = 1;
        public readonly long Size = sizeof(Offer);
        public readonly int LowestWay = 1, HighestWay = 1;
        public readonly ulong Lowest = Version1, Highest = Version1 | 1023UL << 32 | 4095;
    }

    private readonly struct Answer()
    {
        public readonly int Type = 3, Version = 1;
        public readonly long Size = sizeof(Answer);
        public readonly long Way;
        public readonly ulong Interface;
        public readonly nint GetFunction;
    }
}
