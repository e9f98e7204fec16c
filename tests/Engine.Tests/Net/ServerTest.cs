using Engine.Net;
using LocalServer;

namespace Engine.Tests.Net;

/// <summary>A test with a file server on this machine and the folder that it serves.</summary>
public abstract class ServerTest : EngineTest
{
    protected readonly string Folder = Directory.CreateTempSubdirectory().FullName;
    protected readonly FileServer Server;

    protected ServerTest() => Server = new FileServer(Folder) { Recording = true };

    protected string Serve(string name, byte[] content)
    {
        var path = Path.Combine(Folder, name);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllBytes(path, content);
        return Server.Root + name;
    }

    protected static Request Answered(Request request)
    {
        request.Send();
        Assert.False(request.IsDone);
        Until(() => request.IsDone);
        return request;
    }

    protected static byte[] Noise(int length)
    {
        var bytes = new byte[length];
        new Random(length).NextBytes(bytes);
        return bytes;
    }

    public override void Dispose()
    {
        base.Dispose();
        Server.Dispose();
        Directory.Delete(Folder, true);
    }
}
