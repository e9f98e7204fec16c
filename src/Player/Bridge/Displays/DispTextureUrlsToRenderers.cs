using Engine.Files;
using Engine.Rendering;
using Engine.Scenes;
using Farweave;

namespace Player.Bridge;

/// <summary>Shows pictures by their addresses. New ones come in at the front, and the others move on.</summary>
public sealed class DispTextureUrlsToRenderers : DispTexturesToRenderers
{
    /// <summary>The places in order; without any, all on its object and below.</summary>
    public Renderer?[] targetRenderers = [];

    /// <summary>The addresses that are shown, one for each place. Relative ones lie in the program's data.</summary>
    public List<string> targetTexturePaths = [];

    /// <summary>Off, new pictures take the place of all.</summary>
    public bool newTextureWillAdd = true;

    // Of each address whether its picture has still to come, also after the object was hidden meanwhile.
    private readonly List<bool> missing = [];
    private bool isReady;

    protected override void OnStart()
    {
        GetReady();
        if (!lockIn && targetTexturePaths.Count > 0) Begin(Load(), tellEnd: false);
    }

    public void Show(string? pathsString)
    {
        GetReady();
        if (IsBusy()) return;
        OnStartShow();
        var paths = (pathsString ?? "").Split(['|', '\n', '\r'], StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);
        if (Slots.Length == 0 || paths.Length == 0)
        {
            Warn(Slots.Length == 0 ? " 没有可用的 targetRenderers" : ".Show 未解析出任何路径");
            OnEndShow();
            return;
        }
        if (paths.Length > Slots.Length) paths = paths[..Slots.Length];
        if (newTextureWillAdd)
        {
            for (var i = Slots.Length - 1; i >= paths.Length; i--) Put(i, ShownIn(i - paths.Length) ?? Placeholder());
        }
        else
        {
            targetTexturePaths.Clear();
            missing.Clear();
            for (var i = paths.Length; i < Slots.Length; i++) Put(i, Placeholder());
        }
        targetTexturePaths.InsertRange(0, paths);
        missing.InsertRange(0, paths.Select(static _ => true));
        Cut();
        Begin(Load());
    }

    /// <summary>Reads all pictures again.</summary>
    public override void Reset()
    {
        if (Slots.Length == 0) return;
        if (lockIn) Warn(" 正在加载中，无法 Reset");
        else if (targetTexturePaths.Count == 0)
        {
            for (var i = 0; i < Slots.Length; i++) Put(i, Placeholder());
        }
        else
        {
            AskForAll();
            Begin(Load(), tellEnd: false);
        }
    }

    /// <summary>A value may come before the scene has begun.</summary>
    private void GetReady()
    {
        if (isReady) return;
        isReady = true;
        if (HasSlots(targetRenderers, "targetRenderers")) AskForAll();
    }

    private void AskForAll()
    {
        missing.Clear();
        missing.AddRange(targetTexturePaths.Select(static _ => true));
        Cut();
    }

    private void Cut()
    {
        if (targetTexturePaths.Count <= Slots.Length) return;
        targetTexturePaths.RemoveRange(Slots.Length, targetTexturePaths.Count - Slots.Length);
        missing.RemoveRange(Slots.Length, missing.Count - Slots.Length);
    }

    private protected override IEnumerator<IWait?> Load()
    {
        for (var i = 0; i < targetTexturePaths.Count; i++)
        {
            if (!missing[i]) continue;
            var (slot, path) = (i, targetTexturePaths[i]);
            var file = Address.Resolve(Folders.Resources, path);
            if (Reach.MayTouch(this, file)) yield return Wait.For(GeneralUtility.LoadImage(this, file, texture =>
            {
                Own(texture);
                Put(slot, texture);
            }, problem => WarnOfObject($" 加载图片失败: {path} — {problem}")));
            missing[i] = false;
        }
    }
}
