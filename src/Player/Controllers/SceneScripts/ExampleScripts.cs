using Engine.Base;
using Engine.Scenes;
using Player.Core;

namespace Player.Controllers;

/// <summary>Greets when a scene asks it to.</summary>
public sealed class ExampleScripts : Component
{
    public void ShowTips()
    {
        Log.Info("这是一个提示", this);
        TipsWinManager.Tell("你好！");
    }
}
