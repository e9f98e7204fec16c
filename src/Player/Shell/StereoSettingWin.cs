/*
 * Binds the stereo window to the static values of StereoEyesConfig and to the rigs found when it
 * starts. OnStart collects the rigs, then InitializeStereoSettingUI shows the present values and
 * adds the handlers. Separation and convergence share Wire, which joins a slider, two buttons and
 * a label around one value, while WireSteps lets toggles choose how far a button press moves it.
 * Changes take effect at once; Save is what hands them to SaveStereoPara.
 */
using System.Globalization;
using Engine.Interface;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;

namespace Player.Shell;

/// <summary>Sets how deep a screen for two eyes shows the scene, on every rig that has such eyes.</summary>
public sealed class StereoSettingWin : Component
{
    [Part("Reverse/Switch")] public Toggle leftRightReverseToggle = null!;
    [Part("Dynamic/Switch")] public Toggle dySeprateConvergenceToggle = null!;

    [Part("Separation/Value")] public Label pupilDistanceText = null!;
    [Part("Separation/Slider")] public Slider pupilDistanceSlider = null!;
    [Part("Separation/Steps")] public SceneObject pupilDistanceTogglesGroup = null!;
    [Part("Convergence/Value")] public Label convergenceText = null!;
    [Part("Convergence/Slider")] public Slider convergenceSlider = null!;
    [Part("Convergence/Steps")] public SceneObject convergenceTogglesGroup = null!;

    [NotAuthored] public StereoEyesConfig[] stereoEyesConfigs = [];

    /// <summary>
    /// Needs stereoEyesConfigs to be filled, and should run once, since each call adds all handlers
    /// again.
    /// </summary>
    public void InitializeStereoSettingUI()
    {
        // On only if every rig agrees; with no rigs at all TrueForAll gives true.
        leftRightReverseToggle.SetIsOnWithoutNotify(Array.TrueForAll(stereoEyesConfigs, eyes => eyes.leftIsLeft));
        leftRightReverseToggle.onValueChanged.Add(on => Array.ForEach(stereoEyesConfigs, eyes => eyes.SetLeftIsLeft(on)));
        dySeprateConvergenceToggle.SetIsOnWithoutNotify(StereoEyesConfig.useDynamicSeparationConvergence);
        dySeprateConvergenceToggle.onValueChanged.Add(on => StereoEyesConfig.useDynamicSeparationConvergence = on);

        // The step is passed as a function, so a press uses the step chosen at that moment, not
        // the one from the start.
        Wire(pupilDistanceSlider, pupilDistanceText, "0.000", StereoEyesConfig.stereoSeparation, () => StereoEyesConfig.deltaForStereoSeparation, value =>
        {
            // Clamped before the rigs read it: 0.995 plus a step of 0.01 would be 1.005 and
            // becomes 1. The clamped value is returned, so the slider and label show what was
            // really set.
            StereoEyesConfig.stereoSeparation = Math.Clamp(value, 0.001f, 1);
            Array.ForEach(stereoEyesConfigs, eyes => eyes.UpdateStereoSeparation());
            return StereoEyesConfig.stereoSeparation;
        });
        Wire(convergenceSlider, convergenceText, "0.00", StereoEyesConfig.stereoConvergence, () => StereoEyesConfig.deltaForStereoConvergence, value =>
        {
            StereoEyesConfig.stereoConvergence = Math.Clamp(value, 0.01f, 10);
            Array.ForEach(stereoEyesConfigs, eyes => eyes.UpdateStereoConvergence());
            return StereoEyesConfig.stereoConvergence;
        });
        // 0.001, 0.01, 0.1 and 1 between the eyes, ten times as much ahead of them.
        WireSteps(pupilDistanceTogglesGroup, -3, StereoEyesConfig.deltaForStereoSeparation, step => StereoEyesConfig.deltaForStereoSeparation = step);
        WireSteps(convergenceTogglesGroup, -2, StereoEyesConfig.deltaForStereoConvergence, step => StereoEyesConfig.deltaForStereoConvergence = step);
    }

    public void Save()
    {
        StereoEyesConfig.SaveStereoPara();
        TipsWinManager.Tell("立体显示的设置已保存", TipsKind.Success);
    }

    public void CloseWindow()
    {
        if (SysMenuManager.Instance != null) SysMenuManager.Instance.SetStereoSettingWinVisible(false);
    }

    protected override void OnStart()
    {
        // A snapshot: rigs that appear later are not in it and are not called by the handlers.
        stereoEyesConfigs = [.. World.All<StereoEyesConfig>()];
        InitializeStereoSettingUI();
    }

    /// <param name="set">Takes a wish and returns what became of it.</param>
    private static void Wire(Slider slider, Label text, string format, float now, Func<float> step, Func<float, float> set)
    {
        // Shows the starting value without calling set, so opening the window changes nothing on
        // the rigs.
        Show(now);
        slider.onValueChanged.Add(value => Show(set(value)));
        Press("PlusBtn", 1);
        Press("MinusBtn", -1);

        // Counts from now, which Show renews after each change, so presses go on from wherever the
        // slider was left. The buttons must be siblings of the slider, under these names.
        void Press(string name, int direction) => slider.Owner.Parent!.Find(name)!.Get<Button>()!.onClick.Add(() => Show(set(now + direction * step())));

        void Show(float value)
        {
            // Both the slider and the buttons end here, and setting the slider silently keeps its
            // own handler from running again.
            now = value;
            text.Text = value.ToString(format, CultureInfo.InvariantCulture);
            slider.SetValueWithoutNotify(value);
        }
    }

    private static void WireSteps(SceneObject group, int power, float now, Action<float> chosen)
    {
        // The toggles' order in the group gives their meaning, as each one takes the next power of
        // ten. Inactive ones are included, so a hidden toggle does not shift the others.
        foreach (var toggle in group.GetAllBelow<Toggle>(inactiveToo: true))
        {
            var step = MathF.Pow(10, power++);
            // Half a step of tolerance absorbs float error and still picks one toggle: 0.01 is 0
            // away from 0.01, but 0.09 away from 0.1, where only 0.05 is allowed.
            toggle.SetIsOnWithoutNotify(MathF.Abs(now - step) < step / 2);
            toggle.onValueChanged.Add(on =>
            {
                // The toggle being left also reports a change, with on false, and must not set its
                // step.
                if (on) chosen(step);
            });
        }
    }
}
