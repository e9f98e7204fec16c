namespace Engine.Devices.OpenXr;

/// <summary>Why there is no headset, or no longer one, in words that go on after "No headset: ".</summary>
internal sealed class HeadsetException(string reason) : Exception(reason);
