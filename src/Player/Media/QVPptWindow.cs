using Engine.Base;
using Engine.Input;
using Engine.Interface;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;

namespace Player.Media;

/// <summary>Shows a slide deck page by page, and remembers where each deck was left. Here: turning the pages.</summary>
public sealed partial class QVPptWindow : QVWindow, IScrollHandler, IDragHandler, IKeyReader
{
    private readonly Dictionary<string, int> dicFromUrlToPageNum = [];
    private PageRange range = PageRange.All;
    private Routine? turning;

    [Part] public Image mainImg = null!;
    [Part] public WaitingSign waiting = null!;
    [Part] public PageStrip previewPanel = null!;
    [Part] public Button lastPageBtn = null!, nextPageBtn = null!;
    [Part("TitleBar/Chip")] public SceneObject count = null!;

    public int currentIndex { get; private set; }

    /// <summary>The page whose picture is there; the one that is wanted may still be on its way.</summary>
    private int seen;

    public override WindowType winType => WindowType.PptWindow;

    private int PageCount => deck?.Pages.Length ?? 0;

    /// <param name="para">The pages to show, such as "3-5", or "3" for all from there on.</param>
    public override void setContent(string url, string para)
    {
        range = PageRange.Parse(para);
        setContent(url);
    }

    public void switchPpt(int index)
    {
        if (PageCount == 0)
        {
            TellNoPage();
            return;
        }
        currentIndex = range.Limit(index, PageCount);
        (lastPageBtn.Interactable, nextPageBtn.Interactable) = (range.HasLast(currentIndex), range.HasNext(currentIndex, PageCount));
        previewPanel.Current = currentIndex;
        count.GetBelow<Label>(inactiveToo: true)!.Text = $"{currentIndex + 1} / {PageCount}";
        updateStepNumAction?.Invoke(range.NumberOf(currentIndex));
        RecordPPTViewingNum(address, currentIndex);
        // Whoever leafs quickly waits only for the page where he stops.
        StopRoutine(turning);
        turning = StartRoutine(ShowPage(currentIndex));
    }

    /// <param name="step">1 turns back, -1 turns on, as the wheel does.</param>
    public void switchPageBtnListener(int step)
    {
        if (!isLoading && step is 1 or -1) switchPpt(currentIndex - step);
    }

    public void LastPage() => switchPageBtnListener(1);

    public void NextPage() => switchPageBtnListener(-1);

    public void RecordPPTViewingNum(string url, int viewingNum) => dicFromUrlToPageNum[url] = viewingNum;

    public void showHidePreview() => previewPanel.Shown = !previewPanel.Shown;

    /// <summary>A touch pad turns a notch in many parts.</summary>
    private float turned;

    public void OnScroll(PointerEvent pointer)
    {
        if (!isActiveWindow) return;
        // Whoever turns back begins anew.
        turned = pointer.Scroll.Y * turned < 0 ? pointer.Scroll.Y : turned + pointer.Scroll.Y;
        if ((int)turned is not 0 and var notches)
        {
            turned -= notches;
            switchPageBtnListener(notches);
        }
    }

    public void OnDragBegin(PointerEvent pointer) { }

    public void OnDrag(PointerEvent pointer) { }

    /// <summary>Before a wall that is touched there is no key that turns back: a page that fills the screen is pushed to the right.</summary>
    public void OnDragEnd(PointerEvent pointer)
    {
        var way = pointer.Position - pointer.PressPosition;
        if (isFull && MathF.Abs(way.X) > MathF.Max(MathF.Abs(way.Y), Screen.Height / 20f)) switchPageBtnListener(MathF.Sign(way.X));
    }

    /// <summary>
    /// At its ends the deck leaves the key to whoever opened it, and so it does while Control is held. Arrows belong to the
    /// scene, but not while the slides hide it.
    /// </summary>
    public bool UseKey(Key key)
    {
        if (isLoading || PageCount == 0 || Keyboard.Ctrl) return false;
        var isArrow = isFull && key is Key.Left or Key.Right or Key.Up or Key.Down;
        if ((key == Key.PageUp || isArrow && key is Key.Left or Key.Up) && range.HasLast(currentIndex)) LastPage();
        else if ((key == Key.PageDown || isArrow && key is Key.Right or Key.Down) && range.HasNext(currentIndex, PageCount)) NextPage();
        else return isArrow;
        return true;
    }

    public override void closeSelf()
    {
        base.closeSelf();
        Projection.Current.Close(this);
    }

    protected override void OnWake()
    {
        base.OnWake();
        mainImg.Enabled = false;
        waiting.While(() => !mainImg.Enabled && (isLoading || turning is { IsDone: false }));
    }

    private static void TellNoPage() => TipsWinManager.Tell("currentIndex超过了PPT页面页数。");

    private IEnumerator<IWait?> ShowPage(int index)
    {
        var decoding = deck!.Decode(index);
        yield return Wait.For(decoding);
        if (decoding is { IsCompletedSuccessfully: true, Result: { } picture }) Show(new(picture), index);
        else TellNoPage();
    }

    /// <summary>Only the page that is seen is kept.</summary>
    private void Show(Texture? page, int index = -1)
    {
        var before = mainImg.Texture;
        (mainImg.Texture, mainImg.Enabled) = (page, page is not null);
        if (page is null) Projection.Current.Close(this);
        else if (before is not null && index != seen) Projection.Current.Turn(this, seen, index);
        seen = index;
        before?.Dispose();
    }
}
