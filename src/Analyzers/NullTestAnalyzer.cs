/*
 * Finds null tests in C# code whose tested value is, by its static type, an engine object or an
 * interface that one implements, and reports them as errors. For each compilation that knows the
 * engine's base class, one Check is made and its methods are registered for the kinds of operation
 * that can hide such a test. Each method works out which value is tested and under which sign, and
 * hands its type to Report, which chooses the rule or drops the case. The callbacks may run at
 * once on several threads and share two caches, the answers for interfaces and the list of engine
 * classes.
 */
using System.Collections.Concurrent;
using System.Collections.Immutable;
using System.Linq;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.Diagnostics;
using Microsoft.CodeAnalysis.Operations;

namespace Analyzers;

/// <summary>
/// Reports null tests that take a destroyed scene object or component for a living one: only `==` and `!=` of the
/// engine's own classes see the difference, not the tests that the language builds in, and none on an interface.
/// </summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class NullTestAnalyzer : DiagnosticAnalyzer
{
    /// <summary>
    /// Looked up by its full metadata name: if the class is renamed or moved without this string,
    /// the analyzer falls silent instead of failing.
    /// </summary>
    private const string Base = "Engine.Scenes.EngineObject";

    /// <summary>
    /// In the message {0} is the name of the static type and {1} the test as Report is given it.
    /// </summary>
    private static readonly DiagnosticDescriptor OnObject = new(
        "LIVE001", "Null test that misses destroyed objects",
        "A destroyed {0} is not null for '{1}': use '== null' or '!= null'",
        "Liveness", DiagnosticSeverity.Error, isEnabledByDefault: true);

    private static readonly DiagnosticDescriptor OnInterface = new(
        "LIVE002", "Null test on an interface that misses destroyed objects",
        "A {0} may be a destroyed component, which is not null for '{1}': ask 'IsAlive()'",
        "Liveness", DiagnosticSeverity.Error, isEnabledByDefault: true);

    /// <summary>
    /// Roslyn refuses a diagnostic whose descriptor is not listed here, so a new rule must be added
    /// to this list too.
    /// </summary>
    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics => [OnObject, OnInterface];

    public override void Initialize(AnalysisContext context)
    {
        context.EnableConcurrentExecution();
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.RegisterCompilationStartAction(start =>
        {
            // Without the engine in reach nothing is registered, and the compilation costs no more
            // than this lookup.
            if (start.Compilation.GetTypeByMetadataName(Base) is not { } engineObject) return;
            // The caches in Check hold symbols, which belong to one compilation, so it must not
            // outlive this one or be shared with another.
            var check = new Check(start.Compilation, engineObject);
            start.RegisterOperationAction(check.ConditionalAccess, OperationKind.ConditionalAccess);
            start.RegisterOperationAction(check.Coalesce, OperationKind.Coalesce, OperationKind.CoalesceAssignment);
            start.RegisterOperationAction(check.Comparison, OperationKind.Binary);
            start.RegisterOperationAction(check.TypeTest, OperationKind.IsType);
            start.RegisterOperationAction(check.Pattern, OperationKind.ConstantPattern, OperationKind.RecursivePattern,
                OperationKind.DeclarationPattern, OperationKind.TypePattern);
        });
    }

    private sealed class Check(Compilation compilation, INamedTypeSymbol engineObject)
    {
        /// <summary>
        /// Keyed by the original definition, so that an interface built with different type
        /// arguments is searched for once.
        /// </summary>
        private readonly ConcurrentDictionary<INamedTypeSymbol, bool> interfaces = new(SymbolEqualityComparer.Default);
        /// <summary>
        /// Stays default until an interface is first asked about. Default means not searched yet,
        /// which differs from an empty array, the result of a search that found nothing.
        /// </summary>
        private ImmutableArray<INamedTypeSymbol> engineClasses;

        public void ConditionalAccess(OperationAnalysisContext context)
        {
            // The part before the `?.`, which is also where the report is placed, rather than on
            // the whole chain.
            var receiver = ((IConditionalAccessOperation)context.Operation).Operation;
            if (IsFreshAnswer(receiver)) return;
            Report(context, receiver.Type, "?.", receiver.Syntax);
        }

        public void Coalesce(OperationAnalysisContext context)
        {
            var (value, sign) = context.Operation is ICoalesceOperation coalesce
                ? (coalesce.Value, "??")
                : (((ICoalesceAssignmentOperation)context.Operation).Target, "??=");
            if (!IsFreshAnswer(value)) Report(context, value.Type, sign, value.Syntax);
        }

        public void Comparison(OperationAnalysisContext context)
        {
            var comparison = (IBinaryOperation)context.Operation;
            if (comparison.OperatorKind is not (BinaryOperatorKind.Equals or BinaryOperatorKind.NotEquals)) return;
            if (comparison.OperatorMethod is not null) return; // the engine's own, which sees destroyed objects
            // Null may stand on either side. If it stands on neither, tested is null, its type is
            // null too, and Report drops the case.
            var tested = IsNull(comparison.RightOperand) ? comparison.LeftOperand : IsNull(comparison.LeftOperand) ? comparison.RightOperand : null;
            // An interface compared with null is first converted to object by the compiler.
            // Without unwrapping, the type seen would be object and the test would be missed. A
            // cast written by hand is left alone.
            if (tested is IConversionOperation { IsImplicit: true } converted) tested = converted.Operand;
            if (!IsFreshAnswer(tested)) Report(context, tested?.Type, comparison.OperatorKind == BinaryOperatorKind.Equals ? "== null" : "!= null");
        }

        /// <summary>`x is T` asks nothing but "not null" where x is a T by its declaration.</summary>
        public void TypeTest(OperationAnalysisContext context)
        {
            var test = (IIsTypeOperation)context.Operation;
            // With x declared as a Lamp that derives from Component, `x is Component` can fail
            // only for null and is reported; with x declared as Component, `x is Lamp` is a real
            // question about the type and is not.
            if (Fits(test.ValueOperand.Type, test.TypeOperand)) Report(context, test.ValueOperand.Type, "is");
        }

        public void Pattern(OperationAnalysisContext context)
        {
            var pattern = (IPatternOperation)context.Operation;
            // `is not null` is caught as well, since the constant pattern lies inside the negated
            // one and is visited by itself. An empty `{ }` asks only for not null; one with
            // subpatterns counts only where null can arrive.
            var isNullTest = pattern switch
            {
                IConstantPatternOperation constant => IsNull(constant.Value),
                ITypePatternOperation type => Fits(pattern.InputType, type.MatchedType),
                IDeclarationPatternOperation declaration => Fits(pattern.InputType, declaration.MatchedType),
                IRecursivePatternOperation recursive => Fits(pattern.InputType, recursive.MatchedType)
                    && (recursive.PropertySubpatterns.IsEmpty && recursive.DeconstructionSubpatterns.IsEmpty || MayBeNull(pattern)),
                _ => false,
            };
            if (isNullTest && !IsFreshAnswer(TestedBy(pattern))) Report(context, pattern.InputType, pattern is IConstantPatternOperation ? "is null" : $"is {pattern.Syntax}");
        }

        private void Report(OperationAnalysisContext context, ITypeSymbol? type, string test, SyntaxNode? at = null)
        {
            // Callers pass on a missing type unchecked, for instance from a comparison without
            // null.
            if (type is null) return;
            // Classes are tried first because that needs only a walk up the base types, while an
            // interface may start the search through the assemblies. For other types the rule
            // stays null.
            var rule = DerivesFromEngineObject(type) ? OnObject : IsEngineInterface(type) ? OnInterface : null;
            if (rule is null || IsInsideEngineObject(context.ContainingSymbol)) return;
            context.ReportDiagnostic(Diagnostic.Create(rule, (at ?? context.Operation.Syntax).GetLocation(), type.Name, test));
        }

        /// <summary>The operators of the base class are the one place that looks at the bare reference.</summary>
        private bool IsInsideEngineObject(ISymbol symbol) => Same(symbol.ContainingType, engineObject);

        /// <summary>Whether every value is a `to`, so that only null can fail the test; `var`, which has no type, takes null too.</summary>
        private bool Fits(ITypeSymbol? from, ITypeSymbol? to) =>
            from is not null && to is not null && compilation.ClassifyCommonConversion(from, to) is { IsImplicit: true };

        /// <summary>Tests of members, as in `x is { Active: true }`, pass for null only where x can be null at all.</summary>
        private static bool MayBeNull(IPatternOperation pattern)
        {
            // The place of the pattern tells where its value comes from. A member is judged by its
            // declared `?`, the subject of an `is` or a switch by the compiler's null flow at that
            // point. Other places, such as positional subpatterns, count as not null.
            return Outside(pattern) switch
            {
                IPropertySubpatternOperation { Member: IPropertyReferenceOperation member } => member.Property.NullableAnnotation == NullableAnnotation.Annotated,
                IPropertySubpatternOperation { Member: IFieldReferenceOperation member } => member.Field.NullableAnnotation == NullableAnnotation.Annotated,
                IIsPatternOperation test => FlowsAsNull(test.Value),
                ISwitchExpressionArmOperation { Parent: ISwitchExpressionOperation test } => FlowsAsNull(test.Value),
                IPatternCaseClauseOperation { Parent.Parent: ISwitchOperation test } => FlowsAsNull(test.Value),
                _ => false,
            };
        }

        private static IOperation? Outside(IPatternOperation pattern)
        {
            // `not`, `and` and `or` pass the same value on to their inner patterns, so they are
            // climbed over: in `x is not (null or { Active: false })` both inner patterns lead to
            // the `is` and so to x.
            var outside = pattern.Parent;
            while (outside is INegatedPatternOperation or IBinaryPatternOperation) outside = outside.Parent;
            return outside;
        }

        /// <summary>
        /// Gives null for patterns in a switch or inside another pattern, so those never count as
        /// fresh.
        /// </summary>
        private static IOperation? TestedBy(IPatternOperation pattern) => (Outside(pattern) as IIsPatternOperation)?.Value;

        /// <summary>What a call such as `Get&lt;Lamp&gt;()` has just found is alive, so none is the only other answer.</summary>
        private static bool IsFreshAnswer(IOperation? value)
        {
            while (value is IConversionOperation { IsImplicit: true } converted) value = converted.Operand;
            // A call to whatever method counts; a local, field or property does not, since the
            // object may have been destroyed after it was stored.
            return value is IInvocationOperation;
        }

        /// <summary>
        /// Where nullable analysis is off the flow state is None, so the answer is false.
        /// </summary>
        private static bool FlowsAsNull(IOperation value) =>
            value.SemanticModel?.GetTypeInfo(value.Syntax).Nullability.FlowState == NullableFlowState.MaybeNull;

        /// <summary>
        /// HasValue has to be asked too: an operand that is no constant also has a null Value.
        /// </summary>
        private static bool IsNull(IOperation value) => value is { ConstantValue: { HasValue: true, Value: null } };

        private bool DerivesFromEngineObject(ITypeSymbol type)
        {
            // A type parameter has no useful base type of its own, so its constraints decide: T
            // counts under `where T : Lamp`, and without constraints it does not.
            if (type is ITypeParameterSymbol parameter) return parameter.ConstraintTypes.Any(DerivesFromEngineObject);
            for (ITypeSymbol? at = type; at is not null; at = at.BaseType)
                if (Same(at, engineObject)) return true;
            return false;
        }

        /// <summary>
        /// An interface of ours that some scene object or component implements. Those of .NET and of packages are left
        /// out: one disposable component would forbid every `== null` on a disposable thing.
        /// </summary>
        private bool IsEngineInterface(ITypeSymbol type)
        {
            if (type is ITypeParameterSymbol parameter) return parameter.ConstraintTypes.Any(IsEngineInterface);
            if (type is not INamedTypeSymbol { TypeKind: TypeKind.Interface } named || !KnowsEngine(named.ContainingAssembly)) return false;
            // Two threads may run the search for the same interface at once; both reach the same
            // answer and one is kept.
            return interfaces.GetOrAdd(named.OriginalDefinition, IsImplemented);
        }

        private bool IsImplemented(INamedTypeSymbol asked)
        {
            if (engineClasses.IsDefault) engineClasses = FindEngineClasses();
            // AllInterfaces includes those inherited from base classes and from other interfaces,
            // so a base interface counts even if no class names it.
            return engineClasses.Any(type => type.AllInterfaces.Any(implemented => Same(implemented.OriginalDefinition, asked)));
        }

        private ImmutableArray<INamedTypeSymbol> FindEngineClasses()
        {
            var found = ImmutableArray.CreateBuilder<INamedTypeSymbol>();
            // The referenced assemblies do not include the one being compiled, so it is added.
            // Those that do not know the engine are skipped, which spares a walk through all of
            // .NET.
            foreach (var assembly in compilation.SourceModule.ReferencedAssemblySymbols.Add(compilation.Assembly))
                if (KnowsEngine(assembly)) Collect(assembly.GlobalNamespace);
            return found.ToImmutable();

            void Collect(INamespaceOrTypeSymbol at)
            {
                if (at is INamedTypeSymbol { TypeKind: TypeKind.Class } type && DerivesFromEngineObject(type)) found.Add(type);
                // Types are descended into like namespaces, whether or not they were added
                // themselves, so that nested classes are found.
                foreach (var member in at.GetMembers())
                    if (member is INamespaceOrTypeSymbol inner) Collect(inner);
            }
        }

        /// <summary>
        /// True for the engine's assembly, the one being compiled, and those that refer directly to
        /// the engine's. It limits both the interfaces that are judged and the assemblies that are
        /// searched.
        /// </summary>
        private bool KnowsEngine(IAssemblySymbol assembly) =>
            Same(assembly, engineObject.ContainingAssembly)
            || Same(assembly, compilation.Assembly)
            || assembly.Modules.Any(module => module.ReferencedAssemblySymbols.Any(reference => Same(reference, engineObject.ContainingAssembly)));

        /// <summary>
        /// Symbols are compared by Roslyn's comparer, as `==` on them would compare references. Two
        /// nulls are equal here.
        /// </summary>
        private static bool Same(ISymbol? a, ISymbol? b) => SymbolEqualityComparer.Default.Equals(a, b);
    }
}
