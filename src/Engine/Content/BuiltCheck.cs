using System.Numerics;
using System.Xml.Linq;
using Engine.Animation;
using Engine.Base;
using Engine.Scenes;

namespace Engine.Content;

/// <summary>Finds what is wrong in a built tree that would only show when it is played or drawn.</summary>
internal static class BuiltCheck
{
    /// <summary>The name in a component that means nothing, and what to say of it; the interface knows its icons.</summary>
    public static Func<Component, (string Name, string Problem)?> WrongName { get; set; } = static _ => null;

    /// <param name="made">The components of the file with the elements that they were made from.</param>
    public static void Run(SceneFile file, SceneObject root, IReadOnlyDictionary<Component, XElement> made)
    {
        foreach (var check in root.GetAllBelow<IAuthorsCheck>(inactiveToo: true))
            foreach (var mistake in check.FindMistakes())
                if (made.TryGetValue(mistake.At, out var element) && !IsCalled(mistake.UnlessCalled) && (mistake.Missing.Length == 0 || element.Attribute(mistake.Missing) is null && element.Element(mistake.Missing) is null))
                    Mistakes.Tell(file.Path, mistake.Value.Length > 0 && Naming(element, mistake.Value) is { } line ? line : element, mistake.Problem, mistake.MayBeMeant);
        CheckFilms(file);
        CheckSizes(file);
        CheckPlaces(file);
        CheckNeighbours(root, made, file);
        foreach (var animator in root.GetAllBelow<Animator>(inactiveToo: true))
            foreach (var state in animator.layers.SelectMany(layer => layer.States)) Check(state.Clip, animator.Owner);
        foreach (var player in root.GetAllBelow<ClipPlayer>(inactiveToo: true))
            foreach (var clip in player.clips.Append(player.clip)) Check(clip, player.Owner);
        foreach (var timeline in root.GetAllBelow<TimelinePlayer>(inactiveToo: true))
            foreach (var entry in timeline.entries) Check(entry.Clip, entry.Target == null ? timeline.Owner : entry.Target);
        foreach (var component in root.GetAllBelow<Component>(inactiveToo: true))
            if (WrongName(component) is var (wrong, problem)) Report(wrong, problem);

        bool IsCalled(string member) => member.Length > 0 && file.Root.Descendants("Call").Any(call => (string?)call.Attribute("member") == member);

        void Check(AnimationClip? clip, SceneObject player)
        {
            foreach (var track in clip?.Tracks ?? [])
            {
                try
                {
                    if (BoundClip.Bind(track, player) is null) Report(track.Target, $"{player.Name} has no {track.Target} to move{Nearest.Hint(track.Target, SceneBuilder.Below(player))}");
                }
                catch (MissingMemberException e) { Report(track.Member, e.Message); }
            }
        }

        // What this file does not say itself comes from a template, whose own file is checked too.
        void Report(string value, string text)
        {
            if (Naming(file.Root, value) is { } element) Mistakes.Tell(file.Path, element, text);
        }

        static XElement? Naming(XElement within, string value) => within.DescendantsAndSelf().FirstOrDefault(at => at.Attributes().Any(attribute => attribute.Value == value));
    }

    /// <summary>Steps and other things that are judged are found by their paths, by side files, too. What only stands there may be called alike.</summary>
    private static void CheckNeighbours(SceneObject root, IReadOnlyDictionary<Component, XElement> made, SceneFile file)
    {
        var judged = root.GetAllBelow<IAuthorsCheck>(inactiveToo: true).OfType<Component>().Where(made.ContainsKey).DistinctBy(component => component.Owner);
        foreach (var alike in judged.GroupBy(component => (component.Owner.Parent, component.Owner.Name)).Where(group => group.Count() > 1))
            Mistakes.Tell(file.Path, made[alike.ElementAt(1)], $"a neighbour is called {alike.Key.Name}, too, and paths find only the first; give them names of their own");
    }

    /// <summary>Many programs draw in millimetres. Whoever scales the model knows that, and some things are large.</summary>
    private static void CheckSizes(SceneFile file)
    {
        const float most = 200;
        foreach (var thing in file.Root.DescendantsAndSelf("Object"))
        {
            if ((string?)thing.Attribute("from") is not { } from || Models.ModelAssets.FileOf(from) != from || thing.AncestorsAndSelf().Any(at => at.Attribute("scale") is not null)) continue;
            if (file.Source.Having(from) is null || Assets.Load<Models.Model>(file.Source, from) is not { } model) continue;
            var size = model.Bounds.Size;
            if (MathF.Max(size.X, MathF.Max(size.Y, size.Z)) is > most and var length) Log.Warn($"{Mistakes.Folder}{file.Path}({SceneFile.Line(thing)}): {from} is {length:0} m large; was it exported in millimetres? Then write scale=\"0.001\"");
        }
    }

    /// <summary>Who measures a desk in centimetres sets the thing over the roof, and looks for it in vain.</summary>
    private static void CheckPlaces(SceneFile file)
    {
        const float most = 50;
        foreach (var place in file.Root.DescendantsAndSelf("Object").Attributes("at"))
            if (!place.Parent!.Ancestors().Any(static around => around.Attribute("scale") is not null) && AuthoredText.TryParse(place.Value, typeof(Vector3), out var read) && read is Vector3 at && at.Length() is > most and var far)
                Mistakes.Tell(file.Path, place, $"{place.Value} is {far:0} m away; places are in metres, not in centimetres", mayBeMeant: true);
    }

    /// <summary>The file beside a resource changes it without being part of it: what it says must mean something there.</summary>
    public static void RunBeside(SceneFile side, SceneObject resource)
    {
        CheckFilms(side);
        foreach (var changed in resource.GetAllBelow<ISideFileCheck>(inactiveToo: true))
            foreach (var (at, problem) in changed.FindMistakes(side.Root)) Mistakes.Tell(side.Path, at, problem);
    }

    /// <summary>Films lie in the folder "side", or are borrowed for it.</summary>
    private static void CheckFilms(SceneFile file)
    {
        foreach (var name in file.Root.Descendants("extUrlMedia").Attributes("absoluteUrl"))
            if (name.Value.Length > 0 && !name.Value.Contains('/')) Mistakes.Tell(file.Path, name, $"{name.Value} is no address; a film in the folder side is opened by <GeneralExtVideoActor> <extVideo absoluteUrl=\"{name.Value}\" /> </GeneralExtVideoActor>");
        // Side files write the address in fields of their own.
        var named = file.Root.Descendants("ExtVideoContainer").Concat(file.Root.Descendants("extVideo")).Attributes("absoluteUrl")
            .Concat(file.Root.Descendants("extVideo").Attributes("url")).Concat(file.Root.Descendants("extVideoActor").Attributes("fileName"));
        foreach (var name in named.Where(static name => name.Value.Length > 0 && !name.Value.Contains('/')))
            if (file.Source.Files.FirstOrDefault(known => known.Equals("side/" + name.Value, StringComparison.OrdinalIgnoreCase)) is { } film)
            {
                // It plays here, and not from a server that tells "1.MP4" from "1.mp4".
                if (!film.EndsWith(name.Value, StringComparison.Ordinal)) Mistakes.Tell(file.Path, name, $"the film {name.Value} is called {film[5..]}, and some servers find it only if you write that", mayBeMeant: true);
            }
            else Mistakes.Tell(file.Path, name, $"there is no film {name.Value} in the folder side{Nearest.Hint(name.Value, file.Source.Files.Where(known => known.StartsWith("side/")).Select(known => known[5..]))}");
    }
}
