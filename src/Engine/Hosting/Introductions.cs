using System.Runtime.CompilerServices;
using Engine.Audio;
using Engine.Base;
using Engine.Content;
using Engine.Files;
using Engine.Hosting.Sdl;
using Engine.Input;
using Engine.Interface;
using Engine.Video;

namespace Engine.Hosting;

/// <summary>
/// Makes known to the lower folders what they need of those above, before anything else of the engine runs: arrows
/// between folders run one way.
/// </summary>
internal static class Introductions
{
#pragma warning disable CA2255 // the engine is no library for strangers, and a tool may use it without starting it
    [ModuleInitializer]
#pragma warning restore CA2255
    internal static void Make()
    {
        AudioClip.Register();
        AuthoredText.ParseColor = Theme.TryColor;
        AuthoredText.ColorNames = static () => Theme.ColorNames;
        BuiltCheck.WrongName = static component => component is Icon { Glyph: not "" and var name } && !Icons.Has(name)
            ? (name, $"there is no icon {name}{Nearest.Hint(name, Icons.Names)}") : null;
        InterfaceValues.Register();
        Keyboard.Listener = static () => FocusKeys.Listener;
        IInputWindow.Open = static () => Window.Current?.Sdl;
        FileDialog.System = new SdlFileDialog();
        Mixer.OpenSpeaker = SdlSpeaker.Open;
        (Microphone.List, Microphone.Open) = (SdlMicrophone.List, SdlMicrophone.Open);
        (WebCamera.List, WebCamera.Open) = (SdlCamera.List, SdlCamera.Open);
    }
}
