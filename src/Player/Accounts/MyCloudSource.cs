namespace Player.Accounts;

/// <summary>A resource on the cloud drive.</summary>
public sealed class MyCloudSource
{
    public string name = "";

    /// <summary>Its place in the user's own folder.</summary>
    public string path = "";

    /// <summary>The address by which it opens like any other resource.</summary>
    public string totalPath = "";

    /// <summary>As the server writes it.</summary>
    public string uploadTime = "";

    /// <summary>Put there from here; no page of the server has brought it yet.</summary>
    internal bool Added;
}
