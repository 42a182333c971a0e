using System.Security.Cryptography;

namespace Pictaro.Backend.Actions;

/// <summary>
/// Proofs that an advertisement was watched to its end. One text tells who began it, where and when; it is signed once
/// as begun and, when the advertisement has had its time, once more as earned. The key never leaves this machine's
/// data.
/// </summary>
sealed class AdClaims(ServerContext server)
{
    /// <summary>
    /// Seconds. Whoever puts the window away in the middle finds the rest of it later, and whoever was cut off from his
    /// reward is paid when he comes back.
    /// </summary>
    const int Length = 5, Life = 7 * 86400;
    const string Begun = "begun", Earned = "earned";

    readonly byte[] key = Secrets.Key(server.Database, "ad-claims");

    public void Map(Routes routes)
    {
        routes.Post("/ads/begin", Begin);
        routes.Post("/ads/claim", Claim);
    }

    /// <summary>Checks the four texts of a claim and marks it as used. Tells when the advertisement began.</summary>
    public long Use(PlayerAction action, AdPlace place)
    {
        var text = action.Text(0);
        if (Read(text, action.Text(1)) is not { } showing
            || action.Text(2) != text || !IsSigned(Earned, text, action.Text(3)))
            throw new InvalidAction("The claim is not signed here.");
        if (showing.Player != action.Player || showing.Place != place.Name)
            throw new InvalidAction("The claim is for somebody or something else.");
        if (showing.Expires <= action.Now)
            throw new InvalidAction("The claim has run out.");
        var isNew = action.Db.Run("INSERT OR IGNORE INTO tokens VALUES ($1, 'ad-claim', $2, $3, $4, '')",
            Secrets.Hash(text), action.Player, action.Now, showing.Expires) > 0;
        if (!isNew)
            throw new DuplicateAction();
        return showing.Began;
    }

    async Task Begin(Call call)
    {
        var player = call.Caller.Player;
        var place = AdPlace.OfSurface((await call.Json()).Text("surface") ?? "")
            ?? throw Refusal.BadRequest("No such place shows advertisements.");
        CheckOffer(player, place);
        var showing = new Showing(player, place.Name, server.Clock.Now, Guid.NewGuid());
        var text = Convert.ToHexStringLower(JsonSerializer.SerializeToUtf8Bytes(showing));
        await Answer(call, "providerPayload", Begun, text);
    }

    async Task Claim(Call call)
    {
        var player = call.Caller.Player;
        var json = await call.Json();
        var text = json.Text("providerPayload") ?? "";
        if (Read(text, json.Text("providerPayloadSignature") ?? "") is not { } showing || showing.Player != player)
            throw Refusal.BadRequest("No such advertisement was begun here.");
        if (server.Clock.IsWithin(Length, showing.Began))
            throw new Refusal(425, "ads.tooEarly", "The advertisement has not had its time.");
        if (server.Clock.Now >= showing.Expires)
            throw new Refusal(410, "ads.expired", "The advertisement was begun too long ago.");
        await Answer(call, "rewardClaim", Earned, text);
    }

    /// <summary>Nobody is let watch what would not be paid.</summary>
    void CheckOffer(long player, AdPlace place)
    {
        var record = server.Database.Read(db => SecureRecords.Read(db, player));
        if (place.Obstacle(server.Catalogue, record, server.Clock.Now) is { } obstacle)
            throw new Refusal(409, "ads.notOffered", obstacle);
    }

    Task Answer(Call call, string name, string kind, string text) =>
        call.Answer(new JsonObject { [name] = text, [name + "Signature"] = Sign(kind, text) });

    Showing? Read(string text, string signature) =>
        IsSigned(Begun, text, signature) ? JsonSerializer.Deserialize<Showing>(Convert.FromHexString(text)) : null;

    bool IsSigned(string kind, string text, string signature) => Secrets.Same(Sign(kind, text), signature);

    /// <summary>The kind is signed along, so that one signature can never stand in for the other.</summary>
    string Sign(string kind, string text) =>
        Convert.ToHexStringLower(HMACSHA256.HashData(key, Encoding.UTF8.GetBytes($"{kind}:{text}")));

    sealed record Showing(long Player, string Place, long Began, Guid Id)
    {
        internal long Expires => Began + Life;
    }
}
