using Engine.Interface;
using Player.Viewers;

namespace Lessons;

/// <summary>Shows the text that it is told on its child "Sheet", which stays hidden until then.</summary>
public sealed class Sheet : HotFixClassBase
{
    public override void VDefaultVoidMethodStr(string str)
    {
        var sheet = myTransform!.Find("Sheet")!;
        sheet.Find("Text")!.Get<SceneText>()!.Text = str;
        sheet.Active = true;
    }
}
