/*
 * Runs Disk, Folders, Preferences, Keyring and HeldPlace on real files, with a temporary folder as
 * the resources of the engine. Writes to shipped files go to an overlay, and reads look there
 * before they fall back to what was installed. Preferences are held in memory, written while
 * frames run, and read anew after Reset, which the tests use in place of a restart. Several tests
 * change static state or the environment and must put it back.
 */
using Engine.Files;
using Engine.Hosting;
using Engine.Net;

namespace Engine.Tests.Files;

public class FolderTests : EngineTest
{
    /// <summary>
    /// This has to be set by an initializer: those run before the constructor of EngineTest, which
    /// already reads Options to start the engine. Set in a constructor here, it would still be null
    /// then.
    /// </summary>
    private readonly string resources = Directory.CreateTempSubdirectory().FullName;

    protected override AppOptions Options => new() { DrivenClock = true, Resources = resources };

    [Fact]
    public void A_shipped_file_is_changed_for_this_learner_only_and_shows_again_when_the_change_is_deleted()
    {
        var shipped = Path.Combine(resources, "Settings", "泵.xml");
        // Unlike Settings, SrcCache is written in place, as the check with File.ReadAllText below
        // shows.
        Disk.Write(Path.Combine(resources, "SrcCache", "ab"), "kept in place");
        Directory.CreateDirectory(Path.GetDirectoryName(shipped)!);
        File.WriteAllText(shipped, "as installed");

        // Code that learnt the path from Windows still writes over the same file.
        Disk.Write($@"{resources}\settings\泵.XML", "changed");
        Disk.Write(Path.Combine(resources, "Settings", "new.xml"), "new");

        Assert.Equal("as installed", File.ReadAllText(shipped));
        // The change was written under other letters and strokes, but it must be found by the
        // shipped spelling too.
        Assert.Equal("changed", Disk.ReadText(shipped));
        Assert.Equal("changed", Got(shipped));
        // The shipped file and its change are one name in the list, in the spelling of the change.
        Assert.Equal(["new.xml", "泵.XML"], Disk.Names(Path.Combine(resources, "Settings")));
        // The first Delete takes away the change only. The second finds no change left and says
        // false, and the shipped file stays.
        Assert.True(Disk.Delete(shipped));
        Assert.False(Disk.Delete(shipped));
        Assert.Equal("as installed", Got(shipped));
        Assert.Equal("kept in place", File.ReadAllText(Path.Combine(resources, "SrcCache", "ab")));
        Assert.Equal(Path.GetDirectoryName(resources), Folders.Application);
    }

    [Theory]
    [InlineData("Media/Pump.png")]
    [InlineData(@"media\PUMP.PNG")]
    [InlineData("media/valve.png")]
    [InlineData(@"Media\..\MEDIA\valve.png")]
    public void Names_are_found_as_content_from_windows_spells_them(string name)
    {
        // Unpacked on a system that tells them apart, one folder has become two.
        File.WriteAllText(Path.Combine(Directory.CreateDirectory(Path.Combine(resources, "Media")).FullName, "Pump.png"), "");
        // Where letters matter, this makes a second folder. "media\PUMP.PNG" must then be found in
        // Media although a folder called media exists, so the search may not stop at the first
        // folder that fits.
        File.WriteAllText(Path.Combine(Directory.CreateDirectory(Path.Combine(resources, "media")).FullName, "Valve.png"), "");
        Assert.True(File.Exists(Disk.Find(Path.Combine(resources, name))));
        Assert.Null(Disk.Find(Path.Combine(resources, name + "x")));
        Assert.Null(Disk.Find(""));
    }

