using System.Globalization;
using System.Numerics;
using Engine.Base;
using Engine.Files;
using Engine.Input;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>
/// A view before a display at a fixed distance. It cannot come nearer to the scene: the learner himself grows and shrinks.
/// How fast it moves can be said on each machine.
/// </summary>
public abstract class ScalingHead : Head
{
    /// <summary>The head's distance from what it turns about when it wakes, and the one that a scale of 1 stands for.</summary>
    public float initialDist { get; private set; } = 2;
    public float refrentDist { get; private set; } = 2;

    /// <summary>How fast the view moves aside and up, and scales or walks.</summary>
    public Vector3 trsSpeed = Vector3.One;

    /// <summary>How fast it turns to the side and up.</summary>
    public Vector2 rotSpeedV2 = Vector2.One;

    /// <summary>The least and the greatest yaw and pitch, in degrees.</summary>
    public Vector2 limitedXAngle = new(0, 360), limitedYAngle = new(-15, 75);

    /// <summary>The nearest and the farthest viewing distance. Views that lie farther off raise the latter.</summary>
    public Vector2 limitL = new(0.2f, 10);

    /// <summary>The scales that belong to these distances.</summary>
    [NotAuthored] public Vector2 limitScale;

    /// <summary>How many metres a held key or button leads in a second, for a learner of his own size.</summary>
    protected const float KeySpeed = 0.25f;

    /// <summary>What a frame with Ctrl and plus counts for.</summary>
    public float scaleStepByKeys = 0.02f;

    protected float oriViewL { get; private set; } = 1;

    /// <summary>What the view turns about; its scale is the learner's.</summary>
    public SceneObject? rootObj { get; private set; }

    /// <summary>The files that may say the speeds; the first one that is there counts.</summary>
    protected abstract string[] SpeedFiles { get; }

    protected override void OnWake()
    {
        initialDist = MathF.Max(MathF.Abs(Owner.LocalPosition.Z), 0.01f);
        refrentDist = initialDist / 2;
        limitScale = limitL / initialDist;
        ReadSpeeds();
    }

    public override void Initialize(Ctrller rig)
    {
        base.Initialize(rig);
        rootObj = Owner.Parent;
        if (rootObj != null && Vector3.Distance(rootObj.Position, Owner.Position) is > 0 and var distance) oriViewL = distance;
    }

    public override Vector3 GetForwardPosition() => rootObj == null ? base.GetForwardPosition() : rootObj.Position;

    private void ReadSpeeds()
    {
        if (Array.Find(SpeedFiles, static file => File.Exists(PathOf(file))) is not { } found) return;
        try
        {
            var root = Xml.Parse(File.ReadAllText(PathOf(found))).DocumentElement;
            float Number(string name) => float.TryParse(root?.SelectSingleNode(name)?.InnerText, CultureInfo.InvariantCulture, out var number) ? number : throw new FormatException($"{found}: {name}");
            // All or none: half of a file would be worse than none.
            (rotSpeedV2, trsSpeed) = (new(Number("rx"), Number("ry")), new(Number("tx"), Number("ty"), Number("tz")));
        }
        catch (Exception e) { Log.Warn("读取视点速度配置失败，改用预制体上的速率。 " + e.Message, this); }
    }

    private static string PathOf(string file) => Path.Combine(Folders.Resources, file);

    /// <summary>Lets views lie farther off from now on.</summary>
    protected void RaiseLimit(float distance, float divisor)
    {
        if (distance <= limitL.Y) return;
        limitL.Y = distance;
        limitScale = limitL / divisor;
    }

    /// <summary>Arrows move and plus and minus walk, with Ctrl they turn and scale; a second of them is 60 steps.</summary>
    protected void MoveByKeys()
    {
        var steps = Time.Delta * 60;
        var x = Keyboard.Held(Key.Left) ? -1 : Keyboard.Held(Key.Right) ? 1 : 0;
        var y = Keyboard.Held(Key.Up) ? 1 : Keyboard.Held(Key.Down) ? -1 : 0;
        var z = IsPlusHeld ? 1 : IsMinusHeld ? -1 : 0;
        if (x == 0 && y == 0 && z == 0) return;
        if (!Keyboard.Ctrl)
        {
            TranslateXY(x * KeySpeed * Time.Delta, y * KeySpeed * Time.Delta);
            TranslateZ(z * KeySpeed * Time.Delta);
        }
        else if (!Keyboard.Alt)
        {
            RotAtX(-x * 0.02f * steps);
            RotAtY(y * 0.02f * steps);
            if (z != 0) ScaleByKeys(z);
        }
    }

    protected static bool IsPlusHeld => Keyboard.Held(Key.Plus) || Keyboard.Held(Key.Equals) || Keyboard.Held(Key.KeypadPlus);
    protected static bool IsMinusHeld => Keyboard.Held(Key.Minus) || Keyboard.Held(Key.KeypadMinus);

    protected virtual void ScaleByKeys(int direction) => TranslateL(direction * scaleStepByKeys * Time.Delta * 60);

    protected abstract void RotAtX(float d);
    protected abstract void RotAtY(float d);
    protected abstract void TranslateL(float d);

    protected void TranslateXY(float dx, float dy)
    {
        if (dx == 0 && dy == 0 || rootObj == null || LockTranslating) return;
        rootObj.Position += rootObj.DirectionToWorld(new(dx * trsSpeed.X * rootObj.LocalScale.X, dy * trsSpeed.Y * rootObj.LocalScale.Y, 0));
    }

    /// <param name="d">How far, for a learner who stands as far from what he looks at as at first.</param>
    protected void TranslateZ(float d)
    {
        if (d == 0 || rootObj == null || LockTranslating) return;
        rootObj.Position += rootObj.Forward * (trsSpeed.Z * d * Vector3.Distance(rootObj.Position, Owner.Position) / oriViewL);
    }
}
