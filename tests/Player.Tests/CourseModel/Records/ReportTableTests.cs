using System.Text;
using ExcelDataReader;
using Player.CourseModel.Records;

namespace Player.Tests.CourseModel.Records;

/// <summary>What was written is read back by a spreadsheet reader that knows nothing of the writer.</summary>
public class ReportTableTests
{
    private static readonly List<string[]> Scores = [["账号", "得分"], null!, ["lin", "<7.5> & \"半\"\a"], ["", "=1+1", "😀\n二"]];

    static ReportTableTests() => Encoding.RegisterProvider(CodePagesEncodingProvider.Instance);

    /// <summary>Every sheet's name with its rows, empty cells as "".</summary>
    private static (string Name, string[][] Rows)[] Read(IExcelDataReader reader)
    {
        using (reader)
        {
            var sheets = new List<(string, string[][])>();
            do
            {
                var rows = new List<string[]>();
                while (reader.Read()) rows.Add([.. Enumerable.Range(0, reader.FieldCount).Select(column => reader.GetValue(column)?.ToString() ?? "")]);
                sheets.Add((reader.Name, [.. rows]));
            }
            while (reader.NextResult());
            return [.. sheets];
        }
    }

    private static (string Name, string[][] Rows)[] Workbook(string[] names, List<string[]>[] sheets) =>
        Read(ExcelReaderFactory.CreateReader(new MemoryStream(ReportTableFile.ToXlsx(names, sheets))));

    [Fact]
    public void AWorkbookHoldsEveryTextInItsPlace()
    {
        var sheets = Workbook(["得分 & \"步骤\"", ""], [Scores, null!]);
        Assert.Equal(["得分 & \"步骤\"", "Sheet2"], sheets.Select(sheet => sheet.Name));
        Assert.Equal([["账号", "得分", ""], ["", "", ""], ["lin", "<7.5> & \"半\"", ""], ["", "=1+1", "😀\n二"]], sheets[0].Rows);
        Assert.Empty(sheets[1].Rows);
        Assert.Empty(ReportTableFile.ToXlsx(["a", "b", "c"], [Scores, Scores]));
    }

    [Fact]
    public void SheetNamesAreLegalAndDiffer()
    {
        var long1 = new string('a', 40);
        string[] names = ["a/b:c", "a?b*c", "A_b_c", "", "Sheet4", long1, long1 + "b", new string('a', 30) + "😀"];
        Assert.Equal(["a_b_c", "a_b_c (2)", "A_b_c (3)", "Sheet4", "Sheet4 (2)", long1[..31], long1[..27] + " (2)", long1[..30]],
            Workbook(names, [.. names.Select(_ => Scores)]).Select(sheet => sheet.Name));
    }

    // Spreadsheet programs refuse a file with a wrong sum; the reader above does not look at it.
    [Fact]
    public void TheArchiveHasTheRightSums() => Assert.Equal((0xCBF43926, 0u), (ReportTableFile.Crc32("123456789"u8.ToArray()), ReportTableFile.Crc32([])));

    [Theory]
    [InlineData(0, "A")]
    [InlineData(25, "Z")]
    [InlineData(26, "AA")]
    [InlineData(701, "ZZ")]
    [InlineData(702, "AAA")]
    public void ColumnsAreCalledByLetters(int index, string name) => Assert.Equal(name, ReportTableFile.ColumnName(index));

    [Theory]
    [InlineData(null, "")]
    [InlineData("a b", "a b")]
    [InlineData("a,b", "\"a,b\"")]
    [InlineData("a\"b\r\nc", "\"a\"\"b\r\nc\"")]
    [InlineData("=1+1", "'=1+1")]
    [InlineData("@SUM(1,2)", "\"'@SUM(1,2)\"")]
    [InlineData("+cmd", "'+cmd")]
    [InlineData("-1-2", "'-1-2")]
    [InlineData("-7.5", "-7.5")]
    [InlineData("+3", "+3")]
    [InlineData("-", "-")]
    [InlineData("--", "'--")]
    public void CellsOfACsvLine(string? value, string cell) => Assert.Equal(cell, ReportTableFile.CsvCell(value));

    [Fact]
    public void TablesOfACsvStandApart()
    {
        Assert.Equal("\uFEFF账号,得分\r\nlin,7\r\n\r\n说明\r\n", ReportTableFile.ToCsv([[], [["账号", "得分"], null, ["lin", "7"]], null, [["说明"]]]));
        Assert.Equal(("", "\uFEFF"), (ReportTableFile.ToCsv([]), ReportTableFile.ToCsv([[], null])));

        var read = Read(ExcelReaderFactory.CreateCsvReader(new MemoryStream(Encoding.UTF8.GetBytes(ReportTableFile.ToCsv([Scores])))));
        Assert.Equal([["账号", "得分", ""], ["lin", "<7.5> & \"半\"\a", ""], ["", "'=1+1", "😀\n二"]], read[0].Rows);
    }

    [Fact]
    public void ATextOnOneLine() => Assert.Equal("“a‘＼ b c d    ＜＞", ReportTableFile.Cell("\"a'\\\r\nb\nc\rd\t<>"));
}
