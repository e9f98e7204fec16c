namespace Engine.Scenes;

/// <summary>A component that places its object by rules of its own, and is told of whatever may change them.</summary>
internal interface IPoseDriver
{
    /// <summary>Somebody wrote the local position directly.</summary>
    void PositionWritten();

    /// <summary>The object hangs under another one now.</summary>
    void ParentChanged();

    /// <summary>A child came, went, changed its place in the row or was switched.</summary>
    void ChildrenChanged();

    /// <summary>The object itself was moved, turned or scaled, not one above it.</summary>
    void Moved();
}
