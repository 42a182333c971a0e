using System.Security.Cryptography;
using System.Text;

namespace Pictaro.Account;

// Accounts that this computer has held and holds no more. The server has to hear of it: a guest leaves for good with
// his, and others can then have his name.
public sealed partial class AuthenticationUtil
{
    /// <summary>No log-out takes it along.</summary>
    static readonly string givenUp = Preferences.KeyOf(0, "given_up_accounts"),
        lastGivenUp = Preferences.KeyOf(0, "last_given_up_account"),
        lastPlayer = Preferences.KeyOf(0, "last_player");

    static AccountStorePreferences GivenUp =>
        new(Game.Cvk.Preferences, Game.Cvk.ServiceClient.Settings.CorvaneAppId, givenUp);

    /// <summary>Somebody has chosen another password elsewhere, and the next start tells of it.</summary>
    static bool hasNewPassword;

    /// <summary>
    /// Whoever sits here may be the one whom it was to keep out. If it is the player herself, she goes on with what she
    /// has begun here as soon as she has signed in.
    /// </summary>
    public static void AskForNewPassword()
    {
        hasNewPassword = true;
        BeginAtLogin();
    }

    /// <summary>Nothing else is left of the player before than what is kept here under his own name.</summary>
    static void BeginAtLogin()
    {
        Kit.AccountStore.DeleteAll();
        LocalNotificationManager.Instance.UnscheduleAllLocalNotifications();
        var preferences = Game.Cvk.Preferences;
        preferences.DeleteAll();
        VFXManager.Instance.KeepSwitches();
        preferences.SetBool(LoggedOut, true);
        preferences.Save();
        FileCache.ClearAll();
        Bootstrap.Reload();
    }

    /// <summary>
    /// The last installation that has left, and what a server keeps of its secret: the server can prove by it that it
    /// knows who has played here, and it signs nobody in.
    /// </summary>
    public static (string Id, string Key)? FindLastGivenUp(PreferencesBase preferences) =>
        preferences.GetString(lastGivenUp).Split(' ') is [var id, var key] ? (id, key) : null;

    /// <summary>Whoever plays on as a guest after logging out is perhaps himself the player from before.</summary>
    public static long? PerhapsHimself =>
        IsAnonymousAccount && Game.Cvk.Preferences.GetLong(lastPlayer) is > 0 and var player ? player : null;

    /// <summary>Nobody is signed in, and a new guest would not find his games.</summary>
    public static void ShowLogin()
    {
        LoginState.Show("");
        if (hasNewPassword) GenericInfoPopup.Open(T("New_Password"));
        hasNewPassword = false;
    }

    /// <summary>The next start tells the server.</summary>
    static void GiveUp(AccountDetails account)
    {
        var player = account.GameAccount.PlayerId.Value;
        if (account.IsAnonymous) Belongings.Forget(player);
        // Of a guest nothing stays, and he was perhaps the same, too.
        else Game.Cvk.Preferences.SetLong(lastPlayer, player);
        var (id, secret) = account.InstallCredentials;
        var key = Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(secret)));
        Game.Cvk.Preferences.SetString(lastGivenUp, $"{id} {key}");
        GivenUp.Save(account);
    }

    /// <summary>At every start, whoever plays now.</summary>
    public static void TellOfGivenUpAccounts()
    {
        GiveUpOthers();
        foreach (var account in GivenUp.GetAccounts()!)
            Tell(account.InstallCredentials).LogIfAnyErrors(Log<AuthenticationUtil>.Instance, "give_up_account");
    }

    /// <summary>Whoever goes over to another account leaves the one before behind in the store.</summary>
    static void GiveUpOthers()
    {
        var store = Kit.AccountStore;
        var last = store.GetLastUsedAccount();
        foreach (var other in store.GetAccounts()!.Where(account => !account.IsSameAccount(last)))
        {
            if (other.GameAccount.PlayerId != last!.GameAccount.PlayerId) GiveUp(other);
            store.Delete(other.InstallCredentials.Identifier);
        }
    }

    /// <summary>What the server cannot do now, it is asked for at the next start.</summary>
    static async Task Tell(InstallCredentials installation)
    {
        // Nobody is signed in yet.
        var next = Kit.AccountStore.GetLastUsedAccount()?.GameAccount.PlayerId.Value;
        var answer = await Game.Cvk.Identity.Service.Abandon(installation, next);
        if (answer.IsSuccessful || answer.ErrorValue!.Category
            is IdentityServiceErrorCategory.NotFound or IdentityServiceErrorCategory.InvalidInstallCredentials)
            GivenUp.Delete(installation.Identifier);
        else if (answer.ErrorValue.Category == IdentityServiceErrorCategory.NoConnection)
            NetworkManager.Instance.TryLater(TellOfGivenUpAccounts);
    }
}
