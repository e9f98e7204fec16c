using System.Text;
using Table = System.Collections.Generic.IReadOnlyList<string?[]?>;

namespace Player.CourseModel.Records;

/// <summary>The smallest workbook that spreadsheet programs take: texts only, one sheet a table, in an archive without compression.</summary>
public static partial class ReportTableFile
{
    private const int LongestSheetTitle = 31;
    private const string Declaration = """<?xml version="1.0" encoding="UTF-8" standalone="yes"?>""";
    private const string Package = "http://schemas.openxmlformats.org/package/2006";
    private const string Document = "http://schemas.openxmlformats.org/officeDocument/2006/relationships";
    private const string Sheets = "http://schemas.openxmlformats.org/spreadsheetml/2006/main";
    private const string Kind = "application/vnd.openxmlformats-officedocument.spreadsheetml";

    /// <summary>The workbook's bytes; none unless there is a name for every table.</summary>
    public static byte[] ToXlsx(string?[]? sheetNames, Table?[]? sheets)
    {
        if (sheetNames is null or [] || sheets is null || sheetNames.Length != sheets.Length) return [];
        (string Name, string Text)[] parts =
        [
            ("[Content_Types].xml", ContentTypesXml(sheets.Length)),
            ("_rels/.rels", RootRelsXml()),
            ("xl/workbook.xml", WorkbookXml(sheetNames)),
            ("xl/_rels/workbook.xml.rels", WorkbookRelsXml(sheets.Length)),
            ("xl/styles.xml", StylesXml()),
            .. sheets.Select((rows, index) => ($"xl/worksheets/sheet{index + 1}.xml", SheetXml(rows))),
        ];
        return StoreZip([.. parts.Select(part => part.Name)], [.. parts.Select(part => Utf8(part.Text))]);
    }

    public static string ContentTypesXml(int sheetCount) =>
        $"""{Declaration}<Types xmlns="{Package}/content-types">""" +
        $"""<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>""" +
        $"""<Default Extension="xml" ContentType="application/xml"/>""" +
        $"""<Override PartName="/xl/workbook.xml" ContentType="{Kind}.sheet.main+xml"/>""" +
        $"""<Override PartName="/xl/styles.xml" ContentType="{Kind}.styles+xml"/>""" +
        ForEach(sheetCount, i => $"""<Override PartName="/xl/worksheets/sheet{i}.xml" ContentType="{Kind}.worksheet+xml"/>""") +
        "</Types>";

    public static string RootRelsXml() =>
        $"""{Declaration}<Relationships xmlns="{Package}/relationships">""" +
        $"""<Relationship Id="rId1" Type="{Document}/officeDocument" Target="xl/workbook.xml"/></Relationships>""";

    public static string WorkbookXml(string?[] sheetNames)
    {
        var titles = SheetTitles(sheetNames);
        return $"""{Declaration}<workbook xmlns="{Sheets}" xmlns:r="{Document}"><sheets>""" +
            ForEach(titles.Length, i => $"""<sheet name="{XmlText(titles[i - 1])}" sheetId="{i}" r:id="rId{i}"/>""") +
            "</sheets></workbook>";
    }

    public static string WorkbookRelsXml(int sheetCount) =>
        $"""{Declaration}<Relationships xmlns="{Package}/relationships">""" +
        ForEach(sheetCount, i => $"""<Relationship Id="rId{i}" Type="{Document}/worksheet" Target="worksheets/sheet{i}.xml"/>""") +
        $"""<Relationship Id="rId{sheetCount + 1}" Type="{Document}/styles" Target="styles.xml"/></Relationships>""";

    /// <summary>One plain style, and the two fills that programs expect to find.</summary>
    public static string StylesXml() =>
        $"""{Declaration}<styleSheet xmlns="{Sheets}">""" +
        """<fonts count="1"><font><sz val="11"/><name val="Calibri"/></font></fonts>""" +
        """<fills count="2"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill></fills>""" +
        """<borders count="1"><border><left/><right/><top/><bottom/><diagonal/></border></borders>""" +
        """<cellStyleXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0"/></cellStyleXfs>""" +
        """<cellXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0" xfId="0"/></cellXfs></styleSheet>""";

    /// <summary>One sheet; a missing row leaves its line empty.</summary>
    public static string SheetXml(Table? rows)
    {
        var xml = new StringBuilder($"""{Declaration}<worksheet xmlns="{Sheets}"><cols><col min="1" max="8" width="24" customWidth="1"/></cols><sheetData>""");
        for (var i = 0; i < (rows?.Count ?? 0); i++)
        {
            if (rows![i] is not { } row) continue;
            xml.Append($"""<row r="{i + 1}">""");
            for (var j = 0; j < row.Length; j++)
                xml.Append($"""<c r="{ColumnName(j)}{i + 1}" t="inlineStr"><is><t xml:space="preserve">{XmlText(row[j])}</t></is></c>""");
            xml.Append("</row>");
        }
        return xml.Append("</sheetData></worksheet>").ToString();
    }

    /// <summary>The text for XML, without the characters that XML cannot hold.</summary>
    public static string XmlText(string? value)
    {
        var text = new StringBuilder();
        foreach (var c in value ?? "")
        {
            switch (c)
            {
                case '"': text.Append("&quot;"); break;
                case '&': text.Append("&amp;"); break;
                case '<': text.Append("&lt;"); break;
                case '>': text.Append("&gt;"); break;
                case < ' ' and not ('\t' or '\n' or '\r') or '\uFFFE' or '\uFFFF': break;
                default: text.Append(c); break;
            }
        }
        return text.ToString();
    }

    /// <summary>A name that a sheet can have.</summary>
    /// <param name="index">The sheet's place, for one without a name.</param>
    public static string SheetTitle(string? name, int index)
    {
        if (string.IsNullOrEmpty(name)) return $"Sheet{index + 1}";
        return Cut(string.Concat(name.Select(c => c is '\\' or '/' or '*' or '?' or ':' or '[' or ']' || char.IsControl(c) ? '_' : c)), LongestSheetTitle);
    }

    /// <summary>A column's letters: A for 0, AA for 26.</summary>
    public static string ColumnName(int index)
    {
        var name = "";
        for (var n = index + 1; n > 0; n = (n - 1) / 26) name = (char)('A' + (n - 1) % 26) + name;
        return name;
    }

    /// <summary>The names of all sheets. A program refuses a workbook in which two are the same, whatever their case.</summary>
    private static string[] SheetTitles(string?[] names)
    {
        var taken = new HashSet<string>(StringComparer.OrdinalIgnoreCase);
        var titles = new string[names.Length];
        for (var i = 0; i < names.Length; i++)
        {
            var title = titles[i] = SheetTitle(names[i], i);
            for (var n = 2; !taken.Add(titles[i]); n++)
            {
                var number = $" ({n})";
                titles[i] = Cut(title, LongestSheetTitle - number.Length) + number;
            }
        }
        return titles;
    }

    /// <summary>The text's beginning, with no half of a character at its end.</summary>
    private static string Cut(string text, int length) =>
        text.Length <= length ? text : text[..(char.IsHighSurrogate(text[length - 1]) ? length - 1 : length)];

    private static string ForEach(int count, Func<int, string> write) => string.Concat(Enumerable.Range(1, count).Select(write));
}
