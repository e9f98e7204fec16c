using Engine.Content;
using Engine.Scenes;

namespace Player.Viewers;

/// <summary>The root of a model from an older bundle; becomes a <see cref="StructSrcBody"/>.</summary>
[OpensKind("struct", IsOlder = true)]
public sealed class StructSrc : Component
{
    public List<string> viewLayerName = [];

    [NotAuthored] public StructSrcBody? myBody;

    protected override void OnWake() => myBody = Owner.Add<StructSrcBody>(made => made.viewLayerName = viewLayerName);
}

/// <summary>A part of a model from an older bundle; becomes a <see cref="PartBody"/>.</summary>
public sealed class Part : Component
{
    public string showName = "";

    [NotAuthored] public PartBody? partBody;

    protected override void OnWake() => Renew();

    internal void Renew()
    {
        if (partBody == null) partBody = Owner.Add<PartBody>(made => made.showName = made.actorName = showName);
    }
}
