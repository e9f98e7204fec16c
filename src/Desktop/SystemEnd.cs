using System.Runtime.InteropServices;
using Engine.Base;
using Engine.Hosting;

namespace Desktop;

/// <summary>On Linux, logging off sends signals. The program ends by itself then, so that it keeps what it has. On Windows its window is told.</summary>
internal sealed class SystemEnd : IDisposable
{
    private static readonly PosixSignal[] Signals = OperatingSystem.IsWindows() ? [] : [PosixSignal.SIGTERM, PosixSignal.SIGHUP, PosixSignal.SIGINT];

    private readonly PosixSignalRegistration[] taken = [.. Signals.Select(static signal => PosixSignalRegistration.Create(signal, static context =>
    {
        context.Cancel = true;
        MainThread.Post(App.EndWithSystem);
    }))];

    public void Dispose() => Array.ForEach(taken, static signal => signal.Dispose());
}
