using System.Diagnostics;
using Engine.Hosting;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using Player.CourseModel;
using Player.Hub;

namespace Player.Shell;

/// <summary>The ways out of the main scene: back to signing in, out of the program, or the whole computer off.</summary>
[OneInProgram]
public sealed class TaskTurnOff : TaskButton
{
    public static TaskTurnOff? Instance => World.Latest<TaskTurnOff>();

    public SceneObject powerBox = null!;

    private QVSrcCell? inFront;

    /// <summary>Leads back to signing in.</summary>
    public Button closePCBtn = null!;
    public Button closeAppBtn = null!;

    /// <summary>Only where the computer can be switched off from here.</summary>
    public SceneObject? shutdownBtn;

    protected override void OnWake()
    {
        base.OnWake();
        if (shutdownBtn != null) shutdownBtn.Active = OperatingSystem.IsWindows();
    }

    protected override void OnStart()
    {
        closePCBtn.onClick.Add(BackIndex);
        closeAppBtn.onClick.Add(CloseAppMessage);
        powerBox.Active = false;
    }

    protected override void OnUpdate()
    {
        var shown = ActiveSrcListManager.Instance is var hub && hub != null ? hub.curActiveSrcCell : null;
        // It was opened over something else.
        if (powerBox.Active && (Pointers.PressedBeside(powerBox, Owner) || shown != inFront)) powerBox.Active = false;
        inFront = shown;
        Owner.Get<Button>()!.On = powerBox.Active;
    }

    /// <summary>Shows the ways out; a second press, or one elsewhere, puts them away.</summary>
    public override void MyFunction() => powerBox.Active = !powerBox.Active;

    public void BackIndex() => AskToGoBack("注销");

    internal void AskToGoBack(string title) => Ask(title, "您真的要回到首页吗？", BackIndexFunc);

    /// <summary>What would be lost is asked about as before quitting.</summary>
    public void BackIndexFunc() => LeaveAll(() => BuiltInScenes.StartAgain());

    public void CloseAppMessage() => App.AskToQuit();

    public void ClosePCMessage() => Ask("关机", "您真的要关闭计算机吗？", Shutdown);

    /// <summary>The program ends by itself, so that what it keeps is written before the system ends it.</summary>
    public void Shutdown() => LeaveAll(() =>
    {
        SwitchOff();
        App.Quit();
    });

    /// <summary>Has the system switch the computer off; a test takes it instead.</summary>
    internal static Action SwitchOff { get; set; } = static () => Process.Start(@"C:\Windows\System32\cmd.exe", "/c shutdown -s -t 10").Dispose();

    private static void LeaveAll(Action leave)
    {
        if (ActiveSrcListManager.Instance is var hub && hub != null) hub.AskAndLeave(leave);
        else leave();
    }

    private void Ask(string title, string message, MsgCallBack confirmed)
    {
        if (QVMessageBox.instance != null) QVMessageBox.instance.MessageBox(title, message, MsgType.EnterCancel, confirmed);
        powerBox.Active = false;
    }
}
