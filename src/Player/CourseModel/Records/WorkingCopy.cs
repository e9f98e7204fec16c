using Engine.Base;
using Engine.Files;

namespace Player.CourseModel.Records;

/// <summary>
/// A run that goes on, as it lies on the disk for the case that nobody can keep it at its end: the power fails, or the program is
/// killed. Then it counts as unsent. Whatever ends the run in an orderly way takes the copy away.
/// </summary>
internal sealed class WorkingCopy
{
    private readonly Lock writing = new();
    private HeldPlace? place;
    private volatile UnsentRuns.Run? wanted;

    private static string Root => Path.Combine(UnsentRuns.Folder, "Open");

    /// <summary>What had been judged when it was written.</summary>
    public object? Judged { get; private set; }

    /// <summary>The run could not be kept when it had to end: this is all that is left of it.</summary>
    public bool IsLast { get; set; }

    /// <summary>Puts a later state in its place, on another thread.</summary>
    public void Write(UnsentRuns.Run run, object judged)
    {
        (wanted, Judged, IsLast) = (run, judged, false);
        Task.Run(() =>
        {
            lock (writing)
            {
                // The run has ended meanwhile, or a later state waits.
                if (wanted != run) return;
                try
                {
                    place ??= HeldPlace.Take(Path.Combine(Root, Guid.NewGuid().ToString("N")))!;
                    UnsentRuns.Write(FileIn(place), run);
                }
                catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Log.Warn($"A power cut would lose the run: {e.Message}"); }
            }
        });
    }

    /// <summary>It is gone when this returns: nobody may be asked about a run that a server has.</summary>
    public void Remove()
    {
        if (wanted is null) return;
        (wanted, Judged) = (null, null);
        lock (writing)
        {
            if (place is not { } left) return;
            place = null;
            UnsentRuns.Remove(FileIn(left));
            Task.Run(left.Remove);
        }
    }

    /// <summary>The run is gone. What is left of it is offered at the next sign-in.</summary>
    public void End()
    {
        if (!IsLast)
        {
            Remove();
            return;
        }
        wanted = null;
        lock (writing)
        {
            place?.Dispose();
            place = null;
        }
    }

    /// <summary>Puts among the unsent ones what was left by players that are no more.</summary>
    public static void TakeInLeft()
    {
        foreach (var left in HeldPlace.TakeLeft(Root))
        {
            try { UnsentRuns.TakeIn(FileIn(left)); }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                Log.Warn($"{left.Path} cannot be taken in yet: {e.Message}");
                left.Dispose();
                continue;
            }
            left.Remove();
        }
    }

    private static string FileIn(HeldPlace place) => Path.Combine(place.Path, Path.GetFileName(place.Path) + ".json");
}
