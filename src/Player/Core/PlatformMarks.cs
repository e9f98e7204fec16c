using Engine.Scenes;

namespace Player.Core;

// Components that resources name and that have nothing to do on this system.

/// <summary>Holds the name by which web pages start the program.</summary>
public sealed class CreateProtocol : Component
{
    public string PROTOCOL = "";
}

/// <summary>Fields for typing need no help here.</summary>
public sealed class WebGLInputLoader : Component
{
    public void AddWebGLInputToTarget(SceneObject target) { }
}

public sealed class WebFileUploader : Component;

/// <summary>Where the body of an AI avatar would be found.</summary>
public sealed class TransformBridge : Component
{
    public static TransformBridge? Instance => World.Latest<TransformBridge>();

    public SceneObject GetAIAvatarBodyTransform() => throw new NotImplementedException();
}
