namespace Player.Controllers;

/// <summary>A piece of media that a resource brings along.</summary>
public abstract class ExtMedia
{
    public string mediaName = "";
}
