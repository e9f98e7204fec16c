using System.Runtime.InteropServices;
using System.Text;
using static Engine.Devices.OpenXr.Functions;

namespace Engine.Devices.OpenXr;

/// <summary>The connection to a runtime that has a headset.</summary>
internal sealed unsafe class Instance : IDisposable
{
    private const int FormUnavailable = -35;

    public readonly Functions Xr;
    public readonly ulong Handle, System;

    /// <summary>What is spoken beside the standard itself.</summary>
    public readonly IReadOnlySet<string> Extensions;

    /// <summary>What the runtime calls itself.</summary>
    public string Name { get; }

    /// <param name="getFunction">The function that hands out all others.</param>
    /// <param name="needed">What the runtime has to speak.</param>
    /// <param name="welcome">What it is asked to speak if it can.</param>
    public Instance(nint getFunction, IEnumerable<string> needed, IEnumerable<string> welcome)
    {
        var offered = Offered(getFunction);
        foreach (var extension in needed)
            if (!offered.Contains(extension)) throw new HeadsetException($"its runtime cannot take pictures of this window: it lacks {extension}");
        Extensions = needed.Concat(welcome.Where(offered.Contains)).ToHashSet();
        Handle = Create(getFunction, [.. Extensions]);
        Xr = new(getFunction, Handle);
        try
        {
            var properties = new InstanceProperties();
            Check(Xr.GetInstanceProperties(Handle, &properties), "xrGetInstanceProperties");
            Name = Read(properties.Name);
            var info = new SystemInfo();
            ulong system;
            var result = Xr.GetSystem(Handle, &info, &system);
            System = result != FormUnavailable ? system : throw new HeadsetException($"{Name} sees none; is it plugged in and switched on?");
            Check(result, "xrGetSystem");
        }
        catch
        {
            Dispose();
            throw;
        }
    }

    private static HashSet<string> Offered(nint getFunction)
    {
        var enumerate = (delegate* unmanaged<byte*, uint, uint*, ExtensionProperties*, int>)Find(getFunction, 0, "xrEnumerateInstanceExtensionProperties");
        uint count;
        Check(enumerate(null, 0, &count, null), "xrEnumerateInstanceExtensionProperties");
        var all = new ExtensionProperties[count];
        Array.Fill(all, new());
        fixed (ExtensionProperties* first = all) Check(enumerate(null, count, &count, first), "xrEnumerateInstanceExtensionProperties");
        return [.. all.Select(static one => Read(one.Name))];
    }

    private static ulong Create(nint getFunction, string[] extensions)
    {
        var info = new InstanceInfo { ExtensionCount = (uint)extensions.Length };
        Write("Player", info.Program);
        Write("Player", info.Engine);
        var names = stackalloc byte*[extensions.Length];
        for (var i = 0; i < extensions.Length; i++) names[i] = (byte*)Marshal.StringToCoTaskMemUTF8(extensions[i]);
        info.Extensions = names;
        ulong instance;
        try { Check(((delegate* unmanaged<InstanceInfo*, ulong*, int>)Find(getFunction, 0, "xrCreateInstance"))(&info, &instance), "xrCreateInstance"); }
        finally { for (var i = 0; i < extensions.Length; i++) Marshal.FreeCoTaskMem((nint)names[i]); }
        return instance;
    }

    /// <summary>The number that stands for a path such as "/user/hand/left".</summary>
    public ulong Path(string text)
    {
        ulong path;
        fixed (byte* letters = Encoding.UTF8.GetBytes(text + '\0')) Check(Xr.StringToPath(Handle, letters, &path), "xrStringToPath");
        return path;
    }

    /// <summary>Writes a text that ends with a 0, as long as its room allows.</summary>
    public static void Write(string text, Span<byte> into)
    {
        into.Clear();
        Encoding.UTF8.GetBytes(text, into[..^1]);
    }

    private static string Read(ReadOnlySpan<byte> text) => Encoding.UTF8.GetString(text[..text.IndexOf((byte)0)]);

    public void Dispose() => Xr.DestroyInstance(Handle);
}
