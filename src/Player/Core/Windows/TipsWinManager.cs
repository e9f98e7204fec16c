using System.Numerics;
using Engine.Base;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>The tip line: says something and goes away by itself, or waits with growing dots until it is called off.</summary>
[OneInProgram]
public sealed class TipsWinManager : QVStaticWindow
{
    private const int LongestTip = 64;

    private const string AllDots = "·····";

    /// <summary>What the widest tip leaves for its text.</summary>
    private const float WidestText = 640;

    private static readonly (string Glyph, string Color)[] Signs = [("info", "accent"), ("success", "ok"), ("warning", "warn"), ("error", "err")];

    public static TipsWinManager? Instance => World.Latest<TipsWinManager>();

    public string tipsString = "";
    public float showTime = 2;
    public Label? tipsText;
    public float interval = 1;
    public double preTime;
    public double intervalTime;
    public bool dyEllipsis;

    private Icon? sign;
    private readonly List<Rect> wide = [];
    private Vector2 usualPlace;
    private bool placed;
    private double toldAt;
    private TipsKind kind;

    protected override void OnWake()
    {
        base.OnWake();
        tipsText = Owner.GetBelow<Label>(inactiveToo: true);
        sign = Owner.GetBelow<Icon>(inactiveToo: true);
        if (Owner.Get<Rect>() is { } rect) usualPlace = rect.Offset;
        Owner.Get<Window>()!.onClosed.Add(Write);
    }

    /// <summary>Shows a tip, for as long as it takes to read unless told otherwise, if the scene has a window for it.</summary>
    public static void Tell(string text, TipsKind kind = TipsKind.Info, float seconds = 0)
    {
        if (Instance != null) Instance.ShowTips(text, seconds, kind);
    }

    /// <summary>The same for a text that means something else when it is cut.</summary>
    public static void TellWhole(string text)
    {
        if (Instance == null || text.Length == 0) return;
        Instance.tipsString = Wording.Of(text);
        Instance.Show(ReadingTime(Instance.tipsString));
    }

    /// <summary>The resource of which it speaks is left. What was told just now speaks of the leaving itself.</summary>
    public static void EndEarlier()
    {
        if (Instance is var tips && tips != null && tips.isOpen && !tips.dyEllipsis && !tips.IsNew) tips.CloseWindow(false);
    }

    /// <summary>What was told just now, and nobody can have read yet; mostly nothing.</summary>
    public static (string Text, TipsKind Kind) Unread => Instance is var tips && tips != null && tips.isOpen && !tips.dyEllipsis && tips.IsNew ? (tips.tipsString, tips.kind) : default;

    private bool IsNew => Time.Now - toldAt <= 0.5f;

    /// <summary>Names a window at the right that can reach into the middle: tips keep to the scene beside it while it is open.</summary>
    public static void KeepClearOf(Rect window)
    {
        if (Instance == null) return;
        Instance.wide.RemoveAll(known => known == null || known == window);
        Instance.wide.Add(window);
    }

    /// <summary>Shows a tip for some seconds; 0 gives it the time that reading it takes.</summary>
    public void ShowTips(string str, float duarationTime = 0, TipsKind kind = TipsKind.Info)
    {
        if (string.IsNullOrEmpty(str)) return;
        // Another language needs more letters.
        tipsString = Wording.Of(str) is var worded && worded != str || str.Length <= LongestTip ? worded : str[..LongestTip];
        Show(duarationTime < 0.001f ? ReadingTime(tipsString) : duarationTime, kind);
    }

    /// <summary>Shows a tip at a place of its own.</summary>
    public void ShowTips(string str, Vector3 pos)
    {
        tipsString = str;
        Show(ReadingTime(str));
        placed = true;
        if (Owner.Get<Rect>() is { } rect) rect.Offset = new(pos.X, pos.Y);
    }

