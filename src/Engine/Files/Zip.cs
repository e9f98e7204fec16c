using System.IO.Compression;
using System.Security.Cryptography;
using System.Text;

namespace Engine.Files;

/// <summary>
/// The files of a zip archive, by paths with "/" and whatever the case of their letters. Archives come from strangers:
/// entries that point outside, or that no disk takes, are left out, and what unpacks to far more than it can hold is
/// refused. For any thread; what is damaged throws.
/// </summary>
public sealed class Zip : IDisposable
{
    // A small archive can unpack to any size.
    private const long MostBytesInMemory = 1L << 30, SpareBytesOnDisk = 1L << 26;
    private const int MostGrowth = 250;

    /// <summary>No folder takes a longer path. One of thousands of folders inside one another would hold whoever looks through it.</summary>
    private const int LongestName = 4096;

    private readonly Dictionary<string, ZipArchiveEntry> entries = new(StringComparer.OrdinalIgnoreCase);
    private readonly List<string> refused = [], folders = [];
    private readonly ZipArchive archive;
    private readonly Stream packed;
    private readonly long packedBytes;

    public Zip(Stream stream)
    {
        (packed, packedBytes) = (stream, stream.Length);
        var encoding = new NameEncoding();
        archive = new ZipArchive(stream, ZipArchiveMode.Read, leaveOpen: false, encoding);
        foreach (var entry in archive.Entries)
        {
            // Macs keep the rights of files, and write UTF-8.
            var name = entry.ExternalAttributes >>> 16 == 0 ? encoding.Corrected(entry.FullName) : entry.FullName;
            var isFolder = name.EndsWith('/') || name.EndsWith('\\');
            if (name.Length > LongestName || Address.IsAbsolute(name) || Address.Inside(name) is not { Length: > 0 } path)
            {
                if (!isFolder) refused.Add(name);
            }
            else if (isFolder) folders.Add(path);
            else entries.TryAdd(path, entry);
        }
    }

    public static Zip Open(string path)
    {
        var file = Disk.OpenRead(path);
        try { return new(file); }
        catch
        {
            file.Dispose();
            throw;
        }
    }

    /// <summary>The paths of all files, in the archive's order.</summary>
    public IEnumerable<string> Names => entries.Keys;

    /// <summary>The entries that are left out.</summary>
    public IReadOnlyList<string> Refused => refused;

    public bool Has(string name) => entries.ContainsKey(name);

    /// <summary>The bytes of one file; none if there is no such file.</summary>
    public byte[]? Read(string name)
    {
        if (!entries.TryGetValue(name, out var entry)) return null;
        lock (archive)
        {
            // No honest entry packs tighter than this; a dishonest one would have us reserve memory for nothing.
            if (entry.Length > MostBytesInMemory || entry.Length / 1100 > entry.CompressedLength + 1) throw new InvalidDataException($"\"{name}\" is too large");
            using var stream = entry.Open();
            var bytes = new byte[entry.Length];
            stream.ReadExactly(bytes);
            if (Crc32.Of(bytes) != entry.Crc32) throw Damaged(name);
            return bytes;
        }
    }

    /// <summary>Writes all files and folders below a folder, over those that are there. Takes as long as it takes: not for the main thread.</summary>
    /// <param name="progress">Told how much is done, from 0 to 1, on the calling thread.</param>
    public void Unpack(string folder, Action<float>? progress = null)
    {
        if (entries.Values.Sum(entry => (double)entry.Length) > packedBytes * MostGrowth + SpareBytesOnDisk) throw new InvalidDataException("The archive unpacks to far more than it can hold");
        Directory.CreateDirectory(folder);
        var made = new List<string>();
        try { Unpack(folder, made, progress); }
        catch (IOException e) when (Disk.IsFull(e))
        {
            // Half of it would only keep the last room from what a learner has to keep.
            made.ForEach(Disk.TryDelete);
            throw;
        }
    }

