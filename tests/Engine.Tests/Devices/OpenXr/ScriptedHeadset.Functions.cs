/*
 * Hands out a scripted OpenXR runtime's functions as unmanaged pointers. A caller starts with
 * Negotiate, which checks the loader's structures and answers with GetFunction, or with
 * GetFunction itself; both lead to GetInstanceProcAddr, which maps a name to a method of this
 * class. Those methods are called from unmanaged code, which no exception may reach, so they
 * answer with result codes and note broken rules through Refuse. Text and Put carry strings across
 * that border.
 */
using System.Runtime.InteropServices;
using System.Text;

namespace Engine.Tests.Devices.OpenXr;

// Which functions there are. Each is called by pointer, as those of a library are.
public static unsafe partial class ScriptedHeadset
{
    /// <summary>What hands out all others.</summary>
    public static nint GetFunction => (nint)(delegate* unmanaged<ulong, byte*, nint*, int>)&GetInstanceProcAddr;

    /// <summary>
    /// The entry point names the export of a natively compiled library. Managed code can't call a
    /// method with this attribute, only take its address.
    /// </summary>
    [UnmanagedCallersOnly(EntryPoint = "xrNegotiateLoaderRuntimeInterface")]
    private static int Negotiate(void* offer, void* answer)
    {
        // Each structure has its kind at offset 0 and its size at 8. The answer ends with an
        // 8-byte pointer at 32, hence 40 bytes, which holds for 64-bit processes.
        if (At<int>(offer, 0) != 1 || At<long>(offer, 8) != 40 || At<int>(answer, 0) != 3 || At<long>(answer, 8) != 40) return Refuse("A loader asks in another form", -6);
        (At<int>(answer, 16), At<ulong>(answer, 24), At<nint>(answer, 32)) = (1, 1UL << 48 | 20, GetFunction);
        // The version just written packs major, minor and patch into 16, 16 and 32 bits: 1 << 48 |
        // 20 reads as 1.0.20. CreateInstance takes versions apart the same way.
        return 0;
    }

