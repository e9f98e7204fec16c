using Engine.Base;

namespace Player.Lan;

public static class Sys
{
    /// <summary>The nearest whole second since 1970.</summary>
    public static long GetTimeStamp() => (long)Math.Round(Time.UtcMilliseconds / 1000.0);
}