    [Fact]
    public void A_name_that_was_missing_is_found_as_soon_as_it_is_there_whatever_its_letters()
    {
        var folder = Directory.CreateDirectory(Path.Combine(resources, "Media")).FullName;
        var (asked, there) = (Path.Combine(folder, "pump.png"), Path.Combine(folder, "Pump.PNG"));
        // An old folder time makes the writing of the file show as a newer one. Whatever Find
        // remembers of the miss must not outlast that.
        Directory.SetLastWriteTimeUtc(folder, DateTime.UtcNow.AddHours(-1));
        Assert.Null(Disk.Find(asked));
        File.WriteAllText(there, "");
        // On systems that tell the two apart, it has the name that it was given.
        Assert.Equal(there, Disk.Find(asked), ignoreCase: true);
        Assert.True(File.Exists(Disk.Find(asked)));
        // The time goes back once more, so the file must also be found when the folder looks older
        // than at the last search.
        Directory.SetLastWriteTimeUtc(folder, DateTime.UtcNow.AddHours(-1));
        Assert.NotNull(Disk.Find(asked));
        File.Delete(there);
        Assert.Null(Disk.Find(asked));
    }

    [Fact]
    public void A_file_is_replaced_whole_or_not_at_all()
    {
        var path = Path.Combine(Folders.Persistent, "a", "b", "record.txt");
        Disk.Write(path, "first");
        // The reader opened before the write still gets "first", so Write has to put a new file in
        // the place of the old one instead of writing into it.
        using (var reader = File.OpenRead(path))
        {
            Disk.Write(path, "second, longer");
            Assert.Equal("first", new StreamReader(reader).ReadToEnd());
        }
        Assert.Equal("second, longer"u8, File.ReadAllBytes(path));

        // A folder in the way makes the write fail at its end. The list of names then shows that
        // no half-written file stays behind.
        Directory.CreateDirectory(path + ".d");
        Assert.ThrowsAny<Exception>(() => Disk.Write(path + ".d", "a folder stands here"));
        Assert.Equal(["record.txt", "record.txt.d"], Directory.EnumerateFileSystemEntries(Path.GetDirectoryName(path)!).Select(Path.GetFileName).Order());
    }

    [Fact]
    public void A_file_that_another_program_has_open_for_a_moment_is_waited_for_and_else_named()
    {
        var tries = 0;
        // The action fails three times with a sharing violation and succeeds at the fourth call,
        // which must be the last.
        Disk.Patiently("记录.txt", () => { if (++tries < 4) throw new IOException("sharing violation", unchecked((int)0x80070020)); });
        Assert.Equal(4, tries);

        // A file that is never let go ends in a FileInUseException with its name in the message.
        // Other errors, such as a missing file, come through as they are.
        Assert.Contains("记录.txt", Assert.Throws<FileInUseException>(() => Disk.Patiently("a/记录.txt", () => throw new IOException("", unchecked((int)0x80070020)))).Message);
        Assert.Throws<FileNotFoundException>(() => Disk.Patiently("a", () => throw new FileNotFoundException()));
    }

    [Fact]
    public void Preferences_outlive_the_engine_and_reach_the_disk_while_it_runs()
    {
        var file = Path.Combine(Folders.Persistent, "preferences.json");
        Preferences.SetInt("quality", 3);
        Preferences.SetFloat("volume", 0.1f);
        Preferences.SetText("name", "李\n\"雷\"");
        // The first values reach the disk while frames run. The -4 that follows may still be in
        // memory only, so it comes back below only if Reset writes what is pending before it
        // forgets.
        Until(() => File.Exists(file));
        Preferences.SetInt("quality", -4);

        Preferences.Reset();

        Assert.Equal((-4, 0.1f, "李\n\"雷\""), (Preferences.GetInt("quality"), Preferences.GetFloat("volume"), Preferences.GetText("name")));
        // A value that cannot be read as the type asked for counts as missing: "name" holds a
        // text, so GetInt gives the 7 that was passed in.
        Assert.Equal((false, 7, 7f, "?"), (Preferences.Has("other"), Preferences.GetInt("name", 7), Preferences.GetFloat("other", 7), Preferences.GetText("other", "?")));

        Preferences.Reset();
        // This works only because Reset does not read the file at once; the next question does.
        File.WriteAllText(file, "{ damaged");
        Assert.False(Preferences.Has("quality"));
        Preferences.SetInt("quality", 1);
        Preferences.Reset();
        // The damaged text is kept beside the file under another name before new preferences take
        // its place.
        Assert.Equal((1, "{ damaged"), (Preferences.GetInt("quality"), File.ReadAllText(file + ".damaged")));

        Preferences.Reset();
        // A null is treated as missing, and a number written as text is still read: "2" gives 2.
        File.WriteAllText(file, """{ "quality": 5, "name": null, "volume": "2" }""");
        Assert.Equal((5, 2f, "?"), (Preferences.GetInt("quality"), Preferences.GetFloat("volume"), Preferences.GetText("name", "?")));
    }

