using Engine.Base;
using Engine.Scenes;

namespace Player.Viewers;

/// <summary>What scripts of resources derive from to take part in the scene: see <see cref="HotFixInheritComponent"/>.</summary>
public class HotFixClassBase
{
    /// <summary>The object whose component made the script.</summary>
    public SceneObject? myTransform;

    public void SetTransform(SceneObject transform) => myTransform = transform;

    public virtual void Awake() => Log.Info("HotFixClassBase正常Awake");

    public virtual void Start() => Log.Info("HotFixClassBase正常Start");

    public virtual void Update() { }

    public virtual void VDefaultVoidMethod() => Log.Info("!! TestClassBase.VDefaultVoidMethod……");

    public virtual void VDefaultVoidMethodStr(string str) => Log.Info("!! TestClassBase.VDefaultVoidMethodStr, str = " + str);

    public virtual string VDefaultStrMethodStr(string str)
    {
        Log.Info("!! TestClassBase.VDefaultStrMethodStr, str = " + str);
        return str;
    }
}
