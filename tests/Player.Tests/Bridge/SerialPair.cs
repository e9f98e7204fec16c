using System.Diagnostics;
using System.IO.Ports;
using System.Text;

namespace Player.Tests.Bridge;

/// <summary>Two serial lines that are joined: the program opens one, and the test plays the board at the other.</summary>
internal sealed class SerialPair : IDisposable
{
    private readonly DirectoryInfo folder = Directory.CreateTempSubdirectory("line");
    private Process? wire;

    /// <summary>Skips the test on a machine without what it takes.</summary>
    public SerialPair()
    {
        Programs.Need("socat");
        PutIn();
    }

    public string Name => Path.Combine(folder.FullName, "program");
    public string FarName => Path.Combine(folder.FullName, "board");
    public SerialPort Board { get; private set; } = null!;

    public void Send(string text) => Board.Write(text);

    /// <summary>What the program has sent since the last time.</summary>
    public string Received => Board.BytesToRead > 0 ? Board.ReadExisting() : "";

    public void PutIn()
    {
        wire = Process.Start("socat", [$"pty,raw,echo=0,link={Name}", $"pty,raw,echo=0,link={FarName}"]);
        while (!File.Exists(Name) || !File.Exists(FarName)) Thread.Sleep(5);
        Board = new(FarName, 921_600) { Encoding = Encoding.ASCII, WriteTimeout = 5000 };
        Board.Open();
    }

    public void PullOut()
    {
        Board.Dispose();
        wire!.Kill();
        wire.WaitForExit();
        File.Delete(Name);
        File.Delete(FarName);
    }

    public void Dispose()
    {
        PullOut();
        folder.Delete(recursive: true);
    }
}
