using Engine.Base;
using Engine.Interface;
using Player.Core;
using Player.Missions;

namespace Player.TaskFlow;

// One for each control. A control or button that the author does not name is the first one on the object or below it.

/// <summary>A button alone: pressing it is the answer.</summary>
public sealed class UIButtonTrigger : UITrigger
{
    protected override string Chosen => "true";

    internal override bool CanBeConfirmed => base.CanBeConfirmed || Owner.GetBelow<Button>(inactiveToo: true) is not null;

    protected override void OnStart()
    {
        if (confirmBtn == null) confirmBtn = Owner.GetBelow<Button>(inactiveToo: true);
        base.OnStart();
    }
}

public sealed class UIDropdownTrigger : UITrigger
{
    public Dropdown? dropdown;

    protected override string Chosen => dropdown != null && dropdown.Value >= 0 && dropdown.Value < dropdown.options.Count ? dropdown.options[dropdown.Value] : "";

    protected override void OnStart()
    {
        base.OnStart();
        if (dropdown == null) dropdown = Owner.GetBelow<Dropdown>(inactiveToo: true);
        if (dropdown != null) dropdown.onValueChanged.Add(_ => Try(Chosen));
    }
}

public sealed class UIInputFieldTrigger : UITrigger
{
    public InputField? inputField;

    /// <summary>Numbers count without their unit. Words are compared letter for letter later on, so a right one is passed on as its author wrote it.</summary>
    protected override string Chosen
    {
        get
        {
            if (inputField == null) return "";
            // The value names its unit, or what stands beside the field.
            var units = new AskedUnits(triggerDatum == null ? "" : triggerDatum.unit, Owner.GetAllBelow<Label>().FindAll(static label => label.Owner.GetAbove<InputField>() == null).Select(static label => label.Text));
            if (triggerDatum is not TaskStringDatum words)
            {
                var number = WrittenValue.Number(inputField.Text, units);
                // 50.0 % is 50 %, also where only whole numbers are kept.
                return triggerDatum is TaskIntDatum && number.Contains('.') ? number.TrimEnd('0').TrimEnd('.') : number;
            }
            var readings = WrittenValue.Readings(inputField.Text, units);
            return words.rightValues.Find(right => WrittenValue.IsAmong(readings, units, right, Wording.Of(right))) ?? inputField.Text;
        }
    }

    protected override void OnStart()
    {
        base.OnStart();
        if (inputField == null) inputField = Owner.GetBelow<InputField>(inactiveToo: true);
        if (inputField != null) inputField.onEndEdit.Add(_ => Try(Chosen));
    }
}

public sealed class UISliderTrigger : UITrigger
{
    public Slider? slider;

    protected override string Chosen => slider != null ? Culture.Text(slider.Value) : "0";

    protected override void OnStart()
    {
        base.OnStart();
        if (slider == null) slider = Owner.GetBelow<Slider>(inactiveToo: true);
        if (slider != null) slider.onValueChanged.Add(_ => Try(Chosen));
    }
}

public sealed class UIToggleTrigger : UITrigger
{
    public Toggle? toggle;

    protected override string Chosen => $"{toggle != null && toggle.IsOn}";

    protected override void OnStart()
    {
        base.OnStart();
        if (toggle == null) toggle = Owner.GetBelow<Toggle>(inactiveToo: true);
        if (toggle != null) toggle.onValueChanged.Add(_ => Try(Chosen));
    }
}
