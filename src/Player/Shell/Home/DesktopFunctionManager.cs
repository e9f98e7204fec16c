using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Input;
using Engine.Interface;
using Engine.Net;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.CourseModel;
using Player.Courses;
using Player.Hub;

namespace Player.Shell;

/// <summary>The windows that the bar of the home screen opens, one at a time.</summary>
public enum DesktopFunctionType { None, SearchRsltListWin, HelpingWin, SettingWin }

/// <summary>
/// The bar over the home screen: three tabs, the search for whatever the program knows, files of this machine, and the
/// windows for help and settings.
/// </summary>
[OneInProgram]
public sealed class DesktopFunctionManager : Component, IKeyReader
{
    public enum SourceIndexType { Mine, Course, Desktop }

    private const string CodePrefix = "vlvropensrc|";

    /// <summary>So many hits are seen at once; one scrolls to the others.</summary>
    private const int MostHits = 12;

    public static DesktopFunctionManager? instance => World.Latest<DesktopFunctionManager>();

    /// <summary>The pages, and the tabs that bring them.</summary>
    [Part("MinePage")] public Group mineCanvasGrp = null!;
    [Part("CoursePage")] public Group courseCanvasGrp = null!;
    [Part("Pages")] public Group desktopCanvasGrp = null!;
    [Part("Tabs/Mine")] public Toggle mineToggle = null!;
    [Part("Tabs/Course")] public Toggle courseToggle = null!;
    [Part("Tabs/Desktop")] public Toggle desktopToggle = null!;

    [Part("FunctionBar/Search")] public InputField searchInputField = null!;
    [Part("SystemWindows/SearchRsltListWin")] public Window showOrHideBehaviorAtWinOfSrchRlst = null!;
    [Part("SystemWindows/HelpingWin")] public Window showOrHideBehaviorAtHelpingWin = null!;
    [Part("SystemWindows/SettingWin")] public Window showOrHideBehaviorAtSettingWin = null!;

    /// <summary>The hits, and what stands there in their place.</summary>
    [Part("SearchRsltListWin/List/Viewport/Content")] public ListView parentOfContent = null!;
    [Part("SearchRsltListWin/NoResult")] public SceneObject noResultGO = null!;
    [Part("NoResult/Text")] public Label noResultText = null!;

    /// <summary>Seconds without a keystroke after which the search begins.</summary>
    public float delayTime = 0.5f;

    [NotAuthored] public string curKey = "";

    public DesktopFunctionType curDesktopFunctionType { get; private set; }
    public SourceIndexType curSourceIndexType { get; private set; } = SourceIndexType.Desktop;

    private readonly List<Window> windows = [];
    private double lastUpdateTime;
    private bool waitingForSearch, isCovered, wasTyping;
    private Routine? curSearchCoroutine;

    /// <summary>Shows one of the windows over the darkened pages, or only the pages.</summary>
    public void UpdateShowOrHideBehaviour(DesktopFunctionType type)
    {
        curDesktopFunctionType = type;
        var shown = type switch
        {
            DesktopFunctionType.SearchRsltListWin => showOrHideBehaviorAtWinOfSrchRlst,
            DesktopFunctionType.HelpingWin => showOrHideBehaviorAtHelpingWin,
            DesktopFunctionType.SettingWin => showOrHideBehaviorAtSettingWin,
            _ => null,
        };
        foreach (var window in windows)
            if (window != shown) window.Close(atOnce: true);
        if (shown != null) shown.Open();
        // Its camera would go on, and a code that comes before it later open something over the lesson.
        if (QRCodeScanning.Instance is var scanner && scanner != null) scanner.Stop();
        DarkenPages();
        ShowOnlyHelp(type == DesktopFunctionType.HelpingWin && CtrllerManager.instance is var manager && manager != null && !manager.Device.IsFlat);
    }

    public void ChangeSourceIndexType(int typeNum)
    {
        Log.Info("切换系统主选项卡到：" + typeNum);
        var type = typeNum is 0 or 2 ? (SourceIndexType)typeNum : SourceIndexType.Course;
        if (type == curSourceIndexType) return;
        curSourceIndexType = type;
        foreach (var (kind, tab, page) in Tabs)
        {
            tab.SetIsOnWithoutNotify(kind == type);
            SetCanvasActive(page, kind == type);
        }
    }

