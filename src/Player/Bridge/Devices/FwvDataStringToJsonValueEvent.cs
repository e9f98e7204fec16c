using System.Globalization;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;
using Engine.Base;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>A place in a JSON text, and who gets what stands there.</summary>
public sealed class JsonElementEvent
{
    /// <summary>Names with "/" between them; "[2]" is the third of a list, "[name=value]" the first that has this.</summary>
    public string targetJsonPath = "";
    public SceneEvent drivingEventByTargetJsonValue = new();
}

/// <summary>Hands on what stands at some places of a JSON text.</summary>
public sealed class FwvDataStringToJsonValueEvent : FarWeaveBase
{
    private static readonly JsonSerializerOptions AsWritten = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    public JsonElementEvent?[] jsonElementEvents = [];

    private string dataString = "";

    public void StartTransData(string? dataString)
    {
        OnStartTransData();
        this.dataString = dataString ?? "";
        JsonNode? root = null;
        try
        {
            using var document = JsonDocument.Parse(this.dataString);
            root = Tree(document.RootElement);
        }
        // The second is for half a character.
        catch (Exception e) when (e is JsonException or InvalidOperationException) { Log.Warn("Json解析失败: " + e.Message, this); }
        haveResultData = true;
        foreach (var element in jsonElementEvents)
        {
            if (element is not { targetJsonPath: not "" }) continue;
            var parts = element.targetJsonPath.Split('/');
            Log.Info("targetJsonPath:" + parts.Length, this);
            if (Find(root, parts) is { } found) DriveEventWithString(element.drivingEventByTargetJsonValue, found, ref transferring);
        }
    }

    public override void EndTransData()
    {
        base.EndTransData();
        Reset();
    }

    /// <summary>Devices write a name twice: the last one holds.</summary>
    private static JsonNode? Tree(JsonElement element)
    {
        if (element.ValueKind == JsonValueKind.Array) return new JsonArray([.. element.EnumerateArray().Select(Tree)]);
        if (element.ValueKind == JsonValueKind.String) return JsonValue.Create(element.GetString());
        if (element.ValueKind != JsonValueKind.Object) return JsonValue.Create(element.Clone());
        var members = new JsonObject();
        foreach (var member in element.EnumerateObject()) members[member.Name] = Tree(member.Value);
        return members;
    }

    /// <returns>The text at the end of the path; none if the path breaks off.</returns>
    private string? Find(JsonNode? node, ReadOnlySpan<string> parts)
    {
        if (node is null) return Stop("_jsonNode == null");
        if (parts is [] or ["", ..]) return Stop("ParseJsonPath条件不符，_jsonPaths== null || _jsonPaths.Length == 0 || string.IsNullOrEmpty(_jsonPaths[0])");
        var (part, isLast) = (parts[0], parts.Length == 1);
        if (part is not ['[', .. var inside, ']'])
        {
            var members = node as JsonObject;
            if (isLast) return TextOf(members?[part]);
            return members?.ContainsKey(part) == true ? Find(members[part], parts[1..]) : Stop("当前JsonNode不包含路径所指示的节点：" + part);
        }
        if (node is not JsonArray list)
        {
            Log.Warn("当前节点不是Json数组，索引路径却用数组表达式，索引中断", this);
            return null;
        }
        if (inside.Split('=', 2) is [var name, var value])
        {
            var found = list.FirstOrDefault(each => each is JsonObject members && members.ContainsKey(name) && TextOf(members[name]) == value);
            if (found is not null) return isLast ? found.ToJsonString(AsWritten) : Find(found, parts[1..]);
            return isLast ? Stop($"没有找到对应属性{name}值为{value}的Json节点") : null;
        }
        if (!int.TryParse(inside, NumberStyles.Integer, CultureInfo.InvariantCulture, out var index)) return Stop("数组索引格式不正确");
        var chosen = index >= 0 && index < list.Count ? list[index] : null;
        return isLast ? TextOf(chosen) : Find(chosen, parts[1..]);
    }

    /// <summary>A value as a text without quotes; a whole object or list as JSON.</summary>
    private static string TextOf(JsonNode? node) => node is JsonValue value && value.TryGetValue<string>(out var text) ? text : node?.ToJsonString(AsWritten) ?? "";

    private string? Stop(string why)
    {
        Log.Info(why, this);
        return null;
    }
}
