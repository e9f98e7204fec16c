/*
 * Turns authored attributes and elements into field values, reporting a mistake where it stands
 * and going on with the rest. SetField takes text and FillField takes an element; both look the
 * member up, make the value with Parse or Build, and store it through Put. A value travels by a
 * callback, so the same code fills a field, a list slot or a nested record. What depends on other
 * objects is queued in pending, which ResolveReferences runs in order after the objects are built.
 * Event listeners take that route too, through Wire and MakeCall.
 */
using System.Collections;
using System.Xml.Linq;
using Engine.Base;
using Engine.Scenes;

namespace Engine.Content;

internal sealed partial class SceneBuilder
{
    /// <summary>
    /// Runs by index from first to last, so an action may add more while the list is being worked
    /// through. Wire relies on this order.
    /// </summary>
    private readonly List<Action> pending = [];

    /// <summary>Sets a field from an attribute's text.</summary>
    private void SetField(object target, SceneObject owner, string name, string text, XObject at)
    {
        if (Member(target, name, at) is not { } member) return;
        // The callback may run now, later from pending, or not at all: text that cannot be used
        // leaves the field as it was.
        Parse(member.Type, owner, text, at, value => Put(target, member, value, at));
        // Waits because components written further down the file do not exist yet and may be the
        // ones that have the method.
        if (member.NamesMethod) pending.Add(() => CheckMethod(owner, text, at));
    }

    /// <summary>Only where the search cannot go on: what a template's use lies in may have the method.</summary>
    private void CheckMethod(SceneObject from, string name, XObject at)
    {
        var (receiver, end) = MethodAbove.Find(from, name);
        // Silence is the rule unless the object where the search ended carries an
        // IMethodSearchEnd; only then is a missing method certain.
        if (receiver == null && end.Get<IMethodSearchEnd>().IsAlive())
            Report(at, $"no component up to {end.Name} has a public method {name}{Nearest.Hint(name, MethodAbove.NamesFrom(from))}");
    }

    /// <summary>Sets a field that is too rich for an attribute from an element.</summary>
    private void FillField(object target, SceneObject owner, XElement element)
    {
        if (Member(target, element.Name.LocalName, element) is not { } member) return;
        if (typeof(SceneEventBase).IsAssignableFrom(member.Type))
        {
            // An event the target already holds is kept and gets the new listeners; one is created
            // only where the field is null.
            var happening = (SceneEventBase?)member.Get(target) ?? (SceneEventBase)Activator.CreateInstance(member.Type)!;
            Put(target, member, happening, element);
            Wire(happening, owner, element);
        }
        else Build(member.Type, owner, element, member.Get(target), value => Put(target, member, value, element));
    }

