using Engine.Animation;
using Engine.Base;
using Engine.Scenes;

namespace Engine.Content;

/// <summary>Finds what is wrong in a built tree that would only show when it is played or drawn.</summary>
internal static class BuiltCheck
{
    /// <summary>The name in a component that means nothing, and what to say of it; the interface knows its icons.</summary>
    public static Func<Component, (string Name, string Problem)?> WrongName { get; set; } = static _ => null;

    public static void Run(SceneFile file, SceneObject root)
    {
        foreach (var animator in root.GetAllBelow<Animator>(inactiveToo: true))
            foreach (var state in animator.layers.SelectMany(layer => layer.States)) Check(state.Clip, animator.Owner);
        foreach (var player in root.GetAllBelow<ClipPlayer>(inactiveToo: true))
            foreach (var clip in player.clips.Append(player.clip)) Check(clip, player.Owner);
        foreach (var timeline in root.GetAllBelow<TimelinePlayer>(inactiveToo: true))
            foreach (var entry in timeline.entries) Check(entry.Clip, entry.Target == null ? timeline.Owner : entry.Target);
        foreach (var component in root.GetAllBelow<Component>(inactiveToo: true))
            if (WrongName(component) is var (wrong, problem)) Report(wrong, problem);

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
            var element = file.Root.DescendantsAndSelf().FirstOrDefault(at => at.Attributes().Any(attribute => attribute.Value == value));
            if (element is not null) Log.Error($"{file.Path}({SceneFile.Line(element)}): {text}");
        }
    }
}
