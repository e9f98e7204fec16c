using System.Text;

namespace Engine.Devices.OpenXr;

/// <summary>The functions of the interface that are used, as one instance of a runtime hands them out. A result below 0 is a failure.</summary>
internal sealed unsafe class Functions
{
    public readonly delegate* unmanaged<ulong, int> DestroyInstance;
    public readonly delegate* unmanaged<ulong, InstanceProperties*, int> GetInstanceProperties;
    public readonly delegate* unmanaged<ulong, EventData*, int> PollEvent;
    public readonly delegate* unmanaged<ulong, byte*, ulong*, int> StringToPath;
    public readonly delegate* unmanaged<ulong, SystemInfo*, ulong*, int> GetSystem;
    public readonly delegate* unmanaged<ulong, ulong, int, uint, uint*, ViewSize*, int> EnumerateViewConfigurationViews;
    public readonly delegate* unmanaged<ulong, ulong, int, uint, uint*, int*, int> EnumerateEnvironmentBlendModes;
    public readonly delegate* unmanaged<ulong, ulong, GraphicsRequirements*, int> GetOpenGLGraphicsRequirements;
    public readonly delegate* unmanaged<ulong, SessionInfo*, ulong*, int> CreateSession;
    public readonly delegate* unmanaged<ulong, int> DestroySession, EndSession;
    public readonly delegate* unmanaged<ulong, SessionBegin*, int> BeginSession;
    public readonly delegate* unmanaged<ulong, SpaceInfo*, ulong*, int> CreateReferenceSpace;
    public readonly delegate* unmanaged<ulong, ActionSpaceInfo*, ulong*, int> CreateActionSpace;
    public readonly delegate* unmanaged<ulong, ulong, long, SpaceLocation*, int> LocateSpace;
    public readonly delegate* unmanaged<ulong, uint, uint*, long*, int> EnumerateSwapchainFormats;
    public readonly delegate* unmanaged<ulong, ChainInfo*, ulong*, int> CreateSwapchain;
    public readonly delegate* unmanaged<ulong, uint, uint*, ChainImage*, int> EnumerateSwapchainImages;
    public readonly delegate* unmanaged<ulong, Kind*, uint*, int> AcquireSwapchainImage;
    public readonly delegate* unmanaged<ulong, ImageWait*, int> WaitSwapchainImage;
    public readonly delegate* unmanaged<ulong, Kind*, int> ReleaseSwapchainImage;
    public readonly delegate* unmanaged<ulong, Kind*, FrameState*, int> WaitFrame;
    public readonly delegate* unmanaged<ulong, Kind*, int> BeginFrame;
    public readonly delegate* unmanaged<ulong, ViewQuestion*, ViewState*, uint, uint*, View*, int> LocateViews;
    public readonly delegate* unmanaged<ulong, FrameEnd*, int> EndFrame;
    public readonly delegate* unmanaged<ulong, ActionSetInfo*, ulong*, int> CreateActionSet;
    public readonly delegate* unmanaged<ulong, ActionInfo*, ulong*, int> CreateAction;
    public readonly delegate* unmanaged<ulong, SuggestedBindings*, int> SuggestInteractionProfileBindings;
    public readonly delegate* unmanaged<ulong, AttachInfo*, int> AttachSessionActionSets;
    public readonly delegate* unmanaged<ulong, SyncInfo*, int> SyncActions;
    public readonly delegate* unmanaged<ulong, ActionQuestion*, KeyState*, int> GetActionStateFloat;
    public readonly delegate* unmanaged<ulong, ActionQuestion*, StickState*, int> GetActionStateVector2f;
    public readonly delegate* unmanaged<ulong, HapticTarget*, Vibration*, int> ApplyHapticFeedback;

