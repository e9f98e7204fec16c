using System.Globalization;

namespace Engine.Scenes;

/// <summary>Which values a parameter takes without loss of sense, and how well they fit.</summary>
internal static class Conversions
{
    /// <summary>0 for "does not fit", higher for better. No type stands for the value "nothing".</summary>
    public static int Fit(Type? value, Type parameter)
    {
        if (value is null) return parameter.IsValueType ? 0 : 3;
        if (parameter == value) return 10;
        if (parameter == typeof(object)) return 1;
        if (parameter.IsAssignableFrom(value)) return 8;
        if (parameter.IsEnum) return value == typeof(int) ? 6 : value == typeof(string) ? 2 : 0;
        if (!IsNumber(value) || !IsNumber(parameter)) return 0;
        var widens = parameter == typeof(double) || parameter == typeof(float) && value != typeof(double) || parameter == typeof(long) && !IsFraction(value);
        return widens ? 5 : 4;
    }

    public static object? To(object? value, Type parameter)
    {
        if (value is null || parameter.IsInstanceOfType(value)) return value;
        if (parameter.IsEnum) return value is string text ? Enum.Parse(parameter, text, ignoreCase: true) : Enum.ToObject(parameter, value);
        return Convert.ChangeType(value, parameter, CultureInfo.InvariantCulture);
    }

    private static bool IsNumber(Type type) =>
        type == typeof(int) || type == typeof(float) || type == typeof(double) || type == typeof(long) || type == typeof(byte) || type == typeof(short);

    private static bool IsFraction(Type type) => type == typeof(float) || type == typeof(double);
}
