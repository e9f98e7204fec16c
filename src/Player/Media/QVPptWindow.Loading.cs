using Engine.Base;
using Engine.Files;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;

namespace Player.Media;

// From the address of a deck to its pages, and the small pictures of those that come into view.
public sealed partial class QVPptWindow
{
    private const int ThumbnailWidth = 160;

    private readonly Dictionary<int, Texture?> thumbnails = [];
    private readonly Stack<int> wanted = new();
    private DeckFolder? deck;
    private Routine? loading, shrinking;
    private bool isLoading;

    /// <summary>The deck that is shown or on its way.</summary>
    private string address = "";

    public override void setContent(string url)
    {
        var asked = MediaFile.RegularMediaPath(url);
        if (asked != address)
        {
            Clear();
            address = asked;
            setWindowTitle(Address.NameWithoutEnding(url));
            loading = StartRoutine(Load(url));
        }
        else if (!isLoading)
        {
            // Somebody else may have opened it this time.
            updateStepCountAction?.Invoke(range.CountOf(PageCount));
            switchPpt(range.Start >= 0 && !range.Has(currentIndex) ? range.Start : currentIndex);
        }
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        // Its routines have ended; the next opening begins anew.
        if (isLoading && this != null) Clear();
    }

    /// <summary>What shows the pages is gone already.</summary>
    protected override void OnDestroy()
    {
        Release();
        mainImg.Texture?.Dispose();
    }

    protected override void OnQuit() => deck?.Remove().Wait(TimeSpan.FromSeconds(2));

    private void Clear()
    {
        StopRoutine(loading);
        StopRoutine(turning);
        StopRoutine(shrinking);
        Release();
        (deck, address, isLoading, shrinking) = (null, "", false, null);
        Show(null);
        count.Active = false;
        wanted.Clear();
        previewPanel.Show([], switchPpt, _ => null);
    }

    private void Release()
    {
        if (deck is not null) _ = deck.Remove();
        foreach (var small in thumbnails.Values) small?.Dispose();
        thumbnails.Clear();
    }

    private IEnumerator<IWait?> Load(string url)
    {
        isLoading = true;
        defaultMaxWindow = !url.Contains(".pics");
        previewPanel.Shown = !defaultMaxWindow;
        Exception? problem = null;
        foreach (var renew in (bool[])[false, true])
        {
            using var load = MediaFile.GetMediaFromCache(this, url, renew);
            yield return load;
            if (load.Take() is not { } file)
            {
                TipsWinManager.Tell($"“{titleText.Text}”打不开：{load.Reason}", TipsKind.Error);
                isLoading = false;
                address = "";
                closeSelfWithCallBack();
                yield break;
            }
            if (deck is not null) yield return Wait.For(deck.Remove());
            (deck, var unpacking) = DeckFolder.Unpack(file, url);
            yield return Wait.For(unpacking);
            // A copy of what another program handed out.
            if (Address.IsContent(address)) Disk.Delete(file);
            problem = unpacking.Exception?.GetBaseException();
            // A power cut can damage what was kept: the server still has it whole.
            if (problem is not InvalidDataException || !MediaFile.CanRenew(url)) break;
        }
        isLoading = false;
        if (problem is not null)
        {
            Log.Info("解压出错：" + problem.Message);
            TipsWinManager.Tell(problem is InvalidDataException ? "文件可能已经损坏未能正常解压" : $"“{titleText.Text}”打不开：{Reason.Of(problem)}", TipsKind.Error);
            // The next opening tries it again.
            address = "";
            if (problem is not InvalidDataException)
            {
                // The first pages would pass for all, as where the disk is full.
                closeSelfWithCallBack();
                yield break;
            }
        }
        Log.Info("幻灯片页数 : " + PageCount);
        ShowDeck();
    }

    private void ShowDeck()
    {
        count.Active = PageCount > 0;
        updateStepCountAction?.Invoke(range.CountOf(PageCount));
        previewPanel.Show([.. Enumerable.Range(0, PageCount)], switchPpt, Thumbnail);
        if (PageCount > 0 || address.Length > 0) switchPpt(range.Start >= 0 ? range.Start : dicFromUrlToPageNum.GetValueOrDefault(address));
    }

    /// <summary>The small picture of a page; if there is none yet, it is made.</summary>
    private Texture? Thumbnail(int page)
    {
        if (thumbnails.TryGetValue(page, out var small)) return small;
        wanted.Push(page);
        if (shrinking is null or { IsDone: true }) shrinking = StartRoutine(Shrink());
        return null;
    }

    /// <summary>One after the other, those first that came into view last.</summary>
    private IEnumerator<IWait?> Shrink()
    {
        while (wanted.TryPop(out var page))
        {
            if (thumbnails.ContainsKey(page)) continue;
            var decoding = deck!.Decode(page, ThumbnailWidth);
            yield return Wait.For(decoding);
            thumbnails[page] = decoding is { IsCompletedSuccessfully: true, Result: { } picture } ? new(picture) : null;
            previewPanel.Refresh();
        }
    }
}
