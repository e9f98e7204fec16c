using Engine.Rendering;

namespace Engine.Interface;

/// <summary>The colours of a widget in one state: of its ground, and of the text and the icon that stand on it.</summary>
public readonly record struct Ground(Color Fill, Color Text, Color Icon, Color Edge = default, float EdgeWidth = 0, bool Bold = false);
