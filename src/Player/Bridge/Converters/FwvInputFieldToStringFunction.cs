using Engine.Interface;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>Hands on what stands in a text field: at the start, in every frame and at the end.</summary>
public sealed class FwvInputFieldToStringFunction : FarWeaveBase
{
    /// <summary>The second one counts where the first is not set.</summary>
    public InputField? sourceInputField, sourceTMP_InputField;

    public SceneEvent drivingEventByFirstDatum = new(), drivingEventAllways = new(), drivingEventByLastDatum = new();

    private InputField? Field => sourceInputField != null ? sourceInputField : sourceTMP_InputField;

    public void StartTransData()
    {
        OnStartTransData();
        haveResultData = true;
        Drive(drivingEventByFirstDatum, ref drivenByFirstDatum);
    }

    protected override void OnUpdateDrivingEvent() => Drive(drivingEventAllways, ref transferring);

    public override void EndTransData()
    {
        base.EndTransData();
        if (!drivenByLastDatum) Drive(drivingEventByLastDatum, ref drivenByLastDatum);
        Reset();
    }

    private void Drive(SceneEvent driven, ref bool flag)
    {
        var field = Field;
        if (driven.IsSet && field != null) DriveEventWithString(driven, field.Text, ref flag);
    }
}
