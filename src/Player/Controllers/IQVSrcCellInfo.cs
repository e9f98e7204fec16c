namespace Player.Controllers;

/// <summary>On the root of a loaded resource: tells what lies inside where the resource came from.</summary>
public interface IQVSrcCellInfo
{
    string GetSrcUrl();
}
