using System.Globalization;
using Engine.Base;
using Engine.Files;

namespace Player.CourseModel.Records;

/// <summary>The record of a run as the smart-education platform takes it: the run first, then its steps in a request of their own.</summary>
public sealed class SrcOpDataTransferForSmartEdu : SrcOpDataTransfer
{
    private const int StepsInALine = 20;

    public override (string Name, string Value)[] TransformDataToHTTPPostPara(object data, int type)
    {
        var record = (SrcOpData)data;
        return type == 1 ? [("operationRecords", $"[{StepList(record)}]")] : Run(record);
    }

    /// <summary>The moment on a clock in China.</summary>
    public static string ConvertTimestampToISO8601(long timeStamp) =>
        DateTimeOffset.FromUnixTimeMilliseconds(timeStamp).ToOffset(TimeSpan.FromHours(8)).ToString("yyyy-MM-dd'T'HH:mm:sszzz", CultureInfo.InvariantCulture);

    private static (string Name, string Value)[] Run(SrcOpData record)
    {
        var finished = record.status == 1 ? "1" : "0";
        (string Name, string Value)[] fields =
        [
            ("trainingId", record.originId),
            ("timeStamp", Text(record.endTime)),
            ("startTime", ConvertTimestampToISO8601(record.startTime)),
            ("endTime", ConvertTimestampToISO8601(record.endTime)),
            ("isEnd", finished),
            ("isSuccess", finished),
            ("description", record.title),
            ("maxScore", "100"),
            ("score", Text(record.score)),
        ];
        Log.Info("rtnString:" + string.Concat(fields.Select(field => $"&{field.Name}={field.Value}")));
        return fields;
    }

    private static string StepList(SrcOpData record)
    {
        var steps = new List<string>();
        var logged = 0;
        double sum = 0;
        for (var i = 0; i < record.steps.Length; i++)
        {
            if (record.steps[i] is { } step)
            {
                sum += step.OriScore;
                if (step.seq >= 0) steps.Add(Json.Write(Describe(step, i, record.stepsCount, sum)));
            }
            // One line for all would be too long to read.
            if (i == 0 || i % StepsInALine != 0) continue;
            Log.Info($"rtnTemp{i / StepsInALine}组:{string.Join(',', steps.Skip(logged))}");
            logged = steps.Count;
        }
        Log.Info($"rtnTemp末组:{string.Join(',', steps.Skip(logged))}");
        return string.Join(',', steps);
    }

    private static OperationRecord Describe(SrcOpStep step, int index, int count, double sum) => new()
    {
        operationTime = step.endTime,
        stepOrder = index,
        stepName = Clean(step.title),
        position = index,
        stepDescription = Clean(step.title),
        maxScore = Round(step.OriMaxScore, 7),
        isStart = index == 0 ? 1 : 0,
        isEnd = index == count - 1 ? 1 : 0,
        duration = step.timeUsed,
        stepScore = Round(step.OriScore, 7),
        totalScore = Round(Math.Clamp((float)sum, 0, 100), 15),
        describe = Clean(step.remarks),
        evaluation = Clean(step.evaluation),
        percentage = count > 0 ? (int)((index + 1f) / count * 100) / 100.0 : 0,
        startTime = ConvertTimestampToISO8601(step.startTime),
        endTime = ConvertTimestampToISO8601(step.endTime),
    };

    /// <summary>The platform wants these characters in their Chinese form, however well they are escaped.</summary>
    private static string Clean(string? text) => (text ?? "").Replace('"', '”').Replace('?', '？').Replace('&', '和');

    private static double Round(double value, int digits) =>
        double.Parse(value.ToString("G" + digits, CultureInfo.InvariantCulture), CultureInfo.InvariantCulture);

    private static string Text(long number) => number.ToString(CultureInfo.InvariantCulture);
}
