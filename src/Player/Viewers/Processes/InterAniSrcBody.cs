using Engine.Content;
using Engine.Rendering;
using Engine.Scenes;
using Player.Controllers;
using Player.CourseModel;
using Player.Missions;

namespace Player.Viewers;

/// <summary>The root of an interactive animation: a process in groups of parts, which the learner goes through one by one.</summary>
[OpensKind("iani")]
public sealed class InterAniSrcBody : Component, IQVSrcCellInfo, IAvatarPlace, IAuthorsCheck
{
    private const float Ahead = 0.8f;

    /// <summary>In the order in which they play.</summary>
    public InterAniPartGroupBody[] interAniGroups = [];

    /// <summary>How the process is seen at first; without it, it is placed before the learner.</summary>
    public Camera? initialCam;

    /// <summary>Where whoever answers questions about the process stands.</summary>
    public SceneObject? aiAvatarBodyTransform;
    SceneObject? IAvatarPlace.AvatarPlace => aiAvatarBodyTransform;

    /// <summary>Where the resource was loaded from.</summary>
    [NotAuthored] public string srcUrl = "";

    [NotAuthored] public SceneObject? initialCamTarget;

    private bool haveParsed;

    IEnumerable<AuthorsMistake> IAuthorsCheck.FindMistakes()
    {
        foreach (var step in Owner.GetAllBelow<CommonStepBase>(inactiveToo: true))
            if (step.MyCommonMissionSrc() == null)
            {
                yield return new(this, $"nothing judges the steps, such as {step.stepName}; write <CommonMissionSrc nameOfMission=\"{Owner.Name}\" /> beside this");
                yield break;
            }
    }

    /// <summary>Every part of every group.</summary>
    public List<InterAniPartBody> interAniList { get; } = [];

    /// <summary>The part played last: the view follows no other's camera.</summary>
    internal InterAniPartBody? CurPart { get; set; }

    public string GetSrcUrl() => srcUrl;

    protected override void OnStart()
    {
        InitializeAtStart();
        if (initialCam != null) initialCamTarget = CtrllerUtility.ParsePreCamTarget(initialCam, 1);
        if (!CtrllerManager.TryGetHead(out var head)) return;
        if (initialCam != null) head.AlignHeadToPreCam(initialCam, initialCamTarget, null, false, false);
        else head.AlignGameObjectAheadOfView(Owner, Ahead, null, true);
    }

    public void InitializeAtStart()
    {
        if (haveParsed) return;
        haveParsed = true;
        ParseTheListOfInterAni();
    }

    private void ParseTheListOfInterAni()
    {
        // A place may be empty: what the author named there is gone.
        interAniGroups = [.. interAniGroups.OfType<InterAniPartGroupBody>()];
        foreach (var group in interAniGroups) group.interAnis = [.. group.interAnis.OfType<InterAniPartBody>()];
        foreach (var group in interAniGroups)
            for (var i = 0; i < group.interAnis.Length; i++)
            {
                var part = group.interAnis[i];
                interAniList.Add(part);
                part.InitializeAtStart(this, i);
            }
    }
}

/// <summary>Parts of a process that belong together.</summary>
public sealed class InterAniPartGroupBody : Component
{
    /// <summary>What the learner reads.</summary>
    public string grpName = "";

    public InterAniPartBody[] interAnis = [];

    /// <summary>Its parts are not seen in the list.</summary>
    public bool isFolding = true;
}
