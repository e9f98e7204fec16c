namespace Player.Courses;

/// <summary>A window that shows knowledge maps. It makes room for what a mark opens.</summary>
public interface IMapViewer
{
    void CloseWindow();
}
