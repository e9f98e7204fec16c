using Engine.Base;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.Missions;

/// <summary>
/// A sheet of paper that a report is written on: whose it is and how it went, then lines in their order, values, and a
/// summary. Whoever has such lines hands them over.
/// </summary>
public sealed class ReportSheet : Component
{
    public Image? logoImg;
    public Label? titleText, missionText, accountText, userNameText, completionRateText, scoreText, dateText;
    public SceneObject? reportContentTran, dataLabel, summaryLabel, summaryInfo;

    /// <summary>What was written on it, in contrast to what the sheet says by itself.</summary>
    public List<Label> Lines { get; } = [];

    /// <summary>What stands on it has been handed in: it says the same as the record, whatever is done later.</summary>
    [NotAuthored] public bool IsFrozen;

    /// <summary>Told whenever the report is written anew.</summary>
    [NotAuthored] public Action? Begun;

    protected override void OnWake()
    {
        logoImg!.Texture = SystemSetting.systemLogo?.Texture;
        logoImg.Owner.Active = logoImg.Texture is not null;
        SignedInUser.Current.Changed += WritePerson;
    }

    protected override void OnDestroy() => SignedInUser.Current.Changed -= WritePerson;

    /// <summary>Each platform knows the learner by a name of its own, and he may sign in there with the report before him.</summary>
    private void WritePerson() => (accountText!.Text, userNameText!.Text) = (SystemSetting.userAcount, SystemSetting.userName);

    /// <summary>Takes a fresh sheet.</summary>
    public void Begin(string title, string about)
    {
        (titleText!.Text, missionText!.Text) = (title, about);
        WritePerson();
        foreach (var line in Lines) line.Owner.Parent!.Destroy();
        Lines.Clear();
        dataLabel!.Active = false;
        Begun?.Invoke();
    }

    public void WriteHeading(string name, string text) => Write("ReportTaskLine", name, text);

    /// <param name="poor">Done badly: it stands out.</param>
    public void WriteLine(string name, string text, bool poor = false)
    {
        var line = Write("ReportStepLine", name, text);
        if (poor) line.Color = Theme.ColorOf("pErr");
    }

    /// <summary>From here on the lines are values.</summary>
    public void BeginData()
    {
        dataLabel!.Active = true;
        dataLabel.SetAsLastSibling();
    }

    /// <param name="completion">What stands before the share that is done, and <paramref name="points"/> before the points.</param>
    public void End(int done, int all, float score, string completion, string points)
    {
        summaryLabel!.SetAsLastSibling();
        summaryInfo!.SetAsLastSibling();
        completionRateText!.Text = $"{(all == 0 ? 0 : done * 100 / all)}%";
        scoreText!.Text = Culture.Text(score);
        dateText!.Text = Time.LocalNow.ToShortDateString();
        summaryInfo.GetBelow<Label>(inactiveToo: true)!.Text = $"{completion} {completionRateText.Text}    {points} {scoreText.Text}";
    }

    private Label Write(string template, string name, string text)
    {
        var line = Store.Create(template, reportContentTran)!;
        line.Name = name;
        var label = line.GetBelow<Label>(inactiveToo: true)!;
        label.Text = text;
        Lines.Add(label);
        return label;
    }
}
