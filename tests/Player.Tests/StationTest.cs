using System.Numerics;
using Engine.Content;
using Engine.Input;
using Engine.Interface;
using Engine.Physics;
using Engine.Scenes;
using Player.Controllers;
using Player.Core;
using Player.Missions;
using Player.Tests.Controllers;
using RARadiz;

namespace Player.Tests;

/// <summary>Opens one station of the laboratory alone, before the learner's eyes, and works it with the pointer.</summary>
public abstract class StationTest : DesktopTest
{
    private static string? contentFolder;

    /// <summary>The station opened last.</summary>
    protected SceneObject Station { get; private set; } = null!;

    /// <summary>The sample content in source form.</summary>
    internal static string ContentFolder
    {
        get
        {
            if (contentFolder is not null) return contentFolder;
            var folder = AppContext.BaseDirectory;
            while (!Directory.Exists(Path.Combine(folder, "content", "models"))) folder = Path.GetDirectoryName(folder)!;
            return contentFolder = Path.Combine(folder, "content");
        }
    }

    /// <summary>Lets the samples use the models beside them, as for their author.</summary>
    internal static void WorkAsAuthor() => Launch.Current.AuthorsFolder = Path.Combine(ContentFolder, "courses");

    /// <param name="name">Its template, with the folder below "templates": "missions/ClickStation".</param>
    /// <param name="change">Sets the mission up before it wakes.</param>
    protected CommonMissionSrc Open(string name, Action<CommonMissionSrc>? change = null)
    {
        CommonMissionSrc mission = null!;
        Open("stations[cuss]", name, root => mission = root.Add<CommonMissionSrc>(made =>
        {
            made.defaultIsLockView = false;
            change?.Invoke(made);
        }));
        return mission;
    }

    /// <param name="laboratory">The folder that lists the station.</param>
    /// <param name="addMission">Puts a mission onto the object that the station hangs from, before all of it wakes.</param>
    protected void Open(string laboratory, string name, Action<SceneObject> addMission)
    {
        if (TipsWinManager.Instance == null) Store.Create("SceneWindows");
        using var bundle = Bundle.OpenFolder(Path.Combine(ContentFolder, laboratory))!;
        // What stands on the table comes before the eye.
        var root = new SceneObject("Alone") { Active = false, Position = new(0, -1, 0) };
        Station = bundle.Load<SceneObject>($"templates/{name}.xml")!.Copy(root);
        addMission(root);
        root.Active = true;
        Frames(2);
    }

    /// <summary>A part of the station, however deep it lies.</summary>
    protected T Part<T>(string name) where T : Component => Station.GetAllBelow<T>(inactiveToo: true).Find(part => part.Owner.Name == name)!;

    /// <summary>Clicks something of the station.</summary>
    protected void Click(string name) => Press(Part<Actor>(name));

    /// <summary>Looks for a place where the pointer meets the actor, and clicks there.</summary>
    protected void Press(Actor actor)
    {
        Assert.True(Reach(actor), $"{actor.Owner.Name} cannot be reached with the pointer");
        Press();
    }

    /// <summary>Clicks an element of a window, which must be there for the pointer.</summary>
    protected static void Press(Component? element)
    {
        var (lower, _, upper, _) = element!.Owner.Get<Rect>()!.WorldCorners;
        var middle = (lower + upper) / 2;
        ScriptedInput.Move(middle.X, middle.Y);
        Frames(2);
        Press();
    }

    /// <summary>Presses the button with a text in the box that asks.</summary>
    protected static void Answer(string label) =>
        Press(MsgWinManager.Instance!.Owner.GetAllBelow<Button>().Find(each => each.Label != null && each.Label.Text == label));

    protected static void Press(int button = 0)
    {
        ScriptedInput.Press(button);
        Frames(2);
        ScriptedInput.Release(button);
        Frames(2);
    }

    /// <summary>Clicks as those do who double-click everything.</summary>
    protected void DoubleClick(Actor actor)
    {
        Press(actor);
        Press();
    }

    protected static void DoubleClick(Component? element)
    {
        Press(element);
        Press();
    }

    /// <summary>Drags the view away from where a thing is seen, and back, as somebody who looks round.</summary>
    protected void LookRound(Actor from)
    {
        Point(GeneralUtility.GetBounds(from.Owner).Center);
        var at = aim;
        ScriptedInput.Press();
        Frames(2);
        foreach (var way in (int[])[20, 40, 80, 40, 0])
        {
            ScriptedInput.Move(at.X + way, at.Y);
            Frames();
        }
        ScriptedInput.Release();
        Frames(2);
    }

    /// <summary>Where the pointer was sent last.</summary>
    private Vector2 aim;

    /// <summary>Moves the pointer to where a place of the world is seen.</summary>
    protected void Point(Vector3 place)
    {
        var seen = View.myMainCam!.WorldToScreen(place);
        aim = new(seen.X, seen.Y);
        ScriptedInput.Move(aim.X, aim.Y);
        Frames();
    }

    /// <summary>Whether a press would meet the actor now.</summary>
    protected bool IsAimedAt(Actor actor)
    {
        if (!ByFinger) return !Hand.overUI && Hand.hitTran != null && Hand.hitTran.GetAbove<Actor>() == actor;
        return Aimed() is { } hit && hit.Object.GetAbove<Actor>() == actor;
    }

    /// <summary>What a press would meet.</summary>
    protected RayHit? Aimed() => Colliders.Raycast(View.myMainCam!.ScreenToRay(aim), out var hit, HandRay.MaxDistance, HandRay.Hittable) ? hit : null;

    /// <summary>Moves the pointer onto the actor; false if no place of it can be hit.</summary>
    protected bool Reach(Actor actor) => Handwork.PlacesOf(actor).Any(place => Meets(place, actor));

    /// <summary>Points at a place, and says whether a press would meet the actor there.</summary>
    protected bool Meets(Vector3 place, Actor actor)
    {
        Point(place);
        return IsAimedAt(actor);
    }
}
