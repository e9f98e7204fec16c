namespace Player.Core;

/// <summary>The role of the signed-in user.</summary>
public enum UserType { General, Teacher, Developer, God, TeachingAdmin, Admin }
