using System.Text;

namespace Player.Lan;

/// <summary>A text message: a name and parameters, parted by "|", which therefore no parameter can hold.</summary>
public sealed class ProtocolStr : ProtocolBase
{
    public string str = "";

    /// <summary>Known of messages that arrived, not of those made here.</summary>
    public string[] paramsList = [];

    public ProtocolStr()
    {
    }

    public ProtocolStr(string text) => str = text;

    public int ParamsCount => paramsList.Length;

    public override ProtocolBase Decode(byte[] bytes, int start, int length)
    {
        var text = Encoding.UTF8.GetString(bytes, start, length);
        return new ProtocolStr(text) { paramsList = text.Split('|')[1..] };
    }

    public override byte[] Encode() => Encoding.UTF8.GetBytes(str);

    public override string GetName() => str.Split('|', 2)[0];

    public override string GetDesc() => str;

    public string GetParam(int index) => index >= 0 && index < paramsList.Length ? paramsList[index] : "";

    public void AddString(string text) => str = text;
}
