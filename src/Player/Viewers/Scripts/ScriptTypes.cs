using System.Collections.Immutable;
using System.Reflection;
using System.Reflection.Metadata;
using System.Runtime.CompilerServices;

namespace Player.Viewers;

/// <summary>
/// Finds the classes and members that a script assembly names where they are declared, as the runtime will: what a reference
/// calls "Action.CreateDelegate" is a member of Delegate. A type is a <see cref="Type"/> of the program, the handle of one of the
/// script's own, or nothing for what a generic class leaves open.
/// </summary>
internal sealed class ScriptTypes(MetadataReader data, ScriptAccess access) : ISignatureTypeProvider<object?, object?>
{
    // Far more than any compiler writes, and far less than fills the stack.
    private const int MostNested = 20, LongestSignature = 2000;

    private const BindingFlags Declared = BindingFlags.DeclaredOnly | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Static | BindingFlags.Instance;

    private readonly Dictionary<TypeReferenceHandle, Type?> known = [];
    private bool addresses;

    /// <summary>Whether some assembly that it names lets one of this name use what is not public.</summary>
    public bool IsFriend => data.AssemblyReferences.Select(handle => Load(data.GetAssemblyReference(handle))).OfType<Assembly>()
        .SelectMany(assembly => assembly.GetCustomAttributes<InternalsVisibleToAttribute>()).Any(friend => friend.AssemblyName.Split(',')[0].Trim().Equals(OwnName, StringComparison.OrdinalIgnoreCase));

    private string OwnName => data.GetString(data.GetAssemblyDefinition().Name);

    /// <summary>Goes through a signature and throws <see cref="UnsafeException"/> where it speaks of addresses.</summary>
    /// <param name="addressesToo">Whether numbers as wide as addresses are in order: delegates are made with one.</param>
    public void Read(BlobHandle signature, Action decode, bool addressesToo = false)
    {
        if (data.GetBlobReader(signature).Length > LongestSignature) throw new UnsafeException();
        addresses = addressesToo;
        decode();
        addresses = false;
    }

    /// <summary>The name of a class that a script may not use.</summary>
    public string? Complaint(TypeReferenceHandle handle) => Of(handle) is null ? NameOf(handle) : null;

    /// <summary>The name of a member that a script may not use, with the class that declares it.</summary>
    public string? Complaint(EntityHandle parent, string member)
    {
        var type = parent.Kind switch
        {
            HandleKind.TypeReference => Of((TypeReferenceHandle)parent),
            HandleKind.TypeDefinition => (TypeDefinitionHandle)parent,
            HandleKind.TypeSpecification => Specified((TypeSpecificationHandle)parent),
            _ => throw new UnsafeException(),
        };
        var found = false;
        for (var level = 0; type is TypeDefinitionHandle own; level++)
        {
            if (level > MostNested) throw new UnsafeException();
            var definition = data.GetTypeDefinition(own);
            found |= definition.GetMethods().Any(method => data.StringComparer.Equals(data.GetMethodDefinition(method).Name, member))
                || definition.GetFields().Any(field => data.StringComparer.Equals(data.GetFieldDefinition(field).Name, member));
            // Its own members are read by themselves. One further up with other parameters may still be the one that is meant.
            if (definition.BaseType.IsNil || found && member == ".ctor") return null;
            type = Base(definition.BaseType);
        }
        if (type is Type outside) return Complaint(outside, member, mustExist: !found);
        // The type itself is refused; an author wants to know what he needs of it.
        return parent.Kind == HandleKind.TypeReference ? $"{NameOf((TypeReferenceHandle)parent)}.{member}" : null;
    }

    /// <summary>The name of a method that only the helpers of compilers may use; none for all others.</summary>
    public string? CompilersOwn(EntityHandle method)
    {
        if (method.Kind == HandleKind.MethodSpecification) method = data.GetMethodSpecification((MethodSpecificationHandle)method).Method;
        return method.Kind == HandleKind.MemberReference && data.GetMemberReference((MemberReferenceHandle)method) is { Parent.Kind: HandleKind.TypeReference } member
            && NameOf((TypeReferenceHandle)member.Parent) is var type && access.IsForCompilers(type) ? $"{type}.{data.GetString(member.Name)}" : null;
    }

    private object? Base(EntityHandle handle) => handle.Kind switch
    {
        HandleKind.TypeReference => Of((TypeReferenceHandle)handle),
        HandleKind.TypeDefinition => (TypeDefinitionHandle)handle,
        _ => Specified((TypeSpecificationHandle)handle),
    };

