using System.Runtime.InteropServices;

namespace Player.Bridge;

/// <summary>What the native library for serial ports can do. Numbers other than 0 mean yes.</summary>
internal interface INativeSerial
{
    int OpenPort(string deviceName, int baudRate);

    /// <returns>How many bytes have come; does not wait for any.</returns>
    int ReadData(byte[] buffer, int length);

    int WriteData(byte[] bytes, int count);

    void CloseSerialPort();
}

/// <summary>The library itself, which only installations on Windows may have beside the program.</summary>
internal sealed partial class NativeSerial : INativeSerial
{
    private const string Name = "SerialPortDLL";

    /// <summary>None where it is missing.</summary>
    public static INativeSerial? Library { get; set; } = OperatingSystem.IsWindows() && NativeLibrary.TryLoad(Name, typeof(NativeSerial).Assembly, null, out _) ? new NativeSerial() : null;

    /// <summary>It is asked one thing after the other, whichever port wants it.</summary>
    public static DeviceWork Work { get; } = new();

    int INativeSerial.OpenPort(string deviceName, int baudRate) => OpenPort(deviceName, baudRate);
    int INativeSerial.ReadData(byte[] buffer, int length) => ReadData(buffer, length);
    int INativeSerial.WriteData(byte[] bytes, int count) => WriteData(bytes, count);
    void INativeSerial.CloseSerialPort() => CloseSerialPort();

    [LibraryImport(Name, StringMarshalling = StringMarshalling.Utf8)]
    private static partial int OpenPort(string deviceName, int baudRate);

    [LibraryImport(Name)]
    private static partial int ReadData([Out] byte[] buffer, int length);

    [LibraryImport(Name)]
    private static partial int WriteData(byte[] bytes, int count);

    [LibraryImport(Name)]
    private static partial void CloseSerialPort();
}
