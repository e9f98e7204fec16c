using System.Reflection;
using Engine.Base;
using Engine.Content;
using Engine.Scenes;

namespace Player.Viewers;

/// <summary>
/// Lets the events of a resource drive a program that the resource brings along, by commands: a name and, behind "|", a text
/// that is handed over with all that follows.
/// </summary>
public abstract class ScriptComponent : Component
{
    /// <summary>The program, a .NET assembly.</summary>
    public TextAsset? textAsset;

    /// <summary>The class meant, with its namespace.</summary>
    public string namespaceAndClassName = "";

    public SceneEvent awakeEvent = new(), startEvent = new(), updateEvent = new();

    protected Assembly? myAssembly { get; private set; }

    protected Type? myClass { get; private set; }

    /// <summary>Whether the learner was asked and has not answered yet; and whether all else has started meanwhile.</summary>
    private bool isWaiting = true, hasMissedStart;

    /// <summary>The class is known, or it is known that there is none.</summary>
    protected abstract void OnReady();

    /// <summary>Once, when the class is ready and the scene has started.</summary>
    protected virtual void OnBegin() => startEvent.Invoke();

    protected sealed override void OnWake() => SrcAssemblyManager.Instance.Ask(textAsset, may =>
    {
        if (this == null) return;
        if (may) FindClass();
        isWaiting = false;
        OnReady();
        if (hasMissedStart) OnBegin();
    });

    protected sealed override void OnStart()
    {
        if (isWaiting) hasMissedStart = true;
        else OnBegin();
    }

    private void FindClass()
    {
        myAssembly = SrcAssemblyManager.Instance.LoadAssembly(textAsset, this);
        // A name of this kind could lead to classes of the program, by brackets or because the assembly passes on to another.
        var isPlain = namespaceAndClassName.AsSpan().IndexOfAny("[]`,*&\\") < 0;
        myClass = isPlain && myAssembly?.GetType(namespaceAndClassName) is { IsGenericType: false } found && found.Assembly == myAssembly ? found : null;
    }

    protected override void OnUpdate()
    {
        if (!isWaiting) updateEvent.Invoke();
    }

    protected override void OnDestroy()
    {
        (myAssembly, myClass) = (null, null);
        if (World.Latest<SrcAssemblyManager>() is var manager && manager != null) manager.LetGo(this);
    }

    /// <summary>Calls a public method, without a text for a command of one piece.</summary>
    protected void Call(object? instance, string[] pieces)
    {
        if (pieces[0].Length == 0)
        {
            Log.Info("方法名为空", this);
            return;
        }
        object[] arguments = pieces.Length == 1 ? [] : [TextOf(pieces)];
        try
        {
            var kind = instance is null ? BindingFlags.Static : BindingFlags.Instance;
            var method = myClass?.GetMethod(pieces[0], BindingFlags.Public | BindingFlags.FlattenHierarchy | kind, Array.ConvertAll(arguments, static _ => typeof(string)))
                ?? throw new MissingMethodException(namespaceAndClassName, pieces[0]);
            method.Invoke(instance, BindingFlags.DoNotWrapExceptions, null, arguments, null);
        }
        catch (Exception e)
        {
            Log.Info("error : " + e.Message, this);
            throw;
        }
    }

    /// <summary>All behind the name.</summary>
    protected static string TextOf(string[] pieces) => string.Join('|', pieces[1..]);

    protected bool Miss(object? needed, string note)
    {
        if (needed is null or "") Log.Info(note, this);
        return needed is null or "";
    }
}

/// <summary>Calls static methods of a script's class.</summary>
public sealed class ILStaticComponent : ScriptComponent
{
    protected override void OnReady() => awakeEvent.Invoke();

    /// <param name="code">"Method" or "Method|text".</param>
    public void RunStaticMethod(string code)
    {
        if (Miss(myAssembly, "myAssembly为空") || Miss(code, "code字符串为空")) return;
        Log.Info(code, this);
        Call(null, code.Split('|'));
    }
}
