using System.Text.RegularExpressions;
using Backend.Tests;
using Corvane.Account;

namespace Journeys.Tests;

/// <summary>From the first picture to the home screen, for every kind of player, and with everything going wrong that can.</summary>
public sealed partial class SignInJourney : IAsyncLifetime
{
    readonly RunningServer server = new();
    GameWithoutWindow game = null!;

    static long Player => Pictaro.App.Game.Cvk!.ServiceClient.Session!.PlayerId.Value;

    public async ValueTask InitializeAsync()
    {
        await server.InitializeAsync();
        game = new(server);
    }

    public async ValueTask DisposeAsync()
    {
        game.Dispose();
        await server.DisposeAsync();
    }

    void Reach(string path, double seconds = 20) => Assert.True(game.Host.WaitUntil(() => Shows(path), seconds), path);

    static bool Shows(string path) => Scene.Current.Find(path) is { ActiveInTree: true };

    /// <summary>Not before what was there has faded away.</summary>
    void Click(string path)
    {
        game.Host.Advance(0.5);
        game.Host.Click(Scene.Current.Find(path)!);
    }

    void Type(string path, string text)
    {
        Click(path);
        game.Host.Type(text);
    }

    async Task<string> MailedCode()
    {
        var mails = (await server.Send("GET", "mailbox.json")).Json.AsArray();
        return SixDigits().Match(mails[0]!["text"]!.GetValue<string>()).Value;
    }

    [GeneratedRegex(@"\d{6}")]
    private static partial Regex SixDigits();

    [Fact]
    public async Task Guest_comes_home_again_and_takes_the_account_along()
    {
        Reach("HomeScreen");
        var guest = Player;

        game.Restart();
        Reach("LoginScreen/Guest");
        Click("LoginScreen/Guest");
        Reach("HomeScreen");
        Assert.Equal(guest, Player);

        // An address makes the account one that can be found again.
        GameStateManager.GoToCorvaneEmailSignUpScreen();
        Type("EmailSignUpScreen/Address", "ann@example.org");
        Click("EmailSignUpScreen/GetCode");
        Reach("Buttons/Yes");
        Click("Buttons/Yes");
        Reach("AuthCodeScreen");
        Type("AuthCodeScreen/Code", await MailedCode());
        Click("AuthCodeScreen/Verify");
        Reach("HomeScreen");
        Assert.True(Pictaro.App.Game.Cvk!.Authentication.Flow.Account!.UserAccount!.Email!.Verified);

        // Another computer knows nothing of it until the address is typed there.
        Engine.Prefs.DeleteAll();
        game.Restart();
        Reach("HomeScreen");
        Assert.NotEqual(guest, Player);
        GameStateManager.GoToCorvaneEmailSignUpScreen();
        Type("EmailSignUpScreen/Address", "ann@example.org");
        Click("EmailSignUpScreen/GetCode");
        Reach("AuthCodeScreen");
        await server.Send("POST", "clock/advance/60");
        Type("AuthCodeScreen/Code", await MailedCode());
        Click("AuthCodeScreen/Verify");
        Reach("LoadingScreen");
        Reach("HomeScreen");
        Assert.Equal(guest, Player);
    }
}
