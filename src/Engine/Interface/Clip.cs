using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Hides whatever below it lies outside its rectangle.</summary>
public sealed class Clip : Component;
