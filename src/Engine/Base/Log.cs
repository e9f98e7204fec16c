namespace Engine.Base;

public enum LogLevel { Log, Warning, Error }

/// <summary>One line of the log, with the object it speaks of (if any) and the exception behind it (if any).</summary>
public readonly record struct LogEntry(LogLevel Level, string Text, object? Source, Exception? Exception)
{
    public override string ToString() => $"{Level}: {Text}{(Source is null ? "" : $" [{Source}]")}";
}

/// <summary>
/// Where everything that goes wrong, or is worth knowing, is written. Safe from any thread. Addresses are logged without
/// their query and the fields of forms by name only, since both can hold passwords.
/// </summary>
public static class Log
{
    /// <summary>Called for every line, on the thread that wrote it.</summary>
    public static event Action<LogEntry>? Written;

    /// <summary>Whether lines also go to the process's error output.</summary>
    public static bool ToConsole { get; set; } = true;

    public static void Info(string text, object? source = null) => Write(new(LogLevel.Log, text, source, null));

    public static void Warn(string text, object? source = null) => Write(new(LogLevel.Warning, text, source, null));

    public static void Error(string text, object? source = null) => Write(new(LogLevel.Error, text, source, null));

    /// <summary>Logs a caught exception: what was being done, then what went wrong.</summary>
    public static void Error(string doing, Exception exception, object? source = null) =>
        Write(new(LogLevel.Error, $"{doing}: {exception.Message}", source, exception));

    private static void Write(LogEntry entry)
    {
        entry = entry with { Text = Secrets.Hide(entry.Text) };
        if (ToConsole)
        {
            Console.Error.WriteLine(entry);
            if (entry.Exception?.StackTrace is { } stack) Console.Error.WriteLine(stack);
        }
        foreach (var listener in Delegate.EnumerateInvocationList(Written))
        {
            try { listener(entry); }
            // Not logged: the same listener would fail again.
            catch (Exception e) { if (ToConsole) Console.Error.WriteLine($"A listener of the log failed: {e}"); }
        }
    }
}
