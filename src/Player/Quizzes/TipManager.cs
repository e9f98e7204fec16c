using Engine.Interface;
using Engine.Scenes;

namespace Player.Quizzes;

/// <summary>Says something within the quiz window, for a moment or until it is answered.</summary>
public sealed class TipManager : Component
{
    private const float Seconds = 3;

    [Part("Image/Tilte/Button")] public Button closeBtn = null!;
    [Part("Image/Text")] public Label text = null!;
    [Part("Image/Button")] public Button enterBtn = null!;

    private Action? enterCallback;
    private Routine? hiding;

    /// <summary>It holds the learner up until he has answered.</summary>
    public bool IsAsking => Owner.Active && enterBtn.Owner.Active;

    protected override void OnWake()
    {
        closeBtn.onClick.Add(Hide);
        enterBtn.onClick.Add(() =>
        {
            var then = enterCallback;
            Hide();
            then?.Invoke();
        });
    }

    /// <param name="passes">It goes by itself.</param>
    /// <param name="answer">What the button says that confirms.</param>
    public void Show(string text, bool passes, Action? confirmed, string answer = "确定退出")
    {
        enterBtn.Label!.Text = answer;
        this.text.Text = text;
        enterCallback = confirmed;
        // Only a question holds the learner up.
        enterBtn.Owner.Active = Owner.Get<Box>()!.Enabled = Owner.Get<FocusScope>()!.Enabled = !passes;
        Owner.Active = true;
        // The keys would go on in the sheet behind it. Who strikes one twice has agreed to nothing.
        if (!passes) Focus.Set(closeBtn);
        // The time of an earlier tip does not count for this one.
        StopRoutine(hiding);
        hiding = passes ? StartRoutine(HideLater()) : null;
    }

    public void Hide()
    {
        StopRoutine(hiding);
        Owner.Active = false;
    }

    private IEnumerator<IWait?> HideLater()
    {
        yield return Wait.Seconds(Seconds);
        Owner.Active = false;
    }
}
