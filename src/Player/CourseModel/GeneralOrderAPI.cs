using Engine.Base;
using Player.Core;

namespace Player.CourseModel;

/// <summary>Carries out commands given as text: a name, "|" and an argument.</summary>
public sealed class GeneralOrderAPI
{
    public string orderStr = "", argsStr = "";
    public Action<string, Action?, Action<string>?>? explodeStructAction;

    public static GeneralOrderAPI Instance => Owners.Of<GeneralOrderAPI>();

    public GeneralOrderAPI() => Owners.Replace(this);

    public void ExecuteOrder(string order, Action? doneAction = null, Action<string>? errorAction = null)
    {
        Log.Info("执行命令：" + order);
        ParseOrder(order);
        if (orderStr == "ExplodeStruct") ExplodeStruct(argsStr, doneAction, errorAction);
        else Log.Info("命令未定义，或命令字符串有误。");
    }

    public void ParseOrder(string order)
    {
        var parts = order.Split('|');
        (orderStr, argsStr) = (parts[0], parts.Length > 1 ? parts[1] : "");
    }

    public void ExplodeStruct(string args, Action? doneAction, Action<string>? errorAction)
    {
        if (explodeStructAction is { } explode) explode(args, doneAction, errorAction);
        else TipsWinManager.Tell("要执行的命令没有委托具体行为。");
    }
}