    /// <summary>
    /// The order of the arms matters. The first three names are answered without an instance; the
    /// arm for instance 0 then stops all others, known or not; only below it do unknown names get
    /// Nothing. The parameter hides the static field of the same name, and only whether it is zero
    /// counts.
    /// </summary>
    [UnmanagedCallersOnly]
    private static int GetInstanceProcAddr(ulong instance, byte* name, nint* function)
    {
        var asked = Text(name);
        *function = asked switch
        {
            "xrGetInstanceProcAddr" => GetFunction,
            "xrEnumerateInstanceExtensionProperties" => (nint)(delegate* unmanaged<byte*, uint, uint*, void*, int>)&EnumerateInstanceExtensionProperties,
            "xrCreateInstance" => (nint)(delegate* unmanaged<void*, ulong*, int>)&CreateInstance,
            _ when instance == 0 => 0,
            "xrDestroyInstance" => (nint)(delegate* unmanaged<ulong, int>)&DestroyInstance,
            "xrGetInstanceProperties" => (nint)(delegate* unmanaged<ulong, void*, int>)&GetInstanceProperties,
            "xrPollEvent" => (nint)(delegate* unmanaged<ulong, void*, int>)&PollEvent,
            "xrStringToPath" => (nint)(delegate* unmanaged<ulong, byte*, ulong*, int>)&StringToPath,
            "xrPathToString" => (nint)(delegate* unmanaged<ulong, ulong, uint, uint*, byte*, int>)&PathToString,
            "xrGetSystem" => (nint)(delegate* unmanaged<ulong, void*, ulong*, int>)&GetSystem,
            "xrGetSystemProperties" => (nint)(delegate* unmanaged<ulong, ulong, void*, int>)&GetSystemProperties,
            "xrEnumerateViewConfigurations" => (nint)(delegate* unmanaged<ulong, ulong, uint, uint*, int*, int>)&EnumerateViewConfigurations,
            "xrGetViewConfigurationProperties" => (nint)(delegate* unmanaged<ulong, ulong, int, void*, int>)&GetViewConfigurationProperties,
            "xrEnumerateViewConfigurationViews" => (nint)(delegate* unmanaged<ulong, ulong, int, uint, uint*, void*, int>)&EnumerateViewConfigurationViews,
            "xrEnumerateEnvironmentBlendModes" => (nint)(delegate* unmanaged<ulong, ulong, int, uint, uint*, int*, int>)&EnumerateEnvironmentBlendModes,
            "xrGetOpenGLGraphicsRequirementsKHR" => (nint)(delegate* unmanaged<ulong, ulong, void*, int>)&GetOpenGLGraphicsRequirements,
            "xrCreateSession" => (nint)(delegate* unmanaged<ulong, void*, ulong*, int>)&CreateSession,
            "xrDestroySession" => (nint)(delegate* unmanaged<ulong, int>)&DestroySession,
            "xrBeginSession" => (nint)(delegate* unmanaged<ulong, void*, int>)&BeginSession,
            "xrEndSession" => (nint)(delegate* unmanaged<ulong, int>)&EndSession,
            "xrRequestExitSession" => (nint)(delegate* unmanaged<ulong, int>)&RequestExitSession,
            "xrEnumerateReferenceSpaces" => (nint)(delegate* unmanaged<ulong, uint, uint*, int*, int>)&EnumerateReferenceSpaces,
            "xrCreateReferenceSpace" => (nint)(delegate* unmanaged<ulong, void*, ulong*, int>)&CreateReferenceSpace,
            "xrCreateActionSpace" => (nint)(delegate* unmanaged<ulong, void*, ulong*, int>)&CreateActionSpace,
            "xrLocateSpace" => (nint)(delegate* unmanaged<ulong, ulong, long, void*, int>)&LocateSpace,
            "xrEnumerateSwapchainFormats" => (nint)(delegate* unmanaged<ulong, uint, uint*, long*, int>)&EnumerateSwapchainFormats,
            "xrCreateSwapchain" => (nint)(delegate* unmanaged<ulong, void*, ulong*, int>)&CreateSwapchain,
            "xrEnumerateSwapchainImages" => (nint)(delegate* unmanaged<ulong, uint, uint*, void*, int>)&EnumerateSwapchainImages,
            "xrAcquireSwapchainImage" => (nint)(delegate* unmanaged<ulong, void*, uint*, int>)&AcquireSwapchainImage,
            "xrWaitSwapchainImage" => (nint)(delegate* unmanaged<ulong, void*, int>)&WaitSwapchainImage,
            "xrReleaseSwapchainImage" => (nint)(delegate* unmanaged<ulong, void*, int>)&ReleaseSwapchainImage,
            "xrWaitFrame" => (nint)(delegate* unmanaged<ulong, void*, void*, int>)&WaitFrame,
            "xrBeginFrame" => (nint)(delegate* unmanaged<ulong, void*, int>)&BeginFrame,
            "xrLocateViews" => (nint)(delegate* unmanaged<ulong, void*, void*, uint, uint*, void*, int>)&LocateViews,
            "xrEndFrame" => (nint)(delegate* unmanaged<ulong, void*, int>)&EndFrame,
            "xrCreateActionSet" => (nint)(delegate* unmanaged<ulong, void*, ulong*, int>)&CreateActionSet,
            "xrCreateAction" => (nint)(delegate* unmanaged<ulong, void*, ulong*, int>)&CreateAction,
            "xrSuggestInteractionProfileBindings" => (nint)(delegate* unmanaged<ulong, void*, int>)&SuggestBindings,
            "xrAttachSessionActionSets" => (nint)(delegate* unmanaged<ulong, void*, int>)&AttachActionSets,
            "xrSyncActions" => (nint)(delegate* unmanaged<ulong, void*, int>)&SyncActions,
            "xrGetActionStateFloat" => (nint)(delegate* unmanaged<ulong, void*, void*, int>)&GetActionStateFloat,
            "xrGetActionStateVector2f" => (nint)(delegate* unmanaged<ulong, void*, void*, int>)&GetActionStateVector2f,
            "xrGetActionStateBoolean" => (nint)(delegate* unmanaged<ulong, void*, void*, int>)&GetActionStateBoolean,
            "xrGetActionStatePose" => (nint)(delegate* unmanaged<ulong, void*, void*, int>)&GetActionStatePose,
            "xrApplyHapticFeedback" => (nint)(delegate* unmanaged<ulong, void*, void*, int>)&ApplyHapticFeedback,
            "xrEnumerateBoundSourcesForAction" => (nint)(delegate* unmanaged<ulong, void*, uint, uint*, void*, int>)&EnumerateBoundSources,
            _ => (nint)(delegate* unmanaged<int>)&Nothing,
        };
        // Only the arm for instance 0 yields a null pointer, so "xrPollEvent" without an instance
        // is a fault, while an unknown name with one succeeds.
        return *function != 0 ? 0 : Refuse($"{asked} is asked for without an instance", -12);
    }

    /// <summary>
    /// Having no parameters, it reports success and leaves the caller's output variables as they
    /// were.
    /// </summary>
    [UnmanagedCallersOnly] private static int Nothing() => 0;

    /// <summary>
    /// Reads up to the terminating zero; a null pointer gives null, which the exclamation mark only
    /// hides from the compiler.
    /// </summary>
    private static string Text(byte* text) => Marshal.PtrToStringUTF8((nint)text)!;

    /// <summary>
    /// The text may take 127 bytes of UTF-8, as CopyTo throws if text and zero exceed the span's
    /// 128. "a scripted runtime" fills 19 bytes; those behind it stay untouched.
    /// </summary>
    private static void Put(void* at, string text) => Encoding.UTF8.GetBytes(text + '\0').CopyTo(new Span<byte>(at, 128));
}
