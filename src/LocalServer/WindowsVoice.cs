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
        try
        {
            if (Make("SAPI.SpVoice") is not { } voice || Make("SAPI.SpMemoryStream") is not { } sound || Make("SAPI.SpAudioFormat") is not { } format) return null;
            // Every voice can read English somehow, and an English one best.
            var voices = isChinese ? voice.GetVoices("Language=804", "") : voice.GetVoices("", "Language=409");
            if (voices.Count == 0) return null;
            voice.Voice = voices.Item(0);
            format.Type = Rate22Bits16Mono;
            sound.Format = format;
            // Otherwise each voice writes at a rate of its own.
            voice.AllowAudioOutputFormatChangesOnNextSet = false;
            voice.AudioOutputStream = sound;
            voice.Speak(text, PlainText);
            return (byte[])sound.GetData();
        }
        catch (Exception e)
        {
            // Voices come from many makers, and their errors as exceptions of any kind. The answer is there to read.
            Console.Error.WriteLine($"The system's voice does not read: {e.Message}");
            return null;
        }
    }

    private static dynamic? Make(string name) => Type.GetTypeFromProgID(name) is { } type ? Activator.CreateInstance(type) : null;
}
