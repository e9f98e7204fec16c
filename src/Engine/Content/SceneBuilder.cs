using System.Numerics;
using System.Xml.Linq;
using Engine.Base;
using Engine.Scenes;

namespace Engine.Content;

/// <summary>
/// Builds the objects that a scene file or template describes, outside the world. What an author got wrong is logged
/// with file and line, and left out; the rest is built.
/// </summary>
internal sealed partial class SceneBuilder(SceneFile file)
{
    private static readonly string[] ObjectAttributes = ["name", "id", "active", "layer", "tag", "at", "turn", "scale", "survives", "under", "from"];

    // Templates within templates make millions of a few lines.
    private const int MostObjects = Crowd.Most;

    // One frame would take more than a minute to lay out a word of this length.
    private const int LongestText = 1_000_000;

    /// <summary>Of plain objects in one another that a scene's pieces are looked for in.</summary>
    private const int MostLevels = 3;

    private readonly Dictionary<string, EngineObject> ids = [];
    private readonly Dictionary<Template, string?> refusals = [];
    private int objects;

    /// <summary>Elements inside one another that are being built, also those of the templates around them.</summary>
    [ThreadStatic] private static int depth;

    /// <summary>The component classes that the file may use, if not all.</summary>
    private readonly IReadOnlySet<Type>? allowed = file.Source.IsFromElsewhere ? Bundle.Allowed(file.Source.Origin) : null;

    /// <summary>Also tells what works, but probably not as its author means it.</summary>
    public bool IsCheck { get; init; }

    /// <summary>The components that this file makes itself, with their elements.</summary>
    public readonly Dictionary<Component, XElement> Made = [];

    /// <summary>Outermost objects that go under the surviving object of this name when the scene enters the world.</summary>
    public readonly Dictionary<SceneObject, string> Under = [];

    /// <summary>Builds the outermost objects of a scene, all below one object that only holds them together.</summary>
    public SceneObject BuildScene()
    {
        foreach (var _ in BuildPieces()) { }
        return Scene;
    }

    /// <summary>What holds the outermost objects together.</summary>
    public SceneObject Scene { get; private set; } = null!;

    /// <summary>The same for whoever has frames to show meanwhile: an element at each step.</summary>
    public IEnumerable<XElement> BuildPieces()
    {
        Scene = Holder("Scene");
        foreach (var element in file.Root.Elements())
            foreach (var piece in AddPieces(Scene, element, MostLevels)) yield return piece;
        ResolveReferences();
    }

    /// <summary>Plain objects come with what they hold one by one: a room may hold hundreds of things.</summary>
    private IEnumerable<XElement> AddPieces(SceneObject parent, XElement element, int levels)
    {
        if (levels == 0 || element.Name.LocalName != "Object" || element.Attribute("from") is not null) AddTo(parent, element);
        else if (Make(parent, element, null) is { } made)
            foreach (var child in element.Elements())
                foreach (var piece in AddPieces(made.Object, child, levels - 1)) yield return piece;
        yield return element;
    }

    /// <summary>Builds the one object that a template describes.</summary>
    public Template BuildTemplate()
    {
        var template = new Template();
        var root = file.Root;
        if (root.Name.LocalName == "Template")
        {
            template.ChildrenPath = (string?)root.Attribute("children");
            foreach (var publish in root.Elements("Publish"))
                template.Published[(string?)publish.Attribute("name") ?? ""] = ((string?)publish.Attribute("path") ?? ".", (string?)publish.Attribute("field") ?? "");
            var objects = root.Elements().Where(element => element.Name.LocalName != "Publish").ToList();
            if (objects.Count != 1) Report(root, "a template describes exactly one object");
            root = objects.FirstOrDefault() ?? new XElement("Object");
        }
        var holder = Holder("Template");
        AddTo(holder, root);
        ResolveReferences();
        template.Master = holder.ChildCount > 0 ? holder.Child(0) : new SceneObject("Object", holder);
        template.Master.ReleaseDormant();
        return template;
    }

    /// <summary>Everything is built below it, and comes from where the file comes from.</summary>
    private SceneObject Holder(string name)
    {
        var holder = new SceneObject(name, null, dormant: true);
        if (file.Source.IsFromElsewhere) holder.TakeOrigin(file.Source.Origin);
        return holder;
    }

    private void AddTo(SceneObject parent, XElement element)
    {
        if (depth == SceneObject.MostLevels)
        {
            Report(element, $"templates lie in one another with more than {SceneObject.MostLevels} elements; the rest is left out");
            return;
        }
        depth++;
        try { Add(parent, element); }
        finally { depth--; }
    }

