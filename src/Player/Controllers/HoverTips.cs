using System.Numerics;
using Engine.Base;
using Engine.Input;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Two small panels: one beside the pointer that names what is under it, one for short messages of the rig.</summary>
[OneInProgram]
public sealed class HoverTips : Component
{
    // From the pointer's tip to the panel, in units of the interface: far enough that the arrow covers nothing.
    private static readonly Vector2 FromPointer = new(16, 14);

    public static HoverTips? Instance => World.Latest<HoverTips>();

    /// <summary>The first and the second child if not set; their texts are the first ones below them.</summary>
    public Rect? tipsRectTran, infosRectTran;
    public Label? tipsText, infosText;

    /// <summary>How many seconds a panel stays.</summary>
    public float intervalTime = 4;

    private double showInfoTime;
    private double showTipsTime;

    protected override void OnWake()
    {
        if (tipsRectTran == null && Owner.ChildCount > 0) tipsRectTran = Owner.Child(0).Get<Rect>();
        if (infosRectTran == null && Owner.ChildCount > 1) infosRectTran = Owner.Child(1).Get<Rect>();
        if (tipsText == null && tipsRectTran != null) tipsText = tipsRectTran.Owner.GetBelow<Label>(inactiveToo: true);
        if (infosText == null && infosRectTran != null) infosText = infosRectTran.Owner.GetBelow<Label>(inactiveToo: true);
        Show(tipsRectTran, tipsText, "");
        Show(infosRectTran, infosText, "");
    }

    protected override void OnUpdate()
    {
        if (tipsRectTran != null && tipsRectTran.Owner.Active)
        {
            if (Time.Now > showTipsTime + intervalTime) HideTips();
            else FollowPointer(tipsRectTran);
        }
        if (infosRectTran != null && infosRectTran.Owner.Active && Time.Now > showInfoTime + intervalTime) HideInfo();
    }

    /// <summary>Names something beside the pointer. The panel hides by itself after a while in any case.</summary>
    public void ShowTips(string showName, bool delayHide)
    {
        showTipsTime = Time.Now;
        Show(tipsRectTran, tipsText, showName);
        if (tipsRectTran == null) return;
        // As large as the new name, or a long one would stick out of the edge for a moment.
        Layouts.Rebuild(tipsRectTran);
        FollowPointer(tipsRectTran);
    }

    /// <summary>For every frame in which something is to stand beside the pointer.</summary>
    public void KeepTips(string text)
    {
        showTipsTime = Time.Now;
        if (tipsRectTran == null || !tipsRectTran.Owner.Active || tipsText == null || tipsText.Text != text) ShowTips(text, false);
    }

    public void HideTips() => Show(tipsRectTran, tipsText, "");

    /// <summary>Shows a message, with <paramref name="delayHide"/> for its full time from now on.</summary>
    public void ShowInfo(string showName, bool delayHide)
    {
        if (infosText == null) return;
        if (delayHide) showInfoTime = Time.Now;
        Show(infosRectTran, infosText, showName);
    }

    public void HideInfo() => Show(infosRectTran, infosText, "");

    private static void Show(Rect? panel, Label? label, string text)
    {
        if (label != null && text.Length > 0) label.Text = text;
        if (panel != null) panel.Owner.Active = text.Length > 0;
    }

    private void FollowPointer(Rect panel)
    {
        if (CtrllerManager.TryGetRig(out var rig) && !rig.Device.NamesFollowMouse) return;
        var scale = MathF.Max(Owner.WorldScale.X, 1e-6f);
        var room = Screen.Size / scale - panel.Size;
        panel.Offset = Vector2.Clamp(Mouse.Position / scale + FromPointer, default, Vector2.Max(default, room));
    }
}
