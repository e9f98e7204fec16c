using System.Globalization;
using Engine.Base;
using Engine.Scenes;

namespace Player.Bridge;

/// <summary>Draws random numbers: one when it is started, then others until the run ends.</summary>
public abstract class FwvRandom<T> : FarWeaveBase
{
    /// <summary>Seconds from one to the next; 0 for every frame, less than 0 for no other.</summary>
    public float interval;

    public SceneEvent drivingEventByFirst = new(), drivingEventAlways = new();

    private double preTime;
    private T? value;

    private protected abstract T Draw();

    private protected abstract void Drive(SceneEvent driven, T value, ref bool flag);

    private protected void Begin()
    {
        OnStartTransData();
        value = Draw();
        haveResultData = true;
        Drive(drivingEventByFirst, value, ref drivenByFirstDatum);
        preTime = Time.Now;
    }

    protected override void OnUpdateDrivingEvent()
    {
        if (!drivingEventAlways.IsSet) return;
        if (!Numbers.Same(interval, 0))
        {
            if (interval < 0 || Time.Now - preTime <= interval) return;
            preTime = Time.Now;
        }
        value = Draw();
        Drive(drivingEventAlways, value, ref transferring);
    }

    /// <summary>Both ends can come.</summary>
    private protected static float Between(float min, float max) => min + (max - min) * (Random.Shared.Next((1 << 24) + 1) / (float)(1 << 24));

    /// <summary>The end never comes, unless it is the start too. Exchanged ends are put right.</summary>
    private protected static int Between(int min, int end)
    {
        if (end < min) (min, end) = (end, min);
        return min == end ? min : Random.Shared.Next(min, end);
    }
}

public sealed class FwvRandomFloat : FwvRandom<float>
{
    public float minValueInclusive, maxValueInclusive = 1;

    public float MinValueInclusive { get => minValueInclusive; set => minValueInclusive = value; }
    public float MaxValueInclusive { get => maxValueInclusive; set => maxValueInclusive = value; }

    public void StartTransData() => Begin();

    private protected override float Draw() => Between(minValueInclusive, maxValueInclusive);

    private protected override void Drive(SceneEvent driven, float value, ref bool flag) => DriveEventWithFloat(driven, value, ref flag);
}

public sealed class FwvRandomInt : FwvRandom<int>
{
    public int minValueInclusive, maxValueExclusive = 10;

    public void StartTransData() => Begin();

    private protected override int Draw() => Between(minValueInclusive, maxValueExclusive);

    private protected override void Drive(SceneEvent driven, int value, ref bool flag) => DriveEventWithInt(driven, value, ref flag);
}

/// <summary>Several numbers at once, handed on as one text with "," between them.</summary>
public abstract class FwvRandomList<T> : FwvRandom<T[]> where T : IFormattable
{
    /// <summary>More would hold the player up, each time that they are drawn.</summary>
    private const int Most = 10_000;

    public int resultFloatsCount = 10;

    public int ResultFloatsCount { get => resultFloatsCount; set => resultFloatsCount = value; }

    private protected abstract T DrawOne();

    private protected override T[] Draw()
    {
        if (resultFloatsCount < 1) Log.Info($"{Owner.Name}的脚本{GetType().Name}的resultFloatsCount必须大于等于1才有效", this);
        var drawn = new T[Math.Clamp(resultFloatsCount, 0, Most)];
        for (var i = 0; i < drawn.Length; i++) drawn[i] = DrawOne();
        return drawn;
    }

    private protected override void Drive(SceneEvent driven, T[] value, ref bool flag) =>
        DriveEventWithString(driven, string.Join(',', value.Select(static one => one.ToString(null, CultureInfo.InvariantCulture))), ref flag);
}

public sealed class FwvRandomFloats : FwvRandomList<float>
{
    public float minValueInclusive, maxValueInclusive = 1;

    public float MinValueInclusive { get => minValueInclusive; set => minValueInclusive = value; }
    public float MaxValueInclusive { get => maxValueInclusive; set => maxValueInclusive = value; }

    /// <param name="any">Any text starts it; what it says does not count.</param>
    public void StartTransData(string? any) => Begin();

    private protected override float DrawOne() => Between(minValueInclusive, maxValueInclusive);
}

public sealed class FwvRandomInts : FwvRandomList<int>
{
    public int minValueInclusive, maxValueExclusive = 10;

    public int MinValueInclusive { get => minValueInclusive; set => minValueInclusive = value; }

    /// <summary>It is the exclusive one; scenes know it under this name.</summary>
    public int MaxValueInclusive { get => maxValueExclusive; set => maxValueExclusive = value; }

    public void StartTransData() => Begin();

    private protected override int DrawOne() => Between(minValueInclusive, maxValueExclusive);
}
