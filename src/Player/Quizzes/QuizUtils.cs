using System.Collections.Concurrent;
using System.Globalization;
using System.Xml;
using Engine.Base;
using Engine.Files;
using Player.Core;

namespace Player.Quizzes;

/// <summary>How questions are stored: lists in XML, alone or in an archive with the media that they show.</summary>
public static class QuizUtils
{
    public const string Folder = Provenance.Unpacked;

    /// <summary>Of lists that name none.</summary>
    public const float UsualPassMark = 60;

    /// <summary>Only six have letters. Tens of thousands, which pack into a small file, would hold the player for minutes.</summary>
    private const int MostOptions = 100;

    /// <summary>A library that is opened twice is written by one at a time.</summary>
    private static readonly Lock writing = new();

    /// <summary>What this player has unpacked, by the names of the libraries.</summary>
    private sealed class Places
    {
        public readonly ConcurrentDictionary<string, HeldPlace> Held = [];
    }

    /// <summary>The folder of a library: called like it, unless another player shows a quiz of that name.</summary>
    public static string FolderOf(string library) => $"{Folder}/{(Owners.Of<Places>().Held.TryGetValue(library, out var place) ? Path.GetFileName(place.Path) : library)}";

    /// <summary>Lets other players have the folders.</summary>
    public static void LetGo()
    {
        var held = Owners.Of<Places>().Held;
        foreach (var place in held.Values)
        {
            // Only one that got a name of its own is of no use to the next player.
            if (Guid.TryParseExact(place.Path.Split(' ')[^1], "N", out _)) place.Remove();
            else place.Dispose();
        }
        held.Clear();
    }

    /// <summary>Where archives are unpacked; empty until the first one.</summary>
    public static string outUrl = "";

    /// <summary>Unpacks an archive over what an earlier one of its name has left.</summary>
    /// <param name="address">Below the program's data, or absolute.</param>
    /// <param name="name">What the library is called, if its file is not: those of servers are kept under names of their own.</param>
    /// <returns>False if there is no list of questions to read then.</returns>
    public static bool ExtractQuizLib(string address, string name = "") => Unpack(address, name) is null;

    /// <summary>The same, for who has to tell what was wrong; none if all is well. Damage is an <see cref="InvalidDataException"/>.</summary>
    /// <param name="read">Gets the list of questions as this archive has it: the next one of its name is unpacked over it.</param>
    internal static Exception? Unpack(string address, string name = "", Action<string>? read = null)
    {
        if (outUrl.Length == 0) outUrl = Address.Join(Folders.Resources, Folder);
        if (name.Length == 0) name = Address.NameWithoutEnding(address);
        if (!IsLibrary(name)) return Refuse(new InvalidDataException("it has no name of its own"));
        try
        {
            using var archive = Zip.Open(Address.Resolve(Folders.Resources, address));
            foreach (var outside in archive.Refused) Log.Error($"{address}: \"{outside}\" points outside of the archive and is left out");
            if (!archive.Names.Any()) return Refuse(new InvalidDataException("it is empty"));
            lock (writing)
            {
                var place = Disk.PlaceToWrite(Address.Join(outUrl, name));
                var folder = Owners.Of<Places>().Held.GetOrAdd(name, _ => HeldPlace.Take(place) ?? HeldPlace.Take($"{place} {Guid.NewGuid():N}")!).Path;
                // An earlier one has left its questions there. Where this one calls its own otherwise, they would be taken for them.
                Disk.Delete(Path.Combine(folder, name + ".qzx"));
                archive.Unpack(folder);
                if (read is not null && Disk.Find(Path.Combine(folder, name + ".qzx")) is { } list) read(Disk.ReadText(list));
            }
            return null;
        }
        catch (Exception e) when (e is IOException or InvalidDataException or UnauthorizedAccessException or NotSupportedException) { return Refuse(e); }

        Exception Refuse(Exception reason)
        {
            Log.Error($"The quiz library {address} cannot be unpacked: {reason.Message}");
            return reason;
        }
    }

    /// <summary>What a library has to be called for its questions to be found; none if nothing says it.</summary>
    internal static string? NameWithin(string address)
    {
        try
        {
            using var archive = Zip.Open(Address.Resolve(Folders.Resources, address));
            return archive.Names.Where(static name => !name.Contains('/') && Address.Ending(name).Equals(".qzx", StringComparison.OrdinalIgnoreCase)).ToArray() is [var only] ? Address.NameWithoutEnding(only) : null;
        }
        catch (Exception e) when (e is IOException or InvalidDataException or UnauthorizedAccessException) { return null; }
    }

    /// <summary>Deletes what was unpacked of a library. Its folder stays, and so does whatever a link leads to.</summary>
    public static void DeleteQuizLib(string name)
    {
        if (!IsLibrary(name)) return;
        var folder = new DirectoryInfo(Disk.PlaceToWrite(Address.Join(Folders.Resources, FolderOf(name))));
        if (folder.Exists && folder.LinkTarget is null) Empty(folder);

        static void Empty(DirectoryInfo folder)
        {
            foreach (var inside in folder.GetFileSystemInfos())
            {
                if (inside is DirectoryInfo below && below.LinkTarget is null) Empty(below);
                else if (inside.LinkTarget is null) inside.Attributes &= ~FileAttributes.ReadOnly;
                inside.Delete();
            }
        }
    }

    /// <summary>The questions of a list; throws when it is no XML.</summary>
    public static List<Quiz> ParseQuizListInLibFromXml(string text)
    {
        var pages = Xml.Parse(text).DocumentElement!.ChildNodes.OfType<XmlElement>().Where(node => node.Name == "Page");
        return [.. pages.Select(page =>
        {
            var quiz = new Quiz { correctAnswer = string.Concat(page.GetAttribute("correctAnswer").ToUpperInvariant().Where(char.IsAsciiLetterUpper).Distinct().Order()), tip = page.GetAttribute("tip") };
            foreach (var (place, node) in page.ChildNodes.Cast<XmlNode>().Index())
            {
                if (node is not XmlElement part) continue;
                if (part.Name == "question") quiz.question = part.InnerText.Trim();
                // The letter follows from the place among all nodes: the question stands first.
                else if (part.Name == "select" && quiz.answer.Count < MostOptions) quiz.answer.Add(new(IntToABCDEF(place), part.InnerText.Trim()));
            }
            quiz.curSelectAnswers = new bool[quiz.answer.Count];
            return quiz;
        })];
    }

    /// <summary>The score from which on a list's quiz is passed, which its first element may name.</summary>
    public static float PassMarkOf(string text) =>
        float.TryParse(Xml.Parse(text).DocumentElement!.GetAttribute("pass"), CultureInfo.InvariantCulture, out var mark) ? mark : UsualPassMark;

    public static string IntToABCDEF(int i) => i is >= 1 and <= 6 ? ((char)('A' + i - 1)).ToString() : "";

    private static bool IsLibrary(string name) => name is not ("" or "." or "..");
}
