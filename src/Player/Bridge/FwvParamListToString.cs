using System.Globalization;
using Engine.Base;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>A place in a text that a value is put into.</summary>
public sealed class ParamItem
{
    /// <summary>It stands in the text as "{{name}}".</summary>
    public string paramID = "";

    internal bool filledValue;
    private string paramValue = "";

    public string ParamValue { get => paramValue; set => (paramValue, filledValue) = (value, true); }
}

/// <summary>Gathers values one after the other and puts them into a text, such as a question for a language model.</summary>
public sealed class FwvParamListToString : FarWeaveBase
{
    public string outStringForm = "";
    public ParamItem[] paramItemList = [];

    /// <summary>Gets the text after each value, and when all of them have come.</summary>
    public SceneEvent drivingEventOnceByAnyDatum = new(), drivingEventByLastDatum = new();

    /// <summary>A text that is led back into itself doubles each time, and would soon fill the memory.</summary>
    private const int LongestText = 1_000_000;

    private ParamItem? curActiveParamItem;

    /// <summary>The next value goes to the first place that is empty.</summary>
    public void SetActiveParamItem() => Choose(Array.Find(paramItemList, item => !item.filledValue), "没有未填充的参数条目可激活");

    public void SetActiveParamItem(int index) => Choose(index >= 0 && index < paramItemList.Length ? paramItemList[index] : curActiveParamItem, "指定下标无效或条目为空: " + index);

    public void SetActiveParamItem(string id) => Choose(Array.Find(paramItemList, item => item.paramID == id), "未找到参数条目: " + id);

    public void StartTransBoolData(bool value) => Take(value ? "True" : "False");

    public void StartTransIntData(int value) => Take(value.ToString(CultureInfo.CurrentCulture));

    public void StartTransFloatData(float value) => Take(value.ToString(CultureInfo.CurrentCulture));

    public void StartTransStringData(string? value) => Take(value ?? "");

    public override void EndTransData()
    {
        base.EndTransData();
        foreach (var item in paramItemList) item.filledValue = false;
        curActiveParamItem = null;
        Reset();
    }

    private void Choose(ParamItem? item, string missing)
    {
        curActiveParamItem = item;
        if (item is null) Log.Warn("[FwvParamListToString] " + missing, source: this);
        else Log.Info($"即将设置{item.paramID}的参数", this);
    }

    private void Take(string value)
    {
        OnStartTransData();
        haveResultData = true;
        if (curActiveParamItem is { } item)
        {
            item.ParamValue = value;
            Log.Info($"写入{item.paramID}的参数：{value}", this);
        }
        if (!Array.Exists(paramItemList, item => item.filledValue)) return;
        if (GenerateResult() is not { } text)
        {
            Log.Error($"[FwvParamListToString] 文本超过{LongestText}个字，没有传值", source: this);
            EndTransData();
            return;
        }
        DriveEventWithString(drivingEventOnceByAnyDatum, text, ref drivenByFirstDatum);
        if (!Array.TrueForAll(paramItemList, item => item.filledValue)) return;
        DriveEventWithString(drivingEventByLastDatum, text, ref drivenByLastDatum);
        EndTransData();
    }

    /// <summary>The text with its values; none if it is too long.</summary>
    private string? GenerateResult()
    {
        var text = outStringForm;
        foreach (var item in paramItemList)
        {
            var (place, value) = ("{{" + item.paramID + "}}", item.filledValue ? item.ParamValue : "");
            if (text.Length + (long)text.AsSpan().Count(place) * value.Length > LongestText) return null;
            text = text.Replace(place, value);
        }
        return text;
    }
}
