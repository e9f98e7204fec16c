/*
 * Produces damaged versions of files and answers so that tests can see how the program copes.
 * Change looks at the bytes and sends them on: archives to ChangeArchive, which damages one entry
 * by calling Change again, binary data to Spoil, and text to the JSON, XML or plain variant. Every
 * choice is drawn from the one Random given to the constructor, so a seed repeats its damage only
 * while the number and order of draws stay the same. What was done is gathered in Done along the
 * way.
 */
using System.IO.Compression;
using System.Text;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using System.Xml;
using Engine.Files;

namespace Player.Tests.Damaged;

/// <summary>Changes what is read from outside: the same chance, the same change.</summary>
internal sealed class Damage(Random chance)
{
    private static readonly string[] Odd =
    [
        "", " ", "0", "-1", "-2147483648", "99999999999", "1e38", "NaN", "Infinity", "0.0000001", "true", "null", "，", "|", "&&", "@", ":", "..", "/", "[VLVR]/", "%00", "{0}", "😀", "\n",
        "C:\\Windows\\win.ini", "http://127.0.0.1:1/x.txt", new('长', 5000),
    ];

    /// <summary>What was done, for who reads a failure.</summary>
    public List<string> Done { get; } = [];

    /// <summary>What nobody may lead to.</summary>
    public string[] Places { get; init; } = ["/etc/hostname"];

    /// <summary>A JSON, XML or other text with some pieces changed; now and then it is cut off or in another encoding.</summary>
    public byte[] Change(byte[] file)
    {
        // One archive in four is not opened up but treated like any other file. If it holds a zero
        // byte, it then goes to Spoil, which damages the container itself.
        if (file is [(byte)'P', (byte)'K', ..] && chance.Next(4) > 0) return ChangeArchive(file);
        if (chance.Next(12) == 0 || Array.IndexOf(file, (byte)0) >= 0) return Spoil(file);
        var text = TextBytes.Decode(file);
        // Next(3) gives 0 to 2 and the loop still runs at zero, so the text is changed one to
        // three times, each time starting from the last result.
        for (var times = chance.Next(3); times >= 0; times--) text = Change(text);
        // Half a character, as programs leave it that cut texts off.
        if (chance.Next(15) == 0) text = Tell("half characters", Regex.Replace(text, "\"([a-z])", match => chance.Next(12) == 0 ? "\"\\ud83d" + match.Groups[1] : match.Value));
        // Whatever encoding the file had, the result is UTF-8 without a byte order mark. The half
        // character above is written as an escape in plain letters, so it survives this step.
        return Encoding.UTF8.GetBytes(text);
    }

    /// <summary>
    /// The kind is found by trying: JSON must begin with a bracket and parse, then XML is tried,
    /// and all else is plain text. There the two cuts are drawn independently. For "abcdef", cuts
    /// at 4 and 2 give "abcd", the odd piece and "cdef", so a part is doubled; cuts at 2 and 4 lose
    /// "cd" instead.
    /// </summary>
    public string Change(string text)
    {
        if (text.TrimStart() is ['{' or '[', ..] && Json.TryParse(text, out _)) return ChangeJson(text);
        try { return ChangeXml(Xml.Parse(text)); }
        catch (XmlException) { return Tell("a text", $"{text[..chance.Next(text.Length + 1)]}{One()}{text[chance.Next(text.Length + 1)..]}"); }
    }

    /// <summary>
    /// One draw in four comes from Places, which must therefore not be empty.
    /// </summary>
    private string One() => chance.Next(4) == 0 ? Places[chance.Next(Places.Length)] : Odd[chance.Next(Odd.Length)];

    /// <summary>
    /// Notes the change and hands the value through, so that a change and its record fit into one
    /// expression.
    /// </summary>
    private T Tell<T>(string what, T changed)
    {
        Done.Add(what);
        return changed;
    }

    private byte[] Spoil(byte[] file)
    {
        switch (chance.Next(5))
        {
            case 0: return Tell("empty", Array.Empty<byte>());
            // The cut lies below the full length, so at least one byte is lost, unless the file
            // was empty already.
            case 1: return Tell("cut off", file[..chance.Next(file.Length)]);
            case 2: return Tell("UTF-16", (byte[])[0xFF, 0xFE, .. Encoding.Unicode.GetBytes(TextBytes.Decode(file))]);
            case 3: return Tell("zeros", new byte[file.Length]);
            default:
                // Works on a copy, because the caller may still need the whole bytes. One position
                // can be hit twice, so five is the most that changes.
                file = [.. file];
                for (var i = 0; i < 5 && file.Length > 0; i++) file[chance.Next(file.Length)] = (byte)chance.Next(256);
                return Tell("five bytes", file);
        }
    }

    private byte[] ChangeArchive(byte[] file)
    {
        // Filled by writing rather than built around the array, since a MemoryStream over an array
        // cannot grow and the changed archive may be longer.
        var stream = new MemoryStream();
        stream.Write(file);
        using (var archive = new ZipArchive(stream, ZipArchiveMode.Update, leaveOpen: true))
        {
            var texts = archive.Entries.Where(static entry => entry.Name.EndsWith(".qzx") || entry.Name.EndsWith(".xml")).ToList();
            // Two times in three a text entry is preferred, if there is one; otherwise any entry
            // may be hit, texts included.
            var entry = texts.Count > 0 && chance.Next(3) > 0 ? texts[chance.Next(texts.Count)] : archive.Entries[chance.Next(archive.Entries.Count)];
            using var content = new MemoryStream();
            // The reading stream has to be closed before Delete, which refuses an entry that is
            // still open.
            using (var read = entry.Open()) read.CopyTo(content);
            var name = chance.Next(4) == 0 ? $"{One()}{entry.FullName}" : entry.FullName;
            Done.Add($"{entry.FullName} as {Short(name)}");
            // Either the name or the content is damaged, never both, so a failure points to one
            // cause.
            var changed = name == entry.FullName ? Change(content.ToArray()) : content.ToArray();
            entry.Delete();
            using var written = archive.CreateEntry(name).Open();
            written.Write(changed);
        }
        // Only after the block above has ended, because the archive writes its entries back to the
        // stream when it is disposed.
        return stream.ToArray();
    }

