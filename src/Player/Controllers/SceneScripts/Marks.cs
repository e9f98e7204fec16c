using Engine.Scenes;

namespace Player.Controllers;

// Scenes look these up by their types; they do nothing themselves.

public sealed class VRTeleportAreaManager : Component;

public sealed class VRTeleportPointManager : Component;

public sealed class ControllerEvents_Listener : Component;

public sealed class VRTK_ControllerEvents_Listener : Component;

public sealed class PopTipAnMsg : Component;
