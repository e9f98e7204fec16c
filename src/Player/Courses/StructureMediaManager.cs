using Engine.Interface;
using Engine.Scenes;
using Player.Core;

namespace Player.Courses;

/// <summary>The window for the media of a structure as a tree. Nothing fills it yet: it can only be closed.</summary>
[OneInProgram]
public sealed class StructureMediaManager : Component
{
    public static StructureMediaManager? instance => World.Latest<StructureMediaManager>();

    public ShowOrHideBehavior? myShowOrHideBehavior;

    /// <summary>Where the parts of the tree go, and what they are copies of.</summary>
    public Rect? mainNodeRootParent, mainNodeTemplate, treeNodeItemTemplate, treeNodeTemplate, verticalBtmTopNodeTemplate, verticalTopBtmNodeTemplate,
        stepGroupParent, stepGroupTemplate, stepTemplate, keyBtnParent, keyBtnTemplate;
    public Button? backBtn;

    [Part("Title/TitleText")] public Label titleText = null!;
    [Part] public Rect mapContent = null!;

    public void OpenStructureMedia() { }

    public void InitializeStructureMedia() { }

    public void ShowStructureMedia() { }

    public void CloseWindow() => myShowOrHideBehavior!.Hide(false);

    protected override void OnWake()
    {
        if (myShowOrHideBehavior == null) myShowOrHideBehavior = Owner.GetOrAdd<UIShowHideViaAlpha>();
    }
}

/// <summary>A node of that tree.</summary>
public sealed class TreeNode
{
    public TreeNode? parent;
    public List<TreeNode>? children;

    public bool IsRoot => parent is null;
}

/// <summary>Stands on the row of a node.</summary>
public sealed class SMTreeNodeUICell : Component
{
    public TreeNode? treeNode;
}
