using System.Collections.Immutable;
using System.Reflection;
using System.Reflection.Metadata;
using System.Reflection.Metadata.Ecma335;
using System.Reflection.PortableExecutable;

namespace Player.Viewers;

/// <summary>
/// Reads what a script assembly would use, before any of it runs: all that a compiler writes, and what is put together by hand.
/// It is no wall: whoever passes one object off as another deceives the runtime itself. So the origin of a program counts too.
/// </summary>
public static class ScriptCheck
{
    public const string Unsafe = "unsafe code";

    // Compilers write these into an assembly whose framework lacks them.
    private static readonly string[] CompilersOwn =
        ["EmbeddedAttribute", "NullableAttribute", "NullableContextAttribute", "NullablePublicOnlyAttribute", "RefSafetyRulesAttribute", "IsReadOnlyAttribute", "IsByRefLikeAttribute",
        "IsUnmanagedAttribute", "ScopedRefAttribute", "RequiresLocationAttribute", "ParamCollectionAttribute", "NativeIntegerAttribute", "IsExternalInit", "RequiredMemberAttribute", "CompilerFeatureRequiredAttribute"];

    /// <summary>What is wrong with an assembly; none if it may run. What is no assembly at all throws.</summary>
    public static string? Complaint(byte[] assembly, ScriptAccess access) => Complaints(assembly, access).FirstOrDefault();

    /// <summary>All that is wrong with it, for its author.</summary>
    public static IReadOnlyList<string> Complaints(byte[] assembly, ScriptAccess access)
    {
        using var file = new PEReader(ImmutableArray.Create(assembly));
        if (!file.HasMetadata || !file.PEHeaders.CorHeader!.Flags.HasFlag(CorFlags.ILOnly)) return ["native code"];
        var found = new List<string>();
        try
        {
            foreach (var complaint in Read(file, file.GetMetadataReader(), access))
                if (!found.Contains(complaint)) found.Add(complaint);
        }
        catch (UnsafeException) when (found.Contains(Unsafe)) { }
        catch (UnsafeException) { found.Add(Unsafe); }
        return found;
    }

    private static IEnumerable<string> Read(PEReader file, MetadataReader data, ScriptAccess access)
    {
        var types = new ScriptTypes(data, access);
        // They would let a class of the framework pass for one of the script's own.
        if (data.ExportedTypes.Count > 0) yield return "types of other assemblies";
        if (types.IsFriend) yield return "non-public members";
        foreach (var handle in data.TypeDefinitions)
            foreach (var complaint in OfType(file, data, types, handle)) yield return complaint;
        for (var row = 1; row <= data.GetTableRowCount(TableIndex.StandAloneSig); row++)
        {
            var signature = data.GetStandaloneSignature(MetadataTokens.StandaloneSignatureHandle(row));
            // The other kind belongs to calls through bare addresses.
            if (signature.GetKind() != StandaloneSignatureKind.LocalVariables) throw new UnsafeException();
            types.Read(signature.Signature, () => signature.DecodeLocalSignature(types, null));
        }
        for (var row = 1; row <= data.GetTableRowCount(TableIndex.MethodSpec); row++)
        {
            var made = data.GetMethodSpecification(MetadataTokens.MethodSpecificationHandle(row));
            types.Read(made.Signature, () => made.DecodeSignature(types, null));
        }
        foreach (var handle in data.TypeReferences)
            if (types.Complaint(handle) is { } type) yield return type;
        foreach (var handle in data.MemberReferences)
        {
            var member = data.GetMemberReference(handle);
            if (types.Complaint(member.Parent, data.GetString(member.Name)) is { } complaint) yield return complaint;
            if (member.GetKind() == MemberReferenceKind.Method) types.Read(member.Signature, () => member.DecodeMethodSignature(types, null), addressesToo: true);
            else types.Read(member.Signature, () => member.DecodeFieldSignature(types, null));
        }
    }

    private static IEnumerable<string> OfType(PEReader file, MetadataReader data, ScriptTypes types, TypeDefinitionHandle handle)
    {
        var type = data.GetTypeDefinition(handle);
        var name = data.GetString(type.Name);
        // Fields that share their room would let one object pass for another.
        if ((type.Attributes & TypeAttributes.LayoutMask) == TypeAttributes.ExplicitLayout && type.GetFields().Count > 1) yield return Unsafe;
        // The runtime lets an assembly that brings this attribute use what is not public.
        if (name == "IgnoresAccessChecksToAttribute") yield return "non-public members";
        else if (data.GetString(type.Namespace) is var space && (space == "System" || space.StartsWith("System.", StringComparison.Ordinal)) && !CompilersOwn.Contains(name))
            yield return $"a {space}.{name} of its own";
        foreach (var field in type.GetFields())
            if (data.GetFieldDefinition(field) is var definition) types.Read(definition.Signature, () => definition.DecodeSignature(types, null));
        foreach (var method in type.GetMethods())
        {
            var definition = data.GetMethodDefinition(method);
            var called = data.GetString(definition.Name);
            var isDelegate = (definition.ImplAttributes & MethodImplAttributes.CodeTypeMask) == MethodImplAttributes.Runtime;
            if (definition.Attributes.HasFlag(MethodAttributes.PinvokeImpl) || definition.RelativeVirtualAddress == 0 && !isDelegate && !definition.Attributes.HasFlag(MethodAttributes.Abstract))
                yield return $"the native call {called}";
            // It would run on a thread on which an error ends the program.
            if (called == "Finalize" && definition.Attributes.HasFlag(MethodAttributes.Virtual)) yield return "a finaliser";
            types.Read(definition.Signature, () => definition.DecodeSignature(types, null), addressesToo: isDelegate);
            if (definition.RelativeVirtualAddress == 0) continue;
            // Compilers hand several values over at once with these.
            var isHelper = name == "<PrivateImplementationDetails>" && called.StartsWith("InlineArray", StringComparison.Ordinal);
            var notForScripts = new List<string>();
            if (!ScriptInstructions.AreSafe(file.GetMethodBody(definition.RelativeVirtualAddress).GetILReader(), token =>
            {
                if (!isHelper && types.CompilersOwn(MetadataTokens.EntityHandle(token)) is { } complaint) notForScripts.Add(complaint);
            })) yield return Unsafe;
            foreach (var complaint in notForScripts) yield return complaint;
        }
    }
}

/// <summary>What is read makes addresses of numbers, or has no end.</summary>
internal sealed class UnsafeException : Exception;
