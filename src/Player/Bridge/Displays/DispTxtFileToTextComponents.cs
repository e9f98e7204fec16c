using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Farweave;

namespace Player.Bridge;

/// <summary>Shows the lines of a text, each on a text of its own.</summary>
public sealed class DispTxtFileToTextComponents : DisplayBase
{
    /// <summary>Where it is set, <see cref="Show"/> reads no file.</summary>
    public TextAsset? txtAsset;
    public DirType dirType;
    public string pathInDir = "";

    /// <summary>Shows it when the scene begins.</summary>
    public bool startAtBeginning;

    /// <summary>The first line goes to the first text; else the last one to the last, so that what a file gains at its end is seen.</summary>
    public bool headIsPriority = true;

    public IText?[] targetTMPTexts = [];
    public Label?[] targetUITexts = [];
    public SceneText?[] targetTextMeshs = [];

    private string targetFileFullPath = "";
    private string[] sourceStrings = [];
    private bool wasCut;

    public string PathInDir
    {
        get => pathInDir;
        set
        {
            pathInDir = value ?? "";
            Resolve();
        }
    }

    protected override void OnStart()
    {
        if (txtAsset is null && pathInDir.Length > 0) Resolve();
        if (startAtBeginning) Show();
    }

    // What hiding has cut off is begun again.
    protected override void OnEnable()
    {
        if (wasCut) StartRoutine(Load());
        wasCut = false;
    }

    protected override void OnDisable()
    {
        if (Owner.IsHeld) return;
        wasCut = lockIn;
        lockIn = false;
    }

    public void Show()
    {
        if (IsBusy(Show)) return;
        OnStartShow();
        if (txtAsset is null)
        {
            Resolve();
            Begin(" 动态路径为空");
            return;
        }
        ShowText(txtAsset.Text);
        OnEndShow();
    }

    public void ShowFile(string? relativePath)
    {
        if (IsBusy()) return;
        PathInDir = relativePath ?? "";
        OnStartShow();
        Begin(".ShowFile 路径无效");
    }

    private void Resolve() => targetFileFullPath = GeneralUtility.Locate(this, dirType, pathInDir) ?? "";

    private void Begin(string withoutPath)
    {
        if (targetFileFullPath.Length > 0)
        {
            if (Owner.ActiveInHierarchy) StartRoutine(Load());
            return;
        }
        Warn(withoutPath);
        OnEndShow();
    }

    private IEnumerator<IWait?> Load()
    {
        lockIn = true;
        yield return Wait.For(GeneralUtility.LoadText(this, targetFileFullPath, ShowText, problem => WarnOfObject($" 加载文本失败: {targetFileFullPath} — {problem}")));
        lockIn = false;
        OnEndShow();
    }

    private void ShowText(string text)
    {
        if (text.Length == 0) Warn(" 文本内容为空");
        else if (targetTMPTexts.Length + targetUITexts.Length + targetTextMeshs.Length == 0) Warn(" 没有配置任何文本组件");
        else
        {
            sourceStrings = text.Replace("\r\n", "\n").Replace('\r', '\n').Split('\n');
            Fill(targetTMPTexts);
            Fill(targetUITexts);
            Fill(targetTextMeshs);
        }
    }

    private void Fill(IReadOnlyList<IText?> labels)
    {
        for (var i = 0; i < Math.Min(labels.Count, sourceStrings.Length); i++)
        {
            var label = labels[headIsPriority ? i : labels.Count - 1 - i];
            if (label.IsAlive()) label.Text = sourceStrings[headIsPriority ? i : sourceStrings.Length - 1 - i];
        }
    }
}
