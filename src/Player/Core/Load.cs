using Engine.Rendering;
using Engine.Scenes;

namespace Player.Core;

/// <summary>
/// A text, a picture or a 3D object on its way. A routine waits for it as for a request, and takes what has come. What nobody
/// took goes with the load, so a routine that holds it by `using` can be stopped at any time.
/// </summary>
public sealed class Load<T> : IWait, IDisposable where T : class
{
    private readonly Routine steps;
    private readonly Action<float>? reported;
    private T? result;

    /// <param name="steps">Ends by calling <see cref="Succeed"/> or <see cref="Fail"/>.</param>
    /// <param name="reported">Told how much has come, as long as there is something to wait for.</param>
    internal Load(Component loader, Func<Load<T>, IEnumerator<IWait?>> steps, Action<float>? reported = null)
    {
        this.reported = reported;
        this.steps = loader.StartRoutine(steps(this));
    }

    /// <summary>It has come or never will.</summary>
    public bool IsDone => steps.IsDone;

    /// <summary>From 0 to 1.</summary>
    public float Progress { get; private set; }

    /// <summary>Why nothing comes, in the learner's words; empty after a success.</summary>
    public string Reason { get; private set; } = "加载已中断";

    /// <summary>Hands over what has come, once; none if it failed. It belongs to the caller from now on.</summary>
    public T? Take()
    {
        var taken = result;
        result = null;
        return taken;
    }

    public void Dispose()
    {
        steps.Stop();
        // Whoever shows the progress would wait for its end.
        if (Progress is > 0 and < 1) Report(1);
        if (Take() is not { } left) return;
        if (left is SceneObject copy && copy != null) copy.Destroy();
        (left as Texture)?.Dispose();
    }

    internal void Report(float progress)
    {
        Progress = progress;
        reported?.Invoke(progress);
    }

    internal void Succeed(T result) => (this.result, Reason) = (result, "");

    internal void Fail(string reason) => Reason = reason;
}
