/*
 * Opens and closes the window that goes with a model; closing through CloseWindow first has
 * PanoSourcePlayer clear the current model, while DestroyABModel clears it and leaves the window
 * as it is.
 */
using Engine.Base;
using Engine.Interface;
using Engine.Scenes;

namespace Player.Panorama;

/// <summary>Puts away the model that a mark has shown.</summary>
public sealed class PanoABModelViewer : Component
{

    private Window Window => Owner.Get<Window>()!;

    public bool IsOpen => Window.IsOpen;

    public void InitializeABModelUI()
    {
        Log.Info("InitializeABModelUI", this);
        OpenWindow();
    }

    public void OpenWindow() => Window.Open();

    public void CloseWindow()
    {
        DestroyABModel();
        Window.Close();
    }

    public void DestroyABModel() => PanoSourcePlayer.Instance!.ClearCurABModel();
}
