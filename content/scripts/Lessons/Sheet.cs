using Engine.Interface;
using Player.Viewers;

namespace Lessons;

/// <summary>Shows the text that it is told on its child "Sheet", which stays hidden until then.</summary>
public sealed class Sheet : HotFixClassBase
{
    /// <summary>What the sheet has above its button, in metres, and the smallest letters that can still be drawn.</summary>
    private const float Room = 0.2f, Smallest = 0.0065f;

    private float usual;

    public override void Awake() => usual = myTransform!.Find("Sheet/Text")!.Get<SceneText>()!.LetterSize;

    public override void VDefaultVoidMethodStr(string str)
    {
        var sheet = myTransform!.Find("Sheet")!;
        var text = sheet.Find("Text")!.Get<SceneText>()!;
        // Models stress words with stars.
        (text.Text, text.LetterSize) = (str.Replace("**", ""), usual);
        // Nobody knows how long an assistant talks.
        while (text.Height > Room && text.LetterSize > Smallest) text.LetterSize *= 0.95f;
        sheet.Active = true;
    }
}
