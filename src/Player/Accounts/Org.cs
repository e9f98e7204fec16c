namespace Player.Accounts;

/// <summary>The school or firm that an account belongs to, with its catalogues of courses.</summary>
public sealed class Org
{
    public string name = "", simName = "", platformName = "";
    public bool isolate;
    public string[] courseIDs = [];
    public CourseCatalog[] courseCatalogs = [];
}

public sealed class CourseCatalog
{
    public string catalogName = "";
    public CatalogCourseSimpleInfo[] courses = [];
}

/// <summary>A course of a catalogue, with what the school calls it.</summary>
public sealed class CatalogCourseSimpleInfo
{
    public string courseNum = "", overrideName = "", overrideIntro = "", overrideRight = "";
}
