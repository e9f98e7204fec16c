namespace Player.Core;

/// <summary>An installation that a learner can choose in place of the present one.</summary>
public sealed class RemoteServer
{
    public string name = "", org = "", sourceIP = "", sourcePort = "", requestIP = "", requestPort = "";
}
