namespace Player.Core;

/// <summary>The outside education platform that a run reports to.</summary>
public enum ExtServer { none, ilabx, qvstatic, vlvr, smartedu, ilabxtest }
