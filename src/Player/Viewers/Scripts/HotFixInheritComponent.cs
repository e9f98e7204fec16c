using Engine.Base;

namespace Player.Viewers;

/// <summary>Lets a script derived from <see cref="HotFixClassBase"/> live with the object on which it stands.</summary>
public sealed class HotFixInheritComponent : ILComponent
{
    private HotFixClassBase? script;
    private string complaint = "";

    protected override void OnReady()
    {
        Log.Info("创建一个热更实例", this);
        if (myClass is null || !myClass.IsSubclassOf(typeof(HotFixClassBase))) return;
        script = (HotFixClassBase)Activator.CreateInstance(myClass)!;
        script.SetTransform(Owner);
        script.Awake();
        awakeEvent.Invoke();
    }

    protected override void OnBegin()
    {
        script?.Start();
        base.OnBegin();
    }

    protected override void OnUpdate()
    {
        try { script?.Update(); }
        catch (Exception e)
        {
            // It fails in every frame, and once is enough to know.
            if (e.Message != complaint) Log.Error($"{namespaceAndClassName} fails", e, this);
            complaint = e.Message;
        }
    }

    protected override void OnDestroy()
    {
        script = null;
        base.OnDestroy();
    }

    public void RunDefaultVoidMethod() => script?.VDefaultVoidMethod();

    public void RunDefaultVoidMethodStr(string str) => script?.VDefaultVoidMethodStr(str);

    public string RunDefaultStrMethodStr(string str) => script?.VDefaultStrMethodStr(str) ?? "";
}
