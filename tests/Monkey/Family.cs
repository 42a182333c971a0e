using Pictaro.Account;
using Pictaro.App;
using Pictaro.Screens;
using Vaelo;
using static Monkey.Hands;

namespace Monkey;

/// <summary>
/// Two people who share a computer. They connect, log out and come back, also as "new" when they are not.
/// </summary>
sealed class Family(Hands hands)
{
    const string Password = "a secret of ours";

    /// <summary>The same at all computers of "player0", and nobody else's.</summary>
    static string[] Names
    {
        get
        {
            var owner = Path.GetFileName(Engine.DataFolder)["player".Length];
            return [$"Robin{owner}", $"Kim{owner}"];
        }
    }

    /// <summary>He has logged out. Mostly he comes back as himself, or the other one plays.</summary>
    public static bool IsAway => !AuthenticationUtil.HasAccount && GameStateManager.Instance.Contains<LoginState>();

    Random Random => hands.Random;

    /// <summary>False when the screen has nothing to do with accounts.</summary>
    public bool Act()
    {
        if (TopPopup is { } popup) return Answer(popup.Name);
        var state = GameStateManager.Instance.CurrentState();
        if (state is LoginState && Random.Next(IsAway ? 10 : 2) > 0) return hands.Click(Shown("LoginScreen/Connect"));
        return state is GameStateSetting
            && hands.Click(Shown(Random.Next(2) == 0 ? "AccountCard/Connect" : "AccountCard/LogOut"));
    }

    bool Answer(string popup)
    {
        switch (popup)
        {
            case "SocialLoginPopup":
                if (Random.Next(5) == 0) return hands.Click(Shown("SocialLoginPopup/Window/Box/Buttons/Back"));
                SignIn();
                return true;
            // A guest never comes back.
            case "LogoutPopUp" when Random.Next(AuthenticationUtil.HasIdentity ? 2 : 10) == 0:
                return hands.Click(Shown("LogoutPopUp/Window/Box/Buttons/LogOut"));
            case "FacebookDisconnectPopUp" when Random.Next(3) == 0:
                return hands.Click(Shown("FacebookDisconnectPopUp/Window/Box/Buttons/Disconnect"));
            default:
                return false;
        }
    }

    void SignIn()
    {
        hands.Click(Shown("Ways/" + (Random.Next(2) == 0 ? "New" : "Existing")));
        hands.Fill("SocialLoginPopup/Window/Box/Name", Names[Random.Next(Names.Length)]);
        hands.Fill("SocialLoginPopup/Window/Box/Password", Password);
        hands.Fill("SocialLoginPopup/Window/Box/Again", Password);
        hands.Click(Shown("SocialLoginPopup/Window/Box/Buttons/Connect"));
        hands.Wait(1);
    }
}
