/*
 * Walks through a method's IL from first byte to last, without following branches. AreSafe looks
 * each opcode up in Known, turns down those in Refused, tests neighbours with MayFollow and skips
 * the operand by LengthOf. Tokens reach the callback as they are met, so it may have been called
 * even when the result is false.
 */
using System.Reflection;
using System.Reflection.Emit;
using System.Reflection.Metadata;

namespace Player.Viewers;

/// <summary>Reads the instructions of one method for those that no safe program has.</summary>
internal static class ScriptInstructions
{
    /// <summary>
    /// Two-byte opcodes have negative short values; the cast to ushort gives 0xFE06 for ldftn, the
    /// number that AreSafe builds from both bytes.
    /// </summary>
    private static readonly Dictionary<int, OpCode> Known = typeof(OpCodes).GetFields(BindingFlags.Public | BindingFlags.Static)
        .Select(field => (OpCode)field.GetValue(null)!).ToDictionary(code => (int)(ushort)code.Value);

    private static readonly HashSet<OpCode> Refused =
        [OpCodes.Localloc, OpCodes.Calli, OpCodes.Jmp, OpCodes.Cpblk, OpCodes.Initblk, OpCodes.Arglist, OpCodes.Mkrefany, OpCodes.Refanytype, OpCodes.Refanyval, OpCodes.Unaligned,
        OpCodes.Ldind_I, OpCodes.Stind_I];

    private static readonly HashSet<OpCode> MakeAddresses =
        [OpCodes.Conv_I, OpCodes.Conv_U, OpCodes.Conv_Ovf_I, OpCodes.Conv_Ovf_U, OpCodes.Conv_Ovf_I_Un, OpCodes.Conv_Ovf_U_Un];

    /// <param name="called">Told the token of every method that is named.</param>
    public static bool AreSafe(BlobReader code, Action<int> called)
    {
        OpCode? before = null;
        while (code.RemainingBytes > 0)
        {
            int value = code.ReadByte();
            if (value == 0xFE) value = value << 8 | code.ReadByte();
            if (!Known.TryGetValue(value, out var instruction) || Refused.Contains(instruction)) return false;
            if (before is { } last && !MayFollow(last, instruction)) return false;
            before = instruction;
            var length = LengthOf(instruction.OperandType, code);
            // A switch can claim so many targets that its length exceeds an int; this check keeps
            // the cast below in range.
            if (length < 0 || length > code.RemainingBytes) return false;
            if (instruction.OperandType is OperandType.InlineMethod or OperandType.InlineTok)
            {
                // BlobReader is a struct, so reading the token from a copy leaves the position
                // before the operand, which is then skipped once.
                var operand = code;
                called(operand.ReadInt32());
            }
            code.Offset += (int)length;
        }
        // Nop stands for any harmless successor: a body that ends in conv.i or ldftn fails, and so
        // does an empty one.
        return before is { } end && MayFollow(end, OpCodes.Nop);
    }

    /// <summary>Numbers as wide as addresses, and addresses of methods, may only go where compilers put them at once.</summary>
    private static bool MayFollow(OpCode last, OpCode next)
    {
        if (last == OpCodes.Ldftn || last == OpCodes.Ldvirtftn) return next == OpCodes.Newobj;
        // For example, conv.i before ldelem.ref passes, but conv.i before add does not.
        return !MakeAddresses.Contains(last) || next.Name!.StartsWith("ldelem", StringComparison.Ordinal) || next == OpCodes.Newarr;
    }

    /// <summary>
    /// A switch with 3 targets takes 4 + 4 * 3 = 16 bytes; -1 means that its count is cut off.
    /// </summary>
    private static long LengthOf(OperandType operand, BlobReader code) => operand switch
    {
        OperandType.InlineNone => 0,
        OperandType.ShortInlineBrTarget or OperandType.ShortInlineI or OperandType.ShortInlineVar => 1,
        OperandType.InlineVar => 2,
        OperandType.InlineI8 or OperandType.InlineR => 8,
        OperandType.InlineSwitch => code.RemainingBytes < 4 ? -1 : 4 + 4L * code.ReadUInt32(),
        _ => 4,
    };
}
