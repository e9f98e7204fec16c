using System.Globalization;
using Engine.Base;
using Engine.Scenes;

namespace Player.Bridge;

// Reading and writing. What has "Beside" in its name does not hold the frame.
public sealed partial class ModbusDataPort
{
    private const int MostResults = 1000;
    private static readonly char[] Separators = [',', ';', ' ', '\t'];

    /// <summary>Waits for the device's answer.</summary>
    public ModbusReadResult Read(ModbusRegisterKind kind, ushort startAddress, ushort quantity, byte? overrideSlaveId = null) =>
        Keep(ReadOnce(kind, startAddress, quantity, overrideSlaveId).GetAwaiter().GetResult());

    internal async Task<ModbusReadResult> ReadBeside(ModbusRegisterKind kind, ushort startAddress, ushort quantity, byte? overrideSlaveId = null) =>
        Keep(await ReadOnce(kind, startAddress, quantity, overrideSlaveId));

    public bool WriteSingleRegister(ushort address, ushort value, byte? overrideSlaveId = null) => WriteRegisters(address, [value], overrideSlaveId, true).GetAwaiter().GetResult();

    public bool WriteMultipleRegisters(ushort startAddress, ushort[]? values, byte? overrideSlaveId = null) => WriteRegisters(startAddress, values ?? [], overrideSlaveId, false).GetAwaiter().GetResult();

    public bool WriteSingleCoil(ushort address, bool value, byte? overrideSlaveId = null) => WriteCoils(address, [value], overrideSlaveId, true).GetAwaiter().GetResult();

    public bool WriteMultipleCoils(ushort startAddress, bool[]? values, byte? overrideSlaveId = null) => WriteCoils(startAddress, values ?? [], overrideSlaveId, false).GetAwaiter().GetResult();

    /// <summary>Writes values that stand in a text, from an address on. Waits until the device has taken them.</summary>
    public bool SendData(string? data, ushort startAddress, ModbusRegisterKind kind, byte? overrideSlaveId = null) =>
        SendBeside(data, startAddress, kind, overrideSlaveId).GetAwaiter().GetResult();

    internal Task<bool> SendBeside(string? data, ushort startAddress, ModbusRegisterKind kind, byte? overrideSlaveId = null)
    {
        if (string.IsNullOrEmpty(data))
        {
            Log.Warn("[ModbusDataPort] 发送数据为空", this);
            return Task.FromResult(false);
        }
        switch (kind)
        {
            case ModbusRegisterKind.Coils:
                if (TryParseBools(data, out var bits)) return WriteCoils(startAddress, bits, overrideSlaveId, bits.Length == 1);
                Log.Error("[ModbusDataPort] 无法解析线圈数据: " + data, source: this);
                break;
            case ModbusRegisterKind.DiscreteInputs or ModbusRegisterKind.InputRegisters:
                Log.Error($"[ModbusDataPort] {kind} 为只读，无法写入", source: this);
                break;
            default:
                if (TryParseUshorts(data, out var values)) return WriteRegisters(startAddress, values, overrideSlaveId, values.Length == 1);
                Log.Error("[ModbusDataPort] 无法解析寄存器数据: " + data, source: this);
                break;
        }
        return Task.FromResult(false);
    }

    public static bool TryParseBools(string? text, out bool[] values)
    {
        var pieces = Pieces(text);
        values = Array.ConvertAll(pieces, static piece => piece is "1" or "true" or "on" or "yes");
        return pieces.Length > 0 && Array.TrueForAll(pieces, static piece => piece is "1" or "true" or "on" or "yes" or "0" or "false" or "off" or "no");
    }

    public static bool TryParseUshorts(string? text, out ushort[] values)
    {
        var pieces = Pieces(text);
        values = new ushort[pieces.Length];
        for (var i = 0; i < pieces.Length; i++)
            if (!ushort.TryParse(pieces[i], NumberStyles.Integer, CultureInfo.InvariantCulture, out values[i])) return false;
        return pieces.Length > 0;
    }

