namespace Corvane.Account;

/// <summary>The tokens that lead back to users' accounts when the accounts themselves are gone from here.</summary>
public abstract class SsoTokenStoreBase : IDisposable
{
    public abstract IReadOnlyList<SsoTokenInfo>? Get();
    public abstract void Save(SsoTokenInfo info);
    public abstract void Delete(Cvid cvid);
    public abstract void DeleteAll();
    public abstract void Dispose();
}

/// <summary>Known to this game alone.</summary>
public sealed class SsoTokenStorePreferences(
    PreferencesBase preferences, string appId, string preferencesKey = SsoTokenStorePreferences.DefaultPreferencesKey)
    : SsoTokenStoreBase
{
    public const string DefaultPreferencesKey = "corvane_sso_tokens_v2";

    readonly StoredRecords<SsoTokenInfo> tokens = new(
        preferences, appId, preferencesKey, info => info.UserAccount.Id.Value);

    public override IReadOnlyList<SsoTokenInfo>? Get() => tokens.Read();

    public override void Save(SsoTokenInfo info)
    {
        if (info is not { IsWhole: false }) tokens.Save(info);
    }

    public override void Delete(Cvid cvid) => tokens.Delete(cvid.Value);
    public override void DeleteAll() => tokens.DeleteAll();
    public override void Dispose() => tokens.Dispose();
}

/// <summary>For a game that has switched single sign-on off.</summary>
public sealed class SsoTokenStoreNoOp : SsoTokenStoreBase
{
    public override IReadOnlyList<SsoTokenInfo> Get() => [];
    public override void Save(SsoTokenInfo info) { }
    public override void Delete(Cvid cvid) { }
    public override void DeleteAll() { }
    public override void Dispose() { }
}

/// <summary>Tokens are shared with the maker's other games where there is a way to open such a store.</summary>
public sealed class SsoTokenStoreFactory(Func<PreferencesBase, INativeSsoTokenStore>? openShared = null)
{
    public static SsoTokenStoreFactory Desktop { get; } = new(preferences => new ProfileSsoTokenStore(preferences));

    public SsoTokenStoreBase CreateTokenStore(PreferencesBase preferences, string appId, bool disableSso)
    {
        if (disableSso) return new SsoTokenStoreNoOp();
        return openShared is null
            ? new SsoTokenStorePreferences(preferences, appId)
            : new SsoTokenStoreCrossApp(() => openShared(preferences));
    }
}

/// <summary>The flow knows one token at a time. Of several that other games have left, it is the oldest.</summary>
public sealed class SingularSsoTokenStore(SsoTokenStoreBase implementation) : IDisposable
{
    bool isDisposed = !Preconditions.NotNull(implementation, "implementation");

    bool IsUsable => Preconditions.False(isDisposed, "isDisposed");

    public SsoTokenInfo? Get() => IsUsable ? implementation.Get()?.MinBy(info => info.SsoToken.IssuedAt) : null;

    public void Save(SsoTokenInfo info)
    {
        if (!Preconditions.NotNull(info, "ssoTokenInfo") || !info.IsWhole || !IsUsable) return;
        implementation.DeleteAll();
        implementation.Save(info);
    }

    public void Delete()
    {
        if (IsUsable) implementation.DeleteAll();
    }

    public void Dispose()
    {
        if (!isDisposed) implementation.Dispose();
        isDisposed = true;
    }
}
