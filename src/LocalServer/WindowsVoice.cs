using System.Runtime.InteropServices;
using System.Runtime.Versioning;

namespace LocalServer;

/// <summary>The voices that Windows has.</summary>
[SupportedOSPlatform("windows")]
internal static class WindowsVoice
{
    private const int Rate22Bits16Mono = 22, PlainText = 16;

    /// <summary>Samples as <see cref="Voice"/> gives them; none where no voice speaks this language.</summary>
    public static byte[]? Say(string text, bool isChinese)
    {
        if (Make("SAPI.SpVoice") is not { } voice || Make("SAPI.SpMemoryStream") is not { } sound || Make("SAPI.SpAudioFormat") is not { } format) return null;
        try
        {
            // Every voice can read English somehow, and an English one best.
            var voices = isChinese ? voice.GetVoices("Language=804", "") : voice.GetVoices("", "Language=409");
            if (voices.Count == 0) return null;
            voice.Voice = voices.Item(0);
            format.Type = Rate22Bits16Mono;
            sound.Format = format;
            voice.AudioOutputStream = sound;
            voice.Speak(text, PlainText);
            return (byte[])sound.GetData();
        }
        catch (Exception e) when (e is COMException or NotImplementedException) { return null; }
    }

    private static dynamic? Make(string name) => Type.GetTypeFromProgID(name) is { } type ? Activator.CreateInstance(type) : null;
}