    public static string FormatBools(bool[]? values) => string.Join(',', (values ?? []).Select(static value => value ? '1' : '0'));

    public static string FormatUshorts(ushort[]? values) => string.Join(',', values ?? []);

    /// <summary>Reads again and again until the port is closed, for whoever listens or looks into the queue.</summary>
    public IEnumerator<IWait?> CoroutinePollLoop(ModbusRegisterKind kind, ushort startAddress, ushort quantity, float intervalSeconds)
    {
        while (IsOpen)
        {
            yield return Wait.For(ReadBeside(kind, startAddress, quantity));
            yield return intervalSeconds > 0 ? Wait.Seconds(intervalSeconds) : null;
        }
    }

    /// <summary>Takes the oldest answer that nobody has taken yet.</summary>
    public ModbusReadResult? GetLatestResult() => resultQueue.TryDequeue(out var result) ? result : null;

    public string? GetLatestString() => GetLatestResult()?.text;

    private static string[] Pieces(string? text) => (text ?? "").ToLowerInvariant().Split(Separators, StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);

    private async Task<ModbusReadResult> ReadOnce(ModbusRegisterKind kind, ushort start, ushort quantity, byte? unit)
    {
        var result = new ModbusReadResult { slaveId = unit ?? slaveId, kind = kind, startAddress = start };
        if (!IsOpen || master is not { } asked)
        {
            result.error = "Modbus 未连接";
            return result;
        }
        try
        {
            await work.Do(() =>
            {
                if (kind is ModbusRegisterKind.Coils or ModbusRegisterKind.DiscreteInputs) result.text = FormatBools(result.bits = asked.ReadBits(result.slaveId, (byte)kind, start, quantity));
                else if (kind is ModbusRegisterKind.HoldingRegisters or ModbusRegisterKind.InputRegisters) result.text = FormatUshorts(result.registers = asked.ReadRegisters(result.slaveId, (byte)kind, start, quantity));
                else throw new ArgumentOutOfRangeException(nameof(kind));
                return result.success = true;
            }).ConfigureAwait(false);
        }
        catch (Exception e)
        {
            result.error = e.Message;
            Failed("读取失败", e, asked);
        }
        return result;
    }

    private ModbusReadResult Keep(ModbusReadResult result)
    {
        if (!result.success) return result;
        if (resultQueue.Count >= MostResults) resultQueue.Dequeue();
        resultQueue.Enqueue(result);
        OnDataReceived?.Invoke(result);
        return result;
    }

    private Task<bool> WriteRegisters(ushort start, ushort[] values, byte? unit, bool single) => Write("写入失败", values.Length, single, (to, slave) =>
    {
        if (single) to.WriteRegister(slave, start, values[0]);
        else to.WriteRegisters(slave, start, values);
    }, unit);

    private Task<bool> WriteCoils(ushort start, bool[] values, byte? unit, bool single) => Write("写入线圈失败", values.Length, single, (to, slave) =>
    {
        if (single) to.WriteCoil(slave, start, values[0]);
        else to.WriteCoils(slave, start, values);
    }, unit);

    private async Task<bool> Write(string failed, int count, bool single, Action<ModbusMaster, byte> write, byte? unit)
    {
        if (!IsOpen || master is not { } asked)
        {
            if (single) Log.Warn("[ModbusDataPort] 未连接，无法写入", this);
            return false;
        }
        if (count == 0) return false;
        var slave = unit ?? slaveId;
        try
        {
            return await work.Do(() =>
            {
                write(asked, slave);
                return true;
            }).ConfigureAwait(false);
        }
        catch (Exception e)
        {
            Failed(failed, e, asked);
            return false;
        }
    }

    private void Failed(string what, Exception e, ModbusMaster asked)
    {
        // Whoever closed the port wants no answer any more.
        if (master != asked) return;
        Log.Error($"[ModbusDataPort] {what}: {e.Message}", source: this);
        if (asked.IsLost) MainThread.Post(Return);
    }
}
