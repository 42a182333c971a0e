namespace Corvane.Account;

/// <summary>
/// The system's place for the tokens of all the maker's games. A token is its JSON; any call may throw.
/// </summary>
public interface INativeSsoTokenStore : IDisposable
{
    IEnumerable<string> Get();
    void Save(string tokenInfo);
    void Delete(long cvid);
    void DeleteAll();
}

/// <summary>
/// On a desktop that place is in the profile's preferences, under no game's id. One for the whole machine would make
/// one player of two profiles, and would outlive a player's wish to be forgotten.
/// </summary>
public sealed class ProfileSsoTokenStore(PreferencesBase preferences) : INativeSsoTokenStore
{
    readonly SsoTokenStorePreferences tokens = new(preferences, "shared");

    public IEnumerable<string> Get() => tokens.Get()?.Select(info => Json.Serialize(info.ToJson())) ?? [];
    public void Save(string tokenInfo) => tokens.Save(SsoTokenInfo.Parse(tokenInfo)!);
    public void Delete(long cvid) => tokens.Delete(new(cvid));
    public void DeleteAll() => tokens.DeleteAll();
    public void Dispose() => tokens.Dispose();
}

/// <summary>
/// Tokens that the maker's games share. A store that fails is logged, and keeps nobody from signing in.
/// </summary>
public sealed class SsoTokenStoreCrossApp : SsoTokenStoreBase
{
    INativeSsoTokenStore? native;
    bool isDisposed;

    public SsoTokenStoreCrossApp(Func<INativeSsoTokenStore> open) => Try("GetNativeTokenStore", () => native = open());

    public override IReadOnlyList<SsoTokenInfo>? Get()
    {
        var tokens = new List<SsoTokenInfo>();
        Try(nameof(Get), () =>
        {
            foreach (var text in native?.Get() ?? [])
                if (SsoTokenInfo.Parse(text) is { } info) tokens.Add(info);
        });
        return isDisposed ? null : tokens;
    }

    public override void Save(SsoTokenInfo info) =>
        Try(nameof(Save), () => native?.Save(Json.Serialize(info.ToJson())));
    public override void Delete(Cvid cvid) => Try(nameof(Delete), () => native?.Delete(cvid.Value));
    public override void DeleteAll() => Try(nameof(DeleteAll), () => native?.DeleteAll());

    public override void Dispose()
    {
        if (!isDisposed) Try(nameof(Dispose), () => native?.Dispose());
        isDisposed = true;
    }

    void Try(string operation, Action action)
    {
        if (!Preconditions.False(isDisposed, "isDisposed")) return;
        try { action(); }
        catch (Exception e) { Log<SsoTokenStoreCrossApp>.Error(e, "native operation failed during {0}", operation); }
    }
}
