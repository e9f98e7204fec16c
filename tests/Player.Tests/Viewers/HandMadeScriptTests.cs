using System.Reflection;
using System.Reflection.Emit;
using System.Reflection.Metadata;
using System.Reflection.Metadata.Ecma335;
using System.Reflection.PortableExecutable;
using Player.Viewers;

namespace Player.Tests.Viewers;

/// <summary>Programs that no compiler writes: a class "A" whose method "B" has the instructions given here.</summary>
public sealed class HandMadeScriptTests
{
    private readonly MetadataBuilder data = new();

    [Theory]
    [InlineData("System.Action", "CreateDelegate", "System.Delegate.CreateDelegate")]
    [InlineData("System.Random", "GetType", "System.Object.GetType")]
    [InlineData("System.Func`1", "get_Method", "System.Delegate.get_Method")]
    [InlineData("System.Random", "Thing", "System.Random.Thing")]
    [InlineData("System.Math", "Max", null)]
    public void AMemberIsLookedUpWhereItIsDeclared(string type, string member, string? complaint)
    {
        var space = type.LastIndexOf('.');
        var parent = data.AddTypeReference(Framework(), data.GetOrAddString(type[..space]), data.GetOrAddString(type[(space + 1)..]));
        data.AddMemberReference(parent, data.GetOrAddString(member), Signature());
        Assert.Equal(complaint, Complaint([0x2A]));
    }

    public static TheoryData<byte[], string?> Instructions => new()
    {
        { [0x2A], null },
        { Code(OpCodes.Ldc_I4_8, OpCodes.Conv_U, OpCodes.Ldind_I4, OpCodes.Pop, OpCodes.Ret), ScriptCheck.Unsafe },
        { Code(OpCodes.Ldc_I4_8, OpCodes.Conv_U, OpCodes.Localloc, OpCodes.Pop, OpCodes.Ret), ScriptCheck.Unsafe },
        { Code(OpCodes.Ldnull, OpCodes.Ldc_I4_8, OpCodes.Conv_Ovf_I, OpCodes.Ldelem_I4, OpCodes.Pop, OpCodes.Ret), null },
        { Code(OpCodes.Arglist, OpCodes.Pop, OpCodes.Ret), ScriptCheck.Unsafe },
        { [0xFE, 0x06, 1, 0, 0, 6, 0x26, 0x2A], ScriptCheck.Unsafe }, // ldftn, pop
        { [0x16, 0x45, 0xFF, 0xFF, 0xFF, 0xFF, 0x2A], ScriptCheck.Unsafe }, // a switch with four thousand million ways
    };

    [Theory, MemberData(nameof(Instructions))]
    public void InstructionsThatMakeAddressesAreRefused(byte[] code, string? complaint) => Assert.Equal(complaint, Complaint(code));

    [Fact]
    public void WhatWasBuiltWhileTheTimeWasAFloatStillReadsIt()
    {
        var former = new BlobBuilder();
        new BlobEncoder(former).MethodSignature().Parameters(0, static result => result.Type().Single(), static _ => { });
        var engine = data.AddAssemblyReference(data.GetOrAddString("Engine"), new(1, 0, 0, 0), default, default, 0, default);
        data.AddMemberReference(data.AddTypeReference(engine, data.GetOrAddString("Engine.Base"), data.GetOrAddString("Time")), data.GetOrAddString("get_Now"), data.GetOrAddBlob(former));
        var program = Make([0x28, 1, 0, 0, 0x0A, 0x26, 0x2A], parent: data.AddTypeReference(Framework(), data.GetOrAddString("System"), data.GetOrAddString("Object"))); // call it, pop
        Assert.Null(ScriptCheck.Complaint(program, ScriptAccess.Read()));
        Assembly.Load(program).GetType("A")!.GetMethod("B")!.Invoke(null, null);
    }

    [Fact]
    public void ReferencesWithoutEndAreRefused()
    {
        data.AddTypeReference(MetadataTokens.TypeReferenceHandle(1), default, data.GetOrAddString("C"));
        Assert.Equal(ScriptCheck.Unsafe, Complaint([0x2A]));
    }

