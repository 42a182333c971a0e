/*
 * Runs the game against a back end whose experiments.json is rewritten by the tests, and checks
 * what the game makes of each setting. A test calls SetUp with JSON, lets the game load its
 * variants, and then looks at the screen or at what callbacks have heard. The file belongs to the
 * fixture and outlives a single test, so a test that depends on a setting has to write it before
 * the load that is to see it. The last two tests need no server: they check how lists, locales and
 * variant names are parsed.
 */
using Backend.Tests;
using static Journeys.Tests.GameWithoutWindow;

namespace Journeys.Tests;

/// <summary>A back end that has the experiments of a test and nothing else.</summary>
public sealed class ExperimentServer : RunningServer
{
    /// <summary>
    /// Set by a field initializer, which in C# runs before the base constructor, so ContentFolder
    /// has its value however early the base class asks for it.
    /// </summary>
    readonly string content = Directory.CreateTempSubdirectory("pictaro-content-").FullName;

    protected override string ContentFolder => content;

    /// <summary>
    /// Replaces the whole file: an experiment that is left out of the next call is gone, not kept
    /// from the last one.
    /// </summary>
    public void SetUp(string experiments) =>
        File.WriteAllText(Path.Combine(content, "experiments.json"), Only(experiments));

    /// <summary>
    /// The base goes first, because its server reads from the folder that is deleted afterwards.
    /// </summary>
    public override async ValueTask DisposeAsync()
    {
        await base.DisposeAsync();
        Directory.Delete(content, recursive: true);
    }
}

/// <summary>Settings from afar: what is changed in the back end holds in the game.</summary>
public sealed class ExperimentJourney(ExperimentServer server) : IClassFixture<ExperimentServer>, IDisposable
{
    /// <summary>
    /// xUnit makes a new instance of the class for each test, so the game is fresh each time while
    /// the server is shared.
    /// </summary>
    readonly GameWithoutWindow game = new(server);

    public void Dispose() => game.Dispose();

    /// <summary>
    /// Every callback writes into one list, so the order of calls is checked along with their
    /// number. "second" is missing from it to the end: the callback registered first for a name
    /// stays the one that is called.
    /// </summary>
    [Fact]
    public void Features_hear_of_their_settings_with_every_load()
    {
        server.SetUp("""{"px_new_level_curve":{"on":true,"variables":{"max_level":9}}}""");
        var heard = new List<string>();
        game.Play(() => Pictaro.App.Game.Instance.AcquiredSession);
        // A client of its own with the game's settings but without its session, so that the first
        // loads fail until SetSession hands the session over.
        var client = new ServiceClient(new VaeloWebClient(new()), Pictaro.App.Game.Cvk.ServiceClient.Settings);
        var experiments = new OvraManager(new(client, DeviceInfo.Instance));
        Assert.Null(experiments.GetExperimentResult(OVRAExperimentName.NEW_PX_LEVEL_CURVE,
            level => heard.Add("levels " + level.Variables["max_level"])));
        Assert.Null(experiments.GetExperimentResult(OVRAExperimentName.NEW_PX_LEVEL_CURVE, _ => heard.Add("second")));
        Assert.Null(experiments.GetExperimentResult(OVRAExperimentName.NEW_PX_STORE, _ => heard.Add("store")));
        // Registered before the one that writes "done", which shows that an exception in one
        // callback does not keep the next from being called.
        experiments.AddOnOVRALoadCompletedCallback(_ => throw new InvalidOperationException("careless feature"));
        experiments.AddOnOVRALoadCompletedCallback(loaded => heard.Add("done " + loaded));

        // Nobody is signed in yet.
        Assert.False(game.Play(() => experiments.LoadExperimentVariantsAsync()).IsSuccessful);
        // Four entries after the first failed load and five after the second, so the repetition
        // adds just one.
        Assert.Equal(["done False", "done False", "done False", "done False"], heard);
        Assert.False(game.Play(() => experiments.LoadExperimentVariantsAsync()).IsSuccessful);
        Assert.Equal(5, heard.Count);
        heard.Clear();

        client.SetSession(Pictaro.App.Game.Cvk.ServiceClient.Session);
        Assert.True(game.Play(() => experiments.LoadExperimentVariantsAsync()).IsSuccessful);
        server.SetUp("""{"px_new_level_curve":{"on":true,"variables":{"max_level":12}},"new_px_store":{"on":true,"variables":{}}}""");
        // Asks for the store alone. The level callback is called again all the same, with the 9 it
        // had, although the server already says 12; the full load after it brings the 12.
        Assert.True(game.Play(() => experiments.LoadExperimentVariantsAsync(names: ["new_px_store"])).IsSuccessful);
        Assert.True(game.Play(() => experiments.LoadExperimentVariantsAsync()).IsSuccessful);
        Assert.Equal(["levels 9", "done True", "levels 9", "store", "done True", "levels 12", "store", "done True"],
            heard);
        Assert.Contains(game.TakeErrors(), error => error.Contains("careless feature"));
    }

