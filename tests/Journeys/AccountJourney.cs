using Backend.Tests;
using Pictaro.Records;

namespace Journeys.Tests;

/// <summary>The whole life of an account by clicks. At each step the screen says what is so.</summary>
public sealed class AccountJourney : IAsyncLifetime
{
    readonly RunningServer server = new();
    GameWithoutWindow game = null!;
    Playing player = null!;

    static long PlayerId => LambdaService.PlayerId;

    public async ValueTask InitializeAsync()
    {
        await server.InitializeAsync();
        game = new(server);
        player = new PlayingHere(game.Host);
    }

    public async ValueTask DisposeAsync()
    {
        game.Dispose();
        await server.DisposeAsync();
    }

    [Fact]
    public void Name_and_password_open_the_account_until_it_lets_go_of_them()
    {
        player.Do("wait HomeScreen 60");
        var me = PlayerId;
        AccountSays("Not_Connected");
        Connect("New", "Nora", isFirst: true);
        AccountSays("Logged_In");
        LogOut();
        player.Click("LoginScreen/Connect");
        player.SignIn("Existing", "Nora");
        player.Do("wait HomeScreen 60");
        Assert.Equal(me, PlayerId);

        Disconnect();
        AccountSays("Not_Connected");
        Connect("Existing", "nora");
        AccountSays("Logged_In");
        Disconnect();
        Connect("New", "Somebody Else");
        AccountSays("Logged_In");
        Assert.Equal(me, PlayerId);

        // The first name is anybody's by now, and leads to no games.
        LogOut();
        player.Click("LoginScreen/Guest");
        player.Do("wait HomeScreen 60");
        Connect("New", "NORA", "another word", isFirst: true);
        Disconnect();

        // Whoever does not get to his other account is where he was.
        game.Line.Choose = request => request.Contains("account/recover") ? Fault.Error : null;
        player.Click("Home/TopBar/Settings");
        player.Click("AccountCard/Connect");
        player.SignIn("Existing", "Somebody Else");
        player.Click("AuthenticationErrorPopUp/Window/Box/Buttons/Okay");
        player.Click("SettingScreen/Top/Back");
        game.Line.Choose = _ => null;
        Assert.NotEqual(me, PlayerId);

        LogOut();
        game.Restart();
        player.Click("LoginScreen/Connect");
        player.SignIn("Existing", "Somebody Else");
        player.Do("wait HomeScreen 60");
        Assert.Equal(me, PlayerId);
    }

    void AccountSays(string key)
    {
        player.Click("Home/TopBar/Settings");
        player.Click("AccountCard/Account");
        player.Do("wait 0.5");
        Assert.Equal([Texts.T(key)], player.Texts("AccountScreen/State/Heading"));
        player.Click("AccountScreen/Top/Back");
        player.Click("SettingScreen/Top/Back");
    }

    void Connect(string way, string name, string password = Playing.Password, bool isFirst = false)
    {
        player.Click("Home/TopBar/Settings");
        player.Click("AccountCard/Connect");
        player.SignIn(way, name, password);
        if (isFirst) player.Click("RewardPopup/Window/Box/Buttons/Collect");
        player.Click("SettingScreen/Top/Back");
    }

    void Disconnect()
    {
        player.Click("Home/TopBar/Settings");
        player.Click("AccountCard/Connect");
        player.Click("Buttons/Disconnect");
        player.Do("gone LoadingIndicatorPopup");
        player.Click("SettingScreen/Top/Back");
    }

    void LogOut()
    {
        player.Click("Home/TopBar/Settings");
        player.Click("AccountCard/LogOut");
        player.Click("Buttons/LogOut");
        player.Do("wait LoginScreen 60");
    }
}
