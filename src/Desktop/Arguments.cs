using System.Globalization;
using Engine.Base;
using Player.Controllers;

namespace Desktop;

/// <summary>What the program was told when it was started. Its paths are whole: the program does not stay in the folder that they start from.</summary>
internal sealed class Arguments
{
    public const string Help = """
        play [RESOURCE] [OPTION]...

        RESOURCE is what opens in place of the sign-in: a lesson's folder as its author has it or packed, a course
        package (.cpk), any file that the player knows, or what a platform hands over, such as "ext=ilabx&src=123".

          --rig NAME         other hardware than the lessons are set up for; a wrong name lists them all
          --no-servers       leaves the sample servers off
          --camera FILM      shows a film in place of the machine's cameras
          --size 1600x900    the size of the window
          --seconds N        ends by itself
          --picture FILE     saves the last picture when it ends, as .png or .jpg
          --bare WIDTH       that picture shows the scene alone, so wide, without windows
          --first-page       prints "ready" and ends as soon as the first page can be used
          --gallery PAGE     shows what the interface is made of; without a page it lists them

        Without a window:
          --pack FOLDER... TARGET        packs lessons and tells their mistakes; @FILE names a list of folders
          --pack-courses FOLDER TARGET   the same for a folder of courses, with a package of each
          --pack-update KEY FOLDER       what `publish` made, signed, as an update for the players of a school
          --help                         prints this
        """;

    private const string Scheme = "vlvr:";

    private static readonly string[] Flags = ["--no-servers", "--first-page"], Valued = ["--rig", "--camera", "--size", "--seconds", "--picture", "--bare", "--gallery"];

    private readonly Dictionary<string, string?> options = [];

    /// <param name="pages">The pages of the gallery.</param>
    public Arguments(string[] args, IReadOnlyCollection<string> pages)
    {
        for (var i = 0; i < args.Length; i++)
        {
            var (word, next) = (args[i], i + 1 < args.Length && !args[i + 1].StartsWith("--") ? args[i + 1] : null);
            if (!word.StartsWith("--")) First = First.Length > 0 ? First : word;
            else if (Flags.Contains(word)) options[word] = "";
            else if (!Valued.Contains(word)) Problem ??= $"There is no option {word}{Nearest.Hint(word, [.. Flags, .. Valued, "--pack", "--pack-courses", "--pack-update", "--help"])} (--help lists them)";
            else if (next is null && word != "--gallery") Problem ??= $"What comes after {word} is missing; --help tells";
            else
            {
                options[word] = next;
                if (next is not null) i++;
            }
        }
        // Browsers hand over a whole link: "vlvr://open?ext=ilabx&src=123". A page may name what lies on its server, and no file of this machine.
        var isLink = First.StartsWith(Scheme, StringComparison.OrdinalIgnoreCase);
        if (isLink) First = First[Scheme.Length..].TrimStart('/') is var link ? link[(link.IndexOf('?') + 1)..] : "";
        // A file may be called like what a platform hands over.
        IsResource = !isLink && First.Length > 0 && (!First.Contains('=') || Path.Exists(First));
        if (IsResource) First = Path.TrimEndingDirectorySeparator(Path.GetFullPath(First));
        // Scenes know "None", too: without a rig nobody sees anything.
        if (Rig.Length > 0 && (!Enum.TryParse(Rig, out hardware) || hardware == InteractiveType.None))
            Problem ??= $"There is no rig {Rig}. There are: {string.Join(", ", Enum.GetNames<InteractiveType>().Where(static name => name != nameof(InteractiveType.None)))}";
        if (Page is { } page && !pages.Contains(page)) Problem ??= $"There is no page {page}{Nearest.Hint(page, pages)} (--gallery alone lists them)";
        (Film, Picture) = (PathAfter("--camera"), PathAfter("--picture"));
        if (After("--size") is { } size) ReadSize(size.Split('x'));
        // Several screens share one window, as wide as all of them.
        else if (hardware != InteractiveType.None && Devices.Of(hardware).Displays is > 1 and var displays) Size = (1500, 1500 * 9 / 16 / displays);
        if (After("--seconds") is { } seconds)
        {
            if (double.TryParse(seconds, CultureInfo.InvariantCulture, out var number)) Seconds = number;
            else Problem ??= "--seconds takes a number";
        }
    }

    /// <summary>What is wrong with them, for whoever wrote them; null if nothing is.</summary>
    public string? Problem { get; private set; }

    /// <summary>The whole path of a resource, or what a platform hands over; empty if there is neither.</summary>
    public string First { get; } = "";

    public bool IsResource { get; }

    public string? Page => After("--gallery");

    public bool ListsPages => options.ContainsKey("--gallery") && Page is null;

    public string Rig => After("--rig") ?? "";

    public string? Film { get; }

    public string? Picture { get; }

    /// <summary>How wide the picture is if it shows the scene alone; 0 for all that the window shows.</summary>
    public int SceneWidth => int.TryParse(After("--bare"), out var width) ? Math.Clamp(width, 1, 4096) : 0;

    public (int Width, int Height) Size { get; private set; } = (1600, 900);

    public double Seconds { get; } = double.PositiveInfinity;

    public bool ProvidesServers => !options.ContainsKey("--no-servers");

    public bool EndsAtFirstPage => options.ContainsKey("--first-page");

    private readonly InteractiveType hardware;

    private string? After(string option) => options.GetValueOrDefault(option);

    private string? PathAfter(string option) => After(option) is { } path ? Path.GetFullPath(path) : null;

    private void ReadSize(string[] sides)
    {
        if (sides is [var width, var height] && int.TryParse(width, out var w) && int.TryParse(height, out var h) && w > 0 && h > 0) Size = (w, h);
        else Problem ??= "--size takes a width and a height, such as 1600x900";
    }
}
