using System.Xml;
using Engine.Base;
using Engine.Files;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;
using RARadiz;

namespace Player.CourseModel;

/// <summary>
/// Everything that can be listed, searched or opened: courses, subjects, course lines and resources. Lists, the hub and
/// viewers share one cell, and note on it what becomes of the entry while it is open.
/// </summary>
public class QVSrcCell
{
    /// <summary>What a leading "[VLVR]" stands for.</summary>
    public static ref string netUrlPrefix => ref Installation.Current.CourseRoot;

    /// <summary>The folder that relative addresses were joined to.</summary>
    public string urlPrefix = "";

    /// <summary>The author said which systems the entry runs on, so the kind's own rule does not count.</summary>
    public bool configTargetOS;

    public string ID { get; protected set; } = "";
    public string Name { get; protected set; } = "";

    /// <summary>Nobody has named it yet, so what its own file says goes before <see cref="Name"/>.</summary>
    public bool IsNamedByFile { get; set; }

    /// <summary>The search key: the upper-case first letters of the name.</summary>
    public string EnName { get; protected set; } = "";
    public List<string> Tags { get; set; } = [];
    public string? RightDesc { get; set; }

    /// <summary>The resource that opens it by itself; empty where the learner picks it from a list.</summary>
    public string From { get; } = Outgoing.From;

    /// <summary>The address to open.</summary>
    public string Url
    {
        get
        {
            if (list is { } known) (field, list) = (Listed.Find(field, known), null);
            return field;
        }
        protected set => (field, list) = (value, null);
    } = "";

    /// <summary>The address as it was written.</summary>
    public string? OriUrl { get; set; }

    /// <summary>The address under which anybody finds it: as written, unless its course names it as seen from the course's own folder.</summary>
    public string OwnAddress => OriUrl is { } written && ReplaceVLVR(written) == Url ? written : Url;
    public SrcType Type { get; protected set; }

    /// <summary>One digit for each system in the order of `OSNum`; "0" says no.</summary>
    public string TargetOS { get; protected set; } = "1111111";
    public string Para { get; protected set; } = "";

    /// <summary>A picture's address, or a key that says whose product the entry is.</summary>
    public string? Thumbnail { get; protected set; }

    /// <summary>The name of the line icon that stands for the entry in lists.</summary>
    public string? Icon { get; protected set; }
    public string Intro { get; set; } = "";

    /// <summary>The present opening, or the last one; what follows is told of it.</summary>
    public Visit Visit { get; private set; } = new();
    public DateTime LoadTime { get => Visit.Began; set => Visit.Began = value; }
    public int LoadedDuration { get => Visit.Duration; set => Visit.Duration = value; }
    public SceneObject? MyMainBody { get => Visit.MainBody; set => Visit.MainBody = value; }
    public bool Loading => Visit.Load == VisitLoad.Begun;

    /// <summary>Nothing more is to come, also after a failure.</summary>
    public bool Loaded => Visit.Load is VisitLoad.Shown or VisitLoad.Failed;
    public bool LoadedFail => Visit.Load == VisitLoad.Failed;

    /// <summary>The run gives a record that may be handed in.</summary>
    public bool IsScoreSource { get => Visit.IsScored; set => Visit.IsScored = value; }
    public bool IsPractice { get => Visit.IsPractice; set => Visit.IsPractice = value; }
    public bool haveSubmitOpDataToVLVRServer { get => Visit.HandedIn; set => Visit.HandedIn = value; }
    public List<string> haveSubmitOpDataToExtServerNames => Visit.HandedInTo;

    public BaseSourceUICell? MySrcUICell { get; set; }
    public XmlElement? MyXMLNode { get; protected set; }
    public bool InActiveSrcList { get; set; }
    public Rect? UIRectTranInActiveList { get; set; }
    public bool IsSys { get; protected set; }

    public string? AIAgentUrl { get; private set; }
    public string? AIAgentAPIKey { get; private set; }
    public string? AIAgentModel { get; private set; }
    public List<ExtDataServerInfo>? ExtDataServerInfosList { get; private set; }

    /// <summary>The file beside which the address is still to be looked for: a course may list more than the disk can be asked for in a moment.</summary>
    private string? list;

    public QVSrcCell() { }

    /// <summary>From an address: the url, "|" and the parameters.</summary>
    public QVSrcCell(string? address)
    {
        if (string.IsNullOrEmpty(address)) return;
        var parts = address.Split('|');
        if (parts.Length > 1) Para = parts[1];
        SetAddress(parts[0]);
        if (Address.IsContent(Url)) Name = Address.Name(Url);
        else
        {
            Name = ResourceKind.NameOf(Url);
            if (Address.Ending(Url) is { Length: > 0 } ending) Thumbnail = Url.Replace(ending, ".png");
        }
        EnName = KeyOf(Name);
        Type = CourseSrcUtility.ParseType(Url);
        Icon = CourseSrcUtility.GetIcon(Type, Thumbnail);
    }