    public void HideCurDesktopWindows() => UpdateShowOrHideBehaviour(DesktopFunctionType.None);

    public void ShowHelp()
    {
        UpdateShowOrHideBehaviour(DesktopFunctionType.HelpingWin);
        var help = showOrHideBehaviorAtHelpingWin.Owner.Get<HelpWin>()!;
        help.OpenPage(help.curNum);
    }

    public void ShowSettings() => UpdateShowOrHideBehaviour(DesktopFunctionType.SettingWin);

    /// <summary>Lists the scenes that can stand around the learner.</summary>
    public void ShowScenes() => Owner.GetBelow<ScenesManagerUI>()!.OpenWindow();

    /// <summary>Asks for a file of this machine that gets a shortcut.</summary>
    public void ShowFileSelector()
    {
        UpdateShowOrHideBehaviour(DesktopFunctionType.None);
        Owner.GetBelow<FileSelector>()!.Show();
    }

    /// <summary>Searches when the learner has stopped typing; without a text the hits go away.</summary>
    public void SearchByText(InputField field)
    {
        if (field.Text.Trim() == curKey) return;
        (curKey, lastUpdateTime) = (field.Text.Trim(), Time.Now);
        waitingForSearch = curKey.Length > 0;
        if (waitingForSearch) return;
        StopRoutine(curSearchCoroutine);
        if (SrcDictionary.instance is var dictionary && dictionary != null) dictionary.ClearResultList();
        ShowHits([]);
        UpdateShowOrHideBehaviour(DesktopFunctionType.None);
    }

    /// <param name="isPinYin">Only by first letters, for hands that can hardly type.</param>
    public void SearchByCurKey(bool isPinYin)
    {
        waitingForSearch = false;
        UpdateShowOrHideBehaviour(DesktopFunctionType.SearchRsltListWin);
        var dictionary = SrcDictionary.instance;
        if (dictionary == null || !isPinYin && dictionary.curKeyString == curKey && !dictionary.IsOutdated) return;
        StopRoutine(curSearchCoroutine);
        if (!isPinYin && !dictionary.IsOutdated && dictionary.curKeyString.Length > 0 && curKey.Contains(dictionary.curKeyString, StringComparison.Ordinal))
        {
            Log.Info("从老列表中进行搜索");
            curSearchCoroutine = StartRoutine(dictionary.SearcFromResultListByText(curKey));
        }
        else
        {
            Log.Info(isPinYin ? "按拼音首字母进行搜索" : "从库中进行搜索");
            dictionary.ClearResultList();
            curSearchCoroutine = StartRoutine(isPinYin ? dictionary.SearcFromLibByPinYin(curKey) : dictionary.SearcFromLibByText(curKey));
        }
        ShowHits(dictionary.srchRsltSrcList);
    }

    /// <summary>Opens a hit.</summary>
    public void Open(XmlElement element)
    {
        Log.Info("加载搜索到的资源：" + element.OuterXml);
        var entry = CourseSrcUtility.MakeSrcCell(element, "");
        UpdateShowOrHideBehaviour(DesktopFunctionType.None);
        if (!CourseSrcUtility.IsStackSrc(entry)) CourseSrcUtility.OpenUnstackSrc(entry);
        // A shortcut may say no more than where its lesson is; what a course lists without a number does not count there.
        else if (element.GetAttribute("course").Length == 0) ActiveSrcListManager.Instance!.LoadSrcByXMLNode(element, searchInputField.Owner.Get<Rect>(), null);
        else ActiveSrcListManager.Instance!.OpenSrcCell(entry, searchInputField.Owner.Get<Rect>());
    }