    [Fact]
    public void A_version_that_is_too_old_never_gets_home()
    {
        RequireVersion(GameConstants.CurrentAppVersion + 1);
        // The second run comes after a reload and shows that the popup is back then, and that
        // neither Home nor Escape leads past it.
        for (var run = 0; run < 2; run++)
        {
            game.Play(() => Pictaro.App.Game.Instance.AcquiredSession);
            game.Play(() => OvraManager.Instance.LoadExperimentVariantsAsync());
            GameStateManager.Home();
            game.Host.Advance(0.5);
            Assert.True(Shows("ForceUpdatePopup") && !Shows("HomeScreen"));
            game.Host.Press(Key.Escape);
            Assert.True(Shows("ForceUpdatePopup"));
            Bootstrap.Reload();
            game.Host.Step();
        }

        // The required version itself is good enough: the popup is for versions below it.
        RequireVersion(GameConstants.CurrentAppVersion);
        game.Play(() => Pictaro.App.Game.Instance.AcquiredSession);
        game.Play(() => OvraManager.Instance.LoadExperimentVariantsAsync());
        GameStateManager.Home();
        Assert.True(Shows("HomeScreen") && !Shows("ForceUpdatePopup"));
    }

    [Fact]
    public void A_message_from_afar_is_seen_once()
    {
        const string foreign = "[Your password?]";
        var screen = new PlayingHere(game.Host);
        // Version 1 has no title in the player's language here and is not shown. That does not
        // count as seen, since the same version appears once it has an English title.
        Announce(1, locale: "fr_FR");
        game.Host.Advance(1);
        // Nobody gets past the terms because their setting is missing.
        game.Click("GDPRWelcome/Window/Box/Buttons/Accept");
        game.ReachHome();
        Assert.False(PopupManager.Instance.IsPopUpActive("DynamicPopup"));
        Announce(1);
        game.Restart();
        game.ReachHome();
        Assert.Equal("News 1", Scene.Current.Find("DynamicPopup")!.Get<PopupBox>()!.Title!.PlainText);
        Assert.False(Shows("DynamicPopup/Window/Box/Elsewhere"));
        Assert.Contains(foreign, screen.Texts("ConnectCard"));
        game.Host.Press(Key.Escape);
        game.Host.Advance(6);
        GameStateManager.Home(checkForPopups: true);
        Assert.False(PopupManager.Instance.IsPopUpActive("DynamicPopup"));
        AppSettings.IsVisit = true;
        // Version 1 was seen before the restart and stays away; version 2 is new and comes up.
        foreach (var version in new[] { 1, 2 })
        {
            Announce(version);
            game.Restart();
            game.ReachHome();
            Assert.Equal(version == 2, PopupManager.Instance.IsPopUpActive("DynamicPopup"));
        }
        // A static setting, put back so that it does not reach into other tests. The popup that is
        // already open keeps its Elsewhere button.
        AppSettings.IsVisit = false;
        Assert.True(Shows("DynamicPopup/Window/Box/Elsewhere"));
        Assert.DoesNotContain(foreign, screen.Texts("ConnectCard"));

        void Announce(int version, string locale = "en_US") => server.SetUp($$"""
            {"new_px_dynamic_popup": {"on": true, "variables": {"PopupData": {"id": "n", "version": {{version}}, "title": {"{{locale}}": "News {{version}}", "xx_xx": "?"}, "ctatext": null} } },
            "new_px_login_card_turns": {"on": true, "variables": {"loginSurfacing": "true", "headerId": "Your password?"} } }
            """);
    }

    [Fact]
    public void An_event_that_will_not_come_any_more_is_not_announced()
    {
        const string over = """
            "on": true, "variant": "variant1", "repeatEvery": 0,
            "variables": {"startTime": 1, "duration": 1, "unlockLevel": 2}
            """;
        server.SetUp($$"""{"new_px_quest_event_on_off": { {{over}} }, "new_px_vqm_event_onoff": { {{over}} } }""");
        var player = new PlayingHere(game.Host);
        player.AcceptTerms();
        player.Click("TabBar/Events");
        player.Do("wait 1");
        Assert.True(player.Shows("ComingSoon"));
    }

    [Fact]
    public void What_comes_from_afar_is_read_as_far_as_it_makes_sense()
    {
        // Spaces are trimmed, and empty and repeated names dropped; a list of 50,000 entries
        // yields nothing at all instead of its beginning.
        var variables = new ExperimentVariables(new Dictionary<string, string>
        {
            ["parts"] = "Games, Friends ,,Games",
            ["endless"] = string.Join(',', Enumerable.Range(0, 50_000)),
        });
        Assert.Equal(["Games", "Friends"], variables.Names("parts", []));
        Assert.Empty(variables.Names("endless", []));
        var texts = new Dictionary<string, object?> { ["en_US"] = "New", ["DE_de"] = "Neu" };
        Assert.Equal("Neu", LocalizedTexts.Parse(texts).Get("de_DE"));
    }

    /// <summary>
    /// A number counts with or without "variant" before it and in either case. "holdout" is valid
    /// with 0, so 0 alone does not tell it from text that is refused.
    /// </summary>
    [Theory]
    [InlineData("variant3", true, 3)]
    [InlineData("VARIANT3", true, 3)]
    [InlineData("variantA", false, 0)]
    [InlineData("holdout", true, 0)]
    [InlineData("7", true, 7)]
    [InlineData("", false, 0)]
    public void Variants(string text, bool isVariant, int number)
    {
        Assert.Equal(isVariant, OvraManager.TryParseIntFromVariantString(text, out var parsed));
        Assert.Equal(number, parsed);
    }

    void RequireVersion(int version) =>
        server.SetUp(
            $$"""{"new_px_force_update": {"on": true, "variables": {"ForceUpdateVersion": {{version}} } } }""");
}