    public Functions(nint getFunction, ulong instance)
    {
        DestroyInstance = (delegate* unmanaged<ulong, int>)Get("xrDestroyInstance");
        GetInstanceProperties = (delegate* unmanaged<ulong, InstanceProperties*, int>)Get("xrGetInstanceProperties");
        PollEvent = (delegate* unmanaged<ulong, EventData*, int>)Get("xrPollEvent");
        StringToPath = (delegate* unmanaged<ulong, byte*, ulong*, int>)Get("xrStringToPath");
        GetSystem = (delegate* unmanaged<ulong, SystemInfo*, ulong*, int>)Get("xrGetSystem");
        EnumerateViewConfigurationViews = (delegate* unmanaged<ulong, ulong, int, uint, uint*, ViewSize*, int>)Get("xrEnumerateViewConfigurationViews");
        EnumerateEnvironmentBlendModes = (delegate* unmanaged<ulong, ulong, int, uint, uint*, int*, int>)Get("xrEnumerateEnvironmentBlendModes");
        GetOpenGLGraphicsRequirements = (delegate* unmanaged<ulong, ulong, GraphicsRequirements*, int>)Get("xrGetOpenGLGraphicsRequirementsKHR");
        CreateSession = (delegate* unmanaged<ulong, SessionInfo*, ulong*, int>)Get("xrCreateSession");
        DestroySession = (delegate* unmanaged<ulong, int>)Get("xrDestroySession");
        EndSession = (delegate* unmanaged<ulong, int>)Get("xrEndSession");
        BeginSession = (delegate* unmanaged<ulong, SessionBegin*, int>)Get("xrBeginSession");
        CreateReferenceSpace = (delegate* unmanaged<ulong, SpaceInfo*, ulong*, int>)Get("xrCreateReferenceSpace");
        CreateActionSpace = (delegate* unmanaged<ulong, ActionSpaceInfo*, ulong*, int>)Get("xrCreateActionSpace");
        LocateSpace = (delegate* unmanaged<ulong, ulong, long, SpaceLocation*, int>)Get("xrLocateSpace");
        EnumerateSwapchainFormats = (delegate* unmanaged<ulong, uint, uint*, long*, int>)Get("xrEnumerateSwapchainFormats");
        CreateSwapchain = (delegate* unmanaged<ulong, ChainInfo*, ulong*, int>)Get("xrCreateSwapchain");
        EnumerateSwapchainImages = (delegate* unmanaged<ulong, uint, uint*, ChainImage*, int>)Get("xrEnumerateSwapchainImages");
        AcquireSwapchainImage = (delegate* unmanaged<ulong, Kind*, uint*, int>)Get("xrAcquireSwapchainImage");
        WaitSwapchainImage = (delegate* unmanaged<ulong, ImageWait*, int>)Get("xrWaitSwapchainImage");
        ReleaseSwapchainImage = (delegate* unmanaged<ulong, Kind*, int>)Get("xrReleaseSwapchainImage");
        WaitFrame = (delegate* unmanaged<ulong, Kind*, FrameState*, int>)Get("xrWaitFrame");
        BeginFrame = (delegate* unmanaged<ulong, Kind*, int>)Get("xrBeginFrame");
        LocateViews = (delegate* unmanaged<ulong, ViewQuestion*, ViewState*, uint, uint*, View*, int>)Get("xrLocateViews");
        EndFrame = (delegate* unmanaged<ulong, FrameEnd*, int>)Get("xrEndFrame");
        CreateActionSet = (delegate* unmanaged<ulong, ActionSetInfo*, ulong*, int>)Get("xrCreateActionSet");
        CreateAction = (delegate* unmanaged<ulong, ActionInfo*, ulong*, int>)Get("xrCreateAction");
        SuggestInteractionProfileBindings = (delegate* unmanaged<ulong, SuggestedBindings*, int>)Get("xrSuggestInteractionProfileBindings");
        AttachSessionActionSets = (delegate* unmanaged<ulong, AttachInfo*, int>)Get("xrAttachSessionActionSets");
        SyncActions = (delegate* unmanaged<ulong, SyncInfo*, int>)Get("xrSyncActions");
        GetActionStateFloat = (delegate* unmanaged<ulong, ActionQuestion*, KeyState*, int>)Get("xrGetActionStateFloat");
        GetActionStateVector2f = (delegate* unmanaged<ulong, ActionQuestion*, StickState*, int>)Get("xrGetActionStateVector2f");
        ApplyHapticFeedback = (delegate* unmanaged<ulong, HapticTarget*, Vibration*, int>)Get("xrApplyHapticFeedback");

        nint Get(string name) => Find(getFunction, instance, name);
    }

    /// <summary>Asks a runtime for a function; before there is an instance, its number is 0.</summary>
    public static nint Find(nint getFunction, ulong instance, string name)
    {
        nint function;
        fixed (byte* text = Encoding.UTF8.GetBytes(name + '\0'))
            return Check(((delegate* unmanaged<ulong, byte*, nint*, int>)getFunction)(instance, text, &function), name) >= 0 ? function : 0;
    }

    /// <summary>Ends what is under way when a call has failed.</summary>
    public static int Check(int result, string call) => result >= 0 ? result : throw new HeadsetException($"its runtime answers {call} with {result}");
}
