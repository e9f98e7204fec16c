namespace Player.Core;

/// <summary>The class of machine that the controller rig is made for.</summary>
public enum PlatformNum { PCMK, VR, Android, CAVE, Web, TarpanEdge }