    /// <summary>
    /// Null means the mistake has been reported already, so callers just return.
    /// </summary>
    private AuthoredMember? Member(object target, string name, XObject at)
    {
        var members = AuthoredMembers.Of(target.GetType());
        if (members.Find(name) is { } member) return member;
        Report(at, $"{target.GetType().Name} has no {name}{(name == "texture" && target is Rendering.MeshRenderer ? "; a picture lies on a material: materials/label.xml with <Material texture=\"label.png\" />" : Nearest.HintOrAll(name, members.All.Select(m => m.Name)))}");
        return null;
    }

    private void Put(object target, AuthoredMember member, object? value, XObject at)
    {
        // A setter may throw on a value of the right type. Catching it here costs the author one
        // field, not the whole scene.
        try { member.Set(target, value); }
        catch (Exception e) { Report(at, $"{member.Name} of {target.GetType().Name} refused its value: {e.Message}"); }
    }

    /// <summary>Makes a value from one text and hands it over: at once, or for references when everything is built.</summary>
    private void Parse(Type type, SceneObject owner, string text, XObject at, Action<object?> give)
    {
        // The order of the branches matters: lists come before the empty text, so an empty text
        // makes an empty list, while for an asset or a reference it gives null.
        if (text.Length > LongestText) Report(at, $"a text of {text.Length} letters is too long; {LongestText} are the most");
        else if (AuthoredText.IsPlain(type))
        {
            if (AuthoredText.TryParse(text, type, out var value)) give(value);
            else Report(at, $"\"{text}\" is not {AuthoredText.Form(Nullable.GetUnderlyingType(type) ?? type)}{AuthoredText.Hint(text, type)}");
        }
        else if (ItemType(type) is { } item)
        {
            var parts = PartsOf(text, item);
            var list = Filled(type, item, parts.Length);
            // The list is handed over before its slots are filled, since references arrive only
            // when pending runs. A part that fails leaves its slot at the empty value from Filled.
            give(list);
            for (var i = 0; i < parts.Length; i++)
            {
                // The callback may run after the loop, when i already equals parts.Length, so each
                // one needs its own copy.
                var index = i;
                Parse(item, owner, parts[i], at, value => list[index] = value);
            }
        }
        else if (text.Length == 0) give(null);
        else if (type == typeof(SceneObject) && text.StartsWith('@'))
        {
            var name = text[1..];
            // The text after "@" is first taken as a template's name, and as a path if no template
            // is called that.
            var path = file.Source.TemplateCalled(name) ?? name;
            if (LoadTemplate(path, out var problem) is { } template) give(template.OwnedBy(file.Source, path).Master);
            else Report(at, $"{name} cannot be used: {problem}{(file.Source.TemplateCalled(name) is null ? Nearest.Hint(name, TemplateNames) : "")}");
        }
        else if (type != typeof(SceneObject) && Assets.IsAsset(type))
        {
            try
            {
                if (Assets.Load(type, file.Source, text) is { } asset)
                {
                    give(asset);
                    // The picture is used all the same; only a check tells of its size. 4L makes
                    // the product a long: 32768 x 32768 would overflow an int. For 8192 x 8192 the
                    // message says 268 MB.
                    if (IsCheck && asset is Rendering.Texture { Width: var width, Height: var height } && Math.Max(width, height) > Models.ModelLooks.LargestPicture) Report(at, $"{text} is {width} x {height} large, which takes {width * 4L * height / 1_000_000} MB and a better graphics card than many have; make it smaller than {Models.ModelLooks.LargestPicture}");
                }
                else if (Models.ModelAssets.FileOf(text) is { } model && file.Source.Having(model) is null)
                    Report(at, Template.NotNamed(file.Source, text));
                else if (type == typeof(Rendering.Material)) Report(at, $"there is no {text}{Nearest.HintOrAll(text, Assets.NamesOf(type, file.Source).Where(name => !name.Contains('/') || text.Contains('/')))}");
                else Report(at, NotThere(type, text));
            }
            catch (Exception e) { Report(at, $"{text} cannot be loaded: {e.Message}"); }
        }
        else if (typeof(EngineObject).IsAssignableFrom(type) || type.IsInterface)
        {
            // The path may lead to an object further down the file, so it is looked up only when
            // everything stands. Resolve reports a failure itself, and the field then keeps its
            // value.
            pending.Add(() =>
            {
                if (Resolve(owner, text, type, at) is { } found) give(found);
            });
        }
        else Report(at, $"a {type.Name} is not written as one text");
    }

    private string NotThere(Type type, string name) =>
        $"there is no {name}{(Nearest.Hint(name, Assets.NamesOf(type, file.Source)) is { Length: > 0 } hint ? hint : $"; put it into the folder, or borrow it in {Bundle.ListFile}")}";

    /// <summary>Makes a value from an element: a record from its attributes and elements, a list from its elements.</summary>
    private void Build(Type type, SceneObject owner, XElement element, object? present, Action<object?> give)
    {
        // A list is always made anew; what is present matters only to the record branch below.
        if (ItemType(type) is { } item)
        {
            var elements = element.Elements().ToList();
            var list = Filled(type, item, elements.Count);
            for (var i = 0; i < elements.Count; i++)
            {
                var index = i;
                if (typeof(SceneEventBase).IsAssignableFrom(item))
                {
                    var happening = (SceneEventBase)Activator.CreateInstance(item)!;
                    list[index] = happening;
                    Wire(happening, owner, elements[i]);
                }
                else Build(item, owner, elements[i], null, value => list[index] = value);
            }
            give(list);
        }
        else if (AuthoredText.IsPlain(type) || Assets.IsAsset(type) && !element.HasElements || typeof(EngineObject).IsAssignableFrom(type) || type.IsInterface)
        {
            // An asset comes here only if its element has no child elements; with them it is built
            // like a record. A wrong attribute is reported, but the value is still read.
            foreach (var attribute in element.Attributes())
                if (attribute.Name.LocalName != "value") Report(attribute, $"{element.Name.LocalName} has no {attribute.Name.LocalName}; what it means is its text or its value");
            // The value attribute wins over the text inside the element, and is taken as written,
            // without Dedent.
            Parse(type, owner, (string?)element.Attribute("value") ?? Dedent(element.Value), element, give);
        }
        else if (type.GetConstructor([]) is null) Report(element, $"a {type.Name} cannot be authored");
        else
        {
            // A record that is already there is changed in place, so fields that the element does
            // not mention keep their values.
            var record = present ?? Activator.CreateInstance(type)!;
            foreach (var attribute in element.Attributes()) SetField(record, owner, attribute.Name.LocalName, attribute.Value, attribute);
            foreach (var child in element.Elements()) FillField(record, owner, child);
            give(record);
        }
    }

    /// <summary>Adds the authored listeners: &lt;Call target="../Lamp" member="SetActive" value="true" /&gt;.</summary>
    private void Wire(SceneEventBase happening, SceneObject owner, XElement element)
    {
        var calls = element.Elements().ToList();
        // One slot for each element keeps the listeners in the order written. A slot stays null if
        // its element is not a Call or its call cannot be made.
        var wired = new AuthoredCall?[calls.Count];
        for (var i = 0; i < calls.Count; i++)
        {
            var (index, call) = (i, calls[i]);
            if (call.Name.LocalName != "Call")
            {
                Report(call, $"an event holds Call elements, not {call.Name.LocalName}");
                continue;
            }
            pending.Add(() => wired[index] = MakeCall(owner, call));
        }
        // Queued after the calls above, so their slots are filled by the time it runs.
        pending.Add(() =>
        {
            foreach (var call in wired)
                if (call is not null) happening.Wire(call);
        });
    }

    /// <summary>
    /// Null means the reason has been reported. The argument comes from the first of pass="true",
    /// object and value that is present; with none of them the member is called without one.
    /// </summary>
    private AuthoredCall? MakeCall(SceneObject owner, XElement call)
    {
        var path = (string?)call.Attribute("target") ?? ".";
        var member = (string?)call.Attribute("member") ?? "";
        if (Resolve(owner, path, typeof(EngineObject), call) is not { } found) return null;
        // An object stands first, before its components, so its own member wins over a component's
        // of the same name. A component, which only an id can name here, stands alone.
        var targets = found is SceneObject target ? [target, .. target.ComponentList] : new List<object> { found };
        // Compares the exact class name, so the name of a base class matches nothing.
        if ((string?)call.Attribute("on") is { } wanted) targets.RemoveAll(t => t.GetType().Name != wanted);
        var receiver = targets.Find(t => Members.Has(t.GetType(), member));
        if (receiver is null)
        {
            Report(call, $"{path} has no public method or property {member}{Nearest.Hint(member, targets.SelectMany(t => Members.NamesOf(t.GetType())))}");
            return null;
        }
        // The origin counts for both names, since the pattern's "or" binds tighter than "&&".
        // SetOnObject refuses the survives attribute on the same ground.
        if (member is nameof(SceneObject.KeepAcrossScenes) or nameof(SceneObject.Survives) && file.Source.IsFromElsewhere)
        {
            Report(call, $"what a bundle brings goes with its scene; {member} is for the program's own");
            return null;
        }
        if ((string?)call.Attribute("pass") == "true") return new(receiver, member, passValue: true);
        if ((string?)call.Attribute("object") is { } reference)
        {
            // The first parameter type that can hold an object decides; if the reference does not
            // fit it, no other overload is tried.
            foreach (var type in Members.ParameterTypes(receiver.GetType(), member))
                if (typeof(EngineObject).IsAssignableFrom(type) || type.IsInterface)
                    return Resolve(owner, reference, type, call) is { } argument ? new(receiver, member, argument) : null;
            Report(call, $"{member} takes no object");
            return null;
        }
        if ((string?)call.Attribute("value") is not { } text) return new(receiver, member);
        // The first parameter type that accepts the text wins, so the order from ParameterTypes
        // decides between overloads.
        foreach (var type in Members.ParameterTypes(receiver.GetType(), member))
        {
            if (AuthoredText.IsPlain(type) && AuthoredText.TryParse(text, type, out var value)) return new(receiver, member, value);
            if (!Assets.IsAsset(type)) continue;
            if (Assets.Load(type, file.Source, text) is { } asset) return new(receiver, member, asset);
        }
        var types = Members.ParameterTypes(receiver.GetType(), member).ToList();
        // If some overload takes an asset, the text is reported as a missing asset; otherwise the
        // form of the first parameter type is named.
        Report(call, types.Find(static type => type != typeof(SceneObject) && Assets.IsAsset(type)) is { } kind ? NotThere(kind, text)
            : $"{member} does not take \"{text}\"{(types.Select(AuthoredText.Form).FirstOrDefault() is { } form ? $", but {form}" : "")}");
        return null;
    }

    /// <summary>Among references the place counts, also one that is left empty; what follows the last ";" is none.</summary>
    private static string[] PartsOf(string text, Type item)
    {
        // Plain values and assets drop empty parts: "1;;2" gives two. References keep them:
        // "../A;;../B;" gives three, with null in the middle.
        if (AuthoredText.IsPlain(item) || Assets.IsAsset(item) && item != typeof(SceneObject)) return text.Split(';', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries);
        var parts = text.Split(';', StringSplitOptions.TrimEntries);
        return parts[^1].Length == 0 ? parts[..^1] : parts;
    }

    /// <summary>
    /// Only arrays and List&lt;&gt; itself count as lists; a class derived from List&lt;&gt; or an
    /// interface such as IList&lt;&gt; gives null.
    /// </summary>
    internal static Type? ItemType(Type type) =>
        type.IsArray ? type.GetElementType()
        : type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>) ? type.GetGenericArguments()[0]
        : null;

    private static IList Filled(Type type, Type item, int count)
    {
        if (type.IsArray) return Array.CreateInstance(item, count);
        var list = (IList)Activator.CreateInstance(type)!;
        // A List must be grown to its full count before slots can be set by index, and one of
        // value types refuses null, so it gets the type's default. An array has its defaults from
        // the start.
        var empty = item.IsValueType ? Activator.CreateInstance(item) : null;
        for (var i = 0; i < count; i++) list.Add(empty);
        return list;
    }

    /// <summary>The text of an element without the indentation that the file's layout gave it.</summary>
    private static string Dedent(string text)
    {
        if (!text.Contains('\n')) return text.Trim();
        var lines = text.Replace("\r", "").Split('\n').ToList();
        while (lines.Count > 0 && string.IsNullOrWhiteSpace(lines[0])) lines.RemoveAt(0);
        while (lines.Count > 0 && string.IsNullOrWhiteSpace(lines[^1])) lines.RemoveAt(lines.Count - 1);
        // The smallest indentation among lines that are not blank, 0 if there are none. Lines
        // indented by 4 and 6 become 0 and 2, so the inner layout stays. A tab counts as one
        // character.
        var indent = lines.Where(line => line.Trim().Length > 0).Select(line => line.Length - line.TrimStart().Length).DefaultIfEmpty().Min();
        // Blank lines may be shorter than the indentation and would make the slice throw; they
        // become empty.
        return string.Join('\n', lines.Select(line => line.Length >= indent ? line[indent..].TrimEnd() : ""));
    }
}
