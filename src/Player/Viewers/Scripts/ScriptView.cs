using System.Buffers.Binary;
using System.Collections.Immutable;
using System.Reflection.Metadata;
using System.Reflection.Metadata.Ecma335;
using System.Reflection.PortableExecutable;
using Engine.Scenes;

namespace Player.Viewers;

/// <summary>
/// Lets the world end at its resource for a script and for every listener that it adds: what leads through the tree in its code is led
/// to the members of <see cref="SceneObject"/> that stop there. They are called like the usual ones without the first letter,
/// since names in an assembly may begin in the middle of others.
/// </summary>
internal static class ScriptView
{
    private static readonly string[] Ways =
        ["get_Parent", "get_Root", "GetAbove", "GetAllAbove", "get_Children", "get_ChildCount", "Child", "Find", "GetBelow", "GetAllBelow", "CollectBelow"];

    /// <summary>The assembly as it may be loaded.</summary>
    public static byte[] Of(byte[] assembly, ScriptAccess access)
    {
        var changed = (byte[])assembly.Clone();
        using (var file = new PEReader(ImmutableArray.Create(assembly)))
        {
            var data = file.GetMetadataReader();
            var size = data.GetTableRowSize(TableIndex.MemberRef);
            var names = data.GetHeapSize(HeapIndex.String) > ushort.MaxValue ? 4 : 2;
            var signatures = data.GetHeapSize(HeapIndex.Blob) > ushort.MaxValue ? 4 : 2;
            var table = file.PEHeaders.MetadataStartOffset + data.GetTableMetadataOffset(TableIndex.MemberRef);
            foreach (var handle in Found(data, access))
            {
                var name = changed.AsSpan(table + size * MetadataTokens.GetRowNumber(handle) - signatures - names, names);
                if (names == 4) BinaryPrimitives.WriteUInt32LittleEndian(name, BinaryPrimitives.ReadUInt32LittleEndian(name) + 1);
                else BinaryPrimitives.WriteUInt16LittleEndian(name, (ushort)(BinaryPrimitives.ReadUInt16LittleEndian(name) + 1));
            }
        }
        // One that was put together by hand may have wider columns than it needs.
        using var result = new PEReader(ImmutableArray.Create(changed));
        return Found(result.GetMetadataReader(), access).Any() ? throw new BadImageFormatException() : changed;
    }

    private static IEnumerable<MemberReferenceHandle> Found(MetadataReader data, ScriptAccess access)
    {
        var types = new ScriptTypes(data, access);
        return data.MemberReferences.Where(handle => data.GetMemberReference(handle) is var member && Ways.Contains(data.GetString(member.Name))
            && member.Parent.Kind == HandleKind.TypeReference && types.Of((TypeReferenceHandle)member.Parent) == typeof(SceneObject));
    }
}
