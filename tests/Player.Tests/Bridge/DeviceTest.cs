using System.Globalization;
using Engine.Scenes;

namespace Player.Tests.Bridge;

/// <summary>A test with a converter whose texts are kept.</summary>
public abstract class DeviceTest : PlayerTest
{
    protected sealed class Taker : Component
    {
        public readonly List<string> Texts = [];
        public int Last;

        public void Text(string text) => Texts.Add(text);
        public void Number(int number) => Last = number;
        public void Any(string text) => Texts.Add(text);
        public void Any(int number) => Texts.Add(number.ToString(CultureInfo.InvariantCulture));
        public void Any(float number) => Texts.Add(number.ToString(CultureInfo.InvariantCulture));
    }

    private readonly Taker taker = new SceneObject("taker").Add<Taker>();

    protected List<string> Taken => taker.Texts;

    /// <summary>An event whose values are kept.</summary>
    protected SceneEvent Wired(string method)
    {
        var driven = new SceneEvent();
        driven.Wire(new(taker, method));
        return driven;
    }

    protected T Converter<T>(Action<T> setUp, Func<T, SceneEvent> driven) where T : Component, new()
    {
        var made = new SceneObject("converter").Add(setUp);
        driven(made).Wire(new(taker, "Text"));
        return made;
    }
}
