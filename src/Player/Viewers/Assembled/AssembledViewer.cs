/*
 * Turns the actors of an assembled resource into a list of buttons. Take gets the source from the
 * subclass through SourceOf and tells it its address; subclasses then use Rename and Redirect in
 * Override to apply a side file. InitializeUI collects the actors to list in lines and ties each
 * row to its actor in both directions: a click runs the actor, and the actor refreshes whether the
 * row can be clicked. Labels are read only while rows are built, so names have to be set before
 * that.
 */
using System.Xml;
using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Viewers;

/// <summary>Lists what can be clicked in a resource that its author has assembled, as buttons that do the same.</summary>
public abstract class AssembledViewer : SourceViewer
{
    /// <summary>An actor in the list.</summary>
    /// <param name="IsClosed">It leads where one cannot go from here.</param>
    public sealed record Line(StepActor Actor, bool IsClosed);

    /// <summary>
    /// Looked up by exact type, so a subclass of a listed actor needs its own entry. Unnamed is the
    /// label of an actor for which NameOf gives nothing.
    /// </summary>
    private static readonly Dictionary<Type, (string Glyph, string Unnamed)> Kinds = new()
    {
        [typeof(GeneralSourceActor)] = ("forward", "点击打开资源"),
        [typeof(GeneralEventActor)] = ("play", "交互事件"),
        [typeof(GeneralExtUrlMediaActor)] = ("info", "拓展媒体"),
        [typeof(GeneralExtPictureActor)] = ("info", "拓展媒体"),
        [typeof(GeneralExtPicturesActor)] = ("info", "拓展媒体"),
        [typeof(GeneralExtTextActor)] = ("info", "拓展媒体"),
        [typeof(GeneralExtVideoActor)] = ("info", "拓展媒体"),
        [typeof(GeneralExtAudioActor)] = ("info", "拓展媒体"),
    };

    [Part] public Label title = null!;
    [Part("Actors")] public Rows uiContentParent = null!;

    private readonly List<Line> lines = [];

    protected AssembledSrc? Source { get; private set; }

    /// <summary>Rows of what was shown before stay above the new ones.</summary>
    protected virtual bool KeepsRows => false;

    protected virtual bool IsClosed(GeneralSourceActor way) => false;

    /// <summary>
    /// Null makes Take refuse the resource.
    /// </summary>
    protected abstract AssembledSrc? SourceOf(SceneObject root);

    protected override bool Take(SceneObject root, string address, out string reason)
    {
        reason = "资源里没有可以操作的内容";
        Source = SourceOf(root);
        if (Source == null) return false;
        Source.SetSrcUrl(address);
        return true;
    }

    protected override void Override(XmlElement block) => ExtMediaNodes.Override(block, Root!);

    /// <summary>Gives actors the names that the side file has for them, and more.</summary>
    protected void Rename<T>(IEnumerable<XmlElement> elements, Action<XmlElement, T>? more = null) where T : Actor
    {
        // An element that leads to no actor of type T is logged and skipped, and the rest still
        // apply. The extra step runs only for an actor that was found, after its renaming.
        foreach (var element in elements)
        {
            var path = element.GetAttribute("tranPath");
            if (path.Length == 0) Log.Info(element.HasAttribute("tranPath") ? "string.IsNullOrEmpty(str)" : "没有tranPath", this);
            else if (Root!.Find(path) is var found && found == null) Log.Info("null == t", this);
            else if (found.Get<T>() is not { } actor) Log.Info("null == gsa", this);
            else
            {
                if (element.HasAttribute("actorName")) actor.actorName = element.GetAttribute("actorName");
                more?.Invoke(element, actor);
            }
        }
    }

    protected void Redirect(XmlElement element, GeneralSourceActor actor)
    {
        // A missing srcUrl leaves the author's address as it is, but an empty one replaces it.
        if (element.HasAttribute("srcUrl")) actor.srcUrl = element.GetAttribute("srcUrl");
        else Log.Info("srcUrl == null", this);
    }

    protected override void InitializeUI()
    {
        title.Text = Entry?.Name ?? Root!.Name;
        if (!KeepsRows) lines.Clear();
        // Types without an entry in Kinds are logged and left out; the others are listed only if
        // they are marked for it. Whether a way is closed is settled here, once, and kept in its
        // line.
        foreach (var actor in Source!.Actors)
            if (!Kinds.ContainsKey(actor.GetType())) Log.Info(actor.GetType().FullName + "类型不在UI显示", this);
            else if (actor is StepActor { showUIInViewList: true } listed)
                lines.Add(new(listed, actor is GeneralSourceActor way && IsClosed(way)));
        uiContentParent.Show(lines, (Button row, Line line) =>
        {
            var (actor, closed) = line;
            var (glyph, unnamed) = Kinds[actor.GetType()];
            row.Owner.GetBelow<Icon>(inactiveToo: true)!.Glyph = glyph;
            row.Label!.Text = closed ? "跳转而来的场景不能去别的场景" : Source!.NameOf(actor) is { Length: > 0 } name ? name : unnamed;
            row.Interactable = !closed && !actor.IsLocked;
            row.onClick.ClearAdded();
            // A click on a row does what a click on the thing itself does.
            if (!closed) row.onClick.Add(() =>
            {
                // The row can outlast its actor.
                if (actor == null) return;
                actor.trackingAction?.Invoke();
                actor.ExecuteClickEvent();
            });
            // The actor can also outlast its row, hence the check. A closed row gets no such
            // action, so nothing here enables it again.
            if (!closed) actor.SetUIUpdatingAction(() => { if (row != null) row.Interactable = actor.IsInteractable(); });
        });
    }

    /// <summary>What has nothing to list is shown alone.</summary>
    public override void OpenWindow()
    {
        // Where rows are kept, lines from earlier resources count too.
        if (lines.Count > 0) base.OpenWindow();
    }

    public override void SwitchWindow()
    {
        if (lines.Count > 0) base.SwitchWindow();
    }
}
