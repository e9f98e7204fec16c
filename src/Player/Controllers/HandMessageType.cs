namespace Player.Controllers;

/// <summary>How scenes wish to hear of hands. Kept for them; hands always tell in every way.</summary>
public enum HandMessageType { MessageToDoWnXXXX, CallInterface, CallActor, MessageToOnMouseX }