    /// <summary>Opens the resource that a scanned code names; other codes mean nothing here.</summary>
    public void ParseQRCodeString(string code)
    {
        if (!code.StartsWith(CodePrefix, StringComparison.OrdinalIgnoreCase)) return;
        var address = code[CodePrefix.Length..];
        // Anybody can print a code, and these would start a program, or show what a stranger has on his server.
        if (ResourceKind.Of(CourseSrcUtility.ParseType(address)).Type is SrcType.LocalApp or SrcType.EXE) Ask($"二维码要打开本机的程序：\n{Consent.OneLine(address)}");
        else if (WebAddress.IsWeb(address) && !Provenance.IsServer(address)) Ask($"二维码要打开其他服务器上的资源。服务器：\n{Consent.OneLine(Outgoing.PlaceOf(address))}");
        // What the program has heard of keeps its name, and the number under which a run is handed in.
        else if (SrcIndex.Current.Document?.All("root/src").Where(known => known.GetAttribute("url") == address).MaxBy(static known => QVSrcCell.IsMarkedScored(known.GetAttribute("id"))) is { } known) Open(known);
        else CourseSrcUtility.GeneralLoad(address);

        void Ask(string what) => MsgWinManager.Instance!.ShowMsg($"{what}\n\n来自：刚才扫描的二维码", "打开", () => CourseSrcUtility.GeneralLoad(address));
    }

    /// <summary>Opens what a code before the camera, or in a picture, names.</summary>
    public void SearchByQRCode()
    {
        Log.Info("开启QRCOde扫描搜索模式");
        var scanner = QRCodeScanning.Instance;
        if (scanner == null) return;
        // By a double click its camera would go off and on, and that takes its time: it would be in use.
        if (!scanner.IsOpen) UpdateShowOrHideBehaviour(DesktopFunctionType.None);
        scanner.StartScanning(ParseQRCodeString, reason => TipsWinManager.Tell(reason, TipsKind.Warning));
    }

    /// <summary>Lets the learner choose a file of this machine to open.</summary>
    public void BrowserLocalSource()
    {
        UpdateShowOrHideBehaviour(DesktopFunctionType.None);
        Log.Info("选择要加载的文件");
        FileDialog.Ask(new(FileChoice.Open, "选择要加载的文件", "打开") { StartFolder = CourseFileEditor.LastFolder }, path =>
        {
            if (path is not null && this != null) LoadLocalSrc(path);
        });
    }

    public void LoadLocalSrc(string path)
    {
        Log.Info("打开本地资源：" + path);
        if (!ResourceKind.OfAddress(path).IsPackage)
        {
            CourseSrcUtility.GeneralLoad(path);
            return;
        }
        // A course that comes as one file is taken in first. Whoever has opened something else meanwhile finds its icon.
        Desktop.instance!.CreateShortcut(path, Address.NameWithoutEnding(path), "", isImport: true, isSys: false, cell =>
        {
            if (ActiveSrcListManager.Instance!.activeSrcCellList.Count == 0) Desktop.instance.LoadShortcut(cell, cell.Icon!.Get<Rect>()!);
        });
    }

    public static void SetCanvasActive(Group group, bool active)
    {
        if (active != group.Alpha > 0) Fades.Begin(group.Owner, 0.3f);
        group.Alpha = active ? 1 : 0;
        group.Interactable = group.BlocksPointers = active;
    }

    /// <summary>The scene lies behind the home screen, and no key is meant for it.</summary>
    public bool UseKey(Key key) => true;

    protected override void OnWake()
    {
        Owner.Find("SystemWindows")!.CollectBelow(windows);
        searchInputField.hits = parentOfContent.Owner;
        searchInputField.onValueChanged.Add(text =>
        {
            if (!InHeadset || text.Length == 0) SearchByText(searchInputField);
        });
        searchInputField.onEndEdit.Add(text =>
        {
            if (InHeadset && text.Length > 0)
            {
                Log.Info("搜索关键字：" + text);
                curKey = text.Trim();
                SearchByCurKey(true);
            }
            // Who presses Enter does not want to wait.
            else if (waitingForSearch) SearchByCurKey(false);
        });
        foreach (var (kind, tab, _) in Tabs)
            tab.onValueChanged.Add(on =>
            {
                if (!on) return;
                // They would lie before the darkened page.
                HideCurDesktopWindows();
                ChangeSourceIndexType((int)kind);
            });
    }

    protected override void OnEnable() => Widget.Clicked += Hear;

    protected override void OnDisable() => Widget.Clicked -= Hear;

