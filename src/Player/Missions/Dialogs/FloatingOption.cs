using System.Numerics;
using Engine.Animation.Tweens;
using Engine.Base;
using Engine.Interface;
using Engine.Physics;
using Engine.Scenes;
using Player.Controllers;

namespace Player.Missions;

/// <summary>One of the things that answer a question: a click marks it, another one takes the mark away.</summary>
public abstract class FloatingOption : Actor
{
    [Part("Text")] public SceneText optionText = null!;

    /// <summary>Carries the copy.</summary>
    [Part("Root")] public SceneObject optionTranRoot = null!;

    /// <summary>Seconds in which nobody takes back what he has marked: a slow double click means its answer.</summary>
    private const double TimeToSee = 0.5;

    private bool showResult;
    private double markedAt = double.NegativeInfinity;

    [NotAuthored] public QuestionOption optionInfo = null!;
    public bool IsSelected { get; private set; }
    public bool SelectWrongAnswer => showResult && IsSelected && !optionInfo.isAnswer;
    public bool UnselectRightAnswer => showResult && !IsSelected && optionInfo.isAnswer;

    /// <summary>Lets a small copy of a thing of the scene float over the option's text.</summary>
    /// <param name="size">The longest side of the copy.</param>
    /// <param name="turn">Turns the copy, in degrees.</param>
    protected void Show(SceneObject? thing, float size, Vector3 turn = default)
    {
        if (thing == null) return;
        var copy = thing.Copy(optionTranRoot);
        copy.Active = true;
        // It is only looked at: what it does in the scene it must not do here.
        foreach (var actor in copy.GetAllBelow<Actor>(inactiveToo: true)) actor.Destroy();
        foreach (var collider in copy.GetAllBelow<Collider>(inactiveToo: true)) collider.Destroy();
        copy.LocalPosition = Vector3.Zero;
        copy.LocalEuler += turn;
        var box = CtrllerUtility.GetBounds(copy);
        var largest = MathF.Max(box.Size.X, MathF.Max(box.Size.Y, box.Size.Z)) / optionTranRoot.WorldScale.X;
        // What cannot be seen keeps its size.
        if (largest <= 0) return;
        var factor = size / largest;
        copy.LocalPosition = -factor * optionTranRoot.PointToLocal(box.Center);
        var full = copy.LocalScale * factor;
        copy.LocalScale = Vector3.Zero;
        Tween.Scale(copy, full, 0.5f);
    }

    public override void DoWnFuncBtnUp(Hand hand)
    {
        base.DoWnFuncBtnUp(hand);
        if (showResult || !hand.ReleasedOnPressed || hand.ClicksAgain(this) || IsSelected && Time.Now - markedAt < TimeToSee) return;
        IsSelected = !IsSelected;
        Mark();
        if (!IsSelected || Owner.Parent == null) return;
        markedAt = Time.Now;
        // One right answer: choosing another thing takes the choice back.
        var all = Owner.Parent.GetAllBelow<FloatingOption>();
        if (all.Count(option => option.optionInfo.isAnswer) != 1) return;
        foreach (var other in all)
            if (other != this && other.IsSelected)
            {
                other.IsSelected = false;
                other.Mark();
            }
    }

    public override void DoWnHandEnter(Hand hand)
    {
        base.DoWnHandEnter(hand);
        if (showResult || IsSelected) Mark();
    }

    /// <summary>The mark goes before the outline that follows the pointer.</summary>
    public override void DoWnHandExit(Hand hand)
    {
        base.DoWnHandExit(hand);
        Mark();
    }

    public void ShowResult()
    {
        showResult = true;
        if (SelectWrongAnswer) Log.Info(Owner.Name + " 选项不是正确选项，但你做了选择。", this);
        if (UnselectRightAnswer) Log.Info(Owner.Name + " 选项应该选择，但你没有选。", this);
        Mark();
    }

    private void Mark()
    {
        if (SelectWrongAnswer) ShowHighlight(0, 2);
        else if (UnselectRightAnswer) ShowHighlight(0, 3);
        else if (IsSelected) ShowHighlight(0, 1);
        else HideHighlight();
    }
}

/// <summary>How the panels of such questions are laid out.</summary>
internal static class FloatingPanel
{
    public const float Appearing = 0.5f;

    /// <summary>How much longer the board behind a panel is when it says why, and where the buttons are then.</summary>
    private const float LongBoard = 1.17f, LowButtons = -2.17f;

    /// <summary>The height of the board, and of the explanation that it has room for.</summary>
    private const float Board = 4.1f, Explanation = 0.53f;

    /// <summary>Two rows are all that can be seen at once: more options stand beside one another.</summary>
    private static int Columns(int count) => count <= 4 ? 2 : (count + 1) / 2;

    /// <summary>Where an option stands among so many.</summary>
    public static Vector3 Spot(int index, int count)
    {
        var columns = Columns(count);
        return new((index % columns - (columns - 1) / 2f) * 2, (index / columns - 0.5f) * -1.4f, 0);
    }

    /// <summary>Makes a panel as wide as its options need.</summary>
    public static void Widen(int count, SceneObject board, SceneText title, SceneObject? result, params ReadOnlySpan<Actor> buttons)
    {
        var columns = Columns(count);
        if (columns == 2) return;
        board.LocalScale = new(columns / 2f + 0.04f, 1, 1);
        title.Width *= columns / 2f;
        if (result != null) result.GetBelow<SceneText>(inactiveToo: true)!.Width *= columns / 2f;
        // Those that stand at the edge stay there; nearer to the eye than the board, they would be seen beyond it.
        foreach (var button in buttons)
            if (button.Owner.LocalPosition.X > 0) button.Owner.LocalPosition += new Vector3((columns - 2) * 0.92f, 0, 0);
    }

    public static void Unfold(SceneObject target)
    {
        target.LocalScale = new(1, 0, 1);
        Tween.Scale(target, Vector3.One, Appearing);
    }

    /// <summary>Says why, below the options; the buttons make room.</summary>
    public static void Explain(SceneObject result, string text, SceneObject board, params ReadOnlySpan<Actor> buttons)
    {
        result.Active = true;
        var letters = result.GetBelow<SceneText>(inactiveToo: true)!;
        letters.Text = text;
        // A very long one is written smaller, or it would reach out of the picture.
        while (letters.Height > 2 * Explanation && letters.LetterSize > 0.07f) letters.LetterSize *= 0.9f;
        var more = MathF.Max(0, letters.Height - Explanation);
        result.LocalPosition -= new Vector3(0, more / 2, 0);
        Unfold(result);
        Tween.Scale(board, board.LocalScale with { Y = LongBoard + more / Board }, Appearing);
        foreach (var button in buttons) Tween.LocalPosition(button.Owner, button.Owner.LocalPosition with { Y = LowButtons - more }, Appearing);
    }

    /// <param name="length">Letters in a line; 0 for one line.</param>
    public static string Wrap(string text, int length) => length <= 0 ? text : string.Join('\n', text.Chunk(length).Select(line => new string(line)));
}
