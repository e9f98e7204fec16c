/*
 * Writes the value into the label on targetText, or on its own object if that is not set; without
 * an IText there, nothing is written.
 */
using Engine.Interface;
using Engine.Scenes;

namespace Player.Missions;

/// <summary>Writes the value with its unit into a label.</summary>
public sealed class CommonDatumDriveTextMesh : DatumDrive
{
    public Datum? myDatum;
    public SceneObject? targetText;

    protected override Datum? Datum() => myDatum;

    protected override void Show(Datum datum)
    {
        var target = targetText != null ? targetText : Owner;
        if (target.Get<IText>() is { } text) text.Text = TextOf(datum);
    }
}
