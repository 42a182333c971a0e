namespace Pictaro.Account;

/// <summary>The social network of the back end. Its token lies beside the account's, and is kept as well.</summary>
public sealed class SocialNetwork(PreferencesBase preferences) : ISocialSdk
{
    const string TokenKey = "social_token", UserKey = "social_user", ExpiryKey = "social_expiry";

    public bool IsInitialized { get; private set; }
    public bool IsLoggedIn => CurrentAccessToken != null;

    /// <summary>Also when it has run out, as those of older servers do after a year: the server takes it.</summary>
    public FacebookAccessToken? CurrentAccessToken =>
        preferences.GetLong(ExpiryKey) is var expiry and > 0
            ? new(preferences.GetString(TokenKey), DateTime.UnixEpoch.AddSeconds(expiry),
                GameConstants.FacebookPermissions, preferences.GetString(UserKey))
            : null;

    public void Init(string appId, Action initialized)
    {
        IsInitialized = true;
        initialized();
    }

    /// <summary>
    /// The chooser stays until it has a token or the player goes back, so there is no failure to report.
    /// </summary>
    public void LogInWithReadPermissions(IEnumerable<string> permissions, Action<FacebookLoginResult> answered) =>
        PopupManager.Instance.Show("social_login", null, (_, outData) =>
        {
            if (outData is [JsonObject issued])
            {
                preferences.SetString(TokenKey, Utils.GetStringOrDefault(issued, "token"));
                preferences.SetString(UserKey, Utils.GetStringOrDefault(issued, "userId"));
                preferences.SetLong(ExpiryKey, Utils.GetLongOrDefault(issued, "expires"));
                preferences.Save();
            }
            answered(new(CurrentAccessToken, Cancelled: !IsLoggedIn));
        });

    public void LogOut()
    {
        foreach (var key in new[] { TokenKey, UserKey, ExpiryKey }) preferences.DeleteKey(key);
        preferences.Save();
    }
}
