/*
 * Starts servers on files such as a killed one leaves behind, and checks which changes survive and
 * when a loss is reported. Nothing is really killed: Kill copies the database, its write-ahead log
 * and server.address from under a running server into a new folder. A test then damages or
 * replaces some of these files, starts a server there with Settings, and looks at its complaints
 * or at the database. What was stored last may still lie in the log alone, so the tests depend on
 * copying while the database is open.
 */
using Microsoft.Data.Sqlite;
using Pictaro.Backend;

namespace Backend.Tests;

public sealed class KilledServerTests(RunningServer server) : IClassFixture<RunningServer>, IDisposable
{
    /// <summary>
    /// xUnit makes a new instance for each test case, so each has a folder of its own, which
    /// Dispose removes with all that was created in it.
    /// </summary>
    readonly DirectoryInfo folders = Directory.CreateTempSubdirectory("pictaro-killed-");

    public void Dispose() => folders.Delete(recursive: true);

    [Theory]
    [InlineData("whole", false)]
    [InlineData("cut short", false)]
    [InlineData("missing", true)]
    [InlineData("damaged at the beginning", true)]
    [InlineData("damaged in the middle", true)]
    [InlineData("damaged over two pages", true)]
    public async Task Who_runs_a_server_hears_when_its_last_changes_are_lost(string log, bool isLost)
    {
        // The sign-ups write to the database, so that the log has something in it to lose.
        await server.SignUp();
        await server.SignUp();
        var folder = await Kill();
        var path = Path.Combine(folder, "backend.db-wal");
        if (log == "missing")
            File.Delete(path);
        else
            using (var file = File.Open(path, FileMode.Open))
            {
                // A log that merely ends too early is no loss to report: this is how it looks when
                // the last write was not finished.
                if (log == "cut short")
                    file.SetLength(file.Length - 1000);
                // SQLite's log begins with a head of 32 bytes, so 9 lies in the head. 200 lies in
                // the first page, which follows the 24 bytes of its own head. 5000 bytes from
                // there reach 5200, beyond the end of that page at 32 + 24 + 4096 = 4152, and so
                // into the second.
                file.Position = log == "damaged at the beginning" ? 9 : 200;
                if (isLost)
                    file.Write(log == "damaged over two pages" ? new byte[5000] : [1, 2, 3]);
            }
        var complaints = new List<string>();
        // The complaint has to come while the server starts, since it is looked for before
        // anything is asked of it.
        await using (await Server.StartAsync(Settings(folder) with { Complain = complaints.Add }))
            Assert.Equal(isLost, complaints.Exists(complaint => complaint.Contains("may be lost")));
    }

    /// <summary>A player does so who brings his games to a new computer, or who had a copy.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task Data_that_are_put_over_those_of_a_killed_server_are_whole(bool areFromAnotherDay)
    {
        await server.SignUp();
        // The data brought along come either from a second copy of the same server's files or from
        // an empty folder, where the next line creates a new database.
        var (folder, other) = (await Kill(), areFromAnotherDay ? await Kill() : CreateFolder());
        await (await Server.StartAsync(Settings(other))).DisposeAsync();
        var (data, brought) = (Path.Combine(folder, "backend.db"), Path.Combine(other, "backend.db"));
        // 50000 bytes fill more than twelve pages of 4096. Pages from the old log would spoil them
        // if they were mixed in.
        RunningServer.Sql(brought, "CREATE TABLE brought AS SELECT zeroblob(50000) AS value");
        // Only the database is replaced. The log and the server.address of the killed server stay
        // beside it, and the log must not be applied to the new file.
        File.Copy(brought, data, overwrite: true);
        var complaints = new List<string>();
        await using (await Server.StartAsync(Settings(folder) with { Complain = complaints.Add }))
            Assert.Equal(50000L, RunningServer.Sql(data, "SELECT length(value) FROM brought"));
        // Leaving out the old log is right here, so nobody is to be told of a loss.
        Assert.Empty(complaints);
    }

    /// <summary>Somebody copies his games while he plays, and once more when he has closed the window.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task Data_that_are_put_over_a_copy_from_the_middle_of_the_same_evening_are_whole(bool isEarlier)
    {
        var folder = CreateFolder();
        var data = Path.Combine(folder, "backend.db");
        const string play = "UPDATE counters SET value = value + 1 WHERE name = 'token'";
        string copy;
        await using (await Server.StartAsync(Settings(folder)))
        {
            // The same counter is changed again after the copy, so its page is in the copied log
            // with an older value than in the final file.
            RunningServer.Sql(data, play);
            RunningServer.Sql(data, "CREATE TABLE logged AS SELECT zeroblob(50000) AS value");
            // Copied while the server runs: this log knows the first table, but not the one
            // created below.
            copy = await Kill(folder);
            RunningServer.Sql(data, play);
            RunningServer.Sql(data, "CREATE TABLE later AS SELECT zeroblob(50000) AS value");
        }
        var copied = Path.Combine(copy, "backend.db");
        // The server has stopped by now, and its finished file goes over the copy, next to a log
        // from earlier in the same run. That log must not take the file back to its older state.
        File.Copy(data, copied, overwrite: true);
        // The result has to be the same without the address file.
        if (isEarlier)
            File.Delete(Path.Combine(copy, "server.address"));
        await using (await Server.StartAsync(Settings(copy)))
            Assert.Equal(50000L, RunningServer.Sql(copied, "SELECT length(value) FROM later"));
    }

