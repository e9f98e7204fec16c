using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.Shell;

/// <summary>Pages through the pictures that explain the program.</summary>
[OneInProgram]
public sealed class HelpWin : Component
{
    private const float SlideTime = 0.5f;

    public static HelpWin? Instance => World.Latest<HelpWin>();

    public SceneObject pagePrefab = null!, togglePrefab = null!;

    /// <summary>The strip that holds the pages side by side.</summary>
    [Part] public Rect pagesParent = null!;
    [Part] public SceneObject togglesParent = null!;
    [Part] public Button preBtn = null!, nextBtn = null!;

    /// <summary>Stands in the pages' place until they have come.</summary>
    [Part] public SceneObject loadingImage = null!;

    /// <summary>Says so if the school has no pages.</summary>
    [Part] public SceneObject nothing = null!;

    [NotAuthored] public bool waitToInitialized = true;
    [NotAuthored] public int curNum, willNum = -1;

    /// <summary>The same by its name, if it was asked for by that.</summary>
    private string? willId;

    private readonly List<Toggle> toggles = [];

    private static List<HelpPageData> Pages => Installation.Current.HelpPages;

    private float winWidth => pagesParent.Above!.Size.X;

    /// <summary>Opens a page, now or as soon as the pictures are there.</summary>
    public void OpenPage(int index)
    {
        loadingImage.Active = waitToInitialized;
        if (waitToInitialized) (willNum, willId) = (index, null);
        else if (index < 0 || index >= toggles.Count)
        {
            Log.Info("不存在该编号的帮助信息");
            // Without any pages the window says so.
            if (toggles.Count > 0) return;
        }
        else
        {
            curNum = index;
            Tween.Offset(pagesParent, new(-winWidth * index, 0), SlideTime);
            for (var i = 0; i < toggles.Count; i++) toggles[i].SetIsOnWithoutNotify(i == index);
            (preBtn.Interactable, nextBtn.Interactable) = (index > 0, index < toggles.Count - 1);
        }
        Owner.Get<Window>()!.Open();
    }

    public void OpenPage(string id)
    {
        if (Pages.FindIndex(page => page.id == id) is not (>= 0 and var index)) return;
        OpenPage(index);
        if (waitToInitialized) willId = id;
    }

    public void SwitchPageDelta(int delta) => OpenPage(Math.Clamp(curNum + delta, 0, Math.Max(0, toggles.Count - 1)));

    public void PrePage() => SwitchPageDelta(-1);

    public void NextPage() => SwitchPageDelta(1);

    public void ClosePage() => Owner.Get<Window>()!.Close();

    internal static void TellMissing() => TipsWinManager.Tell("这一页帮助没能加载", TipsKind.Warning);

    protected override void OnUpdate()
    {
        if (!waitToInitialized || !Installation.Current.Start.HelpPagesLoaded) return;
        waitToInitialized = false;
        loadingImage.Active = false;
        nothing.Active = Pages.Count == 0;
        foreach (var (number, page) in Pages.Index())
        {
            var shown = pagePrefab.Copy(pagesParent.Owner)!;
            shown.Get<Image>()!.Sprite = page.pageSprite;
            (shown.Get<Rect>()!.AnchorMin, shown.Get<Rect>()!.AnchorMax) = (new(number, 0), new(number + 1, 1));
            var toggle = togglePrefab.Copy(togglesParent)!.Get<Toggle>()!;
            toggle.Owner.GetBelow<Label>()!.Text = page.name;
            toggle.SetIsOnWithoutNotify(number == 0);
            toggle.onValueChanged.Add(on =>
            {
                if (on) OpenPage(number);
            });
            toggles.Add(toggle);
        }
        (preBtn.Interactable, nextBtn.Interactable) = (false, toggles.Count > 1);
        // A page whose picture did not come has left its number to the next one.
        if (willId is not null) willNum = Pages.FindIndex(page => page.id == willId);
        if (willNum >= 0) OpenPage(willNum);
        else if (willId is not null)
        {
            TellMissing();
            ClosePage();
        }
    }
}
