namespace Player.AI;

/// <summary>Takes whole JSON objects out of a text that comes in pieces, which know nothing of where an object ends.</summary>
internal sealed class JsonPieces
{
    private string pending = "";

    public void Clear() => pending = "";

    public void Add(string piece) => pending += piece;

    /// <summary>The next object; none until more has come.</summary>
    public string? Next()
    {
        var begin = pending.IndexOf('{');
        if (begin < 0)
        {
            if (string.IsNullOrWhiteSpace(pending)) pending = "";
            return null;
        }
        var (depth, inText) = (0, false);
        for (var i = begin; i < pending.Length; i++)
        {
            if (inText)
            {
                if (pending[i] == '\\') i++;
                else if (pending[i] == '"') inText = false;
            }
            else if (pending[i] == '"') inText = true;
            else if (pending[i] == '{') depth++;
            else if (pending[i] == '}' && --depth == 0)
            {
                var found = pending[begin..(i + 1)];
                pending = pending[(i + 1)..];
                return found;
            }
        }
        pending = pending[begin..];
        return null;
    }
}