    /// <param name="made">Gets the files that were not there before.</param>
    private void Unpack(string folder, List<string> made, Action<float>? progress)
    {
        var done = 0;
        var buffer = new byte[1 << 16];
        foreach (var empty in folders) Directory.CreateDirectory(Disk.PlaceToWrite(Path.Combine(folder, empty)));
        // The archive may spell one folder in two ways, and the files that are there in others.
        var places = new Dictionary<string, (string Folder, ILookup<string, string> Files)>(StringComparer.OrdinalIgnoreCase);
        foreach (var (name, entry) in entries)
        {
            var (within, own) = (Path.GetDirectoryName(name)!, FileNames.Holdable(Path.GetFileName(name)));
            if (!places.TryGetValue(within, out var place))
            {
                var found = Directory.CreateDirectory(Disk.PlaceToWrite(Path.Combine(folder, within))).FullName;
                places[within] = place = (found, Directory.GetFiles(found).ToLookup(path => Path.GetFileName(path), StringComparer.OrdinalIgnoreCase));
            }
            var path = Path.Combine(place.Folder, own);
            if (!File.Exists(path)) path = place.Files[own].FirstOrDefault(path);
            if (!File.Exists(path)) made.Add(path);
            lock (archive)
            {
                using var stream = entry.Open();
                using var file = File.Create(path);
                var sum = 0u;
                for (int count; (count = stream.Read(buffer)) > 0;)
                {
                    if (file.Length + count > entry.Length) throw new InvalidDataException($"\"{name}\" is longer than it says");
                    file.Write(buffer, 0, count);
                    sum = Crc32.Of(buffer.AsSpan(0, count), sum);
                }
                // Films and pictures are hardly packed, so nothing else would notice.
                if (sum != entry.Crc32) throw Damaged(name);
            }
            progress?.Invoke(++done / (float)entries.Count);
        }
    }

    /// <summary>The sum of the whole archive.</summary>
    public string Sum()
    {
        // Who reads an entry looks for its place anew.
        lock (archive)
        {
            packed.Position = 0;
            return Convert.ToHexStringLower(SHA256.HashData(packed));
        }
    }

    public void Dispose() => archive.Dispose();

    private static InvalidDataException Damaged(string name) => new($"\"{name}\" is damaged");

    /// <summary>Archives made on Chinese Windows write their names in GB18030 without saying so; others write UTF-8 without saying so.</summary>
    private sealed class NameEncoding : Encoding
    {
        /// <summary>
        /// Short Chinese names in GB18030 can be valid UTF-8 by chance, "图片" for one. They then read as signs that nobody
        /// has on his keyboard, all of two bytes.
        /// </summary>
        private readonly HashSet<string> doubtful = [];

        /// <summary>What a name was that has been read without a mark; to be asked where nothing speaks for UTF-8.</summary>
        public string Corrected(string name) => doubtful.Contains(name) ? TextBytes.Chinese.GetString(UTF8.GetBytes(name)) : name;

        public override string GetString(byte[] bytes, int index, int count)
        {
            var name = Of(bytes, index, count).GetString(bytes, index, count);
            if (!Ascii.IsValid(name) && name.All(static sign => sign < '\u0800')) doubtful.Add(name);
            return name;
        }

        public override int GetByteCount(char[] chars, int index, int count) => UTF8.GetByteCount(chars, index, count);
        public override int GetBytes(char[] chars, int charIndex, int charCount, byte[] bytes, int byteIndex) => UTF8.GetBytes(chars, charIndex, charCount, bytes, byteIndex);
        public override int GetCharCount(byte[] bytes, int index, int count) => Of(bytes, index, count).GetCharCount(bytes, index, count);
        public override int GetChars(byte[] bytes, int byteIndex, int byteCount, char[] chars, int charIndex) => Of(bytes, byteIndex, byteCount).GetChars(bytes, byteIndex, byteCount, chars, charIndex);
        public override int GetMaxByteCount(int charCount) => UTF8.GetMaxByteCount(charCount);
        public override int GetMaxCharCount(int byteCount) => byteCount;

        private static Encoding Of(byte[] bytes, int index, int count) => TextBytes.EncodingOf(bytes.AsSpan(index, count));
    }
}
