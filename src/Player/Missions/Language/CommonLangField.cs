using System.Collections;
using System.Reflection;
using Engine.Audio;
using Engine.Scenes;
using Player.Bridge;

namespace Player.Missions;

/// <summary>Reads and writes a text or clip of a component by its path, and says what is wrong with a path.</summary>
public static class CommonLangField
{
    public static bool TryRead(Component? target, string path, out object? value, out string error)
    {
        value = null;
        error = Problem(target, path);
        if (error.Length > 0) return false;
        FieldPath.TryGet(target!, path, out value);
        if (value is string or AudioClip || value is null && TypeOf(target!, path) is { } type && (type == typeof(string) || type == typeof(AudioClip))) return true;
        error = "字段不是文本或语音：" + path;
        return false;
    }

    /// <summary>Writes what there is; an empty text or a missing clip changes nothing.</summary>
    public static bool TryApply(Component? target, string path, string text, AudioClip? audio, out string error)
    {
        if (!TryRead(target, path, out var value, out error)) return false;
        var isText = value is string || TypeOf(target!, path) == typeof(string);
        if (isText ? text.Length > 0 : audio is not null) FieldPath.TrySet(target!, path, isText ? text : audio);
        return true;
    }

    /// <summary>What keeps a path from leading to a field; empty if nothing does.</summary>
    private static string Problem(Component? target, string path)
    {
        if (target == null) return "未指定目标组件";
        if (path.Length == 0) return "字段路径为空";
        // It may be the school's, and would stand on a label then.
        if (target is ISetAIAuth && path.Equals("apiKey", StringComparison.OrdinalIgnoreCase)) return "语言包不能读取密钥";
        var walked = "";
        foreach (var part in path.Split('.'))
        {
            var open = part.IndexOf('[');
            if (part.Length == 0 || open == 0 || open > 0 && !(part.EndsWith(']') && int.TryParse(part.AsSpan(open + 1, part.Length - open - 2), out var index) && index >= 0)) return "无法解析路径：" + path;
            object? holder = null;
            if (walked.Length > 0)
            {
                FieldPath.TryGet(target, walked, out holder);
                if (holder is null) return "路径中断：" + part;
                if (holder.GetType().IsValueType) return "语言包不能写入结构体中的字段：" + path;
                walked += '.';
            }
            var name = open < 0 ? part : part[..open];
            // Anything else of the program hangs together with the component somehow.
            if (holder is EngineObject || !FieldPath.IsAuthored(holder ?? target, name)) return "语言包只能写入组件自己的字段：" + path;
            if (!FieldPath.TryGet(target, walked + name, out var found)) return "找不到字段：" + name;
            walked += part;
            if (open < 0) continue;
            var place = part[(open + 1)..^1];
            if (found is null) return "列表为空，无法读取下标 " + place;
            if (found is not IList list) return "字段不是数组或列表";
            if (int.Parse(place) >= list.Count) return (found is Array ? "下标超出数组长度：" : "下标超出列表长度：") + place;
        }
        return "";
    }

    /// <summary>What a field holds when it is empty now.</summary>
    private static Type? TypeOf(Component target, string path)
    {
        var dot = path.LastIndexOf('.');
        object? holder = target;
        if (dot > 0 && !FieldPath.TryGet(target, path[..dot], out holder) || holder is null) return null;
        var name = path[(dot + 1)..];
        var open = name.IndexOf('[');
        var bare = open < 0 ? name : name[..open];
        for (var type = holder.GetType(); type is not null; type = type.BaseType)
            if (type.GetField(bare, BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly) is { } field)
                return open < 0 ? field.FieldType : field.FieldType.GetElementType() ?? field.FieldType.GetGenericArguments().FirstOrDefault();
        return null;
    }
}
