using Pictaro.Backend;

namespace Backend.Tests;

public sealed class KilledServerTests(RunningServer server) : IClassFixture<RunningServer>
{
    /// <summary>Its files as they lie there in the middle are what a killed server leaves.</summary>
    [Theory]
    [InlineData("whole", false)]
    [InlineData("cut short", false)]
    [InlineData("missing", true)]
    [InlineData("damaged at the beginning", true)]
    [InlineData("damaged in the middle", true)]
    [InlineData("damaged over two pages", true)]
    public async Task Who_runs_a_server_hears_when_its_last_changes_are_lost(string log, bool isLost)
    {
        await server.SignUp();
        await server.SignUp();
        var folder = Directory.CreateTempSubdirectory("pictaro-killed-").FullName;
        var names = new[] { "backend.db", "backend.db-wal", "server.address" };
        foreach (var name in names)
            await using (var file = new FileStream(Path.Combine(Path.GetDirectoryName(server.DataFile)!, name),
                FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete))
            await using (var copy = File.Create(Path.Combine(folder, name)))
                await file.CopyToAsync(copy, TestContext.Current.CancellationToken);

        var path = Path.Combine(folder, names[1]);
        if (log == "missing")
            File.Delete(path);
        else
            using (var file = File.Open(path, FileMode.Open))
            {
                if (log == "cut short")
                    file.SetLength(file.Length - 1000);
                file.Position = log == "damaged at the beginning" ? 9 : 200;
                if (isLost)
                    file.Write(log == "damaged over two pages" ? new byte[5000] : [1, 2, 3]);
            }
        var complaints = new List<string>();
        var settings = new ServerSettings
        {
            Port = 0,
            DataFolder = folder,
            ContentFolder = RunningServer.RealContent,
            Complain = complaints.Add,
        };
        await using (await Server.StartAsync(settings))
            Assert.Equal(isLost, complaints.Exists(complaint => complaint.Contains("may be lost")));
        Directory.Delete(folder, recursive: true);
    }
}
