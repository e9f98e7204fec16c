using System.Numerics;
using Engine.Animation;
using Engine.Animation.Tweens;
using Engine.Rendering;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>What tweens and clips can move in the interface.</summary>
public static class InterfaceValues
{
    /// <summary>Where an element of the interface stands, seen from its anchors.</summary>
    public static readonly AnimatedValue<SceneObject, Vector2> Offset = new(o => o.Get<Rect>()!.Offset, (o, v) => o.Get<Rect>()!.Offset = v, Animatable.LocalPosition);
    public static readonly AnimatedValue<Rect, Vector2> Size = new(rect => rect.Size, (rect, v) => rect.SetSize(v));
    public static readonly AnimatedValue<Group, float> GroupAlpha = new(group => group.Alpha, (group, v) => group.Alpha = v);
    public static readonly AnimatedValue<IText, Color> TextColor = new(text => text.Color, (text, v) => text.Color = v);
    public static readonly AnimatedValue<IText, float> TextAlpha = new(text => text.Color.A, (text, v) => text.Color = text.Color.WithAlpha(v), TextColor);
    public static readonly AnimatedValue<Image, Color> ImageColor = new(image => image.Color, (image, v) => image.Color = v);
    public static readonly AnimatedValue<Image, float> ImageAlpha = new(image => image.Color.A, (image, v) => image.Color = image.Color.WithAlpha(v), ImageColor);
    public static readonly AnimatedValue<Icon, Color> IconColor = new(icon => icon.Color, (icon, v) => icon.Color = v);
    public static readonly AnimatedValue<Box, Color> BoxFill = new(box => box.Fill, (box, v) => box.Fill = v);
    public static readonly AnimatedValue<Label, int> VisibleLetters = new(label => label.VisibleLetters, (label, v) => label.VisibleLetters = v);

    /// <summary>What has a value of its own must be known by it, or two tweens would pull at the same thing.</summary>
    internal static void Register()
    {
        MemberValue.Name(typeof(Group), "alpha", GroupAlpha);
        MemberValue.Name(typeof(Label), "color", TextColor);
        MemberValue.Name(typeof(Image), "color", ImageColor);
        MemberValue.Name(typeof(Icon), "color", IconColor);
        MemberValue.Name(typeof(Box), "fill", BoxFill);
    }
}

/// <summary>Starts the movements that the interface uses most.</summary>
public static class InterfaceTweens
{
    extension(Tween)
    {
        /// <summary>Gives a label a text that appears letter by letter.</summary>
        public static Tween Type(Label target, string text, float seconds)
        {
            target.Text = text;
            Tween.Set(target, InterfaceValues.VisibleLetters, 0);
            var letters = RichText.Parse(text, new(18, 28) { Rich = target.Rich }).Text.Length;
            return Tween.To(target, InterfaceValues.VisibleLetters, letters, seconds).Then(() => target.VisibleLetters = -1);
        }

        public static Tween Alpha(Group target, float end, float seconds) => Tween.To(target, InterfaceValues.GroupAlpha, end, seconds).AsFade(() => Fades.Begin(target.Owner, seconds));

        public static Tween Color(Image target, Color end, float seconds) => Tween.To(target, InterfaceValues.ImageColor, end, seconds);

        public static Tween Alpha(Image target, float end, float seconds) => Tween.To(target, InterfaceValues.ImageAlpha, end, seconds);

        public static Tween Color(IText target, Color end, float seconds) => Tween.To(target, InterfaceValues.TextColor, end, seconds);

        public static Tween Alpha(IText target, float end, float seconds) => Tween.To(target, InterfaceValues.TextAlpha, end, seconds);

        public static Tween Size(Rect target, Vector2 end, float seconds) => Tween.To(target, InterfaceValues.Size, end, seconds);

        /// <summary>Moves an element of the interface to a place seen from its anchors.</summary>
        public static Tween Offset(Rect target, Vector2 end, float seconds) => Tween.To(target.Owner, InterfaceValues.Offset, end, seconds);
    }
}
