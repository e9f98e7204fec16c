using Engine.Audio;
using Engine.Base;
using Engine.Interface;
using Engine.Scenes;
using Player.Media;

namespace Player.Quizzes;

/// <summary>Shows the question of a page: its words, and beside the options its picture, its model or its sound.</summary>
public sealed class QuestionManager : Component
{
    [Part] public Label number = null!;
    [Part("Text")] public Label description = null!;

    /// <summary>What stands beside the options.</summary>
    [Part] public SceneObject medium = null!;
    [Part("Image")] public QuizPicture image = null!;
    [Part("modelParent")] public QuizPicture go = null!;
    [Part] public Button playBtn = null!;

    private AudioSource sound = null!;
    private Routine? loading;

    protected override void OnWake()
    {
        sound = Owner.GetOrAdd<AudioSource>();
        playBtn.onClick.Add(() =>
        {
            sound.Stop();
            sound.Play();
        });
    }

    public void Clear()
    {
        Silence();
        sound.Clip = null;
        image.Clear();
        go.Clear();
        number.Text = description.Text = "";
        medium.Active = false;
    }

    public void Silence()
    {
        StopRoutine(loading);
        sound.Pause();
    }

    public void Show(Quiz quiz, int page)
    {
        Clear();
        var quizzes = Owner.GetAbove<QuizManager>()!;
        var shown = quizzes.Sheet.QuestionOf(quiz);
        number.Text = $"第 {page + 1} 题 · {(quiz.IsSingle ? "单选" : "多选")}{(quizzes is { HaveSubmitted: false, answerManager.Rule: { Length: > 0 } rule } ? " · " + rule : "")}";
        description.Text = shown.Words;
        medium.Active = shown.Kind != QuizMediumKind.Text;
        image.Owner.Active = shown.Kind == QuizMediumKind.Picture;
        go.Owner.Active = shown.Kind == QuizMediumKind.Model;
        playBtn.Owner.Active = shown.Kind == QuizMediumKind.Sound;
        if (shown.Kind == QuizMediumKind.Sound) loading = StartRoutine(UpdateAudio(shown.PlaceIn(quizzes.QuizLibName)));
        else if (shown.Kind != QuizMediumKind.Text) (shown.Kind == QuizMediumKind.Picture ? image : go).Show(shown, quizzes);
    }

    private IEnumerator<IWait?> UpdateAudio(string address)
    {
        using var load = MediaFile.Read(this, address, bytes => AudioClip.Decode(address, bytes));
        yield return load;
        if (load.Take() is not { } clip)
        {
            Log.Error($"The sound {address} cannot be played: {load.Reason}");
            yield break;
        }
        sound.Clip = clip;
        sound.Play();
    }
}
