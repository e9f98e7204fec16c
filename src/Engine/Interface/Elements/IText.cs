using Engine.Rendering;

namespace Engine.Interface;

/// <summary>Something that shows a text, on the interface or in the scene.</summary>
public interface IText
{
    string Text { get; set; }
    Color Color { get; set; }
}
