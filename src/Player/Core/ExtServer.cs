namespace Player.Core;

/// <summary>The outside education platform that a run reports to.</summary>
public enum ExtServer { none, ilabx, qvstatic, vlvr, smartedu, ilabxtest }

public static class ExtServers
{
    /// <summary>A national education platform: it has accounts of its own, and wants the report as a PDF.</summary>
    public static bool IsNational(this ExtServer server) => server is ExtServer.ilabx or ExtServer.ilabxtest or ExtServer.smartedu;
}
