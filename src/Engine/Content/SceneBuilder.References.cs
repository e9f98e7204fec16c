using System.Xml.Linq;
using Engine.Base;
using Engine.Scenes;

namespace Engine.Content;

internal sealed partial class SceneBuilder
{
    /// <summary>All objects are gone through for each. Whoever has mistaken so many paths has one reason for them.</summary>
    private const int MostWaysSought = 100, LongestPath = 1000;

    private int waysSought;

    private void ResolveReferences()
    {
        // Giving a reference may add others, for lists inside records.
        for (var i = 0; i < pending.Count; i++) pending[i]();
        pending.Clear();
    }

    /// <summary>What a path such as "../Lamp", "/Pump/Cover", "Step:2" or "#id" means where a value of the type is wanted.</summary>
    private object? Resolve(SceneObject from, string text, Type wanted, XObject at)
    {
        text = text.Trim();
        if (text.StartsWith('#'))
        {
            if (!ids.TryGetValue(text[1..], out var named)) Report(at, $"nothing here has the id {text[1..]}{Nearest.Hint(text[1..], ids.Keys)}");
            else if (Pick(named, wanted, 1) is { } picked) return picked;
            else Report(at, $"{text} is no {wanted.Name}");
            return null;
        }
        var place = 1;
        var colon = text.LastIndexOf(':');
        if (colon >= 0 && int.TryParse(text.AsSpan(colon + 1), out var number))
        {
            place = number;
            text = text[..colon];
        }
        var target = At(from, text);
        if (target == null)
        {
            Report(at, $"there is no object {text} from {from.Name}{WayOn(from, text)}");
            return null;
        }
        if (IsCheck) CheckTwins(target, text, at);
        if (Pick(target, wanted, place) is { } found) return found;
        Report(at, $"{target.Name} has no {wanted.Name}{(place > 1 ? $" number {place}" : "")}");
        return null;
    }

    /// <summary>A path finds the first of several objects of one name, wherever the others stand.</summary>
    private void CheckTwins(SceneObject target, string path, XObject at)
    {
        var way = target;
        foreach (var name in path.Split('/').Reverse())
        {
            if (name is "." or ".." or "" || way.Parent == null || way.Name != name) return;
            if (way.Parent.Children.ToArray().Count(other => other.Name == name) > 1)
            {
                Report(at, $"{path} fits several objects called {name}, of which only the first is meant; give them names of their own");
                return;
            }
            way = way.Parent;
        }
    }

    /// <summary>What a path that leads nowhere probably meant: the same from elsewhere, or else by the first name in it that is not there. If nothing is like it, what is there.</summary>
    private string WayOn(SceneObject from, string path, bool onlyInside = false)
    {
        if (path.Length > LongestPath || waysSought++ >= MostWaysSought) return "";
        path = path.Replace('\\', '/');
        if (At(from, path) != null) return $"; did you mean {path}?";
        if (!onlyInside)
        {
            var top = from;
            while (top.Parent != null) top = top.Parent;
            var end = "/" + path.TrimStart('.', '/');
            if (Below(top).FirstOrDefault(known => ("/" + known).EndsWith(end, StringComparison.OrdinalIgnoreCase)) is { } whole) return $"; did you mean /{whole}?";
        }
        var (place, way) = (from, "");
        var names = path.Split('/');
        for (var i = 0; i < names.Length; i++)
        {
            var next = At(from, i == 0 && names[0].Length == 0 ? "/" : string.Join('/', names[..(i + 1)]));
            if (next != null)
            {
                (place, way) = (next, way + names[i] + "/");
                continue;
            }
            var (wrong, inside) = (names[i], Below(place).OrderBy(known => known.Count('/')).ToList());
            var meant = Nearest.Of(wrong, inside.Select(Last));
            var near = inside.Find(known => Last(known).Equals(wrong, StringComparison.OrdinalIgnoreCase)) ?? inside.Find(known => Last(known) == meant) ?? inside.Find(known => Last(known).Contains(wrong, StringComparison.OrdinalIgnoreCase));
            return near is not null ? $"; did you mean {way}{near}?" : inside.Count == 0 ? "" : $". In {place.Name} there are: {string.Join(", ", inside.Where(known => !known.Contains('/')).Distinct())}";
        }
        return "";

        static string Last(string known) => known[(known.LastIndexOf('/') + 1)..];
    }

    private static object? Pick(EngineObject target, Type wanted, int place)
    {
        if (wanted.IsInstanceOfType(target)) return target;
        var owner = target is Component part ? part.Owner : (SceneObject)target;
        foreach (var component in owner.ComponentList)
            if (wanted.IsInstanceOfType(component) && --place == 0) return component;
        return null;
    }

    /// <summary>The object at a path of names, "." and ".."; a leading "/" starts at the file's outermost objects.</summary>
    private static SceneObject? At(SceneObject from, string path)
    {
        SceneObject? at = from;
        if (path.StartsWith('/'))
        {
            while (at.Parent != null) at = at.Parent;
            path = path[1..];
        }
        while (at != null && path.Length > 0)
        {
            if (path == ".") return at;
            if (path == "..") return at.Parent;
            if (path.StartsWith("./", StringComparison.Ordinal)) path = path[2..];
            else if (path.StartsWith("../", StringComparison.Ordinal))
            {
                at = at.Parent;
                path = path[3..];
            }
            else return at.Find(path);
        }
        return at;
    }
}
