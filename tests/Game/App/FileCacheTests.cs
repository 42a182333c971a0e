/*
 * Tests FileCache against a temporary folder that takes the place of the back end. The constructor
 * points AppSettings.BackEnd to it, and Load and Run step the host until a download routine is
 * done. Dispose puts the setting back before it deletes the folder and ends the game.
 */
namespace Game.Tests.App;

public sealed class FileCacheTests : IDisposable
{
    readonly RunningGame game = new();
    /// <summary>
    /// Fields are initialised in order, so this is the address in force after the game has been
    /// created.
    /// </summary>
    readonly Uri before = AppSettings.BackEnd;
    readonly string server = Directory.CreateTempSubdirectory("pictaro-files-").FullName;

    public FileCacheTests()
    {
        AppSettings.BackEnd = new Uri(server + "/");
        Directory.CreateDirectory(server + "/files");
    }

    public void Dispose()
    {
        AppSettings.BackEnd = before;
        Directory.Delete(server, recursive: true);
        game.Dispose();
    }

    [Fact]
    public void A_file_is_fetched_once_and_only_if_it_is_good()
    {
        File.WriteAllText(server + "/files/empty.bytes", "");
        // An empty file is delivered but not kept, so the next Load finds the new text on the
        // server.
        Assert.Equal("", Load("empty.bytes"));
        File.WriteAllText(server + "/files/empty.bytes", "now there");
        Assert.Equal("now there", Load("empty.bytes"));

        File.WriteAllText(server + "/files/empty.bytes", "changed");
        Assert.Equal("now there", Load("empty.bytes"));
        Assert.Equal("changed", Load("empty.bytes", true));
        File.Delete(server + "/files/empty.bytes");
        // A forced fetch that fails delivers nothing, yet it leaves the older copy in place for
        // the next ordinary Load.
        Assert.Null(Load("empty.bytes", true));
        Assert.Equal("changed", Load("empty.bytes"));

        FileCache.ClearAll();
        // The second call finds nothing left to clear and must not log an error.
        FileCache.ClearAll();
        Assert.Null(Load("empty.bytes"));
        Assert.Empty(game.TakeErrors());
    }

    [Fact]
    public void A_damaged_picture_is_fetched_anew()
    {
        var png = new RenderTarget(3, 5).ToPng();
        File.WriteAllBytes(server + "/files/Bo.png", png);
        for (var i = 0; i < 2; i++)
        {
            Assert.Equal((3, 5), Picture());
            var file = Assert.Single(Directory.GetFiles(FileCache.getCacheDirectory()));
            Assert.Equal(png, File.ReadAllBytes(file));
            // Cuts the copy to 20 bytes, so that the second pass starts with a broken picture and
            // must end with the right size and a whole file again.
            File.WriteAllBytes(file, png[..20]);
        }

        (int, int)? Picture()
        {
            (int, int)? size = null;
            Run(FileCache.DownloadOrLoadImage("Bo.png", (_, sprite) => size = (sprite.Width, sprite.Height)));
            return size;
        }
    }

    [Fact]
    public void Copies_keep_their_names_and_the_start_sorts_them_out()
    {
        // Worked out by hand: two sums that take turns, then joined.
        Assert.EndsWith("/FileCache/372029373", FileCache.GetFilePath("a"));
        Assert.EndsWith("/FileCache/-327419862", FileCache.GetFilePath("hello"));

        // Of 204 files 151 stay: 150 of the 200 numbered ones and "somebody's.jpg", which is kept
        // in spite of its age because its name is not one that the cache gives. The empty file,
        // the ".new" file and the numbered one last used eight days ago go.
        var folder = Directory.CreateDirectory(FileCache.getCacheDirectory()).FullName;
        for (var i = 0; i < 200; i++) File.WriteAllText($"{folder}/{i}", "good");
        File.WriteAllText(folder + "/-1", "");
        File.WriteAllText(folder + "/-2.new", "goo");
        foreach (var old in new[] { "-3", "somebody's.jpg" })
        {
            File.WriteAllText($"{folder}/{old}", "good");
            File.SetLastAccessTime($"{folder}/{old}", DateTime.Now.AddDays(-8));
        }
        FileCache.Init();
        var left = Directory.GetFiles(folder).Select(Path.GetFileName).ToArray();
        Assert.Equal(151, left.Length);
        Assert.Contains("somebody's.jpg", left);
        Assert.DoesNotContain(left, name => name!.StartsWith('-'));
    }

    /// <summary>
    /// The result is null if the callback never ran, which tells a failed fetch from an empty file.
    /// </summary>
    string? Load(string name, bool anew = false)
    {
        string? text = null;
        Run(FileCache.DownloadOrLoadFile(name, (_, bytes) => text = System.Text.Encoding.UTF8.GetString(bytes), anew));
        return text;
    }

    void Run(IEnumerator<object?> routine)
    {
        var running = DelayRoutineManager.Instance.StartRoutine(routine);
        Assert.True(game.Host.WaitUntil(() => running.IsDone));
    }
}
