/*
 * Copies one named node of a binary glTF model into a new model and renumbers the references it
 * follows. Cut walks from the node through children, meshes, accessors, materials and pictures;
 * Point follows a single reference, and Take copies the entry behind it and gives it its new
 * number. The local functions share part, taken and buffer, which grow during the walk, and Write
 * packs the result at the end.
 */
using System.Buffers.Binary;
using System.Text.Json.Nodes;

namespace LocalServer;

/// <summary>Cuts a part out of a model file (binary glTF), with the meshes, materials and pictures that it needs and no others.</summary>
internal static class ModelPart
{
    private const uint JsonChunk = 0x4E4F534A, DataChunk = 0x004E4942;

    public static byte[] Cut(byte[] model, string name)
    {
        // The file header takes 12 bytes and each chunk header 8, so the JSON starts at 20 and the
        // binary data 8 bytes behind its end.
        var length = (int)BinaryPrimitives.ReadUInt32LittleEndian(model.AsSpan(12));
        var whole = JsonNode.Parse(model.AsSpan(20, length))!;
        var data = model.AsMemory(20 + length + 8);
        var buffer = new MemoryStream();
        var taken = new Dictionary<(string List, int Index), int>();
        var part = new JsonObject { ["asset"] = whole["asset"]!.DeepClone(), ["scene"] = 0 };
        // Taken over whole, so the sampler numbers in the textures stay valid.
        if (whole["samplers"] is { } samplers) part["samplers"] = samplers.DeepClone();
        foreach (var used in (string[])["extensionsUsed", "extensionsRequired"])
            if (whole[used] is { } extensions) part[used] = extensions.DeepClone();

        var nodes = whole["nodes"]!.AsArray();
        var start = Enumerable.Range(0, nodes.Count).FirstOrDefault(i => (string?)nodes[i]!["name"] == name, -1);
        if (start < 0) throw new KeyNotFoundException($"the model has no part {name}");
        // The walk fills buffer, so its length can be written only afterwards.
        var root = Node(start);
        // It stands by itself now, not where it stood in the whole.
        part["nodes"]![root]!.AsObject().Remove("translation");
        part["scenes"] = new JsonArray(new JsonObject { ["nodes"] = new JsonArray(root) });
        part["buffers"] = new JsonArray(new JsonObject { ["byteLength"] = buffer.Length });
        return Write(System.Text.Encoding.UTF8.GetBytes(part.ToJsonString()), buffer.ToArray());

        int Node(int index) => Take("nodes", index, node =>
        {
            // Skins are not copied, so the number would point at nothing.
            node.Remove("skin");
            if (node["children"] is JsonArray children) node["children"] = new JsonArray([.. children.Select(child => (JsonNode)Node((int)child!))]);
            Point(node, "mesh", "meshes", Mesh);
        });

        void Mesh(JsonObject mesh)
        {
            foreach (var primitive in mesh["primitives"]!.AsArray().Select(primitive => primitive!.AsObject()))
            {
                var attributes = primitive["attributes"]!.AsObject();
                // The keys are copied to a list first, because Point changes the object while the
                // loop runs.
                foreach (var attribute in attributes.Select(pair => pair.Key).ToList()) Point(attributes, attribute, "accessors", Accessor);
                Point(primitive, "indices", "accessors", Accessor);
                Point(primitive, "material", "materials", Material);
                // Morph targets hold accessor numbers of the whole, which nothing here translates.
                primitive.Remove("targets");
            }
        }

        // An accessor's own byteOffset counts from the start of its view, so it stays right when
        // the view moves.
        void Accessor(JsonObject accessor) => Point(accessor, "bufferView", "bufferViews", View);

        void Material(JsonNode? material)
        {
            // Every "…Texture" of a material, also of its extensions, names a texture by its index.
            if (material is not JsonObject values) return;
            foreach (var (key, value) in values.ToList())
            {
                if (key.EndsWith("Texture", StringComparison.Ordinal)) Point(value!.AsObject(), "index", "textures", texture => Point(texture, "source", "images", image => Point(image, "bufferView", "bufferViews", View)));
                else Material(value);
            }
        }

        // Appends the bytes of the view at a multiple of 4, to keep the numbers in them aligned:
        // after 10 bytes the next view begins at 12. The old offset has to be read before the new
        // one replaces it.
        void View(JsonObject view)
        {
            while (buffer.Length % 4 != 0) buffer.WriteByte(0);
            var from = (int?)view["byteOffset"] ?? 0;
            view["byteOffset"] = buffer.Length;
            buffer.Write(data.Span.Slice(from, (int)view["byteLength"]!));
        }

        // An entry keeps its number once it was taken: several parts share materials and pictures.
        void Point(JsonObject owner, string member, string list, Action<JsonObject> then)
        {
            if (owner[member] is { } index) owner[member] = Take(list, (int)index, then);
        }

        int Take(string list, int index, Action<JsonObject> then)
        {
            if (!taken.TryGetValue((list, index), out var place))
            {
                if (part[list] is not JsonArray entries) part[list] = entries = [];
                // Number and entry are set down before then runs, since that may add to the same
                // list: node 5 with the leaves 7 and 9 as children becomes 0, and they become 1
                // and 2.
                taken[(list, index)] = place = entries.Count;
                var entry = whole[list]![index]!.DeepClone().AsObject();
                entries.Add(entry);
                then(entry);
            }
            return place;
        }
    }

    private static byte[] Write(byte[] text, byte[] data)
    {
        // Rounds up to a multiple of 4, which glTF demands of chunks: 10 becomes 12, and 12 stays
        // 12.
        var (textLength, dataLength) = ((text.Length + 3) / 4 * 4, (data.Length + 3) / 4 * 4);
        var file = new byte[12 + 8 + textLength + 8 + dataLength];
        var place = 0;
        void Number(uint value) { BinaryPrimitives.WriteUInt32LittleEndian(file.AsSpan(place), value); place += 4; }
        Number(0x46546C67); Number(2); Number((uint)file.Length);
        Number((uint)textLength); Number(JsonChunk);
        text.CopyTo(file, place);
        // Spaces keep the padded text valid JSON; the data is padded by the zeros of the new
        // array.
        file.AsSpan(place + text.Length, textLength - text.Length).Fill((byte)' ');
        place += textLength;
        Number((uint)dataLength); Number(DataChunk);
        data.CopyTo(file, place);
        return file;
    }
}
