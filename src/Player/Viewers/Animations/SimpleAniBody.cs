using Engine.Base;
using Engine.Rendering;
using Engine.Scenes;
using Player.Core;

namespace Player.Viewers;

/// <summary>A named piece of an animation, with its own view and events.</summary>
public sealed class AniSection
{
    /// <summary>What the learner reads.</summary>
    public string ShowName = "";

    /// <summary>The clip or state that it plays; on a timeline the seconds of its start and end, such as "12.5-20".</summary>
    public string aniStateName = "";

    public Camera? preCamera;

    /// <summary>The view follows the camera all the time instead of going there once.</summary>
    public bool preCamAlignAlways;

    /// <summary>When the section starts, and when it ends or is left.</summary>
    public SceneEvent enterEvent = new(), exitEvent = new();
}

/// <summary>
/// Plays an animation, whole or in sections, and knows how far it is. Each kind drives another player of the engine. A whole
/// one starts by itself; sections wait to be chosen.
/// </summary>
public abstract class SimpleAniBody : Component
{
    public AniSection[] aniSections = [];
    public SceneEvent enterEventNoAniSections = new();

    /// <summary>Kept for authors.</summary>
    public Camera? initialCam;
    public SceneObject? initialCamTarget;

    private int curAniSectionNum;
    private float curPlayedTime;
    private double curStartTime;

    public int CurAniSectionNum => curAniSectionNum;

    public bool isPlaying { get; private set; }

    /// <summary>How much has been played, 0 to 1.</summary>
    public float progress { get; private set; }

    /// <summary>The seconds that the current play takes.</summary>
    public float duaration { get; protected set; }

    internal AniSection? CurrentSection => IsRightAniSectionNum(curAniSectionNum) ? aniSections[curAniSectionNum] : null;

    public bool IsRightAniSectionNum(int num) => num >= 0 && num < aniSections.Length;

    protected override void OnWake()
    {
        if (aniSections.Length == 0) PlayDefaultFromStart();
    }

    // The time while it was hidden does not count.
    protected override void OnEnable() => curStartTime = Time.Now - curPlayedTime;

    protected override void OnUpdate()
    {
        if (!isPlaying || duaration <= 0) return;
        curPlayedTime = (float)(Time.Now - curStartTime);
        progress = curPlayedTime / duaration;
        if (progress < 1) return;
        (isPlaying, curPlayedTime, progress) = (false, 0, 1);
        CurrentSection?.exitEvent.Invoke();
    }

    public void PlayDefaultFromStart()
    {
        if (!IsReady) return;
        Begin();
        enterEventNoAniSections.Invoke();
        PlayAll();
    }

    public void PlaySectionFromStart(int aniSectionNum)
    {
        if (!IsReady) return;
        if (!IsRightAniSectionNum(aniSectionNum))
        {
            TipsWinManager.Tell("该段动画不存在。", TipsKind.Warning);
            return;
        }
        var next = aniSections[aniSectionNum];
        if (!CanPlay(next.aniStateName)) return;
        CurrentSection?.exitEvent.Invoke();
        Begin();
        curAniSectionNum = aniSectionNum;
        next.enterEvent.Invoke();
        Play(next.aniStateName);
    }

    public void Pause()
    {
        if (!IsReady) return;
        isPlaying = false;
        Run(false);
    }

    public void ContinuePlay()
    {
        if (!IsReady) return;
        (isPlaying, curStartTime) = (true, Time.Now - curPlayedTime);
        Run(true);
    }

    // For scenes, which may tell the whole animation from a section of it.

    public void PauseDefault() => Pause();

    public void ContinuePlayDefault() => ContinuePlay();

    public void PauseSection() => Pause();

    public void ContinuePlaySection() => ContinuePlay();

    /// <summary>What the body drives, and how a missing one is reported.</summary>
    protected abstract (Component? Component, string Name) Driven { get; }

    /// <summary>Plays what plays when there are no sections, from its start, and sets its length.</summary>
    protected abstract void PlayAll();

    /// <summary>Plays what a section names, from its start, and sets its length.</summary>
    protected abstract void Play(string name);

    protected virtual bool CanPlay(string name) => true;

    /// <summary>Lets it go on, or stand still where it is.</summary>
    protected abstract void Run(bool on);

    private bool IsReady
    {
        get
        {
            var (driven, name) = Driven;
            if (driven == null) Log.Warn(name + "为空", this);
            return driven != null;
        }
    }

    private void Begin() => (curPlayedTime, progress, curStartTime, isPlaying) = (0, 0, Time.Now, true);
}
