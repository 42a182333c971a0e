namespace Corvane.Social;

// What the service says, a line at a time.
public sealed partial class PalvinClient
{
    readonly Dictionary<string, Func<string, bool>> unexpectedMessageHandlers = [];

    /// <summary>Every line, before it is read.</summary>
    public event Action<string>? RawMessageReceived;

    /// <summary>Offers the handler what the client itself does not understand, until one returns true.</summary>
    public void SetUnexpectedMessageHandler(string handlerName, Func<string, bool> handler)
    {
        if (IsUsable() && Preconditions.NotNullOrEmpty(handlerName, "handlerName") && !unexpectedMessageHandlers.TryAdd(handlerName, handler))
            Log<PalvinClient>.Error("unexpectedMessageHandler with handlerName={0} already exists. New handler not registered", handlerName);
    }

    public void RemoveUnexpectedMessageHandler(string handlerName) => unexpectedMessageHandlers.Remove(handlerName);

    void ProcessMessage(string line)
    {
        lastMessageReceived = TimeUtil.CurrentDateTime();
        try
        {
            RawMessageReceived?.Invoke(line);
            if (line == "pong") PongReceived?.Invoke(this, EventArgs.Empty);
            else if (line.StartsWith("ipub ", StringComparison.Ordinal)) HandlePushedMessage(line);
            else if (line.StartsWith("session ", StringComparison.Ordinal)) HandleSession(line);
            else if (line.StartsWith("isys ", StringComparison.Ordinal)) HandleSystemLine(line);
            else if (!unexpectedMessageHandlers.Values.Any(handle => handle(line)))
                Log<PalvinClient>.Error("Unhandled palvin message received. msg={0} info=Host:{1}", line[..Math.Min(line.Length, 50)], settings.Host);
        }
        catch (Exception e)
        {
            Log<PalvinClient>.Error(e, "Unexpected exception in Palvin::ProcessMessage msg={0}", line);
        }
    }

    void HandlePushedMessage(string line)
    {
        var position = 0;
        var type = NextToken(line, " type:", ref position);
        var message = LastToken(line, " msg:", position);
        if (!handlers.TryGetValue(type, out var handler)) return;
        try { handler(message); }
        catch (Exception e) { Log<PalvinClient>.Error(e, "HandleTindraResponse error for messageType={0} message={1}", type, message); }
    }

    void HandleSession(string line)
    {
        var position = 0;
        var appId = ConvertInvariant.ToInt64(NextToken(line, " gid:", ref position));
        var playerId = new Pid(NextToken(line, " uid:", ref position));
        var priorSessionClosed = NextToken(line, " prior_sessions_closed:", ref position) == "1";
        IsAuthenticated = true;
        sessionAttempts = reconnectionAttempts = 0;
        sessionEstablished.TrySetResult();
        SessionEstablished?.Invoke(this, new(appId, playerId, priorSessionClosed));
    }

    void HandleSystemLine(string line)
    {
        var position = 0;
        var closes = NextToken(line, " close:", ref position) == "1" | NextToken(line, " close_without_reconnect=", ref position) == "1";
        var error = Json.Deserialize(LastToken(line, " error:", position)) as JsonObject ?? throw new FormatException("The error is no JSON object.");
        if (closes) Disconnect();
        HandleError(new((ErrorCode)error.GetInt("errorCode", 0), error.GetString("errorMessage", null), error.GetString("cmd", null), error.GetString("payload", null)));
    }

    void HandleError(PalvinErrorEventArgs error)
    {
        switch (error.Code)
        {
            case ErrorCode.Unauthorized when ++sessionAttempts <= settings.MaxReestablishSessionAttempts:
                CreateSession();
                break;
            case ErrorCode.Unauthorized:
                EstablishingSessionFailed?.Invoke(this, new(ErrorCode.CreateSessionMaxAttempsReached, "Reached max number of attempts to create a session"));
                break;
            case ErrorCode.SessionBadRequestMissingAccessToken or ErrorCode.SessionBadRequestMissingClientId
                or ErrorCode.SessionUnauhtorizedInvalidAuthenticationToken or ErrorCode.SessionBadRequestInvalidClientId:
                Log<PalvinClient>.Error("{0}, manual retry necessary. errorMsg={1}", error.Code, error.Message);
                EstablishingSessionFailed?.Invoke(this, error);
                break;
            case ErrorCode.SessionConflictAuthenticationInProgress or ErrorCode.SessionConflictAlreadyEstablished:
                break;
            default:
                ErrorReceived?.Invoke(this, error);
                break;
        }
    }

    /// <summary>What follows the key up to the next blank; nothing without the key. The next token is looked for behind it.</summary>
    static string NextToken(string line, string key, ref int position)
    {
        var start = line.IndexOf(key, position, StringComparison.Ordinal);
        if (start < 0) return "";
        start += key.Length;
        position = line.IndexOf(' ', start) is var end && end < 0 ? line.Length : end;
        return line[start..position];
    }

    /// <summary>Everything that follows the key.</summary>
    static string LastToken(string line, string key, int position) =>
        line.IndexOf(key, position, StringComparison.Ordinal) is var start && start < 0 ? "" : line[(start + key.Length)..];
}