    private void Add(SceneObject parent, XElement element)
    {
        var name = element.Name.LocalName;
        if (name == "Object")
        {
            AddObject(parent, element, (string?)element.Attribute("from"));
            return;
        }
        if (name == "Set")
        {
            Change(parent, element);
            return;
        }
        // In a template's own file its name means the component, or the template would contain itself. Elsewhere the
        // component is meant by "Interface.Button", since the bare name makes a whole button.
        if (file.Source.TemplateCalled(name) is { } template && !template.Equals(file.Path, StringComparison.OrdinalIgnoreCase))
        {
            AddObject(parent, element, template);
            return;
        }
        if (ComponentTypes.Find(name) is not { } type)
        {
            Report(element, $"there is no component or template {name}{Nearest.Hint(name, ComponentTypes.Names.Concat(TemplateNames))}");
            return;
        }
        if (!name.Contains('.') && ComponentTypes.Named(name).Count > 1)
            Report(element, $"several classes are called {name}; write one with its namespace: {string.Join(", ", ComponentTypes.Named(name).Select(t => t.FullName))}");
        AddComponent(parent, element, type);
    }

    private void AddObject(SceneObject parent, XElement element, string? from)
    {
        if (Make(parent, element, from) is not var (made, inside)) return;
        foreach (var child in element.Elements())
            AddTo(child.Name.LocalName == "Set" || ComponentTypes.Find(child.Name.LocalName) is not null && file.Source.TemplateCalled(child.Name.LocalName) is null ? made : inside, child);
    }

    /// <summary>Makes an object without what is written inside its element.</summary>
    /// <returns>It, and where such objects go; null if it cannot be.</returns>
    private (SceneObject Object, SceneObject Inside)? Make(SceneObject parent, XElement element, string? from)
    {
        if (++objects > MostObjects)
        {
            if (objects == MostObjects + 1) Report(element, $"the scene has more than {MostObjects} objects; the rest is left out");
            return null;
        }
        SceneObject made;
        Template? template = null;
        if (from is null) made = new SceneObject("Object", parent) { Layer = parent.Layer };
        else
        {
            template = LoadTemplate(from, out var problem);
            if (template is null)
            {
                Report(element, $"{from} cannot be used: {problem}");
                return null;
            }
            if (!parent.HasRoomBelow(template.Levels))
            {
                Report(element, $"{from} would make more than {SceneObject.MostLevels} objects inside one another");
                return null;
            }
            objects += template.Objects - 1;
            if (objects >= MostObjects)
            {
                objects -= template.Objects - 1;
                Report(element, $"{from} would make more than {MostObjects} objects in one scene");
                return null;
            }
            made = template.Master.CopyDormant();
            made.InheritLayer(parent.Layer);
            made.TakeOrigin(parent.Origin);
            made.HangDormant(parent);
        }
        foreach (var attribute in element.Attributes()) SetOnObject(made, attribute, template);
        var inside = made;
        if (template?.ChildrenPath is { } path)
        {
            var holder = At(made, path);
            if (holder != null) inside = holder;
        }
        return (made, inside);
    }

    /// <summary>Changes something inside an object made from a template: &lt;Set path="Icon" active="false" /&gt;.</summary>
    private void Change(SceneObject within, XElement element)
    {
        var path = (string?)element.Attribute("path") ?? ".";
        var target = At(within, path);
        if (target == null)
        {
            Report(element, $"there is no {path} in {within.Name}{WayOn(within, path, onlyInside: true)}");
            return;
        }
        foreach (var attribute in element.Attributes())
            if (attribute.Name.LocalName != "path") SetOnObject(target, attribute, null);
        foreach (var child in element.Elements())
        {
            var type = ComponentTypes.Find(child.Name.LocalName);
            var existing = type is null ? null : target.ComponentList.Find(type.IsInstanceOfType);
            if (existing == null) AddTo(target, child);
            else Fill(existing, target, child);
        }
    }

    private void AddComponent(SceneObject owner, XElement element, Type type)
    {
        if (owner.Dormant && owner.Parent == null && owner.Name == "Scene")
        {
            Report(element, $"{type.Name} stands on no object");
            return;
        }
        if (Refusal(type) is { } reason)
        {
            Report(element, reason);
            return;
        }
        Component component;
        try
        {
            component = (Component)Activator.CreateInstance(type, nonPublic: true)!;
        }
        catch (Exception e)
        {
            Report(element, $"{type.Name} cannot be made: {(e.InnerException ?? e).Message}");
            return;
        }
        component.Owner = owner;
        owner.ComponentList.Add(component);
        if (IsCheck) Made[component] = element;
        Fill(component, owner, element);
        if (component.Traits.Parts.Length > 0) pending.Add(() => Part.Fill(component, problem => Report(element, problem)));
    }

