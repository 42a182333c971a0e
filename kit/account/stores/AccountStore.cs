namespace Corvane.Account;

/// <summary>The accounts that this installation has signed in with, so that the next start needs to ask nothing. They hold secrets.</summary>
public sealed class AccountStorePreferences(PreferencesBase preferences, string appId)
{
    const string DefaultPreferencesKey = "corvane_accounts_v2";

    readonly string preferencesKey = $"{DefaultPreferencesKey}_{appId}";

    public IReadOnlyList<AccountDetails> GetAccounts() => StoredRecords.Read(preferences, preferencesKey, AccountDetails.Parse);

    /// <summary>The one whose token was issued last.</summary>
    public AccountDetails? GetLastUsedAccount() => GetAccounts().MaxBy(account => account.CvisToken.IssuedAt);

    /// <summary>Takes the place of what was known of the same account.</summary>
    public void Save(AccountDetails account)
    {
        var accounts = GetAccounts().ToList();
        var place = accounts.FindIndex(account.IsSameAccount);
        if (place < 0) accounts.Add(account);
        else accounts[place] = account;
        Write(accounts);
    }

    public void Delete(long deviceId) => Write(GetAccounts().Where(account => account.InstallCredentials.Identifier != deviceId));

    public void DeleteAll()
    {
        preferences.DeleteKey(preferencesKey);
        preferences.Save();
    }

    void Write(IEnumerable<AccountDetails> accounts) => StoredRecords.Write(preferences, preferencesKey, accounts.Select(account => account.ToJson()));
}

/// <summary>
/// The token that leads back to the user's account when the account itself is gone from here. There is one at a time;
/// when several are found, the latest is the least likely to have run out.
/// </summary>
public sealed class SsoTokenStorePreferences(PreferencesBase preferences, string appId, bool disableSso)
{
    const string DefaultPreferencesKey = "corvane_sso_tokens_v2";

    readonly string preferencesKey = $"{DefaultPreferencesKey}_{appId}";

    public SsoTokenInfo? Get() =>
        disableSso ? null : StoredRecords.Read(preferences, preferencesKey, SsoTokenInfo.Parse).MaxBy(info => info.SsoToken.IssuedAt);

    public void Save(SsoTokenInfo info)
    {
        if (!disableSso) StoredRecords.Write(preferences, preferencesKey, [info.ToJson()]);
    }

    public void Delete()
    {
        if (disableSso) return;
        preferences.DeleteKey(preferencesKey);
        preferences.Save();
    }
}

/// <summary>A list of records as one text.</summary>
static class StoredRecords
{
    public static List<T> Read<T>(PreferencesBase preferences, string key, Func<JsonObject, T?> parse) where T : class =>
        Json.Deserialize(preferences.GetString(key)) is List<object?> records ? [.. records.OfType<JsonObject>().Select(parse).OfType<T>()] : [];

    public static void Write(PreferencesBase preferences, string key, IEnumerable<JsonObject> records)
    {
        preferences.SetString(key, Json.Serialize(records));
        preferences.Save();
    }
}
