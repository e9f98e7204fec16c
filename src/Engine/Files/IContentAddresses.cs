namespace Engine.Files;

/// <summary>Files that other programs of an Android device hand out, under addresses that only they can take apart.</summary>
public interface IContentAddresses
{
    /// <summary>The bytes of a file; none if it cannot be read.</summary>
    byte[]? Read(string address);

    /// <summary>How the file or folder is called.</summary>
    string Name(string address);

    /// <summary>What follows the address's last "/", as it stands.</summary>
    string LastSegment(string address);

    /// <summary>The folder that holds a file or folder; empty if it has none.</summary>
    string Parent(string address);

    /// <summary>The address of something in a folder.</summary>
    string Join(string folder, string name);
}

/// <summary>A folder of this machine whose files are handed out as Android would, for tests.</summary>
public sealed class ContentFolder(string folder) : IContentAddresses
{
    private const string Root = "content://folder/tree/";

    public byte[]? Read(string address) => Disk.Find(PathOf(address)) is { } path && File.Exists(path) ? File.ReadAllBytes(path) : null;

    public string Name(string address) => Address.Name(Inside(address));

    public string LastSegment(string address) => address[(address.LastIndexOf('/') + 1)..];

    public string Parent(string address) => Inside(address).Length == 0 ? "" : AddressOf(Address.Parent(Inside(address)));

    public string Join(string folder, string name) => AddressOf(Address.Join(Inside(folder), name));

    /// <summary>The address of a file by its path in the folder; the whole path is one part of it.</summary>
    public static string AddressOf(string path) => Root + Uri.EscapeDataString(path);

    private string PathOf(string address) => Path.Combine(folder, Inside(address));

    private static string Inside(string address) => Uri.UnescapeDataString(address[Root.Length..]);
}
