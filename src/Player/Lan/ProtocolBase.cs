namespace Player.Lan;

/// <summary>A message between a host and its clients. One of each class serves as a template that reads those that arrive.</summary>
public class ProtocolBase
{
    public virtual ProtocolBase Decode(byte[] bytes, int start, int length) => new();

    public virtual byte[] Encode() => [];

    /// <summary>By which its handler is found.</summary>
    public virtual string GetName() => "";

    /// <summary>What the log says of it.</summary>
    public virtual string GetDesc() => "";
}