    /// <summary>What it has stored since then lies partly in the log, and partly in the file that is gone.</summary>
    [Fact]
    public async Task The_copy_from_before_the_last_start_is_whole_in_the_place_of_the_data_of_a_killed_server()
    {
        var folder = CreateFolder();
        var (data, copy) = (Path.Combine(folder, "backend.db"), Path.Combine(CreateFolder(), "backend.db"));
        await (await Server.StartAsync(Settings(folder))).DisposeAsync();
        File.Copy(data, copy);
        await using (await Server.StartAsync(Settings(folder)))
        {
            RunningServer.Sql(data, "CREATE TABLE moved AS SELECT zeroblob(50000) AS value");
            // Moves the first table into the database file and empties the log. The second table
            // is then in the log alone, which builds on a file that the copy from before does not
            // match.
            RunningServer.Sql(data, "PRAGMA wal_checkpoint(TRUNCATE)");
            RunningServer.Sql(data, "CREATE TABLE logged AS SELECT zeroblob(50000) AS value");
            folder = await Kill(folder);
        }
        data = Path.Combine(folder, "backend.db");
        File.Copy(copy, data, overwrite: true);
        // The log does not belong to the older file, so its table must not appear. Querying the
        // schema works whether the table exists or not.
        await using (await Server.StartAsync(Settings(folder)))
            Assert.Equal(0L, RunningServer.Sql(data, "SELECT count(*) FROM sqlite_schema WHERE name = 'logged'"));
    }

    /// <summary>The head of its database is older than the log then, and still no other's.</summary>
    [Fact]
    public async Task Who_is_killed_while_he_begins_and_once_more_has_lost_nothing()
    {
        var folder = CreateFolder();
        await (await Server.StartAsync(Settings(folder))).DisposeAsync();
        // The connection stays open while the files are copied. SQLite would move the log into the
        // database and delete it when the last connection closes.
        using (var beginning = new SqliteConnection($"Data Source={folder}/backend.db;Pooling=False"))
        {
            beginning.Open();
            using var last = beginning.CreateCommand();
            // The application_id stands in the head of the database, so the new head is at first
            // in the log and the file keeps the old one.
            last.CommandText = "PRAGMA application_id = 7; CREATE TABLE last (value)";
            last.ExecuteNonQuery();
            folder = await Kill(folder);
        }
        // Copied again right after the start, before anything else is stored.
        await using (await Server.StartAsync(Settings(folder)))
            folder = await Kill(folder);
        // The table is empty, so 0 is the right count. If it had been lost, the query itself would
        // fail.
        await using (await Server.StartAsync(Settings(folder)))
            Assert.Equal(0L, RunningServer.Sql($"{folder}/backend.db", "SELECT count(*) FROM last"));
    }

    /// <summary>A server's files as they lie there in the middle are what a killed one leaves.</summary>
    async Task<string> Kill(string? running = null)
    {
        // Without an argument the files of the shared server are taken. They are copied one after
        // the other, so nothing should be written to them meanwhile. The server itself goes on
        // running.
        var folder = CreateFolder();
        foreach (var name in (string[])["backend.db", "backend.db-wal", "server.address"])
        {
            var path = Path.Combine(running ?? Path.GetDirectoryName(server.DataFile)!, name);
            // Not each of the files has to exist at each moment, and a missing one is missing in
            // the copy too.
            if (!File.Exists(path)) continue;
            // The server still has these files open, so they are shared for writing and deleting.
            // A plain open for reading could be refused on Windows.
            await using var file = new FileStream(
                path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete);
            await using var copy = File.Create(Path.Combine(folder, name));
            await file.CopyToAsync(copy, TestContext.Current.CancellationToken);
        }
        return folder;
    }

    /// <summary>
    /// Random names, because one test may need several folders.
    /// </summary>
    string CreateFolder() => folders.CreateSubdirectory(Guid.NewGuid().ToString()).FullName;

    /// <summary>
    /// Port 0 lets the system choose a free port, so these servers do not get in each other's way.
    /// </summary>
    static ServerSettings Settings(string folder) =>
        new() { Port = 0, DataFolder = folder, ContentFolder = RunningServer.RealContent };
}
