using System.Globalization;
using Engine.Interface;
using Engine.Scenes;
using Player.Viewers;

namespace Lessons;

/// <summary>Stands on the boiler. The screen of its desk says in every frame what its gauge and its level glass show.</summary>
public sealed class BoilerPanel : HotFixClassBase
{
    private const float DegreesForEachMegapascal = 168.75f;

    /// <summary>Of saturated steam at 0 MPa and at each 0.1 more.</summary>
    private static readonly float[] Temperatures = [100, 120, 134, 144, 152, 159, 165, 170, 175];

    private SceneObject needle = null!, water = null!;
    private SceneText pressure = null!, temperature = null!, level = null!;
    private float shownTurn = -1, shownLevel = -1;

    public override void Awake()
    {
        (needle, water) = (myTransform!.Find("Manometer/Needle")!, myTransform.Find("LevelGlass/LevelLiquid")!);
        var screen = myTransform.Find("Panel/PanelUpright/PanelDisplay/Shown")!;
        (pressure, temperature, level) = (screen.Find("Pressure")!.Get<SceneText>()!, screen.Find("Temperature")!.Get<SceneText>()!, screen.Find("Level")!.Get<SceneText>()!);
    }

    public override void Update()
    {
        var (turn, share) = (needle.LocalEuler.Z, water.LocalScale.Y);
        if (turn == shownTurn && share == shownLevel) return;
        (shownTurn, shownLevel) = (turn, share);
        // At rest the needle may stand a hair below 0.
        var reading = (turn + 405) % 360 - 45;
        var megapascals = Math.Clamp(reading / DegreesForEachMegapascal, 0, 0.8f);
        pressure.Text = megapascals.ToString("0.00", CultureInfo.InvariantCulture);
        // The cold boiler has no steam yet.
        temperature.Text = megapascals < 0.005f ? "—" : SteamAt(megapascals).ToString("0", CultureInfo.InvariantCulture);
        level.Text = (share * 100).ToString("0", CultureInfo.InvariantCulture);
    }

    private static float SteamAt(float megapascals)
    {
        var below = Math.Min((int)(megapascals * 10), Temperatures.Length - 2);
        return Temperatures[below] + (Temperatures[below + 1] - Temperatures[below]) * (megapascals * 10 - below);
    }
}
