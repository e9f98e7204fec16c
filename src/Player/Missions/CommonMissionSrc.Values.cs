namespace Player.Missions;

// The values that steps set and compare.
public sealed partial class CommonMissionSrc
{
    private readonly DatumRegistry<CommonDatum> datums;

    public CommonMissionSrc() => (datums, translation) = (new(this), new(this));

    /// <summary>In the order in which reports show them.</summary>
    public List<CommonDatum> commonDatumsList => datums.All;

    public void RegDatum(CommonDatum datum) => datums.Add(datum);

    public CommonDatum? FindDatum(string id) => datums.Find(id);
}
