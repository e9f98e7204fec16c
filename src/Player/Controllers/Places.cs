namespace Player.Controllers;

/// <summary>Ground that the learner can be brought to.</summary>
public sealed class WalkArea : Actor;

/// <summary>A mark that brings the learner to its place.</summary>
public sealed class PortalPoint : Actor;
