namespace Player.Core;

/// <summary>Operating systems, numbered as in the flags of courses. The names are those of the folders that bundles keep for each.</summary>
public enum OSNum { Windows, Android, WebGL, Linux, MacOS, IOS, Harmony }
