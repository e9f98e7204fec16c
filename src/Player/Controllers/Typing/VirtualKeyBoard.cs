using System.Runtime.InteropServices;
using Engine.Base;
using Engine.Input;
using Engine.Scenes;

namespace Player.Controllers.Typing;

/// <summary>For checking on Windows whether keys from outside arrive: each click of the mouse strikes the A key. Stands in no scene.</summary>
public sealed class VirtualKeyBoard : Component
{
    private const byte A = 65;

    protected override void OnUpdate()
    {
        if (Keyboard.PressedRaw(Engine.Input.Key.A)) Log.Info("A down", this);
        if (Keyboard.HeldRaw(Engine.Input.Key.A)) Log.Info("A held", this);
        if (Keyboard.ReleasedRaw(Engine.Input.Key.A)) Log.Info("A up", this);
        if (!OperatingSystem.IsWindows()) return;
        if (Mouse.Pressed(0)) keybd_event(A, 0, 0, 0);
        if (Mouse.Held(0)) keybd_event(A, 0, 1, 0);
        if (Mouse.Released(0)) keybd_event(A, 0, 2, 0);
    }

    [DllImport("user32.dll")]
    private static extern void keybd_event(byte key, byte scan, uint flags, nuint extra);
}
