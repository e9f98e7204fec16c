using Engine.Base;
using Engine.Files;

namespace Player.CourseModel.Records;

/// <summary>The record of a run as the platform's own server reads it: exact points, and only steps that were recorded.</summary>
public static class SrcOpDataTransferForVLVR
{
    // The fields are the keys of the JSON, in this order.
    public sealed class VLVRSrcOpDataJson
    {
        public string username = "", title = "";
        public int status, score;
        public long startTime, endTime;
        public int timeUsed;
        public string appid = "", originId = "", group_id = "", group_name = "", role_in_group = "", group_members = "", report = "";
        public VLVRSrcOpStepJson[] steps = [];
    }

    public sealed class VLVRSrcOpStepJson
    {
        public int seq;
        public string title = "";
        public long startTime, endTime;
        public int timeUsed, expectTime;
        public float maxScore, score;
        public int repeatCount;
        public string evaluation = "", scoringModel = "", remarks = "", ext_data = "";
    }

    public static string TransformOpDataToJsonForVLVR(SrcOpData? record)
    {
        if (record is null)
        {
            Log.Warn("TransformOpDataToJsonForVLVR: srcOpData 为空");
            return "{}";
        }
        var json = Json.Write(new VLVRSrcOpDataJson
        {
            username = record.username,
            title = record.title,
            status = record.status,
            score = record.score,
            startTime = record.startTime,
            endTime = record.endTime,
            timeUsed = record.timeUsed,
            appid = record.appid,
            originId = record.originId,
            group_id = record.group_id,
            group_name = record.group_name,
            role_in_group = record.role_in_group,
            group_members = record.group_members,
            report = record.report,
            steps = BuildValidSteps(record.steps),
        });
        Log.Info($"VLVR srcOpData json length:{json.Length}");
        return json;
    }

    /// <summary>The steps that were recorded, in their order.</summary>
    public static VLVRSrcOpStepJson[] BuildValidSteps(SrcOpStep?[]? steps) =>
        [.. from step in steps ?? []
            where step is { seq: >= 0 }
            select new VLVRSrcOpStepJson
            {
                seq = step.seq,
                title = step.title,
                startTime = step.startTime,
                endTime = step.endTime,
                timeUsed = step.timeUsed,
                expectTime = step.expectTime,
                maxScore = step.OriMaxScore,
                score = step.OriScore,
                repeatCount = step.repeatCount,
                evaluation = step.evaluation,
                scoringModel = step.scoringModel,
                remarks = step.remarks,
                ext_data = step.ext_data,
            }];
}
