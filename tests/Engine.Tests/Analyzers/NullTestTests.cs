/*
 * Feeds small pieces of C# to NullTestAnalyzer and compares the rules it reports with those
 * expected. RulesBroken puts the shared Types in front of the snippets, compiles both in memory,
 * and gives back one string of rule names for each snippet line. The tests expect LIVE001 where a
 * pattern, ?. or ?? tests a component for null, and LIVE002 where an interface that a component
 * implements is tested, even with ==.
 */
using System.Text.RegularExpressions;
using Analyzers;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.Diagnostics;

namespace Engine.Tests.Analyzers;

public class NullTestTests
{
    /// <summary>
    /// Lamp is a component behind IPart and IPart&lt;int&gt;, so a null test on IPart is reported.
    /// IPlain is implemented by Plain alone, which is no component, and passes. Sure is declared as
    /// not nullable beside the nullable Lamp, so that { Sure: { Size: 1 } } passes where { Lamp: {
    /// Size: 1 } } does not. The number of lines here may change freely, as RulesBroken counts
    /// them.
    /// </summary>
    private const string Types = """
        #nullable enable
        using System;
        using System.Collections.Generic;
        using System.Linq;
        using Engine.Scenes;

        interface IPart { int Size { get; } }
        interface IPart<T> { }
        interface IPlain { int Size { get; } }
        class Lamp : Component, IPart, IPart<int>, IDisposable
        {
            public int Size => 1;
            public Lamp? Next;
            public void Dispose() { }
        }
        class Plain : IPlain { public int Size => 1; public Lamp? Lamp; public Lamp Sure = null!; }
        """;

    /// <summary>Each line stands in a method of its own; what follows the arrow is the rule that it breaks.</summary>
    [Fact]
    public async Task TestsThatMissDestroyedObjectsAreErrorsAndNoOthersAre()
    {
        // The second block holds what must pass: a test right on the result of Get, a test for a
        // narrower type, a pattern after x != null, and a cast to object. "x is Lamp" is reported
        // for a Lamp? because only null can fail it, but not for a Component?. IPart<string> is
        // reported although Lamp implements just IPart<int>.
        var lines = """
            (Lamp? x) => x is null                                      -> LIVE001
            (Lamp? x) => x is not null                                  -> LIVE001
            (Lamp? x) => x is { }                                       -> LIVE001
            (Lamp? x) => x is { } y ? y.Size : 0                        -> LIVE001
            (Lamp? x) => x is Lamp                                      -> LIVE001
            (Lamp? x) => x is Component y ? y : throw new Exception()   -> LIVE001
            (Lamp? x) => x is not { Size: 1 }                           -> LIVE001
            (Lamp? x) => x?.Size                                        -> LIVE001
            (Lamp? x) => x?.Next?.Size                                  -> LIVE001 LIVE001
            (Lamp? x, Lamp y) => x ?? y                                 -> LIVE001
            (Lamp? x, Lamp y) => x ??= y                                -> LIVE001
            (SceneObject? x) => x?.Name                                 -> LIVE001
            (Lamp? x) => x switch { null => 1, _ => 2 }                 -> LIVE001
            (Lamp? x) => { switch (x) { case null: return 1; default: return 2; } } -> LIVE001
            (Plain x) => x is { Lamp: null }                            -> LIVE001
            (Plain x) => x is { Lamp: { Size: 1 } }                     -> LIVE001
            (Plain? x) => x?.Lamp?.Size                                 -> LIVE001
            (List<Lamp?> all) => all.Count(x => x is not null)          -> LIVE001
            (IPart? x) => x == null                                     -> LIVE002
            (IPart? x) => null != x                                     -> LIVE002
            (IPart? x) => x is null                                     -> LIVE002
            (IPart? x) => x?.Size                                       -> LIVE002
            (IPart<int>? x) => x == null                                -> LIVE002
            (IPart<string>? x) => x == default                          -> LIVE002

            (SceneObject x) => x.Get<Lamp>() is { } lamp ? lamp.Size : 0
            (SceneObject x) => x.Get<Lamp>()?.Size ?? 0
            (SceneObject x) => x.Get<IPart>() == null
            (Lamp? x) => x == null
            (Lamp? x, Lamp y) => x != null && x != y
            (SceneObject x) => x.Get<Lamp>()?.Size
            (SceneObject x) => x.Get<Lamp>() is { Size: 1 } y ? y.Size : 0
            (Lamp x) => x is { Size: 1 }
            (Lamp? x) => x != null && x is { Size: 1, Next: var next }
            (Plain x) => x is { Sure: { Size: 1 } }
            (Component? x) => x is Lamp
            (Component? x) => x is Lamp { Size: 1 } y ? y.Size : 0
            (Component? x) => x is IPart y ? y.Size : 0
            (Component x) => x switch { Lamp y => y.Size, var y => 0 }
            (IPart? x) => x.IsAlive() ? x.Size : 0
            (IPart? x, IPart y) => x == y
            (IPart? x) => x is Lamp
            (IPlain? x) => x == null ? 0 : x.Size
            (IPlain? x) => x?.Size
            (IDisposable? x) => x == null
            (Plain? x) => x?.Size
            (Lamp? x) => (object?)x is null
            (object? x) => x is null
            (string? x) => x ?? "none"
            (int? x) => x is null
            """.Split('\n', StringSplitOptions.RemoveEmptyEntries);
        // A line with an arrow gives two pieces, one without gives one. The => of a lambda does
        // not split, since the pattern wants a space and then "->".
        var cases = lines.Select(line => Regex.Split(line, " +-> ")).ToArray();
        // Each lambda becomes the value of a Delegate field in a class of its own, Case0, Case1
        // and so on. Its parameters are typed, so the compiler finds a delegate type by itself.
        // One class must stay on one line, because the line is how a report finds its case.
        var code = string.Concat(cases.Select((line, i) => $"class Case{i} {{ Delegate Run = {line[0]}; }}\n"));
        // The padding before the arrows is cut to one space on the expected side, and the other
        // side is put together in the same form, so a failure shows the snippet with its rules.
        Assert.Equal(
            lines.Select(line => Regex.Replace(line, " +->", " ->")),
            (await RulesBroken(code)).Select((rules, i) => rules == "" ? cases[i][0] : $"{cases[i][0]} -> {rules}"));
    }

