using System.Collections.Concurrent;
using System.Text.Json.Nodes;
using NVorbis;

namespace LocalServer;

/// <summary>The sample answers, read aloud by a machine once and for all: no person spoke them.</summary>
internal static class Recordings
{
    /// <param name="From">Its first sample in the file. It goes up to where the next sentence begins, so that pauses stay.</param>
    private sealed record Sentence(string Letters, string File, int From, int To);

    private static readonly Lazy<List<Sentence>> sentences = new(() => [.. Read()]);
    private static readonly ConcurrentDictionary<string, byte[]> sounds = new();

    /// <summary>The sound of a sentence, or of its end for those who begin to listen in the middle; none for texts that nobody has read.</summary>
    public static byte[]? Find(string text)
    {
        var letters = SampleAnswers.Letters(text);
        if (letters == "") return null;
        var found = sentences.Value.Find(each => each.Letters == letters) ?? (letters.Length < 4 ? null : sentences.Value.Find(each => each.Letters.EndsWith(letters, StringComparison.Ordinal)));
        if (found is null) return null;
        var from = found.To - (found.To - found.From) * letters.Length / found.Letters.Length;
        return sounds.GetOrAdd(found.File, Decode)[(from * 2)..(found.To * 2)];
    }

    private static byte[] Decode(string file)
    {
        using var reader = new VorbisReader(Sample.Open(file), closeOnDispose: true);
        var samples = new float[reader.TotalSamples];
        for (var filled = 0; filled < samples.Length && reader.ReadSamples(samples.AsSpan(filled)) is > 0 and var count;) filled += count;
        return Voice.Bytes(samples);
    }

    private static IEnumerable<Sentence> Read()
    {
        foreach (var answer in Sample.Read("answers.json").AsArray())
        {
            var parts = answer!["sentences"]!.AsArray();
            for (var i = 0; i < parts.Count; i++)
                yield return new(SampleAnswers.Letters((string)parts[i]!["text"]!), (string)answer["file"]!, Place(parts[i]!["from"]!), Place(i + 1 < parts.Count ? parts[i + 1]!["from"]! : parts[i]!["to"]!));
        }

        static int Place(JsonNode seconds) => (int)((double)seconds * Voice.Rate);
    }
}
