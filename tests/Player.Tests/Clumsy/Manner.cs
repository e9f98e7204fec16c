namespace Player.Tests.Clumsy;

/// <summary>How a learner goes about work that he knows. The number makes the same learner again.</summary>
public sealed record Manner(int Number, bool DoubleClicks, bool ByFinger, bool LooksRound, bool EndsWithEnter, bool ErrsFirst, bool ReadsReport, bool OpensBeside, bool ReadsEnglish, bool PractisesAfterwards, bool PutsAside, bool TakesBack, Line Line, Ending Ending)
{
    /// <summary>The first ones have one habit each, so that a failure names it, the next ones each leave in another way and have at most one; later ones have several.</summary>
    public static Manner Of(int number)
    {
        var random = new Random(number);
        bool Has(int habit) => number < 14 ? number == habit : random.Next(3) == 0;
        return new(number, Has(1), Has(2), Has(3), Has(4), Has(5), Has(6), Has(7), Has(8), Has(9), Has(11), Has(12),
            number < 9 ? (Line)(number % 4) : (Line)random.Next(4), number < 9 ? Ending.HandsIn : number < 14 ? (Ending)(number - 8) : (Ending)random.Next(6));
    }
}

/// <summary>How the server takes what is handed in.</summary>
public enum Line { Good, Silent, Refused, Away }

/// <summary>What becomes of a test: it is handed in, or left in the middle.</summary>
public enum Ending { HandsIn, GoesBack, SignsOut, OpensAnother, SessionEnds, MachineEnds }