    [Fact]
    public async Task GenericsAreJudgedByWhatTheyAreConstrainedTo()
    {
        // A and B are constrained to Component and break LIVE001; D has the same constraint but
        // uses ==, which passes. C is constrained to IPart, where == breaks LIVE002. E may be any
        // class and passes.
        const string code = """
            class A<T> where T : Component { bool Run(T? x) => x is null; }
            class B<T> where T : Component { int? Run(T? x) => x?.GetHashCode(); }
            class C<T> where T : class, IPart { bool Run(T? x) => x == null; }
            class D<T> where T : Component { bool Run(T? x) => x == null; }
            class E<T> where T : class { bool Run(T? x) => x is null; }
            """;
        Assert.Equal(["LIVE001", "LIVE001", "LIVE002", "", ""], await RulesBroken(code));
    }

    /// <summary>The rules broken on each line of the code.</summary>
    private static async Task<string[]> RulesBroken(string code)
    {
        // The runtime's own list of assemblies for this test process lets the snippets use
        // Engine.Scenes as well as the system's types.
        var references = ((string)AppContext.GetData("TRUSTED_PLATFORM_ASSEMBLIES")!).Split(Path.PathSeparator)
            .Select(path => MetadataReference.CreateFromFile(path));
        var source = CSharpSyntaxTree.ParseText(Types + "\n" + code, CSharpParseOptions.Default.WithLanguageVersion(LanguageVersion.Preview));
        var compilation = CSharpCompilation.Create("Snippets", [source], references, new(OutputKind.DynamicallyLinkedLibrary));
        // A snippet that does not compile could go without a report and look as if it passed, so
        // errors end the test here. Warnings are let through.
        Assert.Empty(compilation.GetDiagnostics().Where(found => found.Severity == DiagnosticSeverity.Error));
        var broken = await compilation.WithAnalyzers([new NullTestAnalyzer()]).GetAnalyzerDiagnosticsAsync();
        // Lines are counted from 0 in a location, so the number of lines in Types is the line on
        // which the code begins: 16 lines take 0 to 15, and the first snippet stands on 16.
        var firstLine = Types.Split('\n').Length;
        // The index counts lines after empty ones are dropped, so code with an empty line in its
        // middle would be matched with the wrong reports. Two reports on one line are joined by a
        // space, as for x?.Next?.Size.
        return [.. code.Split('\n', StringSplitOptions.RemoveEmptyEntries).Select((_, line) => string.Join(' ',
            broken.Where(found => found.Location.GetLineSpan().StartLinePosition.Line == firstLine + line).Select(found => found.Id)))];
    }
}
