namespace Corvane.Social;

// What the service says, a line at a time.
public sealed partial class PalvinClient
{
    readonly OrderedDictionary<string, Func<string, bool>> unexpectedMessageHandlers = [];

    public IDnsResolver DnsResolver { get; init; } = new DnsResolver();

    /// <summary>Every line, before it is read.</summary>
    public event Action<string>? RawMessageReceived;

    /// <summary>Offers the handler what the client itself does not understand, until one returns true.</summary>
    public void SetUnexpectedMessageHandler(string handlerName, Func<string, bool> handler)
    {
        if (!IsUsable() || !Given.All((handlerName, "handlerName"), (handler, "handler"))) return;
        if (!unexpectedMessageHandlers.TryAdd(handlerName, handler))
            Log<PalvinClient>.Error(
                "unexpectedMessageHandler with handlerName={0} already exists. New handler not registered",
                handlerName);
    }

    public void RemoveUnexpectedMessageHandler(string handlerName)
    {
        if (IsUsable()) unexpectedMessageHandlers.Remove(handlerName);
    }

    void ProcessMessage(object? sender, MessageEventArgs e)
    {
        var line = e.Message;
        lastMessageReceived = TimeUtil.RunningTime;
        try
        {
            RawMessageReceived?.Invoke(line);
            if (line is null) return;
            if (line == "pong") PongReceived?.Invoke(this, EventArgs.Empty);
            else if (line.StartsWith("ipub ", StringComparison.Ordinal)) HandlePushedMessage(line);
            else if (line.StartsWith("session ", StringComparison.Ordinal)) HandleSession(line);
            else if (line.StartsWith("isys ", StringComparison.Ordinal)) HandleSystemLine(line);
            else if (!unexpectedMessageHandlers.Values.Any(handle => handle(line))) ReportUnknown(line);
        }
        catch (Exception trouble)
        {
            Log<PalvinClient>.Error(trouble, "Unexpected exception in Palvin::ProcessMessage msg={0}", line);
        }
    }

    /// <summary>
    /// Somebody else may be answering in the service's place, so the log says where its name leads. Once for each
    /// connection: thousands of such lines would stop the game.
    /// </summary>
    void ReportUnknown(string line)
    {
        if (hasReportedUnknown) return;
        hasReportedUnknown = true;
        DnsResolver.GetHostAddressesAsync(settings.Host).Callback(lookUp =>
        {
            var info = $"Host:{settings.Host} WebSocketUri:{settings.WebSocketUri}";
            if (lookUp.IsCompletedSuccessfully)
                info += " IP:" + string.Concat(lookUp.Result.Select(address => address + ";"));
            Log<PalvinClient>.Error(
                "Unhandled palvin message received. msg={0} info={1}", line[..Math.Min(line.Length, 50)], info);
        });
    }

    void HandlePushedMessage(string line)
    {
        var position = 0;
        var type = NextToken(line, " type:", ref position);
        var message = LastToken(line, " msg:", position);
        if (!handlers.TryGetValue(type, out var handler)) return;
        try { handler(message); }
        catch (Exception e)
        {
            Log<PalvinClient>.Error(e, "HandleTindraResponse error for messageType={0} message={1}", type, message);
        }
    }

    void HandleSession(string line)
    {
        var position = 0;
        var appId = ConvertInvariant.ToInt64(NextToken(line, " gid:", ref position));
        var playerId = new Pid(NextToken(line, " uid:", ref position));
        var priorSessionClosed = NextToken(line, " prior_sessions_closed:", ref position) == "1";
        Since = NextToken(line, " since:", ref position);
        // He was only confirmed.
        if (isAuthenticated) return;
        isAuthenticated = true;
        reestablishingSession = false;
        sessionAttempts = reconnectionAttempts = 0;
        sessionEstablished.TrySetResult();
        SessionEstablished?.Invoke(this, new(appId, playerId, priorSessionClosed));
    }

    void HandleSystemLine(string line)
    {
        var position = 0;
        var closes = NextToken(line, " close:", ref position) == "1";
        closes |= NextToken(line, " close_without_reconnect=", ref position) == "1";
        var error = Json.Deserialize(LastToken(line, " error:", position)) as JsonObject
            ?? throw new FormatException("The error is no JSON object.");
        if (closes) Disconnect();
        HandleError(new((ErrorCode)error.GetInt("errorCode", 0), error.GetString("errorMessage", null),
            error.GetString("cmd", null), error.GetString("payload", null)));
    }

    void HandleError(PalvinServerErrorEventArgs error)
    {
        if (error.CommandName == "session") reestablishingSession = false;
        switch (error.Code)
        {
            case ErrorCode.Unauthorized:
                // A line that is gone counts its attempt itself; a service that refuses for ever is not asked for ever.
                if (!IsConnected || TryAnotherSession()) CreateSession();
                break;
            case ErrorCode.SessionBadRequestMissingAccessToken: GiveUp("Access token is missing"); break;
            case ErrorCode.SessionBadRequestMissingClientId: GiveUp("Missing client ID"); break;
            case ErrorCode.SessionUnauthorizedInvalidAuthenticationToken when RenewToken != null: RenewLine(); break;
            case ErrorCode.SessionUnauthorizedInvalidAuthenticationToken: GiveUp("Invalid auth credentials"); break;
            case ErrorCode.SessionBadRequestInvalidClientId: GiveUp("Invalid client ID"); break;
            case ErrorCode.SessionConflictAuthenticationInProgress or ErrorCode.SessionConflictAlreadyEstablished:
                break;
            default: ErrorReceived?.Invoke(this, error); break;
        }

        void GiveUp(string reason)
        {
            Log<PalvinClient>.Error("{0}, manual retry necessary. errorMsg={1}", reason, error.Message);
            EstablishingSessionFailed?.Invoke(this, error);
        }
    }

    /// <summary>A new token comes with a new line. Without one the old is tried again, after growing waits.</summary>
    void RenewLine() => RenewToken!().Callback(renewal =>
    {
        if (!isDisposed && renewal is not { IsCompletedSuccessfully: true, Result: true }) ForceReconnect();
    });

    /// <summary>
    /// What follows the key up to the next blank; nothing without the key. The next token is looked for behind it.
    /// </summary>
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
        line.IndexOf(key, position, StringComparison.Ordinal) is var start && start < 0
            ? ""
            : line[(start + key.Length)..];
}
