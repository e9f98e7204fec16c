namespace Player.CourseModel.Records;

/// <summary>The record for the national experiment platform, which also asks how artificial intelligence was used.</summary>
public sealed class SrcOpDataILabG1 : SrcOpData
{
    public ILabAIData ai_data = new();
}

/// <summary>How a run used artificial intelligence.</summary>
public sealed class ILabAIData
{
    public int ai_call_count;

    /// <summary>Every model once.</summary>
    public ILabAIModel[] ai_models_used = [];

    /// <summary>Every purpose once.</summary>
    public string[] ai_usage_scenarios = [];

    public int ai_input_token_count, ai_output_token_count;
    public string ai_remark = "";
}

public sealed class ILabAIModel
{
    public string model = "", version = "", deployment = "", provider = "";
}