    private string? Complaint(Type type, string member, bool mustExist)
    {
        if (type == typeof(Array) && member is ".ctor" or "Get" or "Set" or "Address") return null;
        var found = false;
        foreach (var at in member == ".ctor" ? [type] : LineOf(type))
        {
            var here = at.GetMember(member, Declared);
            if (here.Length == 0) continue;
            found = true;
            // Who declared it first decides of what others put in its place.
            if (Array.TrueForAll(here, one => one is MethodInfo { IsVirtual: true } method && method.GetBaseDefinition().DeclaringType != at)) continue;
            if (!access.Allows(NameOf(at), member)) return $"{NameOf(at)}.{member}";
            if (access.Names(NameOf(at), member)) return null;
        }
        return found || !mustExist ? null : $"{NameOf(type)}.{member}";
    }

    private static IEnumerable<Type> LineOf(Type type)
    {
        for (Type? at = type; at is not null; at = at.BaseType) yield return at;
        if (!type.IsInterface) yield break;
        foreach (var other in type.GetInterfaces()) yield return other;
        yield return typeof(object);
    }

    private static string NameOf(Type type) => (type.IsGenericType ? type.GetGenericTypeDefinition() : type).FullName!;

    /// <summary>The class of the program that a reference leads to; none if there is none or scripts may not use it.</summary>
    public Type? Of(TypeReferenceHandle handle)
    {
        if (known.TryGetValue(handle, out var type)) return type;
        var name = NameOf(handle);
        return known[handle] = access.Knows(name) && AssemblyOf(handle) is { } assembly ? assembly.GetType(name) : null;
    }

    private string NameOf(TypeReferenceHandle handle)
    {
        var name = "";
        for (var level = 0; level < MostNested; level++)
        {
            var type = data.GetTypeReference(handle);
            name = data.GetString(type.Name) + name;
            if (type.ResolutionScope.Kind != HandleKind.TypeReference) return type.Namespace.IsNil ? name : $"{data.GetString(type.Namespace)}.{name}";
            name = "+" + name;
            handle = (TypeReferenceHandle)type.ResolutionScope;
        }
        throw new UnsafeException();
    }

    private Assembly? AssemblyOf(TypeReferenceHandle handle)
    {
        var scope = data.GetTypeReference(handle).ResolutionScope;
        while (scope.Kind == HandleKind.TypeReference) scope = data.GetTypeReference((TypeReferenceHandle)scope).ResolutionScope;
        return scope.Kind == HandleKind.AssemblyReference ? Load(data.GetAssemblyReference((AssemblyReferenceHandle)scope)) : null;
    }

    private Assembly? Load(AssemblyReference reference)
    {
        var name = data.GetString(reference.Name);
        // The runtime would take the script itself for it.
        if (name.Equals(OwnName, StringComparison.OrdinalIgnoreCase)) return null;
        try { return Assembly.Load(new AssemblyName { Name = name }); }
        catch (Exception e) when (e is IOException or BadImageFormatException or ArgumentException) { return null; }
    }

    private object? Specified(TypeSpecificationHandle handle)
    {
        object? type = null;
        var made = data.GetTypeSpecification(handle);
        // Compilers name plain classes by reference. Given like this, what is called would pass by ScriptView.
        if (data.GetBlobReader(made.Signature).ReadSignatureTypeCode() is not (SignatureTypeCode.GenericTypeInstance or SignatureTypeCode.Array or SignatureTypeCode.SZArray)) throw new UnsafeException();
        Read(made.Signature, () => type = made.DecodeSignature(this, null));
        return type;
    }

    public object? GetTypeFromReference(MetadataReader reader, TypeReferenceHandle handle, byte rawTypeKind) => Of(handle);
    public object? GetTypeFromDefinition(MetadataReader reader, TypeDefinitionHandle handle, byte rawTypeKind) => handle;
    // No compiler writes one into another; by hand they can be made to lead round in a circle.
    public object? GetTypeFromSpecification(MetadataReader reader, object? context, TypeSpecificationHandle handle, byte rawTypeKind) => throw new UnsafeException();
    public object? GetPrimitiveType(PrimitiveTypeCode code) =>
        code is PrimitiveTypeCode.IntPtr or PrimitiveTypeCode.UIntPtr or PrimitiveTypeCode.TypedReference && !addresses ? throw new UnsafeException() : typeof(object).Assembly.GetType($"System.{code}");
    public object? GetGenericInstantiation(object? type, ImmutableArray<object?> arguments) => type;
    public object? GetArrayType(object? element, ArrayShape shape) => typeof(Array);
    public object? GetSZArrayType(object? element) => typeof(Array);
    public object? GetByReferenceType(object? element) => element;
    public object? GetGenericMethodParameter(object? context, int index) => typeof(object);
    public object? GetGenericTypeParameter(object? context, int index) => typeof(object);
    public object? GetModifiedType(object? modifier, object? type, bool isRequired) => type;
    public object? GetPinnedType(object? element) => throw new UnsafeException();
    public object? GetPointerType(object? element) => throw new UnsafeException();
    public object? GetFunctionPointerType(MethodSignature<object?> signature) => throw new UnsafeException();
}
