/*
 * Follows a server from its start to its end: who may use its data, when it stops by itself, and
 * what it does when its files are replaced, damaged, too new or out of space. Most tests start a
 * server inside the test process with a short IdleTime, change the files in its folder from
 * outside, and wait for UntilIdle. The one for the full disk needs a limit on the size of files
 * and so runs the server as a process of its own. Often a server is started and disposed first,
 * just to leave a complete database to work on.
 */
using System.Diagnostics;
using System.Runtime.Versioning;

using Bench;
using Pictaro.Backend;

namespace Backend.Tests;

/// <summary>
/// The tests share no server. Each makes its own folder and removes it at the end, so a failed one
/// leaves its files to look at.
/// </summary>
public class LifeTests
{
    [Fact]
    public async Task The_server_has_its_data_alone_and_ends_after_its_last_client()
    {
        var folder = Directory.CreateTempSubdirectory("pictaro-life-").FullName;
        var settings = new ServerSettings
        {
            Port = 0,
            DataFolder = folder,
            ContentFolder = folder,
            IdleTime = TimeSpan.FromSeconds(1),
        };
        // Not awaited yet: this server has to hold the folder while the second one is refused.
        var running = Server.RunAsync(settings, TestContext.Current.CancellationToken);
        await Assert.ThrowsAsync<DataInUseException>(() => Server.StartAsync(settings));
        // No client ever came, so it ends after its idle second. The minute is just a bound for
        // slow computers.
        await running.WaitAsync(TimeSpan.FromMinutes(1));

        await using (var server = await Server.StartAsync(settings))
        {
            using (var line = new SignalTests.Line(server.RealtimePort))
            {
                await line.Say("5 ping\r\n");
                // Waits for the answer, so the server surely knows of the connection before the
                // idle time is watched.
                await line.Hear();
                running = server.UntilIdle(CancellationToken.None);
                // Two seconds are twice the idle time, and the open line has to keep the server
                // alive through them. Only the waiting is given up here, and the same task is
                // awaited again below.
                await Assert.ThrowsAsync<TimeoutException>(() => running.WaitAsync(TimeSpan.FromSeconds(2)));
            }
            await running.WaitAsync(TimeSpan.FromMinutes(1));
            // Being idle does not withdraw the announced address yet. Disposing the server does,
            // as the check after the block shows.
            Assert.Equal(server.Address, DataFolder.Announced(folder)?.Address);
        }
        Assert.Null(DataFolder.Announced(folder));
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>
    /// The attribute lets the calls for Unix file modes pass the platform check of the compiler,
    /// while the skip below acts at run time.
    /// </summary>
    [Fact, UnsupportedOSPlatform("windows")]
    public async Task No_other_user_of_the_computer_reads_the_data()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "Folders say there who may read what is in them.");
        var folder = Directory.CreateTempSubdirectory("pictaro-open-").FullName;
        const UnixFileMode others = UnixFileMode.GroupRead | UnixFileMode.OtherRead;
        // The folder itself is opened to others, so that it does not hide files that are readable
        // on their own.
        File.SetUnixFileMode(folder, File.GetUnixFileMode(folder) | others);
        // The file is there before the server and has the usual rights, so it is not enough to
        // create new files with narrow ones.
        File.WriteAllBytes(Path.Combine(folder, "backend.db"), []);
        // Looked at while the server runs, when the files that it keeps beside the database are
        // there too.
        await using (await Server.StartAsync(new() { Port = 0, DataFolder = folder, ContentFolder = folder }))
            Assert.DoesNotContain(Directory.GetFiles(folder), file => (File.GetUnixFileMode(file) & others) != 0);
        Directory.Delete(folder, recursive: true);
    }

    [Theory]
    [InlineData("deleted")]
    [InlineData("replaced")]
    [InlineData("database replaced")]
    [InlineData("written over")]
    public async Task The_server_ends_when_somebody_has_deleted_its_data_or_put_a_copy_back(string what)
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "Files in use cannot be changed there.");
        var folder = Directory.CreateTempSubdirectory("pictaro-deleted-").FullName;
        var settings = new ServerSettings
        {
            Port = 0,
            DataFolder = folder,
            ContentFolder = folder,
            IdleTime = TimeSpan.FromSeconds(60),
        };
        // Leaves a finished database, from which the copy is taken.
        await (await Server.StartAsync(settings)).DisposeAsync();
        var copy = folder + "-copy";
        Copy(folder, copy);
        var data = Path.Combine(folder, "backend.db");
        // Comes after the copy, so the database and its copy differ from here on.
        RunningServer.Sql(data, "CREATE TABLE later AS SELECT zeroblob(50000) AS value");
        await using (var server = await Server.StartAsync(settings))
        {
            // Watched from before the change, since it is this task that has to end.
            var running = server.UntilIdle(TestContext.Current.CancellationToken);
            using var http = new HttpClient();
            Assert.True(await IsGreeted());
            // Stored while the server runs, to have something in its log that must not get into
            // the copy put back.
            RunningServer.Sql(data, "CREATE TABLE logged AS SELECT zeroblob(50000) AS value");
            // Four cases: the folder is gone, the folder is gone and made anew from the copy, the
            // database alone is another file beside the old log, or the old files stay and get the
            // content of the copy.
            if (what is "deleted" or "replaced")
                Directory.Delete(folder, recursive: true);
            if (what is "replaced" or "written over")
                Copy(copy, folder);
            if (what == "database replaced")
            {
                File.Delete(data);
                File.Copy(Path.Combine(copy, "backend.db"), data);
            }
            Assert.False(await IsGreeted());
            // The idle time is 60 seconds, so an end within 10 can come only from the changed
            // data.
            await running.WaitAsync(TimeSpan.FromSeconds(10), TestContext.Current.CancellationToken);

            // An answer without this header is the sign that the server no longer serves its data.
            async Task<bool> IsGreeted() => (await http.GetAsync(server.Address, TestContext.Current.CancellationToken))
                .Headers.Contains("X-Timestamp");
        }
        if (what != "deleted")
        {
            // Byte for byte the copy: a server that ends must not write its log into a file that
            // has been put there since.
            Assert.Equal(File.ReadAllBytes(Path.Combine(copy, "backend.db")), File.ReadAllBytes(data));
            await using (await Server.StartAsync(settings))
                Assert.Equal(0L, RunningServer.Sql(data, "SELECT count(*) FROM sqlite_schema WHERE name = 'logged'"));
            Directory.Delete(folder, recursive: true);
        }
        Directory.Delete(copy, recursive: true);

        // As players do it: the files that are there stay, with another content.
        static void Copy(string from, string to)
        {
            // Does nothing when the folder exists. The "/." below copies what is in the folder and
            // not the folder itself, which would otherwise end up inside the target.
            Directory.CreateDirectory(to);
            using var copying = Process.Start("cp", ["-r", from + "/.", to]);
            copying.WaitForExit();
        }
    }

    /// <summary>The window has just been closed, and no game has asked for the data since.</summary>
    [Fact]
    public async Task A_copy_that_is_written_over_the_data_of_a_server_at_rest_stays_as_it_is()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "Files in use cannot be changed there.");
        var folder = Directory.CreateTempSubdirectory("pictaro-rest-").FullName;
        var copy = Directory.CreateTempSubdirectory("pictaro-copy-").FullName;
        var data = Path.Combine(folder, "backend.db");
        var settings = new ServerSettings
        {
            Port = 0,
            DataFolder = folder,
            ContentFolder = folder,
            IdleTime = TimeSpan.FromSeconds(5),
        };
        // The copy comes from a server with a folder of its own, so it shares nothing with the
        // data it is written over.
        await (await Server.StartAsync(settings with { DataFolder = copy })).DisposeAsync();
        await using (var server = await Server.StartAsync(settings))
        {
            using var http = new HttpClient();
            // The last request of this test. What follows happens without one, so the server has
            // to notice the change when it ends.
            await http.GetAsync(server.Address, TestContext.Current.CancellationToken);
            RunningServer.Sql(data, "CREATE TABLE logged AS SELECT zeroblob(50000) AS value");
            using var copying = Process.Start("cp", ["-r", copy + "/.", folder]);
            copying.WaitForExit();
            // Ends after five idle seconds, and the block then disposes the server. Neither may
            // move the log into the copied file.
            await server.UntilIdle(TestContext.Current.CancellationToken);
        }
        Assert.Equal(File.ReadAllBytes(Path.Combine(copy, "backend.db")), File.ReadAllBytes(data));
        Directory.Delete(folder, recursive: true);
        Directory.Delete(copy, recursive: true);
    }

    /// <summary>As on a full disk. Here the end of it is missing.</summary>
    [Fact]
    public async Task Whatever_cannot_be_moved_to_its_place_yet_ends_no_server()
    {
        var folder = Directory.CreateTempSubdirectory("pictaro-full-").FullName;
        var idle = TimeSpan.FromSeconds(1);
        await using (var server = await Server.StartAsync(
            new() { Port = 0, DataFolder = folder, ContentFolder = folder, IdleTime = idle }))
        {
            // Half of the log is taken away while the server has it open, hence the sharing for
            // writing. What is left cannot be moved to the database completely.
            using (var log = new FileStream(
                Path.Combine(folder, "backend.db-wal"), FileMode.Open, FileAccess.Write, FileShare.ReadWrite))
                log.SetLength(log.Length / 2);
            // Has to end normally, without an exception, and so does disposing the server after
            // it.
            await server.UntilIdle(CancellationToken.None).WaitAsync(TimeSpan.FromMinutes(1));
        }
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>What goes beyond its limit fails, as when a user's share of the disk is used up.</summary>
    [Fact]
    public async Task Whoever_may_store_no_more_is_told_of_a_full_disk()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "It has no such limit.");
        var folder = Directory.CreateTempSubdirectory("pictaro-share-").FullName;
        // A process that exceeds the limit is normally ended by the signal XFSZ. Ignoring it,
        // which exec passes on, makes the write fail instead. The shell counts in blocks of 512
        // bytes, so the limit is 2100 * 512 = 1075200 bytes for a file. With exec the server takes
        // the place of the shell, so that Kill below reaches it.
        const string command = "trap '' XFSZ; ulimit -f 2100; exec dotnet \"$0\" serve --port 0 --data \"$1\"";
        var start = new ProcessStartInfo("sh", ["-c", command, ServerProcess.Program, folder])
        {
            RedirectStandardOutput = true,
        };
        // Or the runtime itself would need a file larger than that.
        start.Environment["DOTNET_EnableWriteXorExecute"] = "0";
        using var server = Process.Start(start)!;
        var greeting = await server.StandardOutput.ReadLineAsync(TestContext.Current.CancellationToken);
        // The greeting ends with the address, which is expected to have a slash at its end.
        var newAccount = greeting!.Split(' ')[^1] + "cvis/v2/app/5002714/account/create";
        using var http = new HttpClient();
        HttpResponseMessage answer;
        // Creates accounts until one is refused. Their number does not matter, and the refused
        // answer is kept for the check of its category below.
        do
            answer = await http.PostAsync(newAccount, new StringContent("{}"), TestContext.Current.CancellationToken);
        while (answer.IsSuccessStatusCode);
        // Most of what the disk held was only the log.
        using var next = await http.PostAsync(
            newAccount, new StringContent("{}"), TestContext.Current.CancellationToken);
        // After the refusal there has to be room again, so a single full log does not stop the
        // server for good.
        Assert.True(next.IsSuccessStatusCode);
        // On some file systems a full disk would end the server that has one mapped.
        Assert.Empty(Directory.GetFiles(folder, "*-shm"));
        // Stopped before the last check and before the folder is deleted, so that nothing has its
        // files open any more.
        server.Kill();
        await server.WaitForExitAsync(TestContext.Current.CancellationToken);
        Assert.Equal(["service.diskFull"], answer.Headers.GetValues("ERROR-CATEGORY"));
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>Who reads that they can't be used may throw them away.</summary>
    [Fact]
    public async Task A_host_who_goes_back_to_an_older_version_reads_which_one_his_games_need()
    {
        var folder = Directory.CreateTempSubdirectory("pictaro-newer-").FullName;
        var settings = new ServerSettings { Port = 0, DataFolder = folder, ContentFolder = folder };
        await (await Server.StartAsync(settings)).DisposeAsync();
        // SQLite keeps this number for the program. 1000 stands for a version later than the one
        // the server knows.
        RunningServer.Sql(Path.Combine(folder, "backend.db"), "PRAGMA user_version = 1000");
        // ThrowsAsync accepts exactly this type and none derived from it.
        var refusal = await Assert.ThrowsAsync<IOException>(() => Server.StartAsync(settings));
        Assert.StartsWith("Your games were saved by a newer version", refusal.Message);
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>
    /// Each name is that of an entry whose first page is destroyed. With 70 the database also holds
    /// a value of 70 megabytes, so the damage has to be found in a large file too.
    /// </summary>
    [Theory]
    [InlineData("sqlite_schema")]
    [InlineData("documents")]
    [InlineData("keys")]
    [InlineData("accounts")]
    [InlineData("tokens")]
    [InlineData("records")]
    [InlineData("records_name")]
    [InlineData("records", 70)]
    [InlineData("tokens", 70)]
    public async Task Damaged_data_are_left_alone_and_told_of(string table, int megabytes = 0)
    {
        const int page = 4096;
        var folder = Directory.CreateTempSubdirectory("pictaro-damaged-").FullName;
        var settings = new ServerSettings { Port = 0, DataFolder = folder, ContentFolder = folder };
        await (await Server.StartAsync(settings)).DisposeAsync();
        var data = Path.Combine(folder, "backend.db");
        // Shifting by 20 turns megabytes into bytes: 70 becomes 73400320, and 0 gives an empty
        // value.
        RunningServer.Sql(data, $"INSERT INTO records (owner, name, value, cas, base, expires) VALUES (1, 'large', zeroblob({megabytes << 20}), 1, 1, 0)");
        var bytes = File.ReadAllBytes(data);
        // The schema table does not list itself, so the query finds nothing for it and the page is
        // 1, where it always begins.
        var root = RunningServer.Sql(data, $"SELECT rootpage FROM sqlite_schema WHERE name = '{table}'") as long? ?? 1;
        // SQLite counts pages from 1, so page 5 begins at 4 * 4096 = 16384. For page 1 the head of
        // the file is overwritten as well.
        bytes.AsSpan((int)(root - 1) * page, page).Fill((byte)'x');
        File.WriteAllBytes(data, bytes);
        await Assert.ThrowsAsync<IOException>(() => Server.StartAsync(settings));
        // The refused file must stay as it was, so that its owner can still try to rescue
        // something from it.
        Assert.True(bytes.SequenceEqual(File.ReadAllBytes(data)));
        // Opened with sharing for writing, in case the log is still held open by its writer.
        using var log = new StreamReader(
            new FileStream(Path.Combine(folder, "server.log"), FileMode.Open, FileAccess.Read, FileShare.ReadWrite));
        Assert.Contains("backend.db can't be used", log.ReadToEnd());
        Directory.Delete(folder, recursive: true);
    }
}
