namespace Player.Accounts;

/// <summary>A part of the signed-in user's space on the cloud drive.</summary>
public sealed class MyCloudCategory
{
    public string name = "";
}
