using Engine.Net;

namespace Engine.Tests.Net;

public class LocalFileTests : EngineTest
{
    private readonly string folder = Directory.CreateTempSubdirectory().FullName;

    [Theory]
    [InlineData("")]
    [InlineData("file://")]
    public void A_file_is_read_by_its_literal_name_and_answers_in_a_later_frame(string scheme)
    {
        var path = Path.Combine(folder, "100% 泵 #[struct]%20.xml");
        File.WriteAllText(path, "\uFEFF<泵/>");
        var answers = 0;
        using var request = Request.Get(scheme + path).Send(_ => answers++);
        Thread.Sleep(20);
        Assert.False(request.IsDone);

        Until(() => request.IsDone);

        Assert.Equal((Outcome.Success, "", "<泵/>", 1), (request.Outcome, request.Error, request.Text, answers));
        Assert.Equal((9, 1f), (request.BytesReceived, request.DownloadProgress));
    }

    [Fact]
    public void A_missing_file_is_a_connection_error_with_words()
    {
        using var request = Request.Get(Path.Combine(folder, "none.txt")).Send();
        Until(() => request.IsDone);
        Assert.Equal(Outcome.ConnectionError, request.Outcome);
        Assert.NotEmpty(request.Error);
    }

    [Fact]
    public void A_ready_result_is_made_off_the_main_thread_and_its_failure_is_a_data_error()
    {
        var path = Path.Combine(folder, "number.txt");
        File.WriteAllText(path, "12");
        var main = Environment.CurrentManagedThreadId;
        using var good = Request.Get(path).Decode(bytes => $"{bytes.Length} {Environment.CurrentManagedThreadId == main}").Send();
        using var bad = Request.Get(path).Decode(_ => throw new FormatException("no picture")).Send();
        using var none = Request.Get(path).Decode(_ => null).Send();
        Until(() => good.IsDone && bad.IsDone && none.IsDone);
        Assert.Equal("2 False", good.Result<string>());
        Assert.Equal((Outcome.DataError, "no picture"), (bad.Outcome, bad.Error));
        Assert.Equal(Outcome.DataError, none.Outcome);
    }

    public override void Dispose()
    {
        base.Dispose();
        Directory.Delete(folder, true);
    }
}
