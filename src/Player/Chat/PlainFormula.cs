using System.Text.RegularExpressions;

namespace Player.Chat;

/// <summary>Models write formulas as for a printer. People read c₁ = n/V, and not c_1 = \frac{n}{V}.</summary>
internal static partial class PlainFormula
{
    private const string Plain = "0123456789+-", Raised = "⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻", Lowered = "₀₁₂₃₄₅₆₇₈₉₊₋";

    /// <summary>Names with their signs.</summary>
    private static readonly Dictionary<string, string> Signs = ("times× cdot· div÷ pm± approx≈ le≤ leq≤ ge≥ geq≥ ne≠ neq≠ to→ rightarrow→ longrightarrow→ rightleftharpoons⇌ circ° DeltaΔ OmegaΩ "
        + "alphaα betaβ etaη thetaθ lambdaλ muμ piπ rhoρ omegaω %%").Split(' ').ToDictionary(static sign => sign[..^1], static sign => sign[^1..]);

    /// <summary>One that is still being written stays as it is until its end has come.</summary>
    public static string Of(string text) => Formula().Replace(text, static found => found.Groups[1].Success ? Read(found.Groups[1].Value) : found.Value);

    private static string Read(string formula)
    {
        // Signs first: without its braces, C would belong to the name of the sign before it.
        formula = Command().Replace(formula, static command => command.Groups[1].Value switch
        {
            "quad" or "," or ";" or " " => " ",
            "left" or "right" or "!" => "",
            var name => Signs.GetValueOrDefault(name, command.Value),
        });
        formula = Words().Replace(formula, "$1");
        formula = Index().Replace(formula, static index => Move(index.Groups[1].Value == "^", index.Groups[2].Value));
        for (var before = ""; before != formula;)
            (before, formula) = (formula, Fraction().Replace(formula, static fraction => $"{Part(fraction.Groups[1].Value)}/{Part(fraction.Groups[2].Value)}"));
        return formula.Replace("{", "").Replace("}", "");
    }

    private static string Move(bool up, string index)
    {
        index = index.Trim('{', '}');
        if (index.All(Plain.Contains)) return string.Concat(index.Select(letter => (up ? Raised : Lowered)[Plain.IndexOf(letter)]));
        return (up && index != "°" ? "^" : "") + (index.Length > 1 ? $"({index})" : index);
    }

    private static string Part(string text) => text.Trim().AsSpan().ContainsAny(" +-×·/") ? $"({text.Trim()})" : text.Trim();

    /// <summary>What is code stays as it is: there $ stands before names.</summary>
    [GeneratedRegex(@"```.*?(?:```|$)|`[^`\n]*`|(?:\\[[(]|\$\$)\s*(.+?)\s*(?:\\[\])]|\$\$)|\$(?=[^\s$])(?<1>[^$\n]+)(?<=\S)\$", RegexOptions.Singleline)]
    private static partial Regex Formula();

    [GeneratedRegex(@"\\(?:text|mathrm|mathbf|mathit|boxed|ce)\s*\{([^{}]*)\}")]
    private static partial Regex Words();

    [GeneratedRegex(@"\\([A-Za-z]+|[%,;! ])")]
    private static partial Regex Command();

    [GeneratedRegex(@"([_^])(\{[^{}]*\}|[^\s{}])")]
    private static partial Regex Index();

    [GeneratedRegex(@"\\[dt]?frac\s*\{([^{}]*)\}\s*\{([^{}]*)\}")]
    private static partial Regex Fraction();
}
