namespace Corvane.Account;

/// <summary>
/// The accounts that this installation has signed in with, so that the next start asks nothing. They hold secrets.
/// </summary>
public sealed class AccountStorePreferences(
    PreferencesBase preferences, string appId, string preferencesKey = AccountStorePreferences.DefaultPreferencesKey)
    : IDisposable
{
    public const string DefaultPreferencesKey = "corvane_accounts_v2";

    readonly StoredRecords<AccountDetails> accounts =
        new(preferences, appId, preferencesKey, account => account.InstallCredentials.Identifier);
    readonly string lastKey = $"{preferencesKey}_{appId}_last";

    public IReadOnlyList<AccountDetails>? GetAccounts() => accounts.Read();

    /// <summary>
    /// The one that was saved last, whatever the clock said. Earlier versions did not note that: then it is the one
    /// whose token was issued last.
    /// </summary>
    public AccountDetails? GetLastUsedAccount()
    {
        var known = GetAccounts();
        var last = preferences.GetLong(lastKey);
        return known?.FirstOrDefault(account => account.InstallCredentials.Identifier == last)
            ?? known?.MaxBy(account => account.CvisToken.IssuedAt);
    }

    public void Save(AccountDetails account)
    {
        if (account != null) preferences.SetLong(lastKey, account.InstallCredentials.Identifier);
        accounts.Save(account!);
    }
    public void Delete(long deviceId) => accounts.Delete(deviceId);
    public void DeleteAll() => accounts.DeleteAll();
    public void Dispose() => accounts.Dispose();
}
