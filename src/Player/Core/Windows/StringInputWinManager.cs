using Engine.Interface;
using Engine.Scenes;

namespace Player.Core;

/// <summary>Asks for texts: one labelled row for each, such as an account and a password.</summary>
[OneInProgram]
public sealed class StringInputWinManager : QVStaticWindow
{
    /// <summary>The room above and below the panel.</summary>
    private const float Margins = 64;

    public static StringInputWinManager? Instance => World.Latest<StringInputWinManager>();

    public Rect? myRectTran;
    [Part] public Label? titleText;
    [Part("Panel/Text")] public Label tipsText = null!;
    public Rect? itemsParent;
    public SceneObject? plainItemTemplate, passwordItemTemplate;
    [Part("Panel/Bottom")] public SceneObject bottomTran = null!;
    [Part] public Button enterBtn = null!;
    public UpdateLayout? updateLayout;

    [NotAuthored] public SceneObject[] itemsObjs = [];
    [NotAuthored] public Label?[] labelTexts = [];
    [NotAuthored] public InputField?[] inputFields = [];

    protected override void OnStart() => myRectTran = Owner.Get<Rect>();

    public void Show(string msgString)
    {
        OpenWindow(false);
        ClearContetn();
        tipsText.Text = msgString;
        Wire(enterBtn, () => CloseWindow(false));
        if (cancelBtn != null) cancelBtn.Owner.Active = false;
        StartRoutine(FitHeight());
    }

    /// <summary>Asks for one text a label. The same question again keeps what was typed, but no password.</summary>
    public void Show(string msgString, string[]? labelStrings, FieldKind[]? contentTypes, Action<string[]> enterAction, Action? cancelAction = null)
    {
        OpenWindow(false);
        if (!IsSameData(msgString, labelStrings)) BuildRows(msgString, labelStrings ?? [], contentTypes ?? []);
        ActivateFirst(HaveFilled() ? _ => true : IsEmpty);
        Wire(enterBtn, () =>
        {
            if (!HaveFilled())
            {
                TipsWinManager.Tell("还有数据没填", TipsKind.Warning);
                ActivateFirst(IsEmpty);
                return;
            }
            var texts = Array.ConvertAll(inputFields, field => field != null ? field.Text : "");
            ClosePasswordless();
            enterAction(texts);
        });
        Wire(cancelBtn, () =>
        {
            ClosePasswordless();
            cancelAction?.Invoke();
        });
        StartRoutine(FitHeight());
    }

    /// <summary>Whoever opens the form next must not find a password, nor a learner the one that was refused.</summary>
    private void ClosePasswordless()
    {
        foreach (var field in inputFields)
            if (field != null && field.Kind == FieldKind.Password) (field.Text, field.Revealed) = ("", false);
        CloseWindow(true);
    }

    /// <summary>Whether the rows that stand there ask exactly this.</summary>
    public bool IsSameData(string tipsStr, string[]? labelStrs)
    {
        if (string.IsNullOrEmpty(tipsStr) || tipsText.Text != tipsStr || labelStrs is null || itemsObjs.Length == 0 || itemsObjs.Length != labelStrs.Length) return false;
        for (var i = 0; i < labelStrs.Length; i++)
            if (labelTexts[i] is var label && (label == null || label.Text != labelStrs[i])) return false;
        return true;
    }

    public bool HaveFilled() => Array.TrueForAll(inputFields, field => field == null || field.Text.Length > 0);

    public void ClearContetn()
    {
        foreach (var item in itemsObjs) item.Destroy();
        (itemsObjs, labelTexts, inputFields) = ([], [], []);
    }

    private void BuildRows(string text, string[] labels, FieldKind[] kinds)
    {
        ClearContetn();
        tipsText.Text = text;
        (itemsObjs, labelTexts, inputFields) = (new SceneObject[labels.Length], new Label?[labels.Length], new InputField?[labels.Length]);
        for (var i = 0; i < labels.Length; i++)
        {
            var kind = i < kinds.Length ? kinds[i] : FieldKind.Plain;
            var row = (kind == FieldKind.Password ? passwordItemTemplate : plainItemTemplate)!.Copy(itemsParent != null ? itemsParent.Owner : Owner);
            (row.Active, row.Name) = (true, i.ToString());
            if (row.Find("Text") is var label && label != null && label.Get<Label>() is { } shown) (labelTexts[i], shown.Text) = (shown, labels[i]);
            if (row.Find("InputField") is var field && field != null)
            {
                inputFields[i] = field.Get<InputField>();
                if (kind != FieldKind.Password && inputFields[i] is var plain && plain != null) plain.Kind = kind;
                field.Name = "InputField" + i;
            }
            itemsObjs[i] = row;
        }
        bottomTran.SetAsLastSibling();
    }

    private void ActivateFirst(Predicate<InputField> wanted)
    {
        if (Array.Find(inputFields, field => field != null && wanted(field)) is var found && found != null) found.Activate();
    }

    private static bool IsEmpty(InputField field) => field.Text.Length == 0;

    private IEnumerator<IWait?> FitHeight()
    {
        if (updateLayout != null) updateLayout.Refresh(true);
        yield return null;
        yield return null;
        if (myRectTran != null && Owner.Find("Panel") is var panel && panel != null && panel.Get<Rect>() is { } content)
            myRectTran.SetSize(myRectTran.Size with { Y = content.Size.Y + Margins });
    }

    private static void Wire(Button? button, Action action)
    {
        if (button == null) return;
        button.Owner.Active = true;
        button.onClick.ClearAll();
        button.onClick.Add(action);
    }
}
