namespace Desktop.Tests.Lessons;

/// <summary>Lessons of the sample content in the real window, from the first step to the report, by a mouse that clicks, turns and drags.</summary>
public sealed class LessonTests
{
    private const int Accent = 0x62D5D1, DoneMark = 0x9CDC74;

    /// <summary>What is wider and taller in the accent colour is a button. Places where something belongs have an edge of that colour.</summary>
    private const int Button = 60, Filled = 8;

    /// <summary>How much of the window has no clock in it.</summary>
    private const int Still = 1280;

    [Fact]
    public void TheGearReducerIsAssembled() => Work("gearbox-assembly[iani]",
        Click(335, 602) + Hold(703, 497, 3.3f),
        Click(253, 417) + Turn(860, 485, 10, 10, -90, 105),
        Click(495, 608) + Drag(1071, 464, 901, 431),
        Click(571, 596) + Drag(987, 541, 923, 464),
        Click(659, 602) + Drag(923, 464, 747, 442),
        Drag(467, 486, 681, 453),
        Drag(374, 475, 615, 453),
        Click(734, 574) + Turn(609, 492, 36, 36, 180, 550),
        Click(300, 588) + "sleep 2 " + Click(288, 203) + "type --args 1 0.20 sleep 0.3 " + Click(484, 260),
        Click(959, 601) + Drag(331, 420, 844, 412),
        Click(338, 588) + Turn(813, 528, 10, 10, -90, 105),
        Click(956, 596) + Drag(1002, 464, 742, 451),
        Click(300, 588) + "sleep 2 " + Click(288, 203) + "type --args 1 0.30 sleep 0.3 " + Click(484, 260),
        Click(1068, 591) + Hold(688, 330, 3));

    [Fact]
    public void ThePumpIsTakenApart() => Work("pump-dismantling[iani]",
        Click(632, 534) + Turn(971, 259, 15, 15, -90, -250),
        Click(1110, 464) + Turn(498, 523, 9, 9, 0, -215),
        Click(709, 467) + Drag(615, 223, 621, 47),
        Click(747, 439) + Drag(613, 210, 615, 47),
        Click(934, 558) + Drag(549, 464, 330, 530),
        Click(445, 580) + Turn(318, 224, 7, 9, 20, -200),
        Click(648, 629) + Drag(659, 399, 440, 464),
        Click(445, 580) + Turn(341, 306, 7, 7, 30, -200),
        Click(1000, 515) + Drag(670, 442, 429, 519),
        Click(967, 662) + Drag(714, 379, 440, 508));

    /// <param name="steps">What the hands do for each step, in the pixels of the window.</param>
    private static void Work(string lesson, params string[] steps)
    {
        var content = AppContext.BaseDirectory;
        while (!Directory.Exists(Path.Combine(content, "content", "models"))) content = Path.GetDirectoryName(content)!;
        using var display = VirtualDisplay.Open(1640, 960);
        using var program = display.StartProgram(Path.Combine(content, "content", lesson), "--size", "1600x881");
        try
        {
            display.WaitFor(Accent, Button, Filled);
            display.Do("search --sync --onlyvisible --class Desktop windowactivate --sync");
            display.ClickAway(Accent, Filled);
            for (var done = 0; done < steps.Length; done++)
            {
                // The view goes to the next step.
                display.WaitForRest(Still);
                for (var tries = 1; display.Marks(DoneMark) <= done; tries++)
                {
                    Assert.True(tries <= 4, $"Step {done + 1} of {lesson} cannot be done");
                    display.Do("search --onlyvisible --class Desktop " + steps[done]);
                    for (var begun = Environment.TickCount64; display.Marks(DoneMark) <= done && Environment.TickCount64 - begun < 8_000; Thread.Sleep(200))
                        // On a busy machine the hand may let go too early. Whoever is asked says that this was all.
                        if (display.Shows(Accent, Button, Filled)) display.ClickAway(Accent, Filled);
                }
            }
            Assert.Equal(steps.Length, display.Marks(DoneMark));
        }
        finally { program.Kill(); }
    }

    private static string Click(int x, int y) => $"mousemove --window %1 {x} {y} sleep 0.4 mousedown 1 sleep 0.1 mouseup 1 sleep 1 ";

    private static string Hold(int x, int y, float seconds) => FormattableString.Invariant($"mousemove --window %1 {x} {y} sleep 0.4 mousedown 1 sleep {seconds} mouseup 1 ");

    private static string Drag(int fromX, int fromY, int toX, int toY) =>
        Follow(share => (fromX + (toX - fromX) * share, fromY + (toY - fromY) * share), 15);

    /// <summary>Round a middle, from one angle to another: 0 is to the right, 90 below it.</summary>
    private static string Turn(int x, int y, int width, int height, int from, int to) => Follow(share =>
    {
        var angle = (from + (to - from) * share) * MathF.PI / 180;
        return (x + width * MathF.Cos(angle), y + height * MathF.Sin(angle));
    }, 36);

    private static string Follow(Func<float, (float X, float Y)> way, int places)
    {
        string To(int place) => $"mousemove --window %1 {MathF.Round(way((float)place / places).X)} {MathF.Round(way((float)place / places).Y)} ";
        return To(0) + "sleep 0.4 mousedown 1 sleep 0.4 " + string.Concat(Enumerable.Range(1, places).Select(place => To(place) + "sleep 0.08 ")) + "sleep 0.4 mouseup 1 ";
    }
}
