/*
 * Builds one object of the class that the base class found and lets commands such as "name|text"
 * work on it. OnReady makes the object once the base has settled whether there is a class. Without
 * one the object stays null, and IsNotReady then ends instance calls and field access with a log
 * line. Static calls need no object and go straight to Call.
 */
using Engine.Base;

namespace Player.Viewers;

/// <summary>Makes an object of a script's class, calls its methods and sets its texts.</summary>
public class ILComponent : ScriptComponent
{
    private object? instance;

    protected override void OnReady()
    {
        if (myClass is null) return;
        instance = Activator.CreateInstance(myClass);
        awakeEvent.Invoke();
    }

    protected override void OnDestroy()
    {
        instance = null;
        base.OnDestroy();
    }

    /// <param name="code">"Method" or "Method|text".</param>
    public void RunMethod(string code)
    {
        if (IsNotReady(code)) return;
        Log.Info(code, this);
        Call(instance, code.Split('|'));
    }

    /// <param name="code">"_|Method|text": stored resources have a first piece that means nothing.</param>
    public void RunStaticMethod(string code)
    {
        Log.Info(code, this);
        // Drops the first piece: "_|Run|a|b" calls Run with the text "a|b". With nothing behind it
        // the name is empty, which Call logs and ignores.
        Call(null, code.Split('|') is [_, .. { Length: > 0 } pieces] ? pieces : [""]);
    }

    /// <param name="code">"field|text".</param>
    public void SetField(string code)
    {
        if (IsNotReady(code)) return;
        var pieces = code.Split('|');
        // "title|" has two pieces and sets an empty text; "title" alone is refused.
        if (pieces.Length < 2) Log.Info("设置属性的字符串码不合法：" + code, this);
        else if (pieces[0].Length == 0) Log.Info("_fieldName字符串为空", this);
        else if (myClass!.GetField(pieces[0]) is not { } field) Log.Info($"没找到{pieces[0]}名称的属性", this);
        else
        {
            field.SetValue(instance, TextOf(pieces));
            Log.Info($"{pieces[0]}值已经重新设置为：{TextOf(pieces)}", this);
        }
    }

    public object? GetField(string fieldName)
    {
        if (IsNotReady(fieldName)) return null;
        if (myClass!.GetField(fieldName) is { } field) return field.GetValue(instance);
        Log.Info($"没找到{fieldName}名称的属性", this);
        return null;
    }

    private bool IsNotReady(string code) =>
        Miss(myAssembly, "myAssembly为空") || Miss(myClass, "myClass为空") || Miss(instance, "instance为空") || Miss(code, "code字符串为空");
}
