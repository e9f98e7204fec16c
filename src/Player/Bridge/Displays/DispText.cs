using System.Globalization;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>Writes into texts: those that are set, or the first on its object and below.</summary>
public abstract class DispText : DisplayBase
{
    public IText? targetTMPText;
    public Label? targetUIText;
    public SceneText? targetTextMesh;

    protected override void OnWake()
    {
        if (!targetTMPText.IsAlive() && targetUIText == null && targetTextMesh == null) targetTMPText = Owner.GetBelow<IText>();
    }

    private protected void Write(string text)
    {
        if (targetTextMesh != null) targetTextMesh.Text = text;
        if (targetUIText != null) targetUIText.Text = text;
        if (targetTMPText.IsAlive()) targetTMPText.Text = text;
        else if (targetUIText == null && targetTextMesh == null) Warn(" 没有可用的文本载体");
    }
}

/// <summary>Writes a text or a number.</summary>
public sealed class DispStringIntFloatToTextComponent : DispText
{
    /// <summary>How many digits of a number stand behind the point.</summary>
    public int floatLength = 2;

    /// <summary>Texts are cut at this length; 0 for no limit.</summary>
    public int stringMaxLength;

    public void ShowString(string? text)
    {
        text ??= "";
        Show(stringMaxLength > 0 && text.Length > stringMaxLength ? text[..stringMaxLength] : text);
    }

    public void ShowInt(int value) => Show(value.ToString(CultureInfo.InvariantCulture));

    public void ShowFloat(float value) => Show(value.ToString("F" + Math.Clamp(floatLength, 0, 99), CultureInfo.InvariantCulture));

    private void Show(string text)
    {
        OnStartShow();
        Write(text);
        OnEndShow();
    }
}

/// <summary>Writes what the table that all parts share holds under a name.</summary>
public sealed class DispParamDicItemToTextComponent : DispText
{
    public string targetParamKey = "";

    /// <summary>Follows every change.</summary>
    public bool autoRefresh;

    private string value = "";

    public void Show()
    {
        OnStartShow();
        Refresh();
        OnEndShow();
    }

    protected override void OnUpdate()
    {
        if (autoRefresh) Refresh();
    }

    /// <summary>Where nothing is known the last text stays.</summary>
    private void Refresh()
    {
        value = targetParamKey.Length == 0 ? "" : ParamDictionary.Of(this).GetStringParam(targetParamKey) ?? "";
        if (value.Length > 0) Write(value);
    }
}