    [Fact]
    public void Of_two_players_side_by_side_neither_takes_back_what_the_other_has_changed()
    {
        var file = Path.Combine(Folders.Persistent, "preferences.json");
        Disk.Write(file, """{ "quality": "1", "volume": "2" }""");
        Preferences.SetInt("quality", 5);
        // Stands for a second player that writes after this one has changed quality in memory.
        // Only the changed key may be written over the file, so quality becomes 5 while volume 7
        // and the new name stay.
        Disk.Write(file, """{ "quality": "1", "volume": "7", "name": "other" }""");

        Preferences.Reset();

        Assert.Equal((5, 7, "other"), (Preferences.GetInt("quality"), Preferences.GetInt("volume"), Preferences.GetText("name")));
    }

    [Fact]
    public void Preferences_that_another_program_holds_throughout_the_start_are_left_alone()
    {
        var file = Path.Combine(Folders.Persistent, "preferences.json");
        const string kept = """{ "quality": "1" }""";
        Disk.Write(file, kept);
        // FileShare.None keeps everybody else out, so the first question finds nothing and gives
        // 0.
        using (new FileStream(file, FileMode.Open, FileAccess.ReadWrite, FileShare.None)) Assert.Equal(0, Preferences.GetInt("quality"));
        // As the file could not be read, the 9 must not be written over it. It is gone after
        // Reset, and the 1 from the file shows again.
        Preferences.SetInt("quality", 9);
        Preferences.Reset();
        Assert.Equal((kept, 1, false), (File.ReadAllText(file), Preferences.GetInt("quality"), File.Exists(file + ".damaged")));
    }

    [Fact]
    public void A_password_that_the_system_cannot_encipher_is_not_kept()
    {
        var usual = Keyring.Encipher;
        try
        {
            // Encipher is a static delegate, so the finally block must put the usual one back for
            // later tests. Set must take the failure without throwing and store nothing, not even
            // the plain password.
            Keyring.Encipher = static _ => throw new System.Security.Cryptography.CryptographicException("no key");
            Keyring.Set("password", "secret");
        }
        finally { Keyring.Encipher = usual; }
        Assert.Equal("", Preferences.GetText("password"));
    }

    [Fact]
    public void What_several_write_into_one_file_at_once_is_all_there()
    {
        var file = Path.Combine(Folders.Persistent, "list.txt");
        // Each of twelve calls adds one byte to what it is handed, which is null while there is no
        // file. If two worked from the same state, one number would be missing from 0 to 11.
        Parallel.For(0, 12, i => Disk.Change(file, now => [.. now ?? [], (byte)i], seconds: 60));
        Assert.Equal(Enumerable.Range(0, 12), File.ReadAllBytes(file).Select(value => (int)value).Order());
    }

