using Engine.Base;

namespace Engine.Hosting;

public enum PermissionAnswer { Granted, Denied, DeniedForGood }

/// <summary>Asks the learner for what some systems let no program do unasked, such as "android.permission.CAMERA".</summary>
public static class Permissions
{
    /// <summary>Who answers. A desktop grants everything.</summary>
    public static Func<string, PermissionAnswer> Answerer { get; set; } = GrantAll;

    /// <summary>The answer comes in the next frame or later.</summary>
    public static void Ask(string permission, Action<PermissionAnswer> answer) => MainThread.Post(() => answer(Answerer(permission)));

    internal static void Reset() => Answerer = GrantAll;

    private static PermissionAnswer GrantAll(string permission) => PermissionAnswer.Granted;
}
