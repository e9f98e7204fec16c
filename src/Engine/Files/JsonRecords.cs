using System.Collections;
using System.Collections.Concurrent;
using System.Reflection;
using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;
using Engine.Scenes;

namespace Engine.Files;

/// <summary>
/// JSON of plain records. Written are the public fields, those of the base class first, in the order in which they are
/// declared, without white space; an unset text as "", an unset list as [], an enumeration as its number. Left out are
/// properties, maps, scene objects and fields marked [NonSerialized]. Read are members by their exact names: a missing
/// one, or one of the wrong type, leaves its field as a new record has it. What is no record among others is left out.
/// </summary>
internal static class JsonRecords
{
    private static readonly ConcurrentDictionary<Type, FieldInfo[]> Known = new();
    private static readonly JsonWriterOptions Form = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    public static string Write(object? value)
    {
        using var stream = new MemoryStream();
        using (var writer = new Utf8JsonWriter(stream, Form))
        {
            if (value is JsonElement element) element.WriteTo(writer);
            else Write(writer, value?.GetType() ?? typeof(object), value);
        }
        return Encoding.UTF8.GetString(stream.GetBuffer().AsSpan(0, (int)stream.Length));
    }

    public static bool Read(Type type, JsonElement json, out object? value)
    {
        value = null;
        if (type == typeof(string))
        {
            if (json.ValueKind != JsonValueKind.String) return false;
            value = Json.TextOf(json);
        }
        else if (type == typeof(bool))
        {
            if (json.ValueKind is not (JsonValueKind.True or JsonValueKind.False)) return false;
            value = json.GetBoolean();
        }
        else if (type.IsPrimitive || type.IsEnum) value = ReadNumber(type, json);
        else if (ElementType(type) is { } element)
        {
            if (json.ValueKind != JsonValueKind.Array) return false;
            value = ReadList(type, element, json);
        }
        else if (json.ValueKind == JsonValueKind.Object)
        {
            value = Activator.CreateInstance(type, nonPublic: true)!;
            foreach (var field in FieldsOf(type))
                if (json.TryGetProperty(field.Name, out var member) && Read(field.FieldType, member, out var read)) field.SetValue(value, read);
        }
        return value is not null;
    }

    private static void Write(Utf8JsonWriter writer, Type type, object? value)
    {
        switch (value)
        {
            case null when type == typeof(string): writer.WriteStringValue(""); break;
            case null when ElementType(type) is not null: writer.WriteRawValue("[]"); break;
            case null: writer.WriteNullValue(); break;
            case string text: writer.WriteStringValue(text); break;
            case bool flag: writer.WriteBooleanValue(flag); break;
            case float number: WriteNumber(writer, number); break;
            case double number: WriteNumber(writer, number); break;
            case Enum number: writer.WriteNumberValue(Convert.ToInt64(number)); break;
            case ulong number: writer.WriteNumberValue(number); break;
            case char or sbyte or byte or short or ushort or int or uint or long: writer.WriteNumberValue(Convert.ToInt64(value)); break;
            case float[] numbers: // recorded sound: too many to box each
                writer.WriteStartArray();
                foreach (var number in numbers) WriteNumber(writer, number);
                writer.WriteEndArray();
                break;
            case IList list:
                writer.WriteStartArray();
                foreach (var item in list) Write(writer, ElementType(type) ?? typeof(object), item);
                writer.WriteEndArray();
                break;
            default:
                writer.WriteStartObject();
                foreach (var field in FieldsOf(value.GetType()))
                {
                    writer.WritePropertyName(field.Name);
                    Write(writer, field.FieldType, field.GetValue(value));
                }
                writer.WriteEndObject();
                break;
        }
    }

    // JSON has no word for what is no number.
    private static void WriteNumber(Utf8JsonWriter writer, float number)
    {
        if (float.IsFinite(number)) writer.WriteNumberValue(number);
        else writer.WriteNumberValue(0);
    }

    private static void WriteNumber(Utf8JsonWriter writer, double number)
    {
        if (double.IsFinite(number)) writer.WriteNumberValue(number);
        else writer.WriteNumberValue(0);
    }

    private static object? ReadNumber(Type type, JsonElement json)
    {
        if (json.ValueKind != JsonValueKind.Number) return null;
        var number = json.GetDouble();
        if (!double.IsFinite(number)) return null;
        if (type == typeof(double)) return number;
        if (type == typeof(float)) return json.GetSingle() is var single && float.IsFinite(single) ? single : null;
        // Some servers write whole numbers as 7.0.
        if (!json.TryGetInt64(out var whole) && (whole = (long)number) != number) return null;
        try { return type.IsEnum ? Enum.ToObject(type, whole) : Convert.ChangeType(whole, type); }
        catch (Exception e) when (e is OverflowException or InvalidCastException) { return null; }
    }

    private static object ReadList(Type type, Type element, JsonElement json)
    {
        var (items, count) = (Array.CreateInstance(element, json.GetArrayLength()), 0);
        foreach (var item in json.EnumerateArray())
        {
            if (Read(element, item, out var value)) items.SetValue(value, count++);
            else if (element == typeof(string)) items.SetValue("", count++);
            // Numbers keep their places. Nobody who goes through records expects one that is none.
            else if (element.IsValueType) count++;
        }
        if (count < items.Length)
        {
            var whole = items;
            Array.Copy(whole, items = Array.CreateInstance(element, count), count);
        }
        return type.IsArray ? items : Activator.CreateInstance(type, items)!;
    }

    /// <summary>What an array or list holds; none for other types.</summary>
    private static Type? ElementType(Type type) =>
        type.IsArray && type.GetArrayRank() == 1 ? type.GetElementType() :
        type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>) ? type.GetGenericArguments()[0] : null;

    private static FieldInfo[] FieldsOf(Type type) => Known.GetOrAdd(type, static type =>
    {
        var fields = type.GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.DeclaredOnly)
            .Where(field => !field.IsInitOnly && !field.IsDefined(typeof(NonSerializedAttribute)) && IsPlain(field.FieldType));
        return [.. type.BaseType is { } parent ? FieldsOf(parent) : [], .. fields];
    });

    private static bool IsPlain(Type type) =>
        type == typeof(string) || type.IsPrimitive || type.IsEnum ||
        (ElementType(type) is { } element ? IsPlain(element) :
        !type.IsAbstract && type != typeof(object) && !typeof(EngineObject).IsAssignableFrom(type) && !typeof(Delegate).IsAssignableFrom(type) && !typeof(IEnumerable).IsAssignableFrom(type));
}
