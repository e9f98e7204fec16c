using Player.Controllers;

namespace Player.Missions;

/// <summary>Goes from state to state as the number says.</summary>
public class CommonIntDriveStatus : DatumDrive
{
    public Datum? myDatum;
    public List<EventStatus> eventStatuses = [];
    public int curStatusNum = -1;

    protected override Datum? Datum() => myDatum;

    /// <summary>Told to show it, it enters the same state again; by itself it does not.</summary>
    protected override bool IsDue(Datum? datum) => datum == null || (int)datum.On(0, 0) != curStatusNum;

    protected override void Show(Datum datum)
    {
        var to = (int)datum.On(0, 0);
        if (curStatusNum >= 0 && curStatusNum < eventStatuses.Count) eventStatuses[curStatusNum].Exit();
        curStatusNum = to;
        if (to >= 0 && to < eventStatuses.Count) eventStatuses[to].Enter();
    }
}