    private void Fill(Component component, SceneObject owner, XElement element)
    {
        foreach (var attribute in element.Attributes())
        {
            switch (attribute.Name.LocalName)
            {
                case "id":
                    Name(attribute, component);
                    // Some components go by an id of their own.
                    if (component.GetType().GetField("id") is not null) SetField(component, owner, "id", attribute.Value, attribute);
                    break;
                case "enabled":
                    component.Enabled = Read<bool>(attribute) ?? true;
                    break;
                default:
                    SetField(component, owner, attribute.Name.LocalName, attribute.Value, attribute);
                    break;
            }
        }
        foreach (var child in element.Elements()) FillField(component, owner, child);
    }

    private void Name(XAttribute id, EngineObject named)
    {
        if (IsCheck && ids.ContainsKey(id.Value)) Report(id, $"another one has the id {id.Value} already; # then finds only one of them");
        ids[id.Value] = named;
    }

    private void SetOnObject(SceneObject target, XAttribute attribute, Template? template)
    {
        var (name, text) = (attribute.Name.LocalName, attribute.Value);
        if (template is not null && template.Published.TryGetValue(name, out var published))
        {
            var inside = At(target, published.Path);
            if (inside == null) Report(attribute, $"the template publishes {name} for {published.Path}, which it does not have");
            else if (published.Field == "active") inside.Active = text == "true";
            else SetOnComponents(inside, published.Field, text, attribute, null);
            return;
        }
        switch (name)
        {
            case "name": target.Name = text; break;
            case "id": Name(attribute, target); break;
            case "active" when Read<bool>(attribute) is { } active: target.Active = active; break;
            case "tag": target.Tag = text; break;
            case "survives" or "under" when file.Source.IsFromElsewhere: Report(attribute, $"what a bundle brings goes with its scene; {name} is for the program's own"); break;
            case "survives" when Read<bool>(attribute) is { } survives: target.Survives = survives; break;
            case "under": Under[target] = text; break;
            case "from": break;
            case "at" when Read<Vector3>(attribute) is { } at: target.LocalPosition = at; break;
            case "turn" when Read<Vector3>(attribute) is { } turn: target.LocalEuler = turn; break;
            case "scale" when Read<Vector3>(attribute) is { } scale: target.LocalScale = scale; break;
            case "at" or "turn" or "scale" or "active" or "survives": break;
            case "layer":
                var layer = int.TryParse(text, out var number) ? number : Layers.Number(text);
                if (layer is < 0 or > 31) Report(attribute, $"there is no layer {text}{Nearest.Hint(text, Layers.AllNames)}");
                else target.SetLayerOfAll(layer);
                break;
            default: SetOnComponents(target, name, text, attribute, template); break;
        }
    }

    private void SetOnComponents(SceneObject target, string name, string text, XAttribute attribute, Template? template)
    {
        foreach (var component in target.ComponentList)
        {
            if (AuthoredMembers.Of(component.GetType()).Find(name) is null) continue;
            SetField(component, target, name, text, attribute);
            return;
        }
        var known = target.ComponentList.SelectMany(component => AuthoredMembers.Of(component.GetType()).All).Select(member => member.Name);
        Report(attribute, $"{target.Name} has no {name}{Nearest.HintOrAll(name, known.Concat(ObjectAttributes).Concat(template?.Published.Keys ?? Enumerable.Empty<string>()))}");
    }

    private T? Read<T>(XAttribute attribute) where T : struct
    {
        if (AuthoredText.TryParse(attribute.Value, typeof(T), out var value)) return (T)value!;
        Report(attribute, $"{attribute.Name.LocalName} wants {AuthoredText.Form(typeof(T))}, not \"{attribute.Value}\"");
        return null;
    }

    private Template? LoadTemplate(string path, out string problem)
    {
        var template = Template.Load(file.Source, path, out problem);
        if (template is null || !file.Source.IsFromElsewhere) return template;
        if (!refusals.TryGetValue(template, out var reason)) refusals[template] = reason = template.Kinds.Select(Refusal).FirstOrDefault(text => text is not null);
        if (reason is null) return template;
        problem = reason;
        return null;
    }

    /// <summary>Why the file may not bring a component of the class; none if it may.</summary>
    private string? Refusal(Type type) => !file.Source.IsFromElsewhere ? null
        : ComponentKind.Of(type).OneInProgram ? $"the program has its own {type.Name}; a bundle may not bring one"
        : allowed?.Contains(type) == false ? $"{type.Name} is not for lessons from elsewhere" : null;

    private IEnumerable<string> TemplateNames
    {
        get
        {
            for (var at = file.Source; at is not null; at = at.Next)
                foreach (var name in at.Templates.Keys) yield return name;
        }
    }

    internal static IEnumerable<string> Below(SceneObject within)
    {
        var names = new List<string>();
        Collect(within, "");
        return names;

        void Collect(SceneObject at, string prefix)
        {
            foreach (var child in at.Children)
            {
                names.Add(prefix + child.Name);
                Collect(child, $"{prefix}{child.Name}/");
            }
        }
    }

    private void Report(XObject at, string text) => Mistakes.Tell(file.Path, at, text);
}
