namespace Corvane.Social;

/// <summary>The service's own codes, and below zero those of the client. Others come through as they are.</summary>
public enum ErrorCode
{
    ClientDisposed = -1000,
    TransportStateIncorrect = -1001,
    CreateSessionMaxAttempsReached = -1002,
    BadRequest = 400,
    Unauthorized = 401,
    NotFound = 404,
    ServerError = 500,
    SessionBadRequestMissingAccessToken = 1001,
    SessionBadRequestMissingClientId = 1002,
    SessionUnauhtorizedInvalidAuthenticationToken = 1100,
    SessionBadRequestInvalidClientId = 1103,
    SessionConflictAuthenticationInProgress = 1201,
    SessionConflictAlreadyEstablished = 1202,
    /// <summary>The player has signed in elsewhere, and this copy has lost its line.</summary>
    SessionConflictClosePriorSessions = 1203,
}

/// <summary>The command and the payload are only there when the service reports the error.</summary>
public sealed class PalvinErrorEventArgs(ErrorCode code, string? message, string? commandName = null, string? payload = null) : EventArgs
{
    public ErrorCode Code => code;
    public string? Message => message;
    public string? CommandName => commandName;
    public string? Payload => payload;

    public override string ToString() => $"code={code} message=\"{message}\" payload=\"{payload}\"";
}

public sealed class SessionEstablishedEventArgs(long appId, Pid playerId, bool priorSessionClosed) : EventArgs
{
    public long AppId => appId;
    public Pid PlayerId => playerId;
    public bool PriorSessionClosed => priorSessionClosed;
}