    private string ChangeJson(string text)
    {
        // Half a character of the last time could not be written again.
        var root = JsonNode.Parse(text.Replace(@"\ud83d", ""))!;
        // Holds all nodes that have a parent, as a place can only be replaced through its parent.
        // The root is left out, and so are JSON nulls, which are not nodes at all.
        var all = new List<JsonNode>();
        List(root);
        // An empty object or array offers no place, so the whole text becomes null.
        if (all.Count == 0) return Tell("all", "null");
        var place = all[chance.Next(all.Count)];
        JsonNode? other = chance.Next(9) switch
        {
            0 or 1 => null,
            2 => new JsonObject(),
            3 => new JsonArray(),
            4 => new JsonArray(null, new JsonObject(), "x", 7),
            5 => chance.Next(2) == 0,
            6 => ((double[])[-1, 0, 0.5, 1e300, int.MinValue, 4294967296])[chance.Next(6)],
            _ => One(),
        };
        // Written before the change, while the node still has its path. The value named is the one
        // drawn, also where the branches below double or remove the place instead.
        Done.Add($"{place.GetPath()} = {Short(other?.ToJsonString() ?? "null")}");
        if (place.Parent is JsonArray list)
        {
            var index = place.GetElementIndex();
            // One time in three the element is doubled in front of itself: [1, 2] becomes [1, 2,
            // 2]. The clone is needed because a node can have only one parent.
            if (chance.Next(3) == 0) list.Insert(index, place.DeepClone());
            else list[index] = other;
        }
        else if (place.Parent is JsonObject record)
        {
            if (chance.Next(4) == 0) record.Remove(place.GetPropertyName());
            else record[place.GetPropertyName()] = other;
        }
        return root.ToJsonString();

        void List(JsonNode? node)
        {
            if (node is null) return;
            if (node.Parent is not null) all.Add(node);
            if (node is JsonObject record) foreach (var (_, value) in record) List(value);
            if (node is JsonArray items) foreach (var item in items) List(item);
        }
    }

    private string ChangeXml(XmlDocument document)
    {
        var all = document.SelectNodes("//*")!.OfType<XmlElement>().ToList();
        var element = all[chance.Next(all.Count)];
        // Taken before anything is changed, so that the record describes the element as the file
        // had it.
        var where = $"<{element.Name} {Short(element.GetAttribute("name") + element.GetAttribute("id"))}> at line {element.Line()}";
        var attributes = element.Attributes.OfType<XmlAttribute>().ToList();
        if (attributes.Count > 0 && chance.Next(4) > 0)
        {
            var attribute = attributes[chance.Next(attributes.Count)];
            if (chance.Next(4) == 0)
            {
                element.RemoveAttributeNode(attribute);
                Done.Add($"{where}: without {attribute.Name}");
            }
            else
            {
                // What stands elsewhere is a good value, and wrong here.
                var others = document.SelectNodes($"//@{attribute.Name}")!;
                // One time in three the value comes from an attribute of the same name anywhere in
                // the document. That can be the attribute itself, and then nothing changes.
                attribute.Value = chance.Next(3) == 0 ? others[chance.Next(others.Count)]!.Value! : One();
                Done.Add($"{where}: {attribute.Name} = {Short(attribute.Value)}");
            }
        }
        else if (element.ParentNode is not XmlElement parent) Done.Add("nothing");
        else
            switch (chance.Next(5))
            {
                // Only an element inside another one gets here. The outermost element can merely
                // have its attributes changed, so the document keeps a root.
                case 0:
                    Done.Add($"{where}: gone");
                    parent.RemoveChild(element);
                    break;
                case 1:
                    Done.Add($"{where}: twice");
                    parent.InsertAfter(element.CloneNode(true), element);
                    break;
                case 2:
                    Done.Add($"{where}: empty");
                    while (element.FirstChild is { } child) element.RemoveChild(child);
                    break;
                case 3:
                    var target = all[chance.Next(all.Count)];
                    // An element cannot be moved into itself or its own descendants; AppendChild
                    // would throw. The way up from the target finds that case, and the document is
                    // returned unchanged and without a record.
                    for (XmlNode? above = target; above is not null; above = above.ParentNode) if (above == element) return document.OuterXml;
                    Done.Add($"{where}: moved into <{target.Name}>");
                    target.AppendChild(element);
                    break;
                default:
                    var text = One();
                    Done.Add($"{where}: holds {Short(text)}");
                    // Replaces all children of the element, not only its text.
                    element.InnerText = text;
                    break;
            }
        return document.OuterXml;
    }

    /// <summary>
    /// Keeps the records readable: the odd text of 5000 characters shrinks to 60 and an ellipsis.
    /// </summary>
    private static string Short(string text) => text.Length > 60 ? text[..60] + "…" : text;
}
