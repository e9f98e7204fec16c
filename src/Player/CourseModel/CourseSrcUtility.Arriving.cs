using Engine.Base;
using Engine.Files;
using Engine.Scenes;

namespace Player.CourseModel;

// How imports arrive in "Custom": whole or not at all, whatever other players of the same learner do meanwhile.
public sealed partial class CourseSrcUtility
{
    /// <summary>Marks what makes room for a newer import, until that is in its place.</summary>
    private const string Aside = ".old";

    /// <summary>What is to be taken lies in here, in the folder of its import.</summary>
    private const string Whole = "whole";

    /// <summary>Each import has a folder of its own in here.</summary>
    private static string Arriving => Path.Combine(Folders.Persistent, "CustomArriving");

    protected override void OnWake() => Task.Run(static () =>
    {
        try
        {
            lock (CustomFiles) EndEarlierImports();
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Log.Error("What an interrupted import left cannot be cleared", e); }
    });

    /// <summary>
    /// Takes files into "Custom" once all of them have arrived, so that a package that breaks off half-way leaves what was
    /// there as it was.
    /// </summary>
    /// <param name="fill">Writes into the folder that it is given; nothing is taken if it returns an empty text.</param>
    private static IEnumerator<IWait?> Import(string failure, Func<string, string> fill, Action<string> done, Action? fail) => Work(failure, () =>
    {
        Directory.CreateDirectory(CustomFolder);
        EndEarlierImports();
        var arriving = HeldPlace.Take(Path.Combine(Arriving, Guid.NewGuid().ToString("N")))!;
        try
        {
            var whole = Directory.CreateDirectory(Path.Combine(arriving.Path, Whole)).FullName;
            var result = fill(whole);
            if (result.Length > 0)
                foreach (var item in Directory.GetFileSystemEntries(whole)) Replace(Path.Combine(CustomFolder, Path.GetFileName(item)), item);
            return result;
        }
        // The old files may be open in another program, and go later. The new ones are in their place all the same.
        finally { arriving.Remove(); }
    }, done, fail);

    /// <summary>A player may have been ended in the middle of an import, even between taking the old away and putting the new there. What another one is busy with stays.</summary>
    private static void EndEarlierImports()
    {
        foreach (var left in HeldPlace.TakeLeft(Arriving))
        {
            try
            {
                // Earlier versions put the old course itself there.
                if (left.Path.EndsWith(Aside, StringComparison.Ordinal)) TakeBack(left.Path);
                if (new DirectoryInfo(Path.Combine(left.Path, Whole)) is { Exists: true } whole)
                    foreach (var old in whole.GetFileSystemInfos("*" + Aside)) TakeBack(old.FullName);
            }
            catch
            {
                // It comes back at the next start.
                left.Dispose();
                throw;
            }
            left.Remove();
        }

        static void TakeBack(string old)
        {
            if (Path.Combine(CustomFolder, Path.GetFileName(old)[..^Aside.Length]) is var place && !Disk.Exists(place)) Disk.Move(old, place);
        }
    }

    /// <summary>Old and new are never mixed: either the whole of the old one goes, or nothing has changed, as when another program has a file of it open.</summary>
    private static void Replace(string old, string arrived)
    {
        old = Disk.PlaceToWrite(old);
        var aside = arrived + Aside;
        using var turn = TakeTurn();
        var replaces = Disk.Exists(old);
        if (replaces) Disk.Move(old, aside);
        try { Disk.Move(arrived, old, Disk.LongPatience); }
        catch when (replaces)
        {
            Disk.Move(aside, old);
            throw;
        }
    }

    /// <summary>Two players may take in packages of one name; the last one stays.</summary>
    private static HeldPlace TakeTurn()
    {
        for (; ; Thread.Sleep(20))
            if (HeldPlace.Take(Path.Combine(Arriving, "turn")) is { } turn) return turn;
    }
}
