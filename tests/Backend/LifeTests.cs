using Pictaro.Backend;

namespace Backend.Tests;

public class LifeTests
{
    [Fact]
    public async Task The_server_has_its_data_alone_and_ends_after_its_last_client()
    {
        var folder = Directory.CreateTempSubdirectory("pictaro-life-").FullName;
        var settings = new ServerSettings { Port = 0, DataFolder = folder, ContentFolder = folder, IdleTime = TimeSpan.FromSeconds(1) };
        var running = Server.RunAsync(settings, TestContext.Current.CancellationToken);
        await Assert.ThrowsAsync<IOException>(() => Server.StartAsync(settings));
        await running.WaitAsync(TimeSpan.FromSeconds(5));

        await using (var server = await Server.StartAsync(settings))
        {
            running = server.UntilIdle(CancellationToken.None);
            using (new SignalTests.Line(server.RealtimePort))
                await Assert.ThrowsAsync<TimeoutException>(() => running.WaitAsync(TimeSpan.FromSeconds(2)));
            await running.WaitAsync(TimeSpan.FromSeconds(5));
        }
        Directory.Delete(folder, recursive: true);
    }
}
