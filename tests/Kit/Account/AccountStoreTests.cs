/*
 * Exercises the stores that keep accounts and sign-on tokens in preferences, with an in-memory
 * preferences object that lives as long as one test. Persistence is checked by reading through a
 * newly made store over the same preferences, so the result has to come from the stored text and
 * not from a store's memory. Storage that fails or holds malformed text must end in fewer entries
 * or none, without an exception reaching the caller.
 */
using Corvane.Account;
using Corvane.Core;
using Corvane.Services;

namespace Kit.Tests.Account;

public sealed class AccountStoreTests
{
    readonly InMemoryPreferences preferences = new();

    /// <summary>
    /// The hour sets both the issue and the expiry time, so a test can order accounts by issue time
    /// independently of the order in which it saves them. The accented letter and the quotes in the
    /// name make the equality check cover escaping too.
    /// </summary>
    static AccountDetails Make(long install, long player, int hour) => new(
        new(install, "secret"), new(
            5000, new(player), true, new Dictionary<Snid, Cvid> { [Snid.CorvaneLogin] = new(8) }),
        new("token", new(2030, 1, 1, hour, 0, 0, DateTimeKind.Utc), new(2030, 1, 2, hour, 0, 0, 400, DateTimeKind.Utc),
            new HashSet<AuthenticationMethod>
            {
                AuthenticationMethod.CorvaneEmailAuthCode,
                AuthenticationMethod.Facebook,
            }),
        new(new(7), "Zoë \"Z\"", new("zoe@example.org", true, false)), null);

    [Fact]
    public void Accounts_outlive_the_program_and_keep_their_places()
    {
        var store = new AccountStorePreferences(preferences, "1234");
        foreach (var (install, hour) in new[] { (1, 10), (2, 12), (3, 12) })
            store.Save(Make(install, install + 100, hour));
        // Install 1 is saved again with another player. The entry is replaced where it stands,
        // which gives 500, 102, 103 and not 102, 103, 500.
        store.Save(Make(1, 500, 11));

        store = new(preferences, "1234");
        Assert.Equal([500L, 102, 103], store.GetAccounts()!.Select(account => account.GameAccount.PlayerId.Value));
        // Although the clock was set back before that.
        Assert.Equal(Make(1, 500, 11), store.GetLastUsedAccount());
        // An identifier that was never saved must leave the list as it is. Once 1 and 2 are gone,
        // 3 is the last used because it is the only one left.
        store.Delete(99);
        store.Delete(1);
        store.Delete(2);
        Assert.Equal(3, store.GetLastUsedAccount()!.InstallCredentials.Identifier);
        Assert.Empty(new AccountStorePreferences(preferences, "other").GetAccounts()!);
    }

    /// <summary>
    /// Only the writing game can be disabled here; the reader passes false. Users 7, 8 and 9 are
    /// saved in that order and 9 is deleted, so the expected hour 10 is that of user 8: saved later
    /// than 7, though issued two hours earlier.
    /// </summary>
    [Theory]
    [InlineData(true, false, 10)]
    [InlineData(false, false, null)]
    [InlineData(true, true, null)]
    public void Tokens_reach_other_games_only_through_the_shared_store(bool isShared, bool isDisabled, int? expected)
    {
        var factory = isShared ? SsoTokenStoreFactory.Desktop : new();
        var one = factory.CreateTokenStore(preferences, "1", isDisabled);
        foreach (var (user, hour) in new[] { (7, 12), (8, 10), (9, 8) })
            one.Save(new(new(new(user), "", null),
                new("t", DateTime.UnixEpoch.AddHours(hour), new HashSet<AuthenticationMethod>())));
        one.Delete(new(9));

        var other = new SingularSsoTokenStore(factory.CreateTokenStore(preferences, "2", false));
        Assert.Equal(expected, other.Get()?.SsoToken.IssuedAt.Hour);
        // Fresh preferences give an empty list, which shows that shared tokens lie in the
        // preferences and not in static state.
        Assert.Empty(factory.CreateTokenStore(new InMemoryPreferences(), "1", false).Get()!);
    }

    [Fact]
    public void Shared_store_that_fails_is_only_logged()
    {
        using var log = new LogCapture();
        var store = new SsoTokenStoreCrossApp(() => throw new IOException());
        store.DeleteAll();
        Assert.Empty(store.Get()!);
        Assert.Contains(log.Take(), line => line.EndsWith("native operation failed during GetNativeTokenStore"));
    }

    [Fact]
    public void Stored_text_is_read_whatever_is_wrong_with_it()
    {
        // The key ends in the id given to the store, here 5. Of the three entries, the bare 7 and
        // the one with credentials alone are dropped. In the third, the unknown network 9999 and
        // the unreadable id "abc" cost only their own login, leaving 40 with 6.
        preferences.SetString("corvane_accounts_v2_5", """
            [7,{"install_credentials":{"id":"9","secret":"s"}},
             {"install_credentials":{"id":"9","secret":"s"},"game_account":{"app_id":5,"player_id":"42","active":true,"new":[1],
              "logins":[{"sn_id":9999,"cvid":"5"},{"sn_id":47,"cvid":"abc"},{"sn_id":40,"cvid":"6"}]},
              "cvis_token":{"token":"t","issued_at":1900000000,"expires_at":"1900000060","auth_context":["FB","GG","GPG","?"]}}]
            """);
        var account = Assert.Single(new AccountStorePreferences(preferences, "5").GetAccounts()!);
        Assert.Equal([new(Snid.CorvaneLogin, new Cvid(6))], account.GameAccount.Logins!);
        // Times are read from strings only: `issued_at` comes as a number and falls back to the
        // default, while the quoted `expires_at` is read as seconds.
        Assert.Equal((default, TimeUtil.TimestampToDateTime(1900000060L)),
            (account.CvisToken.IssuedAt, account.CvisToken.ExpiresAt));
        Assert.Equal([AuthenticationMethod.Facebook, AuthenticationMethod.GooglePlayGames],
            account.CvisToken.AuthenticationContexts);
        // Text cut off in the middle of a key gives no account instead of a parse error.
        preferences.SetString("corvane_accounts_v2_5", "[{\"install");
        Assert.Null(new AccountStorePreferences(preferences, "5").GetLastUsedAccount());
    }
}
