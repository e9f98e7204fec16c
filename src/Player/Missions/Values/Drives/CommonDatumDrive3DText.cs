using Engine.Interface;

namespace Player.Missions;

/// <summary>Writes the value with its unit onto something in the scene.</summary>
public class CommonDatumDrive3DText : DatumDrive
{
    public Datum? myDatum;
    public SceneText? target3DText;

    protected override Datum? Datum() => myDatum;

    protected override void Show(Datum datum)
    {
        if (target3DText != null) target3DText.Text = TextOf(datum);
    }
}
