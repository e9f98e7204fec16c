using Engine.Animation.Tweens;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Lets the text of the same object appear letter by letter, whenever it has changed.</summary>
public sealed class EffectTypeWriter : Component
{
    /// <summary>Whether the text that stands there from the start is typed in too.</summary>
    public bool runAtStart = true;

    /// <summary>Seconds for ten letters.</summary>
    public float speed = 1;

    private Label? targetText;
    private string preString = "";
    private Tween? writing;

    protected override void OnWake() => targetText = Owner.Get<Label>();

    protected override void OnStart()
    {
        if (!runAtStart && targetText != null) preString = targetText.Text;
    }

    protected override void OnLateUpdate()
    {
        if (targetText == null || targetText.Text == preString) return;
        var (label, text) = (targetText, preString = targetText.Text);
        writing?.Stop();
        label.VisibleLetters = -1;
        // Less than ten letters are read at once.
        var seconds = speed * (text.Length / 10);
        if (seconds > 0) writing = Tween.Number(label, 0, text.Length, seconds, letters => label.VisibleLetters = (int)letters).Then(() => label.VisibleLetters = -1);
    }
}
