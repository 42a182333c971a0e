namespace Pictaro.Backend.Players;

/// <summary>
/// The searches that the game knows by name. Parameters that name a field of the documents are taken only when it is
/// one of them.
/// </summary>
static class PlayerQueries
{
    const int LargestPage = 200;
    const string WhoIsThere = "find-players-by-timestamp-type";

    /// <summary>
    /// The searches for recommended players: which parameter names the field, and which hold its bounds.
    /// </summary>
    static readonly Dictionary<string, (string Field, string? FieldParameter, string? Least, string? Most)> Rules = new()
    {
        ["pvpresponsetime"] = ("pvpResponseTime", "pvpResponseTime", null, "fastResponseTime"),
        ["lastactivetime"] = ("lastGameAccessedTimestamp", null, "recentlyactiveTime", null),
        ["lastonlinetime"] = ("lastUpdatedTimestamp", null, "lastOnlineTime", null),
        ["drawingscount"] = ("drawingsCount", "noOfDrawings", "minDrawingCount", null),
        ["dwgsr"] = ("drawnWordGuessSuccessRate", "dwgsr", "minDWGSR", null),
        ["gsr"] = ("guessSuccessRate", "gsr", "minGSR", null),
        ["easypicker"] = ("easyWordPicked", "easyPicker", "minEasyPicker", null),
        ["mediumpicker"] = ("mediumWordPicked", "mediumPicker", "minMediumPicker", null),
        ["hardpicker"] = ("hardWordPicked", "hardPicker", "minHardPicker", null),
        ["specialpicker"] = ("specialWordPicked", "specialPicker", "minSpecialPicker", null),
        ["playerlevel"] = ("level", "playerLevel", "minPlayerLevel", "maxPlayerLevel"),
        ["rmar"] = ("randomMatchAcceptanceRate", "playerRMAR", "minRMAR", null),
        ["currentturns"] = ("numOfActiveTurns", null, "minActiveTurns", null),
    };

    /// <summary>
    /// Among equals it is a matter of luck who comes first, or everybody who searches would be led to the same one.
    /// </summary>
    public static IEnumerable<PlayerDocument> Run(ServerContext server, string query, JsonElement parameters)
    {
        var now = server.Clock.Now;
        var excluded = Ids(parameters, "excludedIds");
        var found = Select(server, query, parameters, now)
            .Where(document => !excluded.Contains(document.Player));
        // Whoever wants to play at once is led to somebody who is there.
        var isForNow = query.StartsWith(WhoIsThere, StringComparison.Ordinal);
        var sorting = parameters.Text("sortField") is { Length: > 0 } || parameters.Text("lastUpdatedTime") is not null;
        if (sorting)
        {
            var field = Field(
                parameters, parameters.Text("sortField") is { Length: > 0 } ? "sortField" : "lastUpdatedTime");
            var direction = parameters.Text("order") == "asc" ? 1 : -1;
            var value = PlayerDocument.Value(field, now);
            found = found.OrderBy(document => isForNow && !server.Realtime.IsThere(document.Player))
                .ThenBy(document => direction * value(document))
                .ThenBy(_ => Random.Shared.Next());
        }
        if (isForNow) found = found.Where(document => IsExpected(server, document.Player));
        var size = (int)Math.Clamp(parameters.Number("page_size") ?? LargestPage, 0, LargestPage);
        return found.Skip((int)Math.Max(0, parameters.Number("page_offset") ?? 0)).Take(size);
    }

    /// <summary>
    /// Whoever has logged out is not there. A guest would meet the player from before him, who is perhaps himself. And
    /// whoever has gone without a game has perhaps only read what stands before the first one.
    /// </summary>
    static bool IsExpected(ServerContext server, long player) => server.Database.Read(db =>
        Accounts.IsHeld(db, player) && (server.Realtime.IsThere(player) || Game.HasBegunOne(db, player)));

    static IEnumerable<PlayerDocument> Select(
        ServerContext server, string query, JsonElement parameters, long now)
    {
        var documents = server.Documents;
        var all = documents.All;
        var name = server.Social.Cut(parameters.Text("playerName") ?? "");
        switch (query)
        {
            case "find-players-by-ids":
                // A game shows no card of a player whose document it does not get. So what a suspended one has drawn is
                // out of sight until he is back.
                return Ids(parameters, "playerIDs").Where(player => !documents.IsSuspended(player))
                    .Select(documents.Find).OfType<PlayerDocument>();
            case "find-player-by-name":
                return documents.Called(name);
            case "find-player-by-name-substring":
                return documents.WithInName(name);
            case WhoIsThere:
                return InWindow(all, parameters, now);
            case WhoIsThere + "-with-ut":
                return Within(now, InWindow(all, parameters, now), Field(parameters, "upperThresholdField"), null,
                    parameters.Real("maxValue"));
            case "find-game-from-pool":
                var pool = parameters.Text("gameIdType") is { } type && PlayerDocuments.GameFields.Contains(type)
                    ? type
                    : throw Unknown("gameIdType");
                return InWindow(all, parameters, now)
                    .Where(document => !string.IsNullOrEmpty(document.Json.Text(pool)));
        }
        const string prefix = "find-players-by-";
        if (!query.StartsWith(prefix, StringComparison.Ordinal)
            || !Rules.TryGetValue(query[prefix.Length..], out var rule))
            throw Refusal.NotFound("There is no such search.");
        var candidates = Within(now, all, Field(parameters, "timestampType"), parameters.Real("minTimestamp"), null);
        candidates = Within(now, candidates, Field(parameters, "activeTurns"), null, parameters.Real("maxActiveTurns"));
        if (query.EndsWith("pvpresponsetime", StringComparison.Ordinal))
            candidates = Within(now, candidates, rule.Field, double.Epsilon, null);
        var field = rule.FieldParameter is { } named && parameters.Member(named) is not null
            ? Field(parameters, named)
            : rule.Field;
        return Within(now, candidates, field, rule.Least is null ? null : parameters.Real(rule.Least),
            rule.Most is null ? null : parameters.Real(rule.Most));
    }

    static IEnumerable<PlayerDocument> InWindow(IEnumerable<PlayerDocument> all, JsonElement parameters, long now) =>
        Within(now, all, Field(parameters, "timestampType"), parameters.Real("minTimestamp"),
            parameters.Real("maxTimestamp"));

    static IEnumerable<PlayerDocument> Within(long now, IEnumerable<PlayerDocument> all, string field,
        double? least, double? most)
    {
        var value = PlayerDocument.Value(field, now);
        return all.Where(
            document => value(document) >= (least ?? double.MinValue) && value(document) <= (most ?? double.MaxValue));
    }

    static string Field(JsonElement parameters, string parameter) =>
        parameters.Text(parameter) is { } field && PlayerDocuments.NumberFields.Contains(field)
            ? field
            : throw Unknown(parameter);

    static Refusal Unknown(string parameter) =>
        Refusal.BadRequest($"\"{parameter}\" names no field that can be searched.");

    static HashSet<long> Ids(JsonElement parameters, string name) =>
        [.. parameters.Items(name).Select(entry => entry.Number("value") ?? entry.AsNumber() ?? 0)];
}
