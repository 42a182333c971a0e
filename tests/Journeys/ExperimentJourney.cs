using static Journeys.Tests.WholeGame;

namespace Journeys.Tests;

/// <summary>Settings from afar: what is changed in the back end holds in the game.</summary>
public sealed class ExperimentJourney : IAsyncLifetime
{
    readonly string content = Directory.CreateTempSubdirectory("pictaro-content-").FullName;
    readonly WholeGame game;

    public ExperimentJourney()
    {
        game = new() { ContentFolder = content };
        SetUp("""{"px_new_level_curve":{"on":true,"variables":{"max_level":9}}}""");
    }

    public ValueTask InitializeAsync() => game.InitializeAsync();

    public async ValueTask DisposeAsync()
    {
        await game.DisposeAsync();
        Directory.Delete(content, recursive: true);
    }

    [Fact]
    public void Features_hear_of_their_settings_with_every_load()
    {
        var heard = new List<string>();
        game.AwaitSignIn();
        var client = new ServiceClient(new VaeloWebClient(new()), Pictaro.App.Game.Cvk!.ServiceClient.Settings);
        var experiments = new OvraManager(new(client, DeviceInfo.Instance));
        Assert.Null(experiments.GetExperimentResult(OVRAExperimentName.NEW_PX_LEVEL_CURVE, level => heard.Add("levels " + level.Variables["max_level"])));
        Assert.Null(experiments.GetExperimentResult(OVRAExperimentName.NEW_PX_LEVEL_CURVE, _ => heard.Add("second")));
        Assert.Null(experiments.GetExperimentResult(OVRAExperimentName.NEW_PX_STORE, _ => heard.Add("store")));
        experiments.AddOnOVRALoadCompletedCallback(_ => throw new InvalidOperationException("careless feature"));
        experiments.AddOnOVRALoadCompletedCallback(loaded => heard.Add("done " + loaded));

        // Nobody is signed in yet.
        Assert.False(game.Wait(experiments.LoadExperimentVariantsAsync()).IsSuccessful);
        Assert.Equal(["done False", "done False", "done False", "done False"], heard);
        Assert.False(game.Wait(experiments.LoadExperimentVariantsAsync()).IsSuccessful);
        Assert.Equal(5, heard.Count);
        heard.Clear();

        client.SetSession(Pictaro.App.Game.Cvk.ServiceClient.Session);
        Assert.True(game.Wait(experiments.LoadExperimentVariantsAsync()).IsSuccessful);
        SetUp("""{"px_new_level_curve":{"on":true,"variables":{"max_level":12}},"new_px_store":{"on":true,"variables":{}}}""");
        Assert.True(game.Wait(experiments.LoadExperimentVariantsAsync(names: ["new_px_store"])).IsSuccessful);
        Assert.True(game.Wait(experiments.LoadExperimentVariantsAsync()).IsSuccessful);
        Assert.Equal(["levels 9", "done True", "levels 9", "store", "done True", "levels 12", "store", "done True"], heard);
        Assert.Contains(game.TakeErrors(), error => error.Contains("careless feature"));
    }

    [Fact]
    public void A_version_that_is_too_old_never_gets_home()
    {
        RequireVersion(GameConstants.CurrentAppVersion + 1);
        for (var run = 0; run < 2; run++)
        {
            game.AwaitSignIn();
            game.Wait(OvraManager.Instance!.LoadExperimentVariantsAsync());
            GameStateManager.Home();
            game.Host.Advance(0.5);
            Assert.True(Shows("ForceUpdatePopup") && !Shows("HomeScreen"));
            game.Host.Press(Key.Escape);
            Assert.True(Shows("ForceUpdatePopup"));
            Bootstrap.Reload();
            game.Host.Step();
        }

        RequireVersion(GameConstants.CurrentAppVersion);
        game.AwaitSignIn();
        game.Wait(OvraManager.Instance!.LoadExperimentVariantsAsync());
        GameStateManager.Home();
        Assert.True(Shows("HomeScreen") && !Shows("ForceUpdatePopup"));
    }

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
        SetUp($$"""{"new_px_force_update": {"on": true, "variables": {"ForceUpdateVersion": {{version}} } } }""");

    void SetUp(string experiments) => File.WriteAllText(Path.Combine(content, "experiments.json"), experiments);
}
