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
