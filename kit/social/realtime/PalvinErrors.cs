using System.Runtime.CompilerServices;

namespace Corvane.Social;

/// <summary>The service's own codes, and below zero those of the client. Others come through as they are.</summary>
public enum ErrorCode
{
    ClientDisposed = -1000,
    TransportStateIncorrect = -1001,
    CreateSessionMaxAttemptsReached = -1002,
    BadRequest = 400,
    Unauthorized = 401,
    NotFound = 404,
    ServerError = 500,
    SessionBadRequestMissingAccessToken = 1001,
    SessionBadRequestMissingClientId = 1002,
    SessionUnauthorizedInvalidAuthenticationToken = 1100,
    SessionBadRequestInvalidClientId = 1103,
    SessionConflictAuthenticationInProgress = 1201,
    SessionConflictAlreadyEstablished = 1202,
    /// <summary>The player has signed in elsewhere, and this copy has lost its line.</summary>
    SessionConflictClosePriorSessions = 1203,
}

public class PalvinErrorEventArgs(ErrorCode code, string? message) : EventArgs
{
    public static readonly PalvinErrorEventArgs ClientDisposed =
        new(ErrorCode.ClientDisposed, "Palvin client has been disposed");
    public static readonly PalvinErrorEventArgs TransportStateIncorrect =
        new(ErrorCode.TransportStateIncorrect, "Invalid transport state");
    public static readonly PalvinErrorEventArgs CreateSessionMaxAttemptsReached =
        new(ErrorCode.CreateSessionMaxAttemptsReached, "Reached max number of attempts to create a session");

    public ErrorCode Code => code;
    public string? Message => message;

    public override string ToString() => $"code={code} message=\"{message}\"";
}

/// <summary>The command is the request that the service has answered with this.</summary>
public sealed class PalvinServerErrorEventArgs(ErrorCode code, string? message, string? commandName, string? payload)
    : PalvinErrorEventArgs(code, message)
{
    public string? CommandName => commandName;
    public string? Payload => payload;

    public override string ToString() => $"{base.ToString()} payload=\"{payload}\"";
}

static class Disposal
{
    /// <summary>Logs who was asked for what after it had been disposed.</summary>
    public static bool IsAlive(
        this IDisposable owner, bool isDisposed, string kind = "Method", [CallerMemberName] string member = "") =>
        !isDisposed
            || Preconditions.False(isDisposed, "{0} object is disposed. {1}:\"{2}\"",
                owner.GetType().Name, kind, member);
}

public sealed class SessionEstablishedEventArgs(long appId, Pid playerId, bool priorSessionClosed = false) : EventArgs
{
    public long AppId => appId;
    public Pid PlayerId => playerId;
    public bool PriorSessionClosed => priorSessionClosed;
}
