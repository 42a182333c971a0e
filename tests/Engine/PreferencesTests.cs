/*
 * Tests that preferences survive being saved, damaged, locked, copied over or refused by the disk.
 * The usual pattern is to change values in one Preferences, save, and open a second one on the
 * same path, which shows what is really in the file. Some tests use a file of their own, others
 * Engine.Prefs, which is read anew when UseDataFolder is called. Files with added endings such as
 * ".new" and ".damaged" lie beside the one in use.
 */
using System.Diagnostics;

namespace Vaelo.Tests;

public sealed class PreferencesTests : IDisposable
{
    readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    [Fact]
    public void Values_come_back_with_their_type()
    {
        var path = Path.Combine(Engine.DataFolder, "p.json");
        var saved = new Preferences(path);
        saved.SetInt("n", int.MinValue);
        saved.SetFloat("volume", 0.1f);
        saved.SetString("name", "Zoë \"ж\"\n");
        saved.SetString("gone", "x");
        saved.Delete("gone");
        saved.SaveNow();
        var read = new Preferences(path);
        Assert.Equal((int.MinValue, 0.1f, "Zoë \"ж\"\n"),
            (read.GetInt("n"), read.GetFloat("volume"), read.GetString("name")));
        // A value of another type counts as missing: "name" holds a text, so GetInt gives the 7 it
        // was handed, and "n" holds a number, so GetString gives its default.
        Assert.Equal((7, "", false), (read.GetInt("name", 7), read.GetString("n"), read.Has("gone")));
        if (!OperatingSystem.IsWindows())
            Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, File.GetUnixFileMode(path));
    }

    [Fact]
    public void What_is_somebodys_own_leaves_with_him_alone()
    {
        // One key belongs to nobody, one to 1 and one to 12. DeleteAll takes the first alone, and
        // DeleteAllOf(1) must not take that of 12, though its number begins with the same digit.
        string[] keys = ["volume", Preferences.KeyOf(1, "errands"), Preferences.KeyOf(12, "errands")];
        foreach (var key in keys) Engine.Prefs.SetInt(key, 1);
        Engine.Prefs.DeleteAll();
        Assert.Equal([false, true, true], keys.Select(Engine.Prefs.Has));
        Engine.Prefs.DeleteAllOf(1);
        Assert.Equal([false, false, true], keys.Select(Engine.Prefs.Has));
    }

    [Theory]
    [InlineData("")]
    [InlineData("{\"a\": {\"int\": \"1\"")]
    [InlineData("{\"a\": {\"int\": \"one\"}}")]
    [InlineData("{\"a\": {\"int\": \"99999999999\"}}")]
    [InlineData("{\"a\": {\"int\": null}}")]
    [InlineData("{\"a\": {\"text\": null}}")]
    [InlineData("[1]")]
    public void A_damaged_file_is_set_aside(string content)
    {
        var path = Path.Combine(Engine.DataFolder, "p.json");
        File.WriteAllText(path, content);
        File.WriteAllText(path + ".new", "{"); // of a save in the middle of which the program was killed
        var prefs = new Preferences(path);
        Assert.False(prefs.Has("a"));
        // The content is kept word for word under another name, and the preferences start empty
        // and can be saved at the same path.
        Assert.Equal(content, File.ReadAllText(path + ".damaged"));
        prefs.SetInt("a", 2);
        prefs.SaveNow();
        Assert.Equal(2, new Preferences(path).GetInt("a"));

        // While the game is open it still has all that was in there. This may be its last save.
        File.WriteAllText(path, content);
        // The file is damaged again behind the back of the open preferences. Their save writes all
        // they hold, so "a" from the earlier save comes back along with "b".
        prefs.SetInt("b", 3);
        prefs.SaveNow();
        var read = new Preferences(path);
        Assert.Equal((2, 3), (read.GetInt("a"), read.GetInt("b")));
    }

    [Fact]
    public void A_file_that_cannot_be_read_stays_and_there_are_no_preferences()
    {
        var path = Path.Combine(Engine.DataFolder, "p.json");
        var open = new Preferences(path);
        open.SetString("account", "his");
        open.SaveNow();
        open.SetInt("later", 1);
        // FileShare.None keeps others out while this is open. Opening preferences must then fail,
        // not begin with empty ones that a later save would put in place of the account.
        using (File.Open(path, FileMode.Open, FileAccess.ReadWrite, FileShare.None))
        {
            Assert.Throws<IOException>(() => new Preferences(path));
            // Fails without an exception and leaves the file as it was. The value stays in memory,
            // so the save after the lock is gone still writes it.
            open.SaveNow();
        }
        Assert.Equal((false, "his"), (new Preferences(path).Has("later"), new Preferences(path).GetString("account")));
        open.SaveNow();
        Assert.True(new Preferences(path).Has("later"));
    }

    [Fact]
    public void A_file_that_others_hold_for_a_moment_is_read_and_written_all_the_same()
    {
        var path = Path.Combine(Engine.DataFolder, "p.json");
        var first = new Preferences(path);
        first.SetString("account", "his");
        first.SaveNow();
        Task HoldForAMoment()
        {
            // The file is already open when the method returns, so the next line surely meets the
            // lock. The task is not awaited on purpose, as reading and saving have to outlast the
            // 50 milliseconds.
            var scanner = File.Open(path, FileMode.Open, FileAccess.Read, FileShare.None);
            return Task.Delay(50).ContinueWith(_ => scanner.Dispose());
        }
        _ = HoldForAMoment();
        var read = new Preferences(path);
        Assert.Equal("his", read.GetString("account"));
        read.SetInt("last", 1);
        _ = HoldForAMoment();
        read.SaveNow();
        Assert.True(new Preferences(path).Has("last"));
    }

    /// <summary>
    /// Players copy their games to a computer where the game is open. Who shares one folder between two computers has
    /// the same games at both, and goes on where he is.
    /// </summary>
    [Theory]
    [InlineData(false, "the copied one")]
    [InlineData(true, "that of this computer")]
    public void What_was_copied_from_elsewhere_stays_and_is_read(bool isShared, string expected)
    {
        var path = Path.Combine(Engine.DataFolder, "preferences.json");
        var copied = path + ".copied";
        Engine.Prefs.SetString("account", "that of this computer");
        Engine.Prefs.SaveNow();
        // If shared, the other computer carries on from this one's file. Otherwise it starts with
        // no file and its settings have nothing in common with these.
        if (isShared) File.Copy(path, copied);
        var elsewhere = new Preferences(copied);
        elsewhere.SetString("account", "the copied one");
        elsewhere.SaveNow();
        // The file is replaced while Engine.Prefs still holds its own values and then gets
        // another. Going to the same folder again makes the engine read what is on the disk.
        File.Move(copied, path, overwrite: true);
        Engine.Prefs.SetInt("later", 1);
        Engine.UseDataFolder(Engine.DataFolder);
        // The shared case doubles as the expected answer for "later": there the game goes on
        // writing its own values, while a foreign copy is left alone and "later" is not written.
        Assert.Equal((expected, isShared), (Engine.Prefs.GetString("account"), Engine.Prefs.Has("later")));
    }

    [Fact]
    public void A_copy_stays_where_the_settings_are_as_old_as_itself()
    {
        // Three braces mark the inserted value, so the braces of the JSON can stand as they are.
        // The text holds the account and nothing else.
        static string Earlier(string account) => $$$"""{"account": {"text": "{{{account}}}"}}""";
        var path = Path.Combine(Engine.DataFolder, "p.json");
        File.WriteAllText(path, Earlier("that of this computer"));
        var open = new Preferences(path);
        // Two saves in a row must both arrive: the file did change since it was read, but by the
        // preferences' own hand.
        foreach (var saved in new[] { 1, 2 })
        {
            open.SetInt("saved", saved);
            open.SaveNow();
        }
        Assert.Equal(2, new Preferences(path).GetInt("saved"));
        File.WriteAllText(path, Earlier("the copied one"));
        // The file now comes from elsewhere, though it looks just like the one first read. The
        // save must notice and leave it.
        open.SetInt("saved", 3);
        open.SaveNow();
        Assert.Equal("the copied one", new Preferences(path).GetString("account"));
    }

    [Fact]
    public void What_was_out_of_reach_when_the_game_began_anew_comes_back()
    {
        var path = Path.Combine(Engine.DataFolder, "preferences.json");
        var pulledOut = path + ".stick";
        Engine.Prefs.SetString("account", "the first");
        Engine.Prefs.SaveNow();
        File.Move(path, pulledOut);
        // With the file gone, new settings are saved at its path, twice, and can be read each
        // time.
        foreach (var account in new[] { "a new one", "another" })
        {
            Engine.Prefs.DeleteAll();
            Engine.Prefs.SetString("account", account);
            Engine.Prefs.SaveNow();
            Assert.Equal(account, new Preferences(path).GetString("account"));
        }
        // The old file returns over the newer one while the game is open. The next change must not
        // overwrite it, so the first account is there again.
        File.Move(pulledOut, path, overwrite: true);
        Engine.Prefs.SetInt("later", 1);
        Engine.UseDataFolder(Engine.DataFolder);
        Assert.Equal("the first", Engine.Prefs.GetString("account"));
    }

    [Fact]
    public void The_saves_of_a_frame_are_one_write_and_what_the_disk_refuses_is_written_by_the_next()
    {
        var path = Path.Combine(Engine.DataFolder, "preferences.json");
        // A folder stands where a save first writes its new file, so the write fails although
        // nobody holds the preferences.
        var obstacle = Directory.CreateDirectory(path + ".new");
        var refusals = 0;
        void Note(string text, string trace, LogKind kind) => refusals++;
        Engine.MessageLogged += Note;
        var waited = Stopwatch.StartNew();
        Set("refused");
        Assert.True(host.WaitUntil(() => refusals > 0));
        // A file that is held is worth waiting for, but this refusal will not pass by itself, so
        // it has to be reported without such a wait.
        Assert.True(waited.Elapsed < TimeSpan.FromSeconds(1), "Nobody holds it, and it was waited for.");
        Engine.MessageLogged -= Note;
        obstacle.Delete();

        using var writes = new FileSystemWatcher(Engine.DataFolder, "preferences.json") { EnableRaisingEvents = true };
        var count = 0;
        // A finished save shows as a rename onto the watched name, so renames count the writes.
        writes.Renamed += (_, _) => count++;
        // No frame passes between the four, so they must end in one write. It also carries
        // "refused", which the disk had turned down before.
        for (var i = 0; i < 4; i++) Set($"{i}");
        Assert.True(host.WaitUntil(() => count > 0));
        // Gives a needless second write the time to show itself before the count is checked.
        host.Advance(1);
        Assert.Equal((1, true, true), (count, new Preferences(path).Has("refused"), new Preferences(path).Has("3")));

        // Whoever waits goes on when it is there.
        Engine.Prefs.SetInt("awaited", 1);
        var isThere = false;
        // Reads the file as soon as the task ends, so it would find the value missing if the task
        // ended before the write.
        Engine.Prefs.SaveAndWait().ContinueWith(_ => isThere = new Preferences(path).Has("awaited"));
        Assert.True(host.WaitUntil(() => isThere, 2));

        // What nobody has saved is not lost either.
        Engine.Prefs.SetInt("last", 1);
        // There was no call to Save for this value. Leaving the folder has to write it, to the
        // path of the old folder.
        Engine.UseDataFolder(Path.Combine(Engine.DataFolder, "other"));
        Assert.True(new Preferences(path).Has("last"));

        static void Set(string key)
        {
            Engine.Prefs.SetInt(key, 1);
            Engine.Prefs.Save();
        }
    }
}
