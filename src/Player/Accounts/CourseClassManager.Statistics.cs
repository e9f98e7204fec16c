using Engine.Files;
using Player.Core;
using Player.CourseModel.Records;

namespace Player.Accounts;

// From records to statistics.
public sealed partial class CourseClassManager
{
    /// <summary>The status of a run that came to its end.</summary>
    private const int Finished = 1;

    public void ParseCourseClassSrcInfo(CourseClass target, string srcPath, Json result)
    {
        if (!result.Has("srcDetail"))
        {
            TipsWinManager.Tell("没有查询到该资源的细节信息。");
            return;
        }
        if (!target.dicFromSrcPathToSrcStatisticsDatas.TryGetValue(srcPath, out var data)) target.dicFromSrcPathToSrcStatisticsDatas[srcPath] = data = new();
        var details = result["srcDetail"].Items.ToList();
        if (details.Count == 0) return;
        var records = details.ConvertAll(detail => detail["processData"] is { IsMissing: false, IsNull: false } record ? ReadRecord(record) : null);
        data.studentsNames = [.. details.Select(detail => detail["userName"].Text)];
        data.studentsAccounts = [.. records.Select(record => record?.username ?? "")];
        data.haveRecords = [.. records.Select(record => record is not null)];
        data.studentsScores = [.. records.Select(record => (float)(record?.score ?? 0))];

        // Who has done the most steps tells what the steps are called.
        if (records.OfType<SrcOpData>().MaxBy(record => record.steps.Length) is not { } reference) return;
        data.stepsNames = Array.ConvertAll(reference.steps, step => step.title);
        data.stepsFullScores = Array.ConvertAll(reference.steps, step => step.OriMaxScore);
        data.studentsStepsScores = new float[records.Count, reference.steps.Length];
        data.Unasked.Clear();
        data.stepsAvgScores = new float[reference.steps.Length];
        for (var student = 0; student < records.Count; student++)
        {
            if (records[student] is not { } record) continue;
            var columns = ColumnsOf(record.steps, data.stepsNames);
            for (var i = 0; i < columns.Length; i++)
                if (columns[i] is { } column) data.studentsStepsScores[student, column] = record.steps[i].OriScore;
            // The record of a run that was cut short may leave out what was not done.
            if (record.status == Finished) data.Unasked.UnionWith(Enumerable.Range(0, data.stepsNames.Length).Where(step => !columns.Contains(step)).Select(step => (student, step)));
        }
        for (var step = 0; step < reference.steps.Length; step++)
            data.stepsAvgScores[step] = Enumerable.Range(0, records.Count).Where(student => !data.Unasked.Contains((student, step))).Select(student => data.studentsStepsScores[student, step]).DefaultIfEmpty().Average();
    }

    /// <summary>
    /// The column of each step of a record: that of its title, since a quiz may ask in any order and a lesson may have got
    /// another step meanwhile. What the titles leave open stands at its own place, if that is free.
    /// </summary>
    private static int?[] ColumnsOf(SrcOpStep[] steps, string[] titles)
    {
        var free = Enumerable.Range(0, titles.Length).ToHashSet();
        var columns = Array.ConvertAll(steps, step => Enumerable.Range(0, titles.Length).Where(column => titles[column] == step.title && free.Remove(column)).Select(column => (int?)column).FirstOrDefault());
        for (var i = 0; i < steps.Length; i++)
            if (columns[i] is null && free.Remove(i)) columns[i] = i;
        return columns;
    }

    public void ParseCourseClassSrcInfoFromSrcOpData(CourseClass target, string srcPath, SrcOpData? srcOpData)
    {
        if (srcOpData is null)
        {
            TipsWinManager.Tell("没有资源操作数据。");
            return;
        }
        target.dicFromSrcPathToSrcStatisticsDatas[srcPath] = new()
        {
            studentsNames = [srcOpData.username],
            studentsAccounts = [srcOpData.username],
            haveRecords = [true],
            studentsScores = [srcOpData.score],
            stepsNames = Array.ConvertAll(srcOpData.steps, step => step.title),
            stepsFullScores = Array.ConvertAll(srcOpData.steps, step => step.OriMaxScore),
            stepsAvgScores = Array.ConvertAll(srcOpData.steps, step => step.OriScore),
            // A learner sees no table: a chart of one column tells no more than the averages do.
            studentsStepsScores = new float[1, srcOpData.steps.Length],
        };
    }

    private static SrcOpData ReadRecord(Json record)
    {
        var read = record.To<SrcOpData>() ?? new();
        // Exact points and whole ones come under the same name.
        (read.score, read.steps) = (record["score"].Int, [.. record["steps"].Items.Select(ReadStep)]);
        read.stepsCount = read.steps.Length;
        return read;
    }

    private static SrcOpStep ReadStep(Json step)
    {
        var read = step.To<SrcOpStep>() ?? new();
        (read.OriMaxScore, read.OriScore) = (step["maxScore"].Float, step["score"].Float);
        (read.maxScore, read.score) = (step["maxScore"].Int, step["score"].Int);
        return read;
    }
}
