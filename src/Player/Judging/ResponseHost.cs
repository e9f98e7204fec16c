using Engine.Scenes;

namespace Player.Judging;

/// <summary>Waits for responses to end: authors may let a response hide its own object, and the step must be finished all the same.</summary>
public sealed class ResponseHost : Component
{
    private static ResponseHost? current;

    public static ResponseHost Current => current != null ? current : current = Make();

    /// <summary>Calls back after some seconds, but not without the trigger.</summary>
    /// <param name="everyFrame">Called until then.</param>
    public static void Wait(Component trigger, float seconds, Action everyFrame, Action done) => Current.StartRoutine(Waiting(trigger, seconds, everyFrame, done));

    /// <summary>Belongs to no scene: it would be switched off with that when the next lesson takes its place, and nothing would ever end there.</summary>
    private static ResponseHost Make()
    {
        var host = new SceneObject("Responses");
        host.KeepAcrossScenes();
        return host.Add<ResponseHost>();
    }

    private static IEnumerator<IWait?> Waiting(Component trigger, float seconds, Action everyFrame, Action done)
    {
        var begun = trigger.Now;
        // The answer never ends within the operation.
        do
        {
            everyFrame();
            // What is opened over the lesson holds the answer, too.
            do yield return null;
            while (trigger != null && trigger.Owner.IsHeld);
        }
        while (trigger != null && trigger.Now - begun < seconds);
        done();
    }
}