    [Fact]
    public void Where_nothing_can_be_kept_changes_last_until_the_program_ends()
    {
        var (quiz, other) = (Path.Combine(resources, "QuizTemp", "a.txt"), Path.Combine(resources, "QuizTemp", "b.txt"));
        Disk.Write(quiz, "kept");
        var kept = Folders.Overlay;
        Assert.True(Folders.CanKeep());
        Directory.Delete(Folders.Persistent, recursive: true);
        // A file with the name of the folder keeps the folder from being made again, so nothing
        // can be kept there from now on.
        File.WriteAllText(Folders.Persistent, "in the way");

        // Where there is no other place either, the start goes on all the same.
        var usual = Environment.GetEnvironmentVariable("TMPDIR");
        // On Unix the temporary path comes from TMPDIR, so this takes away the other place as
        // well. CanKeep must answer false and not throw.
        Environment.SetEnvironmentVariable("TMPDIR", Path.Combine(resources, "gone"));
        try { Assert.False(Folders.CanKeep()); }
        finally { Environment.SetEnvironmentVariable("TMPDIR", usual); }

        Assert.False(Folders.CanKeep());
        Disk.Write(other, "new");
        // The earlier change is still read from the old overlay, which holds just that one file;
        // the new one was written elsewhere.
        Assert.Equal(("kept", "new", 1), (Disk.ReadText(quiz), Disk.ReadText(other), Directory.GetFiles(Path.Combine(kept, "QuizTemp")).Length));
        Assert.Equal(["a.txt", "b.txt"], Disk.Names(Path.Combine(resources, "QuizTemp")));
        Disk.Write(quiz, "changed");
        Assert.Equal("changed", Disk.ReadText(quiz));
        Assert.NotEqual(Folders.Persistent, Folders.Working);
    }

    [Fact]
    public void A_folder_belongs_to_one_until_he_lets_go_of_it()
    {
        var root = Path.Combine(Folders.Persistent, "unpacked");
        // While first is held, neither Take nor TakeLeft may hand out folder a. TakeLeft yields
        // only b, which nobody holds.
        using (var first = HeldPlace.Take(Path.Combine(root, "a"))!)
        {
            foreach (var name in new[] { "a", "b" }) Disk.Write(Path.Combine(root, name, "page.png"), "");
            Assert.Null(HeldPlace.Take(Path.Combine(root, "a")));
            var left = Assert.Single(HeldPlace.TakeLeft(root));
            Assert.Equal(Path.Combine(root, "b"), left.Path);
            left.Remove();
            Assert.Equal(["page.png"], Disk.Names(first.Path));
        }
        // Leaving the using block lets go of a but does not delete it, so it now counts as left
        // over, and Remove clears it.
        Assert.Single(HeldPlace.TakeLeft(root)).Remove();
        Assert.Empty(Directory.GetFileSystemEntries(root));
    }

    /// <summary>
    /// Reads through Request instead of Disk, to show that both see the same overlay. Until runs
    /// the frames in which the request gets done.
    /// </summary>
    private static string Got(string path)
    {
        using var request = Request.Get(path).Send();
        Until(() => request.IsDone);
        return request.Text;
    }

    public override void Dispose()
    {
        // The engine stops first, as it runs on this folder.
        base.Dispose();
        Directory.Delete(resources, recursive: true);
    }

    [Fact]
    public void Halves_that_an_end_of_the_program_left_are_cleared_and_nothing_else()
    {
        var folder = Path.Combine(resources, "learner");
        // Only half has both marks of a leftover: a name made of a Guid and an age of an hour. The
        // new one might still be written to, and .own.part lacks the Guid, so both stay.
        var (half, fresh, own) = (Path.Combine(folder, $"deep/.{Guid.NewGuid():N}.part"), Path.Combine(folder, $".{Guid.NewGuid():N}.part"), Path.Combine(folder, ".own.part"));
        // A folder of this kind goes with its content although it is new.
        var removed = Path.Combine(folder, $".{Guid.NewGuid():N}.removed");
        Directory.CreateDirectory(Path.Combine(folder, "deep"));
        Directory.CreateDirectory(removed);
        foreach (var file in new[] { half, fresh, own, Path.Combine(removed, "a"), Path.Combine(folder, ".DS_Store") }) File.WriteAllText(file, "");
        foreach (var file in new[] { half, own }) File.SetLastWriteTimeUtc(file, DateTime.UtcNow.AddHours(-1));
        Disk.ClearHalves(folder);
        Assert.Equal((false, false, true, true), (File.Exists(half), Directory.Exists(removed), File.Exists(fresh), File.Exists(own)));
    }
}
