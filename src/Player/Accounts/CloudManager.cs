using Engine.Files;
using Engine.Scenes;

namespace Player.Accounts;

/// <summary>The signed-in user's space on the cloud drive.</summary>
[OneInProgram]
public sealed class CloudManager : Component
{
    /// <summary>The manager that woke last.</summary>
    public static CloudManager? Instance => World.Latest<CloudManager>();

    [NotAuthored] public List<MyCloudCategory> myCloudCategories = [];

    /// <summary>Takes the names of the categories that a sign-in brings.</summary>
    public void Initialize(Json jSONNode)
    {
        foreach (var category in jSONNode.Items)
        {
            var name = category.Text.Replace("\"", "");
            myCloudCategories.Add(new() { name = name == "" ? "默认" : name });
        }
    }
}
