using Engine.Audio;
using Engine.Base;

namespace Player.AI;

/// <summary>Answers for the web build, which has no microphone to ask.</summary>
public static class WebGLMicrophoneGuard
{
    /// <param name="deviceName">There is one recording at a time, whichever microphone it uses.</param>
    public static bool IsRecording(string? deviceName) => !Platform.IsWebBuild && Microphone.IsRecording;
}
