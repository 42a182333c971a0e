/*
 * Checks the order in which components live through their steps, how templates are built, how
 * objects are found by path, and what a change of scene or a failing component does to the rest.
 * Small component classes write to one static log, the host drives the frames, and the tests
 * compare the log with the expected order. The constructor empties the log, because it outlives
 * the instance that xUnit makes for each test.
 */
namespace Vaelo.Tests;

public sealed class SceneTests : IDisposable
{
    /// <summary>
    /// Static, because Add creates the components and passes them no reference to the test.
    /// </summary>
    static readonly List<string> log = [];
    readonly HeadlessHost host = new();

    public SceneTests() => log.Clear();

    public void Dispose() => host.Dispose();

    class Noted : Component
    {
        protected override void Created() => log.Add($"{Object.Name} created");
        protected override void OnEnabled() => log.Add($"{Object.Name} enabled");
        protected override void Started() => log.Add($"{Object.Name} started");
        protected override void Update() => log.Add($"{Object.Name} update");
        protected override void LateUpdate() => log.Add($"{Object.Name} late");
        protected override void OnDisabled() => log.Add($"{Object.Name} disabled");
        protected override void Destroyed() => log.Add($"{Object.Name} destroyed");
    }

    sealed class LooksAround : Component
    {
        protected override void Created() => log.Add($"sees {Scene.Current.FindComponent<Noted>()?.Object}");
    }

    sealed class Broken : Component
    {
        protected override void Update() => throw new InvalidOperationException("broken");
    }

    [Fact]
    public void A_component_lives_through_its_steps_in_order()
    {
        var parent = new SceneObject("parent");
        var child = new SceneObject("child", parent);
        var component = child.Add<Noted>();
        host.Step();
        // Hiding the parent reaches the child: it logs its OnDisabled, and the step that follows
        // adds no update.
        parent.Active = false;
        host.Step();
        parent.Active = true;
        // The child and its component go with the parent right here, before another step; the
        // checks below rely on that.
        parent.Destroy();
        Assert.Null(component.Alive());
        Assert.False(child.IsAlive);
        Assert.Empty(Scene.Current.Roots);
        host.Step();
        Assert.Equal(
            ["child created", "child enabled", "child started", "child update", "child late", "child disabled", "child enabled", "child disabled", "child destroyed"],
            log);
    }

    [Fact]
    public void A_template_exists_as_a_whole_before_its_first_creation_step()
    {
        Templates.Register("card", parent =>
        {
            var card = new SceneObject("card", parent);
            var inner = new SceneObject("inner", card);
            inner.Add<Noted>();
            card.Add<LooksAround>();
            return card;
        });
        // The log shows that creation steps wait for the whole template and then run from the
        // outer object inwards. Noted is added first, yet LooksAround on the card is created first
        // and already finds it. Run at each Add, "inner created" would lead the log.
        var made = Templates.Create("card", new SceneObject("list"));
        Assert.Equal("card", made?.Name);
        Assert.Equal(["sees list/card/inner", "inner created", "inner enabled"], log);
        Assert.Null(Templates.Create("missing", null));
    }

    [Fact]
    public void Objects_are_found_by_path_and_shown_ones_first()
    {
        // The hidden Footer is made first, so a search that took the first match would return it
        // instead of the shown one. A longer path such as "Old/Footer" still reaches it.
        var hidden = new SceneObject("Footer", new SceneObject("Old") { Active = false });
        _ = new SceneObject("Pencil", hidden);
        var shown = new SceneObject("Footer", new SceneObject("Screen"));
        var pencil = new SceneObject("Pencil", new SceneObject("Tools", shown));
        Assert.Same(shown, Scene.Current.Find("Footer"));
        Assert.Same(pencil, Scene.Current.Find("Tools/Pencil"));
        Assert.Same(hidden, Scene.Current.Find("Old/Footer"));
        Assert.Same(pencil, shown.Find("Pencil"));
        // The Footer that has a Pencil directly below it is the hidden one, outside this branch.
        // Below shown, Tools lies in between.
        Assert.Null(shown.Find("Footer/Pencil"));
    }

    [Fact]
    public void A_scene_change_takes_the_old_objects_first_and_spares_the_kept_ones()
    {
        new SceneObject("kept").KeepAcrossScenes();
        new SceneObject("old").Add<Noted>();
        var screen = new SceneObject("screen");
        screen.Add<Noted>();
        // Ending comes before the old objects are taken away, so screen leaves ahead of old
        // although it was made after it.
        Scene.Current.Ending += screen.Destroy;
        Scene.Register("game", () => new SceneObject("new").Add<Noted>());
        host.Step();
        log.Clear();
        var focus = 0;
        Engine.FocusChanged += Count;
        // Three rounds show that nothing piles up: the roots are still one "kept" and one "new".
        // The log is compared for its first seven entries, which belong to the first change.
        for (var i = 0; i < 3; i++)
        {
            Scene.Load("game");
            host.Step();
            host.Step();
        }
        Engine.FocusChanged -= Count;
        Assert.Equal(
            ["screen disabled", "screen destroyed", "old disabled", "old destroyed", "new created", "new enabled", "new started"],
            log.Take(7));
        Assert.Equal(["kept", "new"], Scene.Current.Roots.Select(o => o.Name));
        Assert.Equal(3, focus);

        // Gaining focus counts 1 and losing it 100, so a sum of 3 means three gains and no loss.
        void Count(bool focused) => focus += focused ? 1 : 100;
    }

    [Fact]
    public void A_component_that_fails_in_every_frame_is_logged_once_and_stops_nobody()
    {
        var messages = new List<string>();
        Engine.MessageLogged += Note;
        new SceneObject("broken").Add<Broken>();
        new SceneObject("fine").Add<Noted>();
        // A tenth of a second is 6 frames. Broken throws in each of them but leaves one message,
        // while the other object gets all 6 updates.
        host.Advance(0.1);
        Engine.MessageLogged -= Note;
        Assert.Single(messages);
        Assert.Equal(6, log.Count(l => l == "fine update"));

        void Note(string text, string trace, LogKind kind) => messages.Add(text);
    }
}
