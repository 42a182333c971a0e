namespace Corvane.Services;

/// <summary>Who is signed in, and the token that proves it. Shared by everybody who talks to the services.</summary>
public sealed class ServiceSession
{
    public ServiceSession(string? password, Cvid cvid, Snid snid, Snuid snuid, long? deviceIdentifier)
    {
        if (!Preconditions.True(cvid != default, "The Cvid passed in cannot be a default Cvid")) return;
        Password = password;
        Cvid = cvid;
        Snid = snid;
        Snuid = snuid;
        DeviceIdentifier = deviceIdentifier;
    }

    /// <summary>Raised for every token, also for the same one again.</summary>
    public event EventHandler? TokenSet;
    public event EventHandler? PidChanged;

    public string? Password { get; }
    public Cvid Cvid { get; }
    public Snid Snid { get; }
    public Snuid Snuid { get; }
    public long? DeviceIdentifier { get; }
    public Pid PlayerId { get; private set; }
    public bool HasPlayerId { get; private set; }
    public string? Token { get; private set; }
    public DateTime Expires { get; private set; }
    public bool HasToken { get; private set; }

    /// <summary>There is a token, and it is still good.</summary>
    public bool Ready => HasToken && Expires >= TimeUtil.CurrentDateTime();

    public void SetToken(string token, DateTime expires)
    {
        if (!Preconditions.NotNull(token, "token")) return;
        Token = token;
        Expires = expires;
        HasToken = true;
        TokenSet?.Invoke(this, EventArgs.Empty);
    }

    public void SetPlayerId(Pid playerId)
    {
        var changed = playerId != PlayerId;
        PlayerId = playerId;
        HasPlayerId = true;
        if (changed) PidChanged?.Invoke(this, EventArgs.Empty);
    }
}
