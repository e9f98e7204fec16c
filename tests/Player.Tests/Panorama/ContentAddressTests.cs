using Engine.Files;
using Player.Panorama;

namespace Player.Tests.Panorama;

/// <summary>Tours that another program of an Android device hands out.</summary>
public sealed class ContentAddressTests : PlayerTest
{
    /// <summary>
    /// Folders in memory. An address such as "content://files/tree/T/document/17" says nothing of the path, so that only
    /// listing leads to a file; what is put together from parts is "content://files/tree/T/document/T%2Fa%2Fb".
    /// </summary>
    private sealed class Device : IContentAddresses
    {
        public readonly List<string> Paths = [];
        public bool Closed;
        public string? File;

        public IReadOnlyList<string> Grants { get; set; } = [];
        public byte[]? Read(string address) => null;
        public string Name(string address) => Engine.Files.Address.Name(PathOfListed(address));
        public string LastSegment(string address) => address;
        public string Parent(string address) => At(PathOfListed(address) is var path && path.Contains('/') ? path[..path.LastIndexOf('/')] : "");
        public string Join(string folder, string name) => $"content://files/tree/T/document/{Uri.EscapeDataString("T/" + $"{PathOfListed(folder)}/{name}".TrimStart('/'))}";
        public string? PathOf(string address) => File;
        public string TreeOf(string address) => Uri.UnescapeDataString(address.Split("/tree/")[1].Split('/')[0]);
        public string RootOf(string address, string tree) => address.Contains("/files/") ? At("") : "content://other/tree/x/document/root";

        public IReadOnlyList<(string Address, string Name)> List(string folder)
        {
            if (Closed) throw new UnauthorizedAccessException("closed");
            var inside = PathOfListed(folder) is { Length: > 0 } path ? path + "/" : "";
            return [.. Paths.Where(known => known.StartsWith(inside) && known.Length > inside.Length).Select(known => known[inside.Length..].Split('/')[0]).Distinct().ToList()
                .Select(name => (At(inside + name), name))];
        }

        public string At(string path)
        {
            if (path.Length == 0) return "content://files/tree/T/document/root";
            if (!Paths.Contains(path)) Paths.Add(path);
            return $"content://files/tree/T/document/{Paths.IndexOf(path)}";
        }

        private string PathOfListed(string address) => int.TryParse(address[(address.LastIndexOf('/') + 1)..], out var number) ? Paths[number]
            : address.EndsWith("/root") ? "" : Uri.UnescapeDataString(address[(address.LastIndexOf('/') + 1)..])[2..];
    }

    private readonly Device device = new();

    public ContentAddressTests()
    {
        Engine.Files.Address.ContentAddresses = device;
        device.Paths.AddRange(["tours/a.pano", "tours/A_PanoSrc/img/1.jpg"]);
        PanoUtility.panoSrcPath = device.At("tours/a.pano");
    }

    [Fact]
    public void MediaAreFoundByLookingThroughFolders()
    {
        Assert.Equal(device.At("tours/A_PanoSrc/img/1.jpg"), PanoUtility.GetFullPath("img\\1.jpg"));
        // What is not there, or may not be looked for, keeps the address that it would have.
        var guess = device.Join(device.At("tours/A_PanoSrc"), "../x.jpg");
        Assert.Equal(guess, PanoUtility.GetFullPath("../x.jpg"));
        device.File = "/storage/x.jpg";
        Assert.Equal("/storage/x.jpg", PanoUtility.GetFullPath("../x.jpg"));
        device.Closed = true;
        Assert.Equal("/storage/x.jpg", PanoUtility.GetFullPath("img/1.jpg"));
    }

    [Theory]
    [InlineData("content://a/tree/primary%3ATours;content://a/tree/primary%3A;content://b/tree/primary%3ATours", "content://a")]
    [InlineData("content://a/tree/primary%3A;content://files/tree/primary%3ATours%2FIn", "content://files")]
    [InlineData("content://a/tree/primary%3ATour", null)]
    public void TheSmallestFolderThatMayBeReadCounts(string grants, string? chosen)
    {
        device.Grants = grants.Split(';');
        var root = PanoUtility.BuildRootFromPersistedGrant("primary:Tours/In/a.pano");
        Assert.Equal(chosen is null ? null : chosen == "content://files" ? device.At("") : "content://other/tree/x/document/root", root);
    }
}
