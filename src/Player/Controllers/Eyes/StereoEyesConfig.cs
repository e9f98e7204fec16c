using Engine.Files;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>
/// The distances by which screens for two eyes show depth: the same for all rigs, and kept from one run to the next. Kinds of
/// rigs put them to use.
/// </summary>
public class StereoEyesConfig : Component
{
    public static bool useDynamicSeparationConvergence;

    /// <summary>How far one press in the settings moves each of them.</summary>
    public static float deltaForStereoSeparation, deltaForStereoConvergence;

    /// <summary>Metres between the eyes, and to where both see the same.</summary>
    public static float stereoSeparation, stereoConvergence;

    /// <summary>False exchanges the eyes.</summary>
    public bool leftIsLeft = true;

    static StereoEyesConfig() => Reset();

    private static void Reset()
    {
        useDynamicSeparationConvergence = false;
        (deltaForStereoSeparation, deltaForStereoConvergence, stereoSeparation, stereoConvergence) = (0.001f, 0.01f, 0.07f, 1.8f);
    }

    public void SetLeftIsLeft(bool value)
    {
        leftIsLeft = value;
        OnSetSeparation();
        OnSetConvergence();
    }

    public void UpdateStereoSeparation() => OnSetSeparation();

    public void UpdateStereoConvergence() => OnSetConvergence();

    /// <summary>Keeps what all rigs share.</summary>
    public static void SaveStereoPara()
    {
        Preferences.SetInt("useDynamicSeparationConvergence", useDynamicSeparationConvergence ? 1 : 0);
        Preferences.SetFloat("deltaForStereoSeparation", deltaForStereoSeparation);
        Preferences.SetFloat("deltaForStereoConvergence", deltaForStereoConvergence);
        Preferences.SetFloat("stereoSeparation", stereoSeparation);
        Preferences.SetFloat("stereoConvergence", stereoConvergence);
    }

    protected override void OnStart()
    {
        // What is not kept was never set.
        Reset();
        if (Preferences.Has("deltaForStereoSeparation"))
        {
            leftIsLeft = Preferences.GetInt("leftIsLeft", 1) == 1;
            useDynamicSeparationConvergence = Preferences.GetInt("useDynamicSeparationConvergence") == 1;
            deltaForStereoSeparation = Preferences.GetFloat("deltaForStereoSeparation", deltaForStereoSeparation);
            deltaForStereoConvergence = Preferences.GetFloat("deltaForStereoConvergence", deltaForStereoConvergence);
            stereoSeparation = Preferences.GetFloat("stereoSeparation", stereoSeparation);
            stereoConvergence = Preferences.GetFloat("stereoConvergence", stereoConvergence);
        }
        else
        {
            Preferences.SetInt("leftIsLeft", leftIsLeft ? 1 : 0);
            SaveStereoPara();
        }
        SetLeftIsLeft(leftIsLeft);
    }

    protected virtual void OnSetSeparation() { }

    protected virtual void OnSetConvergence() { }
}