    /// <summary>From an element of a course file, or one made to look like it.</summary>
    public QVSrcCell(XmlElement element)
    {
        MyXMLNode = element;
        ID = element.GetAttribute("id");
        Name = element.GetAttribute("name");
        EnName = element.GetAttribute("enName") is { Length: > 0 } key ? key : KeyOf(Name);
        Thumbnail = element.GetAttribute("thumbnail");
        SetAddress(element.GetAttribute("url"));
        Para = element.GetAttribute("para");
        IsSys = element.GetAttribute("isSys").ToLowerInvariant() is "true" or "t";
        if (element.HasAttribute("targetOS")) (TargetOS, configTargetOS) = (element.GetAttribute("targetOS"), true);
        if (element.First("intro") is { } intro) Intro = intro.InnerText;
        Tags.AddRange(element.All("tags/tag").Select(tag => tag.InnerText));
        RightDesc = element.First("right")?.InnerText;
        Type = Url.Length > 0 ? CourseSrcUtility.ParseType(Url) : CourseSrcUtility.ParseType(element);
        Icon = CourseSrcUtility.GetIcon(Type, Thumbnail);
        IsScoreSource = IsMarkedScored(ID);
    }

    /// <summary>Courses mark in its id what their classes list as scored. One may show the same lesson without that before it examines it.</summary>
    internal static bool IsMarkedScored(string id) => id.Contains("-score", StringComparison.OrdinalIgnoreCase);

    /// <summary>Begins a new opening. What was read from a course's own file stays read.</summary>
    public Visit BeginVisit()
    {
        var read = Visit.Load == VisitLoad.Shown && ResourceKind.Of(Type).IsCourse;
        Visit = new() { IsScored = Visit.IsScored, Began = Time.LocalNow };
        if (read) Visit.Show();
        return Visit;
    }

    public void SetName(string name)
    {
        (Name, IsNamedByFile) = (name, false);
        if (EnName.Length == 0) EnName = KeyOf(name);
    }

    public void SetPara(string para) => Para = para;

    public void SetXMLNode(XmlElement node) => MyXMLNode = node;

    public virtual void SetUrlPrefix(string prefix) => urlPrefix = prefix;

    public void SetAIAgentInfo(string? url, string? apiKey, string? model) => (AIAgentUrl, AIAgentAPIKey, AIAgentModel) = (url, apiKey, model);

    /// <summary>Adds a platform's settings, or puts them in the place of older ones.</summary>
    public void SetExtDataServerInfo(ExtDataServerInfo info)
    {
        ExtDataServerInfosList ??= [];
        var known = ExtDataServerInfosList.FindIndex(other => other.id == info.id);
        if (known < 0) ExtDataServerInfosList.Add(info);
        else ExtDataServerInfosList[known] = info;
    }

    /// <summary>Takes what lies beside the file that lists the entry where nothing is at the told address.</summary>
    internal virtual void LookBeside(string list)
    {
        // What an earlier list says goes first.
        _ = Url;
        this.list = list;
    }

    /// <summary>The hub hides the entry's view.</summary>
    public virtual void Hide() { }

    /// <summary>The hub takes the entry from its list.</summary>
    public virtual void Dispose() => Log.Info("销毁资源：" + Name);

    /// <summary>Puts the static root in the place of a leading "[VLVR]", with one "/" behind it.</summary>
    public static string ReplaceVLVR(string url) => GeneralUtility.ReplaceVLVR(url, netUrlPrefix);

    internal static string KeyOf(string name) => MsPinYinHelper.FirstPinYin(name).ToUpperInvariant();

    /// <summary>Joins a folder and a relative address; what is absolute stays as it is.</summary>
    protected static string Join(string prefix, string url) => url.Length == 0 ? prefix : Address.Resolve(prefix, url).Replace('\\', '/');

    /// <summary>The file that names what this entry lists; empty if it is not known yet.</summary>
    protected virtual string List => Url;

    /// <summary>An entry that this one lists, with its relative address below the same folder.</summary>
    protected T Placed<T>(T entry) where T : QVSrcCell
    {
        if (urlPrefix.Length > 0) entry.SetUrlPrefix(urlPrefix);
        if (List.Length > 0) entry.LookBeside(List);
        return entry;
    }

    private void SetAddress(string written)
    {
        OriUrl = written.Replace('\\', '/');
        Url = ReplaceVLVR(OriUrl);
    }
}
