/*
 * Checks the start of the game: the order in which initializers run, a scene that can't be built,
 * and the graph that sorts parts by what they need. An initializer is known by the class that
 * declares it, so needing typeof(Words) means waiting for every initializer registered from Words.
 * The nested classes supply such coroutines, which note their begin and end in a static list that
 * Dispose empties after each test.
 */
namespace Game.Tests.App;

public sealed class StartupTests : IDisposable
{
    static readonly List<string> log = [];
    readonly HeadlessHost host = new();

    public void Dispose()
    {
        host.Dispose();
        log.Clear();
    }

    static class Words
    {
        public static IEnumerator<object?> Read() => Steps("words", 2);
        public static IEnumerator<object?> Sort() => Steps("sorted", 4);
    }

    static class Levels
    {
        public static IEnumerator<object?> Read() => Steps("levels", 1);
    }

    /// <summary>
    /// Being an iterator, it runs nothing until it is first advanced, so "begin" is noted when the
    /// part is started and not when the method is called.
    /// </summary>
    static IEnumerator<object?> Steps(string name, int frames)
    {
        log.Add("begin " + name);
        for (var i = 0; i < frames; i++) yield return null;
        log.Add("end " + name);
    }

    [Fact]
    public void Each_part_starts_when_all_that_it_needs_is_there()
    {
        StartupManager.AddInitializer(Levels.Read, typeof(Words));
        StartupManager.AddInitializer(Words.Read);
        StartupManager.AddInitializer(Words.Sort);
        // A callback that is registered from within another at completion must still be called.
        StartupManager.CallWhenComplete(() => StartupManager.CallWhenComplete(() => log.Add("complete")));
        host.Step();
        // Once the start is under way, no more parts can be added.
        Assert.Throws<InvalidOperationException>(() => StartupManager.AddInitializer(Levels.Read));
        Assert.True(host.WaitUntil(() => StartupManager.Finished, 1));
        // Levels was added first but waits for both parts of Words, even the sorting, which takes
        // 4 frames against 2.
        Assert.Equal(["begin words", "begin sorted", "end words", "end sorted", "begin levels"], log.Take(5));
        Assert.Contains("complete", log);
        Assert.Equal(100, StartupManager.PercentProgress);
        StartupManager.CallWhenComplete(() => log.Add("late"));
        // After completion the callback runs at once, with no further step.
        Assert.Equal("late", log[^1]);
    }

    [Fact]
    public void A_game_that_cannot_be_built_says_so_and_can_be_tried_again()
    {
        GameScene.Register();
        // It lacks the canvas, and all that shows screens.
        Scene.Register("Bare", () => new SceneObject("Bootstrap").Add<Bootstrap>());
        Scene.Load("Bare");
        Assert.True(host.WaitUntil(() => Scene.Current.Find("TryAgain") != null, 1));
        Scene.Load(Bootstrap.StageName);
        Assert.True(host.WaitUntil(() => Pictaro.App.Game.IsRunning, 1));
    }

    [Fact]
    public void What_can_never_start_is_reported()
    {
        var errors = new List<string>();
        // Kept in a variable so that the very same delegate can be taken off the static event
        // again.
        Action<string, string, LogKind> note = (text, _, kind) => { if (kind == LogKind.Error) errors.Add(text); };
        Engine.MessageLogged += note;
        var cyclic = new InitializerGraph();
        cyclic.AddInitializer(Words.Read, typeof(Levels));
        cyclic.AddInitializer(Levels.Read, typeof(Words));
        Assert.Null(cyclic.TopologicalSort());
        var lonely = new InitializerGraph();
        lonely.AddInitializer(Words.Read, typeof(Levels));
        // Nobody registered Levels here, so the order can't be made: the result is null and the
        // error names the type.
        Assert.Null(lonely.TopologicalSort());
        Engine.MessageLogged -= note;
        Assert.Contains(errors, error => error.Contains("Cycle in: "));
        Assert.Contains(errors, error => error.EndsWith("Type: " + typeof(Levels).FullName));

        var bundles = new InitializerGraph();
        bundles.AddBundleName("home", "player", "words");
        bundles.AddBundleName("player", "words");
        // What is needed comes first: "words" needs nothing, "player" needs it, and "home" needs
        // both.
        Assert.Equal(["words", "player", "home"], bundles.TopologicalSort()!);
    }
}
