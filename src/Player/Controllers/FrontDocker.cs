using System.Numerics;
using Engine.Base;
using Engine.Scenes;

namespace Player.Controllers;

/// <summary>Keeps a panel before the learner: it stays while he only looks aside, and follows when he has turned away from it.</summary>
public sealed class FrontDocker : Component
{
    /// <summary>So near, in degrees, the panel counts as arrived.</summary>
    private const float Arrived = 2.5f;

    /// <summary>How far ahead of the head the panel stands.</summary>
    public float m_ZDepth = 4;

    /// <summary>Follows all the time, however little the head turns.</summary>
    public bool m_ForceEveryFrame;

    /// <summary>So many degrees the head turns before the panel follows, so many seconds it waits then, and about so long it takes.</summary>
    public float m_AngleDiffError = 35, m_DockDelay = 0.5f, m_DampTime = 0.3f;

    /// <summary>Follows when the learner looks up and down too; else the panel stays level.</summary>
    public bool m_FollowWithPitch;

    /// <summary>Added to the place, in the world.</summary>
    public Vector3 PositionOffset;
    public SceneObject? m_HeadTransform;

    private bool m_Docking, placed;
    private float dampSpeed, dockEulerY, dockEulerX;
    private double? m_DockingStartTime;

    public float Z_Depth { get => m_ZDepth; set => m_ZDepth = value; }
    public bool ForceEveryFrame { get => m_ForceEveryFrame; set => m_ForceEveryFrame = value; }
    public float AngleDiffError { get => m_AngleDiffError; set => m_AngleDiffError = value; }
    public float DockDelay { get => m_DockDelay; set => m_DockDelay = value; }
    public float DampTime { get => m_DampTime; set => m_DampTime = value; }
    public bool FollowWithPitch { get => m_FollowWithPitch; set => m_FollowWithPitch = value; }

    protected override void OnStart() => StartRoutine(Place());

    /// <summary>The head has its place from its second frame on.</summary>
    private IEnumerator<IWait?> Place()
    {
        yield return null;
        if (m_HeadTransform == null) yield break;
        var look = m_HeadTransform.Euler;
        (dockEulerX, dockEulerY, m_Docking, placed) = (look.X, look.Y, false, true);
        var turn = Angles.FromEuler(new(0, look.Y, 0));
        Owner.SetPose(m_HeadTransform.Position + Vector3.Transform(Vector3.UnitZ, turn) * m_ZDepth, turn);
    }

    protected override void OnLateUpdate()
    {
        if (!placed || m_HeadTransform == null) return;
        var look = m_HeadTransform.Euler;
        if (m_ForceEveryFrame || Away(look) >= m_AngleDiffError)
        {
            m_Docking = true;
            m_DockingStartTime ??= Time.Now + m_DockDelay;
        }
        if (m_Docking && !(m_DockingStartTime > Time.Now)) Follow(look);
        var turn = Angles.FromEuler(new(m_FollowWithPitch ? dockEulerX : 0, dockEulerY, 0));
        if (m_Docking) Owner.Rotation = turn;
        Owner.Position = m_HeadTransform.Position + Vector3.Transform(Vector3.UnitZ, turn) * m_ZDepth + PositionOffset;
    }

    private void Follow(Vector3 look)
    {
        if (m_DampTime <= 0)
        {
            dockEulerY = look.Y;
            if (m_FollowWithPitch) dockEulerX = look.X;
            return;
        }
        dockEulerY = Maths.SmoothAngle(dockEulerY, look.Y, ref dampSpeed, m_DampTime, Time.Delta);
        if (m_FollowWithPitch) dockEulerX = Maths.SmoothAngle(dockEulerX, look.X, ref dampSpeed, m_DampTime, Time.Delta);
        if (Away(look) <= Arrived) (m_Docking, m_DockingStartTime) = (false, null);
    }

    /// <summary>How many degrees the head has turned from the panel, to the side or, if that counts, up and down.</summary>
    private float Away(Vector3 look) => MathF.Max(
        MathF.Abs(Maths.AngleDifference(dockEulerY, look.Y)), m_FollowWithPitch ? MathF.Abs(Maths.AngleDifference(dockEulerX, look.X)) : 0);
}