    protected override void OnStart()
    {
        UpdateShowOrHideBehaviour(DesktopFunctionType.None);
        ChangeSourceIndexType((int)SourceIndexType.Mine);
    }

    protected override void OnUpdate()
    {
        if (waitingForSearch && Time.Now - lastUpdateTime > delayTime && SrcDictionary.instance is var dictionary && dictionary != null && dictionary.CurTaskFinished) SearchByCurKey(false);
        // The courses of a slow server are still being read: whoever is told that there is nothing takes it for the truth.
        else if (showOrHideBehaviorAtWinOfSrchRlst.IsOpen && noResultGO.Active && !waitingForSearch && !InHeadset && !SrcIndex.Current.IsTakingIn && SrcDictionary.instance is var known && known != null && known.IsOutdated) SearchByCurKey(false);
        // The words are still there, and so is what they found.
        if (searchInputField.IsFocused && !wasTyping && curKey.Length > 0 && !InHeadset && !showOrHideBehaviorAtWinOfSrchRlst.IsOpen) SearchByCurKey(false);
        wasTyping = searchInputField.IsFocused;
        // Windows are also closed by their own buttons and by Escape.
        DarkenPages();
    }

    /// <summary>The tab of the page that is there already changes nothing, and tells nobody.</summary>
    private void Hear(Widget clicked)
    {
        if (Array.Exists(Tabs, tab => tab.Tab == clicked)) HideCurDesktopWindows();
    }

    /// <summary>There a text is typed letter by letter on a board in the air, and searched for when it is whole.</summary>
    private static bool InHeadset => CtrllerManager.instance is var manager && manager != null && manager.Device.Kind == DeviceKind.Headset;

    /// <summary>Behind a window the pages are dark and out of reach.</summary>
    private void DarkenPages()
    {
        var (desktop, covered) = (Owner.Get<Desktop>()!, windows.Exists(static window => window.IsOpen));
        if (covered == isCovered) return;
        isCovered = covered;
        if (covered) desktop.ShowDesktopWindow();
        else desktop.HideDesktopWindow();
        if (!covered) curDesktopFunctionType = DesktopFunctionType.None;
        if (!covered) ShowOnlyHelp(false);
        // Keys do not reach what the pointer cannot.
        var page = Tabs[(int)curSourceIndexType].Page;
        page.Interactable = page.BlocksPointers = !covered;
    }

    /// <summary>In space the learner sees what the help speaks of.</summary>
    private void ShowOnlyHelp(bool alone)
    {
        foreach (var part in Owner.Children)
            if (part.Name != "SystemWindows") part.Active = !alone;
    }

    private void ShowHits(List<XmlElement> hits)
    {
        noResultGO.Active = hits.Count == 0;
        noResultText.Text = $"没有找到“{curKey}”";
        parentOfContent.Owner.GetAbove<ScrollView>()!.Owner.Get<Rect>()!.Height = Math.Min(hits.Count, MostHits) * parentOfContent.RowHeight;
        parentOfContent.Show(hits, (Button row, XmlElement hit) =>
        {
            row.Owner.Find("Icon")!.Get<Icon>()!.Glyph = CourseSrcUtility.GetIcon(hit.GetAttribute("url"));
            row.Owner.Find("Text")!.Get<Label>()!.Text = hit.GetAttribute("name");
            // Of two that are called the same, one looks for that of his course.
            var (kind, course) = (CourseSrcUtility.GetTypeName(hit.GetAttribute("url")), hit.GetAttribute("course"));
            row.Owner.Find("Kind")!.Get<Label>()!.Text = course.Length > 0 && hits.Count(other => other.GetAttribute("name") == hit.GetAttribute("name")) > 1 ? $"{course} · {kind}" : kind;
            row.onClick.ClearAdded();
            row.onClick.Add(() => Open(hit));
        });
        parentOfContent.Owner.GetAbove<ScrollView>()!.VerticalPosition = 1;
    }

    private (SourceIndexType Type, Toggle Tab, Group Page)[] Tabs =>
        [(SourceIndexType.Mine, mineToggle, mineCanvasGrp), (SourceIndexType.Course, courseToggle, courseCanvasGrp), (SourceIndexType.Desktop, desktopToggle, desktopCanvasGrp)];
}
