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

    /// <summary>What a folder holds. Throws where the program may not look.</summary>
    IReadOnlyList<(string Address, string Name)> List(string folder);

    /// <summary>The path of the file itself where the system lets the program at it; none elsewhere.</summary>
    string? PathOf(string address);

    /// <summary>The id of the folder tree that an address belongs to, which the learner has opened to the program; empty without one.</summary>
    string TreeOf(string address);

    /// <summary>The address of a tree's own folder.</summary>
    string RootOf(string address, string tree);

    /// <summary>Addresses of the trees that the program may read for good.</summary>
    IReadOnlyList<string> Grants { get; }
}

/// <summary>A folder of this machine whose files are handed out as Android would, for tests.</summary>
public sealed class ContentFolder(string folder) : IContentAddresses
{
    private const string Root = "content://folder/tree/";

    public byte[]? Read(string address) => Disk.Find(PlaceOf(address)) is { } path && File.Exists(path) ? Disk.ReadExactly(path) : null;

    public string Name(string address) => Address.Name(Inside(address));

    public string LastSegment(string address) => address[(address.LastIndexOf('/') + 1)..];

    public string Parent(string address) => Inside(address).Length == 0 ? "" : AddressOf(Address.Parent(Inside(address)));

    public string Join(string folder, string name) => AddressOf(Address.Join(Inside(folder), name));

    public IReadOnlyList<(string Address, string Name)> List(string folder) =>
        [.. new DirectoryInfo(PlaceOf(folder)).GetFileSystemInfos().Select(entry => (Join(folder, entry.Name), entry.Name))];

    public string? PathOf(string address) => null;

    public string TreeOf(string address) => "";

    public string RootOf(string address, string tree) => Root;

    public IReadOnlyList<string> Grants => [];

    /// <summary>The address of a file by its path in the folder; the whole path is one part of it.</summary>
    public static string AddressOf(string path) => Root + Uri.EscapeDataString(path);

    private string PlaceOf(string address) => Path.Combine(folder, Inside(address));

    private static string Inside(string address) => Uri.UnescapeDataString(address[Root.Length..]);
}
