using System.Globalization;
using Engine.Animation;
using Engine.Base;

namespace Player.Controllers;

/// <summary>Counted as animators do.</summary>
public enum AnimatorParaType { Float = 1, Int = 3, Bool = 4, Trigger = 9 }

/// <summary>A parameter of an animator to be set.</summary>
public sealed class BehaviourAnimatorUnit
{
    public Animator? animator;
    public AnimatorParaType paraType = AnimatorParaType.Float;
    public string paraName = "", value = "";
    public float behaviourTime = 1;

    public void Play()
    {
        if (animator == null) return;
        switch (paraType)
        {
            case AnimatorParaType.Float when float.TryParse(value, NumberStyles.Float, CultureInfo.InvariantCulture, out var number): animator.SetFloat(paraName, number); break;
            case AnimatorParaType.Int when int.TryParse(value, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number): animator.SetInteger(paraName, number); break;
            // Older content spells it "ture".
            case AnimatorParaType.Bool: animator.SetBool(paraName, value.ToLowerInvariant() is "true" or "ture"); break;
            case AnimatorParaType.Float or AnimatorParaType.Int: Log.Error($"\"{value}\" is no number for {paraName}", animator); break;
        }
    }
}
