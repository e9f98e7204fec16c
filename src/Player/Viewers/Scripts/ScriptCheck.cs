using System.Collections.Immutable;
using System.Reflection;
using System.Reflection.Metadata;
using System.Reflection.Metadata.Ecma335;
using System.Reflection.PortableExecutable;

namespace Player.Viewers;

/// <summary>
/// Reads what a script assembly would use, before any of it runs. It finds all that a compiler writes; instructions put
/// together by hand could still deceive the runtime about types.
/// </summary>
internal static class ScriptCheck
{
    private const string Unsafe = "unsafe code";

    /// <summary>What is wrong with an assembly; none if it may run. What is no assembly at all throws.</summary>
    public static string? Complaint(byte[] assembly, ScriptAccess access)
    {
        try
        {
            using var file = new PEReader(ImmutableArray.Create(assembly));
            if (!file.HasMetadata || !file.PEHeaders.CorHeader!.Flags.HasFlag(CorFlags.ILOnly)) return "native code";
            return Complaint(file.GetMetadataReader(), access);
        }
        catch (PointerException) { return Unsafe; }
    }

    private static string? Complaint(MetadataReader data, ScriptAccess access)
    {
        var names = new TypeNames(data);
        foreach (var handle in data.TypeDefinitions)
        {
            var type = data.GetTypeDefinition(handle);
            // Fields that share their room would let one object pass for another.
            if ((type.Attributes & TypeAttributes.LayoutMask) == TypeAttributes.ExplicitLayout && type.GetFields().Count > 1) return Unsafe;
            // The runtime lets an assembly that brings this attribute use what is not public.
            if (data.StringComparer.Equals(type.Name, "IgnoresAccessChecksToAttribute")) return "non-public members";
            foreach (var field in type.GetFields()) data.GetFieldDefinition(field).DecodeSignature(names, null);
            foreach (var method in type.GetMethods())
            {
                var definition = data.GetMethodDefinition(method);
                var isDelegate = (definition.ImplAttributes & MethodImplAttributes.CodeTypeMask) == MethodImplAttributes.Runtime;
                if (definition.Attributes.HasFlag(MethodAttributes.PinvokeImpl) || definition.RelativeVirtualAddress == 0 && !isDelegate && !definition.Attributes.HasFlag(MethodAttributes.Abstract))
                    return $"the native call {data.GetString(definition.Name)}";
                definition.DecodeSignature(names, null);
            }
        }
        for (var row = 1; row <= data.GetTableRowCount(TableIndex.StandAloneSig); row++)
        {
            var signature = data.GetStandaloneSignature(MetadataTokens.StandaloneSignatureHandle(row));
            // The other kind belongs to calls through bare addresses.
            if (signature.GetKind() != StandaloneSignatureKind.LocalVariables) return Unsafe;
            signature.DecodeLocalSignature(names, null);
        }
        foreach (var handle in data.TypeReferences)
            if (names.Of(handle) is var type && !access.Knows(type)) return type;
        foreach (var handle in data.MemberReferences)
        {
            var member = data.GetMemberReference(handle);
            var (type, name) = (names.Of(member.Parent), data.GetString(member.Name));
            if (type.Length > 0 && !access.Allows(type, name)) return $"{type}.{name}";
            if (member.GetKind() == MemberReferenceKind.Method) member.DecodeMethodSignature(names, null);
        }
        return null;
    }

    private sealed class PointerException : Exception;

    /// <summary>Names the type that a signature speaks of, without what it is made of; refuses pointers wherever they are.</summary>
    private sealed class TypeNames(MetadataReader data) : ISignatureTypeProvider<string, object?>
    {
        /// <summary>Empty for the assembly's own types.</summary>
        public string Of(EntityHandle handle) => handle.Kind switch
        {
            HandleKind.TypeReference => Of((TypeReferenceHandle)handle),
            HandleKind.TypeSpecification => data.GetTypeSpecification((TypeSpecificationHandle)handle).DecodeSignature(this, null),
            _ => "",
        };

        public string Of(TypeReferenceHandle handle)
        {
            var type = data.GetTypeReference(handle);
            var name = data.GetString(type.Name);
            if (type.ResolutionScope.Kind == HandleKind.TypeReference) return $"{Of((TypeReferenceHandle)type.ResolutionScope)}+{name}";
            return type.Namespace.IsNil ? name : $"{data.GetString(type.Namespace)}.{name}";
        }

        public string GetTypeFromReference(MetadataReader reader, TypeReferenceHandle handle, byte rawTypeKind) => Of(handle);
        public string GetTypeFromDefinition(MetadataReader reader, TypeDefinitionHandle handle, byte rawTypeKind) => "";
        public string GetTypeFromSpecification(MetadataReader reader, object? context, TypeSpecificationHandle handle, byte rawTypeKind) => Of(handle);
        public string GetPrimitiveType(PrimitiveTypeCode code) => $"System.{code}";
        public string GetGenericInstantiation(string type, ImmutableArray<string> arguments) => type;
        public string GetArrayType(string element, ArrayShape shape) => "";
        public string GetSZArrayType(string element) => "";
        public string GetByReferenceType(string element) => element;
        public string GetGenericMethodParameter(object? context, int index) => "System.Object";
        public string GetGenericTypeParameter(object? context, int index) => "System.Object";
        public string GetModifiedType(string modifier, string type, bool isRequired) => type;
        public string GetPinnedType(string element) => throw new PointerException();
        public string GetPointerType(string element) => throw new PointerException();
        public string GetFunctionPointerType(MethodSignature<string> signature) => throw new PointerException();
    }
}
