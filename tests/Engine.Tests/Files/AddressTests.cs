/*
 * Checks how Address tells absolute addresses from relative ones, joins them and takes them apart.
 * The theories work on text alone, with no engine running. The last test needs a real temporary
 * folder, since it reads through the static Address.ContentAddresses; it sets that to null again
 * in its finally block, so that other tests find none.
 */
using Engine.Files;

namespace Engine.Tests.Files;

public class AddressTests
{
    [Theory]
    [InlineData("/home/a", true)]
    [InlineData(@"\\server\share", true)]
    [InlineData("D:/x", true)]
    [InlineData("https://a/b", true)]
    [InlineData("qvexe:app=1", true)]
    [InlineData("content://a", true)]
    [InlineData("", false)]
    [InlineData("a/b.xml", false)]
    [InlineData("第1章:泵.xml", false)]
    [InlineData("a b/c:d", false)]
    public void An_absolute_address_says_where_it_leads(string address, bool absolute)
    {
        Assert.Equal(absolute, Address.IsAbsolute(address));
        // Resolve leaves an absolute address as it is and joins any other to the folder: "D:/x"
        // stays "D:/x", while "a b/c:d" has a colon too late to count and must equal Join("/data",
        // "a b/c:d").
        Assert.Equal(absolute ? address : Address.Join("/data", address), Address.Resolve("/data", address));
    }

    /// <summary>
    /// The ending starts at the last dot of the name, so "Lab.v2.struct" gives "Lab.v2" and
    /// ".struct". A stroke at the end is not counted, and a root keeps its own stroke as a parent:
    /// "C:/a" lies in "C:/".
    /// </summary>
    [Theory]
    [InlineData("x/Lab[struct]/Linux/Lab.v2.struct", "x/Lab[struct]/Linux", "Lab.v2.struct", "Lab.v2", ".struct")]
    [InlineData(@"x\y\", "x", "y", "y", "")]
    [InlineData("a.xml", "", "a.xml", "a", ".xml")]
    [InlineData("/a", "/", "a", "a", "")]
    [InlineData("C:/a", "C:/", "a", "a", "")]
    [InlineData("http://host/a#b?c.png", "http://host", "a#b?c.png", "a#b?c", ".png")]
    [InlineData("http://host/", "", "host", "host", "")]
    public void An_address_is_taken_apart(string address, string parent, string name, string bare, string ending) =>
        Assert.Equal((parent, name, bare, ending), (Address.Parent(address), Address.Name(address), Address.NameWithoutEnding(address), Address.Ending(address)));

    [Theory]
    [InlineData("a", "b", "a/b")]
    [InlineData("a/", "/b", "a/b")]
    [InlineData(@"a\", "b/", "a/b/")]
    [InlineData("", "b", "b")]
    [InlineData("a/", "", "a/")]
    [InlineData("/", "b", "/b")]
    [InlineData("http://", "b", "http://b")]
    public void Parts_are_joined_by_one_stroke(string folder, string name, string joined) => Assert.Equal(joined, Address.Join(folder, name));

    [Fact]
    public void Content_addresses_are_taken_apart_by_who_made_them()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        try
        {
            Address.ContentAddresses = new ContentFolder(folder);
            File.WriteAllText(Path.Combine(folder, "泵 1.txt"), "water");
            // No file is ever written here: the names come from the address alone, and Read must
            // give null for it.
            var address = Address.Join(ContentFolder.AddressOf("Android"), "Lab.cuss");
            Assert.Equal(("Lab.cuss", "Lab", "Android"), (Address.Name(address), Address.NameWithoutEnding(address), Address.Name(Address.Parent(address))));
            // Two steps up from Lab.cuss lead past Android to the folder itself, where the written
            // file lies.
            var beside = Address.Join(Address.Parent(Address.Parent(address)), "泵 1.txt");
            Assert.Equal("water"u8, Address.ContentAddresses.Read(beside)!);
            Assert.Null(Address.ContentAddresses.Read(address));
        }
        finally
        {
            Address.ContentAddresses = null;
            Directory.Delete(folder, recursive: true);
        }
    }
}