    [Fact]
    public void ASignatureThatIsNestedWithoutEndIsRefused()
    {
        var blob = new BlobBuilder();
        for (var i = 0; i < 1_000_000; i++) blob.WriteByte((byte)SignatureTypeCode.SZArray);
        blob.WriteByte((byte)SignatureTypeCode.Int32);
        data.AddMemberReference(data.AddTypeSpecification(data.GetOrAddBlob(blob)), data.GetOrAddString("Get"), Signature());
        Assert.Equal(ScriptCheck.Unsafe, Complaint([0x2A]));
    }

    [Fact]
    public void WhoBearsTheNameOfAFriendMayNotUseWhatIsNotPublic()
    {
        data.AddAssemblyReference(data.GetOrAddString("Engine"), new(1, 0, 0, 0), default, default, 0, default);
        Assert.Equal("non-public members", Complaint([0x2A], "Engine.Tests"));
    }

    /// <summary>What is called through one would pass by the members that end at the resource.</summary>
    [Fact]
    public void AClassThatIsGivenAsASpecificationIsRefused()
    {
        var engine = data.AddAssemblyReference(data.GetOrAddString("Engine"), new(1, 0, 0, 0), default, default, 0, default);
        var specified = new BlobBuilder();
        new BlobEncoder(specified).TypeSpecificationSignature().Type(data.AddTypeReference(engine, data.GetOrAddString("Engine.Scenes"), data.GetOrAddString("SceneObject")), isValueType: false);
        data.AddMemberReference(data.AddTypeSpecification(data.GetOrAddBlob(specified)), data.GetOrAddString("get_Parent"), Signature());
        Assert.Equal(ScriptCheck.Unsafe, Complaint([0x2A]));
    }

    private static byte[] Code(params OpCode[] codes) => [.. codes.SelectMany(code => code.Size == 1 ? [(byte)code.Value] : new[] { (byte)(code.Value >> 8), (byte)code.Value })];

    private AssemblyReferenceHandle Framework() => data.AddAssemblyReference(data.GetOrAddString("System.Runtime"), new(10, 0, 0, 0), default, default, 0, default);

    private BlobHandle Signature()
    {
        var blob = new BlobBuilder();
        new BlobEncoder(blob).MethodSignature().Parameters(0, static result => result.Void(), static _ => { });
        return data.GetOrAddBlob(blob);
    }

    private string? Complaint(byte[] code, string name = "Dll") => ScriptCheck.Complaint(Make(code, name), ScriptAccess.Read());

    private byte[] Make(byte[] code, string name = "Dll", EntityHandle parent = default)
    {
        data.AddAssembly(data.GetOrAddString(name), new(1, 0, 0, 0), default, default, 0, AssemblyHashAlgorithm.None);
        data.AddModule(0, data.GetOrAddString("Dll.dll"), data.GetOrAddGuid(Guid.NewGuid()), default, default);
        var bodies = new BlobBuilder();
        var at = new MethodBodyStreamEncoder(bodies).AddMethodBody(code.Length);
        new BlobWriter(at.Instructions).WriteBytes(code);
        data.AddMethodDefinition(MethodAttributes.Public | MethodAttributes.Static, MethodImplAttributes.IL, data.GetOrAddString("B"), Signature(), at.Offset, default);
        data.AddTypeDefinition(default, default, data.GetOrAddString("<Module>"), default, MetadataTokens.FieldDefinitionHandle(1), MetadataTokens.MethodDefinitionHandle(1));
        data.AddTypeDefinition(TypeAttributes.Public, default, data.GetOrAddString("A"), parent, MetadataTokens.FieldDefinitionHandle(1), MetadataTokens.MethodDefinitionHandle(1));
        var file = new BlobBuilder();
        new ManagedPEBuilder(PEHeaderBuilder.CreateLibraryHeader(), new(data), bodies).Serialize(file);
        return file.ToArray();
    }
}
