using System.Globalization;
using Engine.Animation;
using Engine.Base;
using Player.Viewers;

namespace Lessons;

/// <summary>
/// Moves a person as long as he speaks. It stands beside his animator; an event calls it with "Talk 3.4": the trigger Talk
/// now, and Idle after 3.4 seconds.
/// </summary>
public sealed class Speaker : HotFixClassBase
{
    private double end = double.PositiveInfinity;

    public override void VDefaultVoidMethodStr(string str)
    {
        var words = str.Split(' ');
        Show(words[0]);
        end = words.Length > 1 ? Time.Now + float.Parse(words[1], CultureInfo.InvariantCulture) : double.PositiveInfinity;
    }

    public override void Update()
    {
        if (Time.Now < end) return;
        end = float.PositiveInfinity;
        Show("Idle");
    }

    private void Show(string trigger) => myTransform!.Get<Animator>()!.SetTrigger(trigger);
}
