using Engine.Scenes;

namespace Player.Bridge;

/// <summary>When a converter drives one of its events: with every value, with the first of a run, or when the run ends.</summary>
public enum DrivingType { Always, OnceAtStartTime, OnceAtEndTime }

/// <summary>An event and when it is driven, for components with a list of them.</summary>
public sealed class DataDrivingEvent
{
    public DrivingType drivingType;
    public SceneEvent targetEvent = new();
}

/// <summary>How long a way stays open for values.</summary>
public enum EDataValveType { OnceAfterReset, Binding, Streaming }

/// <summary>Which of the three axes a value moves.</summary>
public enum Axis { X, Y, Z, XZ, XY, YZ, All }

public enum AxisXYZ { X, Y, Z }

public enum Plane { XZ, XY, YZ }

/// <summary>Where rows and columns lie against the origin of what they stand in.</summary>
public enum AlignType { TopLeft, TopCenter, TopRight, MiddleLeft, MiddleCenter, MiddleRight, BottomLeft, BottomCenter, BottomRight }
