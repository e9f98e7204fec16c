using System.Buffers;
using System.Globalization;
using System.Text;
using RARadiz;
using Table = System.Collections.Generic.IReadOnlyList<string?[]?>;

namespace Player.CourseModel.Records;

/// <summary>Writes tables of texts as files that a spreadsheet program opens. Missing cells are empty, missing rows and tables are passed over.</summary>
public static partial class ReportTableFile
{
    private static readonly SearchValues<char> NeedQuotes = SearchValues.Create(",\"\r\n");

    /// <summary>The tables one below the other, with an empty line between them. The text begins with its own byte-order mark.</summary>
    public static string ToCsv(Table?[]? sections)
    {
        if (sections is null or []) return "";
        var text = new StringBuilder("\uFEFF");
        foreach (var section in sections)
        {
            if (section is null or { Count: 0 }) continue;
            if (text.Length > 1) text.Append("\r\n");
            AppendCsvRows(text, section);
        }
        return text.ToString();
    }

    public static void AppendCsvRows(StringBuilder builder, Table rows)
    {
        foreach (var row in rows)
            if (row is not null) builder.AppendJoin(',', row.Select(CsvCell)).Append("\r\n");
    }

    /// <summary>A text as one field of a CSV line. What a spreadsheet program would run as a formula becomes a text.</summary>
    public static string CsvCell(string? value)
    {
        if (string.IsNullOrEmpty(value)) return "";
        if (value[0] is '=' or '+' or '-' or '@' && value != "-" && !double.TryParse(value, NumberStyles.Float, CultureInfo.InvariantCulture, out _)) value = "'" + value;
        return value.AsSpan().ContainsAny(NeedQuotes) ? $"\"{value.Replace("\"", "\"\"")}\"" : value;
    }

    /// <summary>The text on one line, without the characters that other formats read as their own.</summary>
    public static string Cell(string? value) => GeneralUtility.GetFriendlyJsonString(value) ?? "";
}