    /// <summary>Adds a line to the tip that is up.</summary>
    public void AddTips(string str)
    {
        tipsString = $"{tipsString}\n{str = Wording.Of(str)}";
        Show(ReadingTime(str));
    }

    /// <summary>Shows a tip that stays, gaining dots, until <see cref="CancelDyEllipsisTips"/>.</summary>
    public void ShowDyEllipsisTipsNeedCancel(string str)
    {
        tipsString = str;
        dyEllipsis = true;
        preTime = intervalTime = Time.Now;
        Show(showTime);
    }

    /// <summary>The text goes when the tip has faded out, or an empty one would be seen.</summary>
    public void CancelDyEllipsisTips()
    {
        dyEllipsis = false;
        tipsString = "";
        CloseWindow(false);
    }

    protected override void OnUpdate()
    {
        if (!isOpen) return;
        if (!placed) Place();
        if (!dyEllipsis)
        {
            if (showTime <= 0) CloseWindow(false);
            else showTime -= Time.Delta;
        }
        else if (Time.Now - preTime > 6 * interval)
        {
            tipsString = tipsString.Trim('·');
            preTime = intervalTime = Time.Now;
            Write();
        }
        else if (Time.Now - intervalTime > interval)
        {
            tipsString += "·";
            intervalTime = Time.Now;
            Write();
        }
    }

    private static float ReadingTime(string text) => text.Length / 10f + 2;

    private void Show(float seconds, TipsKind kind = TipsKind.Info)
    {
        (showTime, toldAt, this.kind) = (seconds, Time.Now, kind);
        placed = false;
        if (sign != null) (sign.Glyph, sign.Color) = (Signs[(int)kind].Glyph, Theme.ColorOf(Signs[(int)kind].Color));
        KeepRoomForDots();
        Write();
        OpenWindow(false);
        // What lies under it can still be pressed.
        myCanvasGroup!.BlocksPointers = false;
    }

    /// <summary>How far an element in the middle must move to stand beside the wide window, on the side with more room; 0 if it is clear of it.</summary>
    public static float ShiftBesideWindow(Rect element)
    {
        if (Instance == null || element.Above == null) return 0;
        // The one that reaches in furthest.
        var wide = Instance.wide.FindAll(window => window != null && window.Above != null && window.Owner.GetAbove<Window>() is { IsOpen: true }).MinBy(window => window.WorldCorners.LowerLeft.X);
        if (wide == null || wide.Above == null) return 0;
        var (low, _, high, _) = wide.WorldCorners;
        var left = wide.Above.Owner.PointToLocal(low).X - wide.Above.LocalMin.X;
        var right = wide.Above.LocalMax.X - wide.Above.Owner.PointToLocal(high).X;
        var (whole, own) = (element.Above.Size.X, element.Size.X);
        if (Math.Max(left, right) >= (whole + own) / 2) return 0;
        var most = Math.Max(0, (whole - own) / 2);
        return Math.Clamp(left >= right ? (left - whole) / 2 : (whole - right) / 2, -most, most);
    }

    private void Place()
    {
        if (Owner.Get<Rect>() is not { } rect) return;
        // A question in the middle is read first.
        var shift = MsgWinManager.Instance is var question && question != null && question.isOpen ? 0 : ShiftBesideWindow(rect);
        rect.Offset = shift != 0 ? new(shift, (rect.Size.Y - rect.Above!.Size.Y) / 2) : usualPlace;
    }

    /// <summary>Each dot would push the text aside.</summary>
    private void KeepRoomForDots()
    {
        if (tipsText == null || tipsText.Owner.Get<Rect>() is not { } rect) return;
        tipsText.Text = tipsString + AllDots;
        rect.MinWidth = dyEllipsis ? MathF.Min(tipsText.PreferredWidth, WidestText) : 0;
    }

    private void Write()
    {
        if (tipsText != null) tipsText.Text = tipsString;
    }
}

/// <summary>What a tip's sign says of it.</summary>
public enum TipsKind { Info, Success, Warning, Error }
