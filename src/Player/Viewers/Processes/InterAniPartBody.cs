using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using RARadiz;

namespace Player.Viewers;

public enum InterAniPlayMode { Once, Loop, PingPong }

/// <summary>Something that plays for a time. While it is hidden, its time stands still.</summary>
public abstract class InterAniPlayed : Component
{
    private double hiddenAt;

    /// <summary>In seconds.</summary>
    public float length;

    [NotAuthored] public double startTime;
    [NotAuthored] public bool isPlaying;

    protected float Elapsed => (float)(Time.Now - startTime);

    protected void Begin() => (startTime, isPlaying) = (Time.Now, true);

    // It may have been told to play while it was hidden.
    protected override void OnEnable() => startTime += Time.Now - Math.Max(hiddenAt, startTime);

    protected override void OnDisable() => hiddenAt = Time.Now;
}

/// <summary>One step of a process: plays its units together and lasts as long as the longest.</summary>
public sealed class InterAniPartBody : InterAniPlayed
{
    private const float GlideTime = 0.5f;

    /// <summary>What the learner reads.</summary>
    public string aniName = "";

    /// <summary>Kept with the resource; every part plays once.</summary>
    public InterAniPlayMode playMode;

    public InterAniUnitBody[] aniUnit = [];

    public Camera? preCamera;

    /// <summary>The view goes with the camera while the part plays.</summary>
    public bool preCamAlignAlways;

    private InterAniSrcBody? source;

    /// <summary>For whoever starts the part.</summary>
    [Authored] public SceneEvent enterEvent { get; set; } = new();

    /// <summary>Once for each play, at its end.</summary>
    [Authored] public SceneEvent exitEvent { get; set; } = new();

    public List<ExtMediaContainer> extMedias { get; private set; } = [];

    public int NumInGroup { get; private set; }

    public bool IsPlaying => isPlaying;

    /// <summary>Its media are open in the list.</summary>
    internal bool ShowsMedia { get; set; }

    /// <summary>0 at the start, 1 at the end.</summary>
    public float progress { get; private set; }

    protected override void OnWake() => extMedias = Owner.GetAll<ExtMediaContainer>();

    internal void InitializeAtStart(InterAniSrcBody process, int place)
    {
        (source, NumInGroup) = (process, place);
        // A place may be empty: what the author named there is gone.
        aniUnit = [.. aniUnit.OfType<InterAniUnitBody>()];
        foreach (var unit in aniUnit)
        {
            unit.InitializeAtStart();
            length = Math.Max(length, unit.length);
        }
        if (preCamera != null) GeneralUtility.Silence(preCamera);
    }

    public void Play()
    {
        Begin();
        progress = 0;
        if (source != null) source.CurPart = this;
        foreach (var unit in aniUnit) unit.Play();
    }

    /// <summary>Takes back what the part did.</summary>
    public void Resume()
    {
        foreach (var unit in aniUnit) unit.Resume();
    }

    protected override void OnUpdate()
    {
        if (!isPlaying || length <= 0) return;
        progress = Math.Clamp(Elapsed / length, 0, 1);
        if (progress >= 1)
        {
            isPlaying = false;
            exitEvent.Invoke();
        }
        // The view glides there first.
        if (preCamera == null || !preCamAlignAlways || source == null || source.CurPart != this || Elapsed < GlideTime) return;
        if (CtrllerManager.TryGetHead(out var head)) head.KeepUpWith(preCamera, preCamera.Owner.ChildCount > 0 ? preCamera.Owner.Child(0) : null);
    }
}
